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
    base::Join join(scope, "tables", [&] { ready = true; });
    tables::ExcelFileDataManager::load(join);
    join.go();
    until([&] { return ready; });
    profile::Player::open();
  }
  void TearDown() override {
    if (auto* scene = scenes::current()) scene->dispose();
    core::gameEnds().send();
    scenes::services() = {};
    profile::ui() = {};
    profile::Player::destroy();
    config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
    config::ConfigDynamic::IS_HERO_PLACEMENT_OPEN = false;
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
    scenes::current()->shown();
  }
  // Opens the first level and waits until the board accepts moves.
  board::GemMapData& openBoard() {
    openLevel();
    until([] { return Battle::current()->runs(battle::Board); });
    return *Battle::current()->board;
  }
  static void wiltFlower() { Battle::current()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(99999); }
  template <class Condition>
  void until(Condition condition) {
    for (int i = 0; i < 600 && !condition(); ++i) run(50);
    ASSERT_TRUE(condition());
  }
  void touch(Finger change, base::Point at) {
    platform::App::touch(0, change, at);
    run(10);
  }
  // Returns a visible object of this type at this position, or null.
  template <class View>
  static View* findAt(base::Point at, platform::DisplayObject* object) {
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
