#pragma once
// The running lesson or scene. It reads its script, whose calls become a queue of steps, and plays them in runs: a run
// ends where the player has to read or to do something. A touch starts the next one, or, while a mask leaves open only
// what is to be used, the use of that; who insists on something else is let off.
//
//   GuideManager::getInstance(3).overCallBack = [this] { showBanner(); };
//
// Whatever happens, a guide ends: by its script, by the player who skips it, or by itself when its script is damaged or
// waits for what can't happen. Then it calls back once, and what it held or forbade in the battle is free again.
#include <functional>
#include <map>
#include <string>

#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "game/guide/DialogBoxUI_Brenlow.h"
#include "game/guide/ScreenBlock.h"
#include "game/guide/Steps.h"
#include "rules/battle/Battle.h"

namespace guide {

class GuideManager : public forms::View {
 public:
  static constexpr core::Event SYNC_GUIDE_WAITING_STATUS{"syncguidewaitingstatus"};  // the player pauses: it waits, too
  static constexpr int GUIDE_END_STATUS = 65535, GUIDE_ADD_BLOOD_ACTION_INDEX = 1000000;
  inline static bool IS_GUIDING = false;  // its script has been read
  inline static int subGuideStatus = 0;   // set by scripts, for scripts

  static GuideManager& getInstance(int script);  // a new one, unless one runs
  static GuideManager* getExistInstance();
  static bool isSeen();  // not while the player pauses
  static bool isBeingNewGuide();
  static void destroy();  // from outside: it doesn't call back
  // Out of sight, whatever its script shows meanwhile.
  static void toTempHide() { setTempHidden(true); }
  static void toRecoverTempHide() { setTempHidden(false); }
  // A level's script. Who has seen it can skip it by one tap. False: there is none, and nothing happens.
  static bool play(int script, std::function<void()> over);
  static bool playOnce(int script, std::function<void()> over);  // false also when it has been seen

  explicit GuideManager(int script);
  void onCreate() override;
  std::function<void()> overCallBack;

  void runScript(std::string_view text);
  void skipScript();  // beginners are asked first
  void over();

  // --- What steps do ---
  const base::Life& life() const { return scope_; }
  static battle::Battle* battle();  // none in the menu
  DialogBoxUI_Brenlow& talk();      // and shows the guide
  void showTalk(bool shown) { talk_->setVisible(shown); }
  void setShown(bool shown);
  void wait(bool waits) { waiting_ = waits; }
  // At once without a delay. Nothing happens once the guide has ended.
  void later(double milliseconds, std::function<void()> act);
  void laterAtPlay(double milliseconds, std::function<void()> act);  // a rest doesn't count

  void addMask(const std::string& name, ScreenBlock::Options options);
  ScreenBlock* mask(const std::string& name) const;  // none of that name: none
  void removeMask(const std::string& name);
  void holdInput(bool held);
  void enable(const std::string& name, bool enabled);  // touches on what bears that name, wherever it is shown
  void toLocation(int x, int y);                       // below 0: as it is

  using Movie = base::Ref<platform::DisplayObject>;
  void addMovie(const std::string& name, const Movie& movie);      // in place of an earlier one
  void addHintMovie(const std::string& name, const Movie& movie);  // over all, also while the guide is hidden
  platform::DisplayObject* movie(const std::string& name) const;   // none of that name: none
  void removeMovie(const std::string& name);
  // The queue waits until the answer comes. An answer within this call lets it go on at once.
  void await(const std::function<void(std::function<void()> answered)>& ask);

 private:
  static constexpr int kPatience = 4;  // s
  static constexpr int kInsists = 3;   // touches beside what a mask leaves open, and the player gets his way

  void ended() override;
  static void setTempHidden(bool hidden);
  bool isFirst() const;
  static bool rests();
  void read();
  void run();
  void perform(const QueuedStep& queued, bool hurried = false);
  void skip();
  void touched(const platform::TouchEvent& event);
  void hearPause(const base::Value& paused);
  bool isMasked() const;  // only a mask's target leads on
  void watch();
  bool canGoOn() const;
  static void letGo(battle::Battle& battle);

  const int script_;
  const bool isKnown_;
  Queue opcodes_;
  std::map<std::string, base::Ref<ScreenBlock>> maskDict_;
  std::map<std::string, Movie> movieDict_;
  base::Ref<DialogBoxUI_Brenlow> talk_;
  base::Ref<platform::Container> maskContainer_, movieContainer_;
  forms::InputHold input_;
  std::vector<base::Weak<platform::DisplayObject>> disabled_;
  inline static bool tempHidden_ = false;
  bool shown_ = true;
  bool waiting_ = false, waitResLoading_ = false, running_ = false, inputHeld_ = false;
  int stuck_ = 0;  // s
  int insists_ = 0;
};

}  // namespace guide
