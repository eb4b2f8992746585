#pragma once
// The running lesson or scene. It reads its script, whose calls become a queue of steps, and plays them in runs: a run
// ends where the player has to read or to do something. A touch starts the next run, but not the second one of a double
// tap. While a mask leaves open only what is to be used, only its use does; a player who keeps touching other places is
// let off.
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
#include "game/guide/DialogBox.h"
#include "game/guide/ScreenBlock.h"
#include "game/guide/Steps.h"
#include "rules/battle/Battle.h"

namespace guide {

class GuideManager : public forms::View {
 public:
  // Sent when the player pauses or goes on: the guide waits, too.
  static constexpr core::Event<bool> SYNC_GUIDE_WAITING_STATUS{"syncguidewaitingstatus"};
  static constexpr int GUIDE_END_STATUS = 65535, GUIDE_ADD_BLOOD_ACTION_INDEX = 1000000;
  inline static bool IS_GUIDING = false;  // a guide runs, and its script has been read
  inline static int subGuideStatus = 0;   // a number that scripts set and other scripts read

  static GuideManager& getInstance(int script);  // the running guide, or a new one for this script when none runs
  static GuideManager* getExistInstance();
  static bool isSeen();   // whether a guide can be seen; it is hidden while the player pauses
  static void destroy();  // ends the running guide without its callback
  // Plays a level's script. A player who has seen it before can skip it by one tap. False, and nothing happens, when
  // there is no such script.
  static bool play(int script, std::function<void()> over);
  static bool playOnce(int script, std::function<void()> over);  // false also when the player has seen it before

  // Not called by the game today.
  static bool isBeingNewGuide();
  // Hides the guide, even if its script shows something meanwhile, and brings it back.
  static void toTempHide() { setTempHidden(true); }
  static void toRecoverTempHide() { setTempHidden(false); }

  explicit GuideManager(int script);
  void onCreate() override;
  std::function<void()> overCallBack;

  void runScript(std::string_view text);
  void skipScript();  // beginners are asked first whether they want to skip it
  void over();

  // --- What steps do ---
  const base::Life& life() const { return scope_; }
  static battle::Battle* battle();  // null in the menu
  DialogBox& talk();                // the dialog box; asking for it also shows the guide
  void showTalk(bool shown) { shown ? talk_->rise() : talk_->sink(); }
  void setShown(bool shown);
  void wait(bool waits) { waiting_ = waits; }
  // Calls `act` after this time, or at once when it is 0. Nothing is called once the guide has ended.
  void later(double milliseconds, std::function<void()> act);
  // Like `later`, but the time in which the player pauses doesn't count.
  void laterAtPlay(double milliseconds, std::function<void()> act);

  void addMask(const std::string& name, ScreenBlock::Options options);
  ScreenBlock* mask(const std::string& name) const;  // null when there is none of this name
  void removeMask(const std::string& name);
  // The dark goes, but what the mask pointed at can still be used, and leads on. So does any touch elsewhere.
  void liftMask(const std::string& name);
  void holdInput(bool held);
  // Switches touches on the object of this name, wherever it is shown.
  void enable(const std::string& name, bool enabled);
  void toLocation(int x, int y);  // a negative coordinate stays as it is

  using Movie = base::Ref<platform::DisplayObject>;
  void addMovie(const std::string& name, const Movie& movie);  // replaces an earlier movie of this name
  // Lies above everything, and is seen while the guide is hidden, too.
  void addHintMovie(const std::string& name, const Movie& movie);
  platform::DisplayObject* movie(const std::string& name) const;  // null when there is none of this name
  void removeMovie(const std::string& name);
  // The queue of steps waits until `ask` has been answered. An answer within this call lets it go on at once.
  void await(const std::function<void(std::function<void()> answered)>& ask);

 private:
  static constexpr int kPatience = 4;  // s
  // After so many touches beside what a mask leaves open, or where a lifted one has pointed, the player is let off.
  static constexpr int kInsists = 3;

  void ended() override;
  static void setTempHidden(bool hidden);
  bool isFirst() const;
  static bool rests();
  void read();
  void run();
  void perform(const QueuedStep& queued, bool hurried = false);
  void skip();
  void leave();
  void touched(const platform::TouchEvent& event);
  void handlePause(bool paused);
  bool isMasked() const;  // a mask is shown, and only the use of its target leads on
  bool isPointedAt(base::Point place) const;
  bool isNew() const;  // the page has just come, and isn't turned yet
  void watch();
  bool canGoOn() const;
  static void letGo(battle::Battle& battle);

  const int script_;
  const bool isKnown_;
  Queue opcodes_;
  std::map<std::string, base::Ref<ScreenBlock>> maskDict_;
  std::map<std::string, Movie> movieDict_;
  base::Ref<DialogBox> talk_;
  base::Ref<platform::Container> maskContainer_, movieContainer_;
  forms::InputHold input_;
  std::vector<base::Weak<platform::DisplayObject>> disabled_;
  inline static bool tempHidden_ = false;
  bool shown_ = true;
  bool waiting_ = false, waitResLoading_ = false, running_ = false, inputHeld_ = false;
  double turned_ = 0;  // when the page came
  int stuck_ = 0;      // s
  int insists_ = 0;
};

}  // namespace guide
