#include "Forms.h"
#include "base/Join.h"
#include "engine/core/GameEnds.h"
#include "game/battle/GemScene.h"
#include "game/battleui/FormChallengeResult.h"
#include "game/challenge/ChallengeLook.h"
#include "game/scenes/Services.h"
#include "game/scenes/Switch.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataTechLine.h"
#include "rules/tables/ExcelFileDataManager.h"

using namespace battleui;
using battle::Battle;
using platform::Finger;

// Battles with the packed content, on the first level unless a test chooses another one. Lessons are switched off.
struct Battles : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
    config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
    bool ready = false;
    base::Join join(life, "tables", [&] { ready = true; });
    tables::ExcelFileDataManager::load(join);
    join.go();
    until([&] { return ready; });
    profile::Player::open();
  }
  void TearDown() override {
    if (auto* scene = scenes::current()) scene->dispose();
    core::gameEnds().send();
    scenes::services() = {};
    profile::Player::destroy();
    config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
    config::ConfigDynamic::IS_HERO_PLACEMENT_OPEN = false;
    tables::DataLanxScene::instance().dispose();
    tables::DataLanxUnit::instance().dispose();
    tables::DataLanxMagic::instance().dispose();
    tables::DataTechLine::instance().dispose();
    Forms::TearDown();
  }
  static base::Ref<Battle> fight(battle::Result result = {}) {
    auto battle = base::make<Battle>(Battle::Options{});
    battle->judge->decide(result);
    return battle;
  }
  static Battle* running() { return static_cast<Battle*>(arena::Arena::current()); }
  void enter(int level = 0) {
    bool built = false;
    scenes::place(base::make<battle::GemScene>(scenes::Battle{.level = level}, [&] { built = true; }));
    until([&] { return built; });
    scenes::current()->shown();
  }
  // Opens the first level and waits until the board accepts moves.
  board::GemMapData& play() {
    enter();
    until([] { return running()->runs(battle::Board); });
    return *running()->board;
  }
  template <class Condition>
  void until(Condition condition) {
    for (int i = 0; i < 600 && !condition(); ++i) run(50);
    ASSERT_TRUE(condition());
  }
  void touch(Finger change, base::Point at) {
    platform::App::touch(0, change, at);
    run(10);
  }
  base::Scope life;
};

TEST_F(Battles, EndAtAnyMoment) {
  auto end = [] { scenes::current()->dispose(); };
  auto none = [](auto...) {};
  endAtAnyMoment({
      {"banner", [&] { FormStageStart::show(fight(), none); }, endForms},
      {"play on?", [&] { FormRebornGuide::show(none, none); }, endForms},
      {"result", [&] { FormBattleResult::show(fight(battle::Result::Won), none); }, endForms},
      {"scene", [&] { enter(); }, end},
      {"won scene",
       [&] {
         enter();
         running()->judge->playerWin();
       },
       end},
      {"lost scene",
       [&] {
         enter();
         running()->judge->playerLoss();
         run(1500);
         key(platform::key::kBack);
       },
       end},
      {"heroes",
       [&] {
         config::ConfigDynamic::IS_HERO_PLACEMENT_OPEN = true;
         enter();
       },
       end},
  });
}

TEST_F(Battles, WithoutMovesOrFightersTimeFlies) {
  enter(9);
  until([] { return running()->runs(battle::Lane) && running()->board->clickEnable(); });
  auto passed = [&] {
    double before = running()->laneTime.now();
    run(500);
    return running()->laneTime.now() - before;
  };
  EXPECT_NEAR(passed(), 500, 100);
  running()->board->steps.decreaseGemSteps(99);
  EXPECT_GT(passed(), 1500);
  auto bringsNurse = [&](int damage) {
    running()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(damage);
    return find(stage, "nurse") != nullptr;
  };
  EXPECT_FALSE(bringsNurse(2000)) << "the nurse could only delay a certain defeat";
  running()->summon({.kind = 1, .from = arena::Spot::Patient});
  run(1000);
  EXPECT_TRUE(bringsNurse(10));
  EXPECT_NEAR(passed(), 500, 100);
  running()->lane->knockBack(*running()->lane->getFrontUnit(arena::Side::Right));
  EXPECT_NEAR(passed(), 500, 100) << "a soldier who was knocked back still counts";
}

// The gem moves along the axis on which the finger has moved further, as soon as that is at least 5 units.
TEST_F(Battles, ADragSwaps) {
  using board::Cell, board::GemCoord;
  auto& board = play();
  struct Case {
    base::Point way;
    Cell to;
  };
  for (const Case& c :
       {Case{{5, -5}, {2, 4}}, Case{{4, -5}, {1, 3}}, Case{{-5, 2}, {2, 2}}, Case{{0, 30}, {3, 3}},
        Case{{3, 3}, {2, 3}}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.way.x, c.way.y));
    until([&] { return board.clickEnable(); });
    base::Ref<board::ModelGem> gem = board.gem({2, 3});
    base::Point from = GemCoord::getStandLocFromCoord({2, 3});
    touch(Finger::Down, from);
    touch(Finger::Move, from + c.way);
    EXPECT_EQ(gem->cell, c.to);
    touch(Finger::Up, from + c.way);
  }
}

TEST_F(Battles, TheNewestOfTwoThumbsCounts) {
  using board::GemCoord;
  auto& board = play();
  base::Ref<board::ModelGem> gem = board.gem({2, 3});
  auto press = [&](int finger, board::Cell cell) {
    platform::App::touch(finger, Finger::Down, GemCoord::getStandLocFromCoord(cell));
    run(10);
  };
  press(1, {2, 3});
  press(2, {3, 3});
  EXPECT_EQ(gem->cell, (board::Cell{3, 3}));
}

TEST_F(Battles, TheEyeGivesItsHintWhileTheOtherThumbPlays) {
  play();
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 1;
  int mana = running()->lane->mana.mp();
  base::Rect eye = find(stage, "eye")->stageBounds();
  auto thumb = [&](int finger, Finger change, base::Point at) {
    platform::App::touch(finger, change, at);
    run(10);
  };
  base::Point onEye{eye.x + eye.width / 2, eye.y + eye.height / 2},
      onCell = board::GemCoord::getStandLocFromCoord({2, 3});
  thumb(1, Finger::Down, onEye);
  thumb(2, Finger::Down, onCell);
  thumb(2, Finger::Up, onCell);
  thumb(1, Finger::Up, onEye);
  EXPECT_EQ(running()->lane->mana.mp(), mana - 1);
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
}

TEST_F(Battles, NoHammerIsAimedOverThePauseMenu) {
  enter(14);
  until([] { return running()->runs(battle::Board); });
  key(platform::key::kBack);
  auto& powers = running()->powers;
  // As if the player had taken the hammer in the same frame as the pause.
  ASSERT_EQ(powers.use(battle::Powers::KnockHammer), battle::Powers::Answer::Done);
  run(50);
  EXPECT_FALSE(powers.isKnockingHammer());
  EXPECT_TRUE(running()->isGamePaused());
  key(platform::key::kBack);
  EXPECT_FALSE(running()->isGamePaused());
}

// Once the player has chosen a gem for the hammer, it is hit, even if the player taps somewhere else or pauses the game
// meanwhile. A finger that was already down on another gem can't move that gem.
TEST_F(Battles, ABlowInTheAirCounts) {
  using board::Cell, board::GemCoord;
  enter(14);
  until([] { return running()->runs(battle::Board) && running()->board->clickEnable(); });
  auto& powers = running()->powers;
  base::Ref<board::ModelGem> dragged = running()->board->gem({2, 3}), struck = running()->board->gem({5, 5});
  base::Point from = GemCoord::getStandLocFromCoord({2, 3});
  touch(Finger::Down, from);
  powers.freeItemUses = 1;
  ASSERT_EQ(powers.use(battle::Powers::KnockHammer), battle::Powers::Answer::Done);
  run(50);
  touch(Finger::Move, from + base::Point{0, 30});
  EXPECT_EQ(dragged->cell, (Cell{2, 3}));
  for (base::Point at : {GemCoord::getStandLocFromCoord(struck->cell), base::Point{800, 500}}) {  // beside the board
    platform::App::touch(1, Finger::Down, at);
    run(10);
    platform::App::touch(1, Finger::Up, at);
    run(50);
    EXPECT_TRUE(powers.isKnockingHammer() && struck->isValid());
  }
  key(platform::key::kBack);
  key(platform::key::kBack);
  run(50);
  EXPECT_FALSE(powers.isKnockingHammer() || struck->isValid() || powers.freeItemUses);
}

TEST_F(Battles, ASecondTapOnThePauseLeavesNobodysBattle) {
  scenes::services().menu.make = [this](const auto&, const auto& built) {
    note("left");
    built();
    return base::make<scenes::Scene>();
  };
  play();
  struct Case {
    double x, after;  // position of the tap, and ms between the back key and the tap
    const char* log;
  };
  // The first tap hits the menu button while it slides out, the second while it slides back, the third when it rests.
  for (const Case& c : {Case{870, 50, ""}, Case{830, 50, ""}, Case{840, 400, "left "}}) {
    key(platform::key::kBack);
    run(c.after);
    touch(Finger::Down, {c.x, 40});
    touch(Finger::Up, {c.x, 40});
    run(1500);
    EXPECT_EQ(log, c.log) << c.x;
  }
}

// Between the end of the battle and the result window, all offers are closed, and the player can't pause or leave.
TEST_F(Battles, OnceDecidedTheResultComes) {
  play();
  running()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  until([this] { return find(stage, "nurse"); });
  key(platform::key::kBack);
  run(500);
  config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
  running()->judge->playerWin();  // also ends the pause and the nurse's offer
  run(50);
  config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
  EXPECT_TRUE(profile::Progress::isStageGuided("researchOwed0"));  // saved before the result window opens
  key(platform::key::kBack);
  run(50);
  EXPECT_FALSE(find(stage, "nurse"));
  until([this] { return find(stage, "FormBattleResult"); });
}

TEST_F(Battles, TheOfferToPlayOnWaitsForWhoIsAway) {
  auto& clock = core::TickManager::instance();
  FormRebornGuide::show([] {}, [this] { note("given up"); });
  run(700);
  tap("btnCancelBack");  // ignored: the player may still be moving gems
  run(2300);
  clock.pause(core::TickManager::Background);
  run(30000);
  EXPECT_EQ(log, "");
  clock.resume(core::TickManager::Background);
  run(11000);
  EXPECT_EQ(log, "given up ");
}

// Checks where each button of the result window leads, and that a lost battle costs a heart.
TEST_F(Battles, AResultLeadsOn) {
  scenes::services().menu.make = [this](const scenes::Menu& wish, const auto& built) {
    note(fmt::format("page {} stage {} level {}", int(wish.page), wish.stage, wish.level));
    built();
    return base::make<scenes::Scene>();
  };
  scenes::services().battle(scenes::Mode::Campaign).make = [this](const scenes::Battle& wish, const auto& built) {
    note(fmt::format("battle {}", wish.level));
    return base::make<battle::GemScene>(wish, built);
  };
  struct Case {
    bool won;
    const char* button;
    const char* log;
    int energy;
  };
  for (const Case& c :
       {Case{true, "winOneMore", "battle 1 ", 0}, Case{true, "next", "page 0 stage 0 level -1 ", 0},
        Case{false, "loseAgain", "page 0 stage 0 level 1 ", 1}, Case{false, "loseExit", "page 0 stage 0 level -1 ", 1},
        Case{false, "upgrade", "page 2 stage 0 level -1 ", 1}}) {
    SCOPED_TRACE(c.button);
    scenes::enterGemSceneAction({.level = 1});
    until([] { return !scenes::isSwitching(); });
    int before = profile::EnergyManager::getInstance().getEnergyPoints();
    log.clear();
    c.won ? running()->judge->playerWin() : running()->judge->playerLoss();
    until([&] {
      if (find(stage, "btnCancelBack")) tap("btnCancelBack");
      return find(stage, c.button);
    });
    run(700);
    tap(c.button);
    until([&] { return !log.empty(); });
    EXPECT_EQ(log, c.log);
    EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), before - c.energy);
    until([] { return !scenes::isSwitching(); });
  }
}

TEST_F(Battles, GoOnWhenTheWordHasLanded) {
  play();
  profile::Player::addDiamond(battle::WinLossManager::kRebornPrice);
  running()->judge->playerLoss();
  until([this] { return find(stage, "btnConfirmBack"); });
  run(1000);
  tap("btnConfirmBack");
  until([] { return running()->judge->result() == battle::Result::None; });
  EXPECT_TRUE(running()->isGamePaused());
  run(1000);
  EXPECT_TRUE(running()->runs(battle::Whole));
}

// `leaving` is called twice if the program is closed while the curtain hides the battle.
TEST_F(Battles, CellsCountOnce) {
  using profile::Player;
  Player::change(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, [](base::Value& mode) { mode = 1; });
  play();
  running()->statistics.cancelled[1] = 5;
  for (int time = 0; time < 2; ++time) scenes::current()->leaving();
  EXPECT_EQ(profile::Statistics::getCellsCancelTotalCount(), 5);
}

TEST_F(Battles, ARunOfTheChallengeCountsHoweverItIsLeft) {
  using profile::Challenge, profile::Player;
  auto nothing = [](const auto&, const scenes::Done& built) {
    built();
    return base::make<scenes::Scene>();
  };
  scenes::services().menu.make = nothing;
  scenes::services().title.make = nothing;
  scenes::services().battle(scenes::Mode::Challenge).make = [](const scenes::Battle& wish, const auto& built) {
    return base::make<battle::GemScene>(wish, built, challenge::challengeLook());
  };
  const std::pair<const char*, std::function<void()>> kWays[] = {
      {"time", [] { running()->judge->increaseTimeRemain(-1'000'000); }},
      {"pause menu",
       [this] {
         tap("BtnLevelPause");
         run(500);
         tap("BtnMainMenu");
       }},
      {"menu", [] { scenes::gotoHudMenuMain({}); }},
      {"title", [] { scenes::exitGameView(); }}};
  int runs = 0;
  for (const auto& [what, leave] : kWays) {
    SCOPED_TRACE(what);
    scenes::enterGemSceneAction({.stage = 100, .mode = scenes::Mode::Challenge});
    until([] { return !scenes::isSwitching(); });
    until([] { return running()->runs(battle::Lane); });
    leave();
    run(6000);
    Player::open();
    EXPECT_EQ(Challenge::getVSChallengeCountTotal(0), ++runs);
    scenes::gotoHudMenuMain({});
    until([] { return !scenes::isSwitching(); });
  }
}

using BattlesEnd = Forms;
TEST_F(BattlesEnd, AlsoWhenTheirPicturesAreMissing) {
  install("assets/gemui_vexel");
  scenes::services().menu.make = [this](const auto&, const auto& built) {
    note("menu");
    built();
    return base::make<scenes::Scene>();
  };
  FormRebornGuide::show([] {}, [this] { note("given up"); });
  run(100);
  FormChallengeResult::show(battle::Run());
  run(3000);
  EXPECT_EQ(log, "given up menu ");
  scenes::services() = {};
}
