#pragma once
// Title screen, menu and battle: one of them stands at any time. Any room asks for the next one here, and need not know
// who builds it:
//
//   scenes::gotoHudMenuMain({.page = scenes::Page::Shop});
//   scenes::enterGemSceneAction({.stage = 0, .level = 4});
//
// Who builds a scene derives it from `Scene` and hands it in, with one row in `game/shell/Wiring.cpp`. It is made
// behind the curtain once its row's loads have ended, stands on the base layer, and calls `built` when it can be seen:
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
  bool showDirectly = true;  // else when the splash has gone
  int page = 0;              // of the save box
};

enum class Page { Stages, Shop, Techs, Bestiary, OldChallenges, Achievements, Versus, Challenges, Levels };
struct Menu {
  Page page = Page::Stages;
  int stage = -1;       // whose levels lie behind the page; -1: all stages
  int subStatus = -1;   // of the page, which knows what it means
  bool music = true;    // the title's, from its start
  int popupsAfter = 0;  // ms: what the page counts up is seen first
};

enum class Mode { Campaign, Versus, Challenge, Robot };
struct Battle {
  int stage = 0, level = 0;
  Mode mode = Mode::Campaign;
  int picture = 0;              // of the curtain
  std::vector<int> items = {};  // packed and paid for a run of the challenge
};

// What whoever asks does on the way.
struct Then {
  std::function<void(Done)> first = {};   // in sight of the old scene, which stays until this calls on
  Done covered = {};                      // the old scene has gone
  std::function<void(Done)> behind = {};  // the closed curtain; nothing loads until this calls on
  Done built = {};                        // the new one stands behind the curtain
  Done shown = {};                        // and is seen; never when another switch was asked for meanwhile
};

// --- asking ---

void gotoFormLogin(const Title& wish, Done built = {});  // at the start, without a curtain
// Nothing happens in the menu or on the way there, nor on the way to the title.
void gotoHudMenuMain(const Menu& wish, Then then = {});
void returnBackToMenuForm(Page page, int stage);  // after a battle
inline void returnBackToMenuFormShop(int stage) { returnBackToMenuForm(Page::Shop, stage); }
void returnFromBattle(int stage);  // to where it was chosen
void enterGemSceneAction(const Battle& wish, Then then = {});
void replayBattle();                // the same level, as a campaign battle
void exitGameView(Then then = {});  // to the title screen; the profile ends
void uncover();                     // of a battle that does not open by itself

Scene* present();
bool isTipFor(int tip);  // the curtain tells only of what the player has met
bool isInHudMenu();      // and no curtain before it

// Sent behind the curtain when the profile has ended: who keeps something of a player lets it go.
base::Signal<>& playerLeft();
inline int CACHE_LOGIN_TYPE = 0;  // the save box's page to come back to

// Goes on once the account is known to be signed in, where that is wanted.
void checkOnlineIfNeed(Done next);

}  // namespace scenes
