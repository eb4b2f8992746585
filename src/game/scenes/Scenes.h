#pragma once
// The game always shows one scene: the title screen, the menu or a battle. Any module can ask for the next one here,
// without including the module that builds it:
//
//   scenes::gotoHudMenuMain({.page = scenes::Page::Shop});
//   scenes::enterGemSceneAction({.stage = 0, .level = 4});
//
// A new scene derives from `Scene`, and `game/shell/Wiring.cpp` registers its factory. The optional `load` runs first,
// behind the curtain. Then `make` creates the scene, which calls `built` when it is ready to be shown:
//
//   scenes::services().battle(arena::Mode::Online) = {
//       .load = [](const scenes::Battle& request, const base::Life& life, scenes::Done done) { … },
//       .make = [](const scenes::Battle& request, scenes::Done built) { return base::make<…>(request, built); },
//       .opensCurtain = false};
//
// If a scene has no factory, the player sees a message, and the old scene stays.
#include <functional>

#include "engine/forms/View.h"
#include "rules/arena/Mode.h"

namespace scenes {

using Done = std::function<void()>;

class Scene : public forms::View {
 public:
  virtual void shown() {}        // the curtain has opened, so the scene can start
  virtual void interrupted() {}  // a question that concerns the whole game covers the scene, so battles pause
  virtual void leaving() {}      // the player leaves the scene or quits the game; save or end what is under way
};

// --- requests ---

struct Title {
  // Pages of the title screen's save box (`LoginSaveBox`). `OnlineAlone` is the online page without the button that
  // registers or logs out.
  enum Page { Local, Online, OnlineAlone };
  bool showDirectly = true;  // if false, the title screen appears only when the splash has faded
  Page page = Local;
};

enum class Page { Stages, Shop, Techs, Bestiary, OldChallenges, Achievements, Versus, Challenges, Levels, Count };
struct Menu {
  Page page = Page::Stages;
  int stage = -1;     // the menu's home page shows the levels of this stage; -1: the list of stages
  int detail = -1;    // the tab or item that the page shows first; its meaning depends on the page
  bool music = true;  // plays the title music, unless it is playing already
};

// The profile to open, and the page of the menu to show then.
struct Profile {
  int mode = -1;             // difficulty mode; -1: the stored one
  std::string account = {};  // account name; empty for the local slot
  Page page = Page::Stages;
  Done covered = {};  // called when the curtain has closed
};

struct Battle {
  int stage = 0, level = 0;
  arena::Mode::Kind mode = arena::Mode::Campaign;
  int picture = 0;              // which of its two images the curtain shows: 0 or 1
  std::vector<int> items = {};  // items that the player has bought for a run of the challenge
};

// Functions that are called while one scene replaces another, in this order.
struct SwitchCallbacks {
  // The old scene is still visible. It stays until `first` calls the function that it receives.
  std::function<void(Done)> first = {};
  Done covered = {};  // the curtain is closed, and the old scene has been removed
  // Loading the new scene begins when `beforeLoading` calls the function that it receives.
  std::function<void(Done)> beforeLoading = {};
  Done built = {};  // the new scene is ready, but the curtain is still closed
  Done shown = {};  // the new scene is visible; not called if a further scene was requested meanwhile
};

// --- changing the scene ---

// Opens the title screen when the game starts, without a curtain.
void gotoFormLogin(const Title& request, Done built = {});
// Does nothing if the menu is already shown or requested, or if the game is returning to the title screen.
void gotoHudMenuMain(const Menu& request, SwitchCallbacks callbacks = {});
void returnBackToMenuForm(Page page, int stage);   // after a battle
inline void returnBackToMenuFormShop(int stage) {  // opens the shop at its first goods
  gotoHudMenuMain({.page = Page::Shop, .stage = stage, .detail = 0});
}
void returnFromBattle(int stage);  // returns to the page on which the battle was chosen
void enterGemSceneAction(const Battle& request, SwitchCallbacks callbacks = {});
void replayBattle();                                // starts the last level again, as a campaign battle
void exitGameView(SwitchCallbacks callbacks = {});  // closes the profile and returns to the title screen
void openCurtain();                                 // called by scenes that have set `opensCurtain` to false

Scene* current();
bool isInHudMenu();  // whether the menu is shown, and no curtain hides it

// Sent behind the curtain when the profile has been closed. Modules that hold data of the player clear it then.
base::Signal<>& playerLeft();
inline Title::Page CACHE_LOGIN_TYPE = Title::Local;  // the page on which the title screen opens next time

// Calls `next` if the service confirms that the account is still logged in; otherwise the player sees a message. Calls
// it immediately if no account is logged in, or if the settings don't require the check.
void checkOnlineIfNeed(Done next);

}  // namespace scenes
