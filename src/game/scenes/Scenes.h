#pragma once
// Title screen, menu and battle: one of them stands at any time. Any room asks for the next one here, and need not know
// which room builds it:
//
//   scenes::gotoHudMenuMain({.page = scenes::Page::Shop});
//   scenes::enterGemSceneAction({.stage = 0, .level = 4});
//
// A room that builds a scene derives it from `Scene` and hands it in, with one row in `game/shell/Wiring.cpp`. The
// scene is made behind the curtain once its row's loads have ended, stands on the base layer, and calls `built` when it
// can be seen:
//
//   scenes::services().menu.make = [](const scenes::Menu& wish, scenes::Done built) {
//     return base::make<menu::HudMenuMain>(wish, built);
//   };
//   scenes::services().battle(scenes::Mode::Versus) = {
//       .load = [](const scenes::Battle& wish, const base::Life& life, scenes::Done done) { … },
//       .make = [](const scenes::Battle& wish, scenes::Done built) { return base::make<versus::Scene>(wish, built); },
//       .opens = false};
//
// A scene that nobody has handed in answers with a message, and nothing changes.
#include <functional>

#include "engine/forms/View.h"

namespace scenes {

using Done = std::function<void()>;

class Scene : public forms::View {
 public:
  virtual void shown() {}        // the curtain has gone: life begins
  virtual void interrupted() {}  // a question of the whole game lies over it: a battle stands still
  virtual void leaving() {}      // the player goes elsewhere: what was counted is saved
};

// --- what can be wished for ---

struct Title {
  enum Page { Local, Online, OnlineAlone };  // of the save box; on the last one there is nothing to register
  bool showDirectly = true;                  // shows the title at once, otherwise when the splash has gone
  Page page = Local;
};

enum class Page { Stages, Shop, Techs, Bestiary, OldChallenges, Achievements, Versus, Challenges, Levels };
struct Menu {
  Page page = Page::Stages;
  int stage = -1;      // the stage whose levels the page leads back to; -1 leads back to all stages
  int level = -1;      // among the levels: the one whose information opens, so that the player can try again
  int subStatus = -1;  // what the page is to show first; each page has numbers of its own
  bool music = true;   // plays the title music from its start
};

// Whose game begins, and on which page of the menu.
struct Profile {
  int mode = -1;             // of difficulty; -1: the stored one
  std::string account = {};  // none: the game of this device
  Page page = Page::Stages;
  Done covered = {};  // the curtain has closed
};

enum class Mode { Campaign, Versus, Challenge, Robot };
struct Battle {
  int stage = 0, level = 0;
  Mode mode = Mode::Campaign;
  int picture = 0;              // the picture on the curtain
  std::vector<int> items = {};  // items that the player has packed and paid for, for a run of the challenge
};

// What the code that asks for a scene wants to do on the way there.
struct Then {
  // Runs while the old scene is seen, which stays until the given function is called.
  std::function<void(Done)> first = {};
  Done covered = {};  // the old scene has gone
  // Runs behind the closed curtain; nothing loads until the given function is called.
  std::function<void(Done)> behind = {};
  Done built = {};  // the new one stands behind the curtain
  // The new scene is seen; not called when another switch was asked for meanwhile.
  Done shown = {};
};

// --- asking ---

// Opens the title screen when the game starts, without a curtain.
void gotoFormLogin(const Title& request, Done built = {});
// Does nothing in the menu or on the way there, nor on the way to the title.
void gotoHudMenuMain(const Menu& request, Then then = {});
void returnBackToMenuForm(Page page, int stage);  // after a battle
inline void returnBackToMenuFormShop(int stage) { returnBackToMenuForm(Page::Shop, stage); }
// Leads back to the page where the battle was chosen; and to the window of a level that was lost.
void returnFromBattle(int stage, int lostLevel = -1);
void enterGemSceneAction(const Battle& request, Then then = {});
void replayBattle();                // the same level, as a campaign battle
void exitGameView(Then then = {});  // leads to the title screen, and ends the profile
void uncover();                     // opens the curtain before a battle that doesn't open it by itself

Scene* current();
bool isTipFor(int tip);  // whether the curtain may show this tip: it only speaks of what the player has met
bool isInHudMenu();      // the menu is shown, and no curtain hides it

// Sent behind the curtain when the profile has ended. Code that keeps something of a player clears it then.
base::Signal<>& playerLeft();
inline Title::Page CACHE_LOGIN_TYPE = Title::Local;  // to which the title screen comes back

// Calls `next` once the account is known to be signed in, or at once where that isn't required.
void checkOnlineIfNeed(Done next);

}  // namespace scenes
