#pragma once
// Plays a guide script, which is a lesson or a dialog. The calls of the script become a queue of steps. The guide plays
// them until the player has to read or do something, and continues at the next touch. The second tap of a double tap
// doesn't count. While a mask with a task is visible, the guide continues only when the player does the task. After
// `kTaskMs`, the mask becomes invisible. Then the player can still do the task, or continue with a touch elsewhere.
//
//   GuideManager::getInstance(3).overCallBack = [this] { showBanner(); };
//
// A guide ends when its script ends it, or when the player skips it. It also ends if the script is damaged, or waits
// for something that can't happen. In all these cases `overCallBack` is called once. Whatever the guide has paused or
// forbidden in the battle is released.
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/core/Delays.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "game/guide/DialogBox.h"
#include "game/guide/Masks.h"
#include "game/guide/Steps.h"
#include "rules/battle/Battle.h"

namespace guide {

class GuideManager : public forms::View {
 public:
  // Sent when the player pauses the battle, and when it continues. The guide waits meanwhile.
  static constexpr core::Event<bool> SYNC_GUIDE_WAITING_STATUS{"syncguidewaitingstatus"};
  static constexpr int GUIDE_END_STATUS = 65535, GUIDE_ADD_BLOOD_ACTION_INDEX = 1000000;
  inline static bool IS_GUIDING = false;  // true from when a script has been loaded until its guide ends
  inline static int subGuideStatus = 0;   // a number that scripts use to pass something on to later scripts

  static GuideManager& getInstance(int script);  // the running guide; if none runs, a new one for this script
  static GuideManager* getExistInstance();
  static bool isSeen();                          // whether a guide is visible; during a pause, it is hidden
  static bool wantsTapAt(base::Point position);  // whether a guide is visible, and has no task at this position
  // Ends the running guide and those that wait for it, without calling their callbacks.
  static void destroy();
  // Plays the script of a level. If another guide is running, the script waits for its end. Players who have seen the
  // script before can skip it. Returns false if the level has no script, or if guides are switched off.
  static bool play(int script, std::function<void()> over);

  // The game doesn't call this function and the next two today.
  static bool isBeingNewGuide();
  // `toTempHide` hides the guide, even if its script tries to show it. `toRecoverTempHide` ends that.
  static void toTempHide() { setTempHidden(true); }
  static void toRecoverTempHide() { setTempHidden(false); }

  explicit GuideManager(int script) : script_(script) {}
  void onCreate() override;
  std::function<void()> overCallBack;

  void runScript(std::string_view text);
  void skipScript();  // beginners have to confirm that they want to skip it
  void over();

  // --- Called by the steps ---
  const base::Life& life() const { return scope_; }
  DialogBox& talk();  // returns the dialog box, and shows the guide if it is hidden
  void showTalk(bool shown) { shown ? talk_->rise() : talk_->sink(); }
  void setShown(bool shown);
  // Calls `act` after this time, or immediately if it is 0. The time during which the player pauses, or has left the
  // game, doesn't count. `act` isn't called if the guide has ended by then.
  void later(double milliseconds, std::function<void()> act);

  Masks& masks() { return *masks_; }
  void addMask(const std::string& name, ScreenBlock::Options options);  // its targets continue the guide
  // Turns all input off or on. If it stays off, the guide ends after `kMaxStuckSeconds`.
  void holdInput(bool held);
  // Enables or disables touches on the object on the stage that has this name.
  void enable(const std::string& name, bool enabled);

  using Movie = base::Ref<platform::DisplayObject>;
  void addMovie(const std::string& name, const Movie& movie);  // replaces an earlier movie with this name
  // The movie is shown above everything else, even while the guide is hidden.
  void addHintMovie(const std::string& name, const Movie& movie);
  platform::DisplayObject* movie(const std::string& name) const;  // null if there is none with this name
  void removeMovie(const std::string& name);
  // Calls `start`, and plays the next step in the tick after `done` has been called.
  void waitFor(const std::function<void(std::function<void()> done)>& start);

 private:
  static constexpr int kMaxStuckSeconds = 4;  // a guide that can't continue ends after this time
  static constexpr int kTaskMs = 30'000;      // a mask becomes invisible after this time

  void onDisposed() override;
  static void setTempHidden(bool hidden);
  bool isFirstLesson() const;
  void loadScript();
  void tick(const core::TickEvent& event);
  void run();
  void skip();
  void fadeOut();
  void touched(const platform::TouchEvent& event);
  void handlePause(bool paused);
  // Whether the next steps wait for the player, who can turn the page or do a task.
  bool waitsForPlayer() const { return !paused_ && !waitResLoading_; }
  bool canTurnPage() const;  // with a tap anywhere
  void checkProgress(int stuckSeconds);
  static void releaseBattle(battle::Battle& battle);

  const int script_;
  Queue opcodes_;                                     // the steps that are still to be played
  std::vector<std::function<void()>> waitingGuides_;  // each starts a guide when this one has ended
  std::map<std::string, Movie> movieDict_;
  base::Ref<DialogBox> talk_;
  base::Ref<Masks> masks_;
  base::Ref<platform::Container> movieContainer_;
  std::optional<forms::InputHold> input_;
  std::vector<base::Weak<platform::DisplayObject>> disabled_;
  inline static bool tempHidden_ = false;
  bool shown_ = true;
  bool paused_ = false;          // the pause menu is open
  bool waitResLoading_ = false;  // a step takes time, see `waitFor`
  double pageShownAt_ = 0;
  std::optional<platform::FingerId> pageFinger_;  // turns the page when it is lifted
  core::Delays delays_;
};

}  // namespace guide
