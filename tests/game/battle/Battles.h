/*
 * Provides the fixture on which battle tests run: it loads the tables and the player, opens
 * levels, and simulates fingers on the stage. `openLevel` stops as soon as the scene is built,
 * while `play` goes on until the board takes moves. Time passes only through `run`, which `until`
 * and `touch` call, so helpers that send input also move the battle forward a little.
 */
#pragma once
#include "Forms.h"
#include "base/Join.h"
#include "engine/core/GameEnds.h"
#include "game/battle/GemScene.h"
#include "game/scenes/Services.h"
#include "game/scenes/Switch.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataTechLine.h"
#include "rules/tables/ExcelFileDataManager.h"

using battle::Battle;
using platform::Finger;

// Opens battles with the packed content, by default the first level. Lessons are switched off.
struct Battles : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
    config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
    bool ready = false;
    // The callback reports that the tables have been loaded, and `until` keeps the program running
    // up to then. The player is opened only after that.
    base::Join join(scope, "tables", [&] { ready = true; });
    tables::ExcelFileDataManager::load(join);
    join.go();
    until([&] { return ready; });
    profile::Player::open();
  }
  void TearDown() override {
    // The scene goes first, while the services and tables that it may use are still there. What
    // follows resets global state, so that the next test starts afresh.
    if (auto* scene = scenes::current()) scene->dispose();
    core::gameEnds().send();
    scenes::services() = {};
    profile::ui() = {};
    profile::Player::destroy();
    config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
    tables::DataLanxScene::instance().dispose();
    tables::DataLanxUnit::instance().dispose();
    tables::DataLanxMagic::instance().dispose();
    tables::DataTechLine::instance().dispose();
    Forms::TearDown();
  }
  static base::Ref<Battle> makeBattle(battle::Result result = {}) {
    auto battle = base::make<Battle>(Battle::Options{});
    battle->judge->decide(result);
    return battle;
  }
  void openLevel(int level = 0) {
    bool built = false;
    scenes::addScene(base::make<battle::GemScene>(scenes::Battle{.level = level}, [&] { built = true; }));
    until([&] { return built; });
    // The scene is added without the usual transition, so the fixture itself has to say that it is
    // visible.
    scenes::current()->shown();
  }
  // Opens a level and waits until the player can move.
  Battle& play(int level = 0) {
    openLevel(level);
    waitForBoard();
    return *Battle::current();
  }
  void waitForBoard() {
    until([] { return Battle::current()->takesMoves(); });
  }
  static base::Point middleOf(board::Cell cell) { return board::GemCoord::getStandLocFromCoord(cell); }
  // An object with this name must be on the stage, since the result of `find` isn't checked.
  base::Point middleOf(const char* name) {
    const base::Rect box = find(stage, name)->stageBounds();
    return {box.x + box.width / 2, box.y + box.height / 2};
  }
  // Fills the board so that a swap of `kFrom` and `kTo` makes the only possible match. The second one stays at rest.
  static constexpr board::Cell kFrom{5, 3}, kTo{5, 2};
  static void layGems() {
    // Six rows of seven colors. The last row is 4404123, so swapping columns 2 and 3 turns it into
    // 4440123, with three 4s in a row.
    constexpr std::string_view kColors = "012345034501230123450345012301234504404123";
    board::GemMapData& board = *Battle::current()->board;
    for (const auto& gem : board.getMapData())
      board.resetGemType(*gem, kColors[board::Patterns::index(gem->cell)] - '0', board::ModelGem::Plain);
  }
  void makeTheMove() { drag(middleOf(kFrom), middleOf(kTo)); }
  static void wiltFlower() { Battle::current()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(99999); }
  template <class Condition>
  void until(Condition condition) {
    // Gives up after 600 steps of 50 ms, or 30 seconds. The condition is evaluated once more at
    // the end, so it shouldn't change anything. A failure leaves only this function, and the
    // caller goes on.
    for (int i = 0; i < 600 && !condition(); ++i) run(50);
    ASSERT_TRUE(condition());
  }
  void until(const char* shown) {
    until([&] { return find(stage, shown); });
  }
  void touch(Finger change, base::Point at, int finger = 0) {
    platform::App::touch(finger, change, at);
    run(10);
  }
  using Forms::tap;
  void tap(base::Point at, double heldMs = 10) {
    touch(Finger::Down, at);
    // `touch` already runs for 10 ms, so `heldMs` must be at least 10.
    run(heldMs - 10);
    touch(Finger::Up, at);
  }
  void drag(base::Point from, base::Point to) {
    touch(Finger::Down, from);
    for (auto change : {Finger::Move, Finger::Up}) touch(change, to);
  }
  // Returns a visible object of this type at this position, or null.
  template <class View>
  static View* findAt(base::Point at, platform::DisplayObject* object) {
    // A hidden container hides its children too, so they aren't searched.
    if (!object->visible() || object->alpha() <= 0) return nullptr;
    if (auto* view = dynamic_cast<View*>(object))
      return std::hypot(view->x() - at.x, view->y() - at.y) < 2 ? view : nullptr;
    auto* container = dynamic_cast<platform::Container*>(object);
    for (int i = 0; container && i < container->numChildren(); ++i)
      if (auto* found = findAt<View>(at, container->childAt(i))) return found;
    return nullptr;
  }
  base::Scope scope;
};
