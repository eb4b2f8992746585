#include "Forms.h"
#include "Recording.h"
#include "base/Join.h"
#include "engine/core/GameEnds.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/battle/GemScene.h"
#include "game/battle/HazardViews.h"
#include "game/battle/ModelGemView.h"
#include "game/battle/ModelLanxView.h"
#include "game/battleui/Advice.h"
#include "game/battleui/FormChallengeResult.h"
#include "game/challenge/ChallengeBehavior.h"
#include "game/guide/GuideManager.h"
#include "game/scenes/Services.h"
#include "game/scenes/Switch.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataTechLine.h"
#include "rules/tables/ExcelFileDataManager.h"

using namespace battleui;
using battle::Battle;
using platform::Finger;
using texts::Text;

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
  static Battle* currentBattle() { return static_cast<Battle*>(arena::Arena::current()); }
  void openLevel(int level = 0) {
    bool built = false;
    scenes::addScene(base::make<battle::GemScene>(scenes::Battle{.level = level}, [&] { built = true; }));
    until([&] { return built; });
    scenes::current()->shown();
  }
  // Opens the first level and waits until the board accepts moves.
  board::GemMapData& openBoard() {
    openLevel();
    until([] { return currentBattle()->runs(battle::Board); });
    return *currentBattle()->board;
  }
  static void wiltFlower() { currentBattle()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(99999); }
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

TEST_F(Battles, EndAtAnyMoment) {
  auto end = [] { scenes::current()->dispose(); };
  auto none = [](auto...) {};
  endAtAnyMoment({
      {"banner", [&] { FormStageStart::show(makeBattle(), none); }, closeBattleForms},
      {"play on?", [&] { FormRebornGuide::show(none, none); }, closeBattleForms},
      {"result", [&] { FormBattleResult::show(makeBattle(battle::Result::Won), none); }, closeBattleForms},
      {"scene", [&] { openLevel(); }, end},
      {"won scene",
       [&] {
         openLevel();
         currentBattle()->judge->playerWin();
       },
       end},
      {"lost scene",
       [&] {
         openLevel();
         currentBattle()->judge->playerLoss();
         run(1500);
         pressKey(platform::key::kBack);
       },
       end},
      {"heroes",
       [&] {
         config::ConfigDynamic::IS_HERO_PLACEMENT_OPEN = true;
         openLevel();
       },
       end},
  });
}

// In levels with different goals, the player pauses the battle, and then matches three cells, one of which has a star.
// Meanwhile, a germ bites the flower.
TEST_F(Battles, ScreenShowsWhatAMoveDoes) {
  using board::Cell, board::GemCoord;
  for (const auto& [level, number] : {std::pair{0, "hpOwn"}, {3, "goalCount0"}, {9, "moves"}, {11, "clock"}}) {
    SCOPED_TRACE(number);
    openLevel(level);
    until([] { return currentBattle()->runs(battle::Board) && currentBattle()->board->clickEnable(); });
    Battle& battle = *currentBattle();
    for (bool isPaused : {true, false}) {
      pressKey(platform::key::kBack);
      EXPECT_EQ(battle.isGamePaused(), isPaused);
    }
    board::GemMapData& board = *battle.board;
    const auto& wanted = battle.scene().winRequirementData.appointCellTypes;
    const int color = wanted.empty() ? 0 : wanted[0].type;
    const Cell above{3, 2}, dragged{4, 2};
    for (Cell cell : {Cell{3, 0}, {3, 1}, dragged}) board.resetGemType(*board.gem(cell), color, 0);
    for (Cell cell : {above, {3, 3}}) board.resetGemType(*board.gem(cell), color ? 0 : 1, 0);
    battle.stars->placeStarOn({3, 0});
    const std::string before = textOf(number);
    EXPECT_NE(before, "");
    battle.lane->baseOf(arena::Side::Right)->takeDamageDirectly(10);
    touch(Finger::Down, GemCoord::getStandLocFromCoord(dragged));
    for (auto change : {Finger::Move, Finger::Up}) touch(change, GemCoord::getStandLocFromCoord(above));
    until([&] { return textOf(number) != before; });
    until([this] { return find(stage, "Blue"); });  // the star is on the shelf
    until([&] { return board.clickEnable() && battle.lane->hasSoldiers(); });
    run(1000);
    for (const auto& gem : board.getMapData()) {
      const auto* view = findAt<battle::ModelGemView>(gem->position(), stage);
      EXPECT_TRUE(view && view->color() == gem->type()) << gem->cell.row << ' ' << gem->cell.col;
    }
    EXPECT_TRUE(findAt<battle::ModelLanxView>(battle.lane->getFrontUnit(arena::Side::Right)->position(), stage));
    scenes::current()->dispose();
  }
}

TEST_F(Battles, CombosAndWishesComeAndGo) {
  auto& board = openBoard();
  board.combos.addCombos();
  for (const char* count : {"2", "3"}) {
    board.combos.addCombos();
    run(300);
    EXPECT_EQ(textOf("combos"), count);
  }
  currentBattle()->hazards->wishes.needCombos(9, 1000, {0, {}, 0});
  run(500);
  EXPECT_TRUE(find(stage, "requestTime"));
  run(1500);
  EXPECT_FALSE(find(stage, "requestTime"));
}

// The flu on a gem and a back board show how many turns are left. The number disappears with the back board.
TEST_F(Battles, TurnsThatAreLeftAreCountedDown) {
  openBoard();
  auto& hazards = *currentBattle()->hazards;
  const hazards::Outcome none(0, {}, 0);
  hazards.afflictions.addInfluenzaDirectly({2, 3}, 9, none);
  hazards.backBoards.makeBackBoardDirectly({5, 4}, hazards::ModelBackBoard::BACKBOARD_WARDROBE, 1, 5, none);
  std::function<std::string(platform::DisplayObject*)> numbers = [&](auto* object) {
    if (auto* number = dynamic_cast<battle::RoundsView*>(object)) return number->text();
    std::string all;
    if (auto* container = dynamic_cast<platform::Container*>(object))
      for (int i = 0; i < container->numChildren(); ++i) all += numbers(container->childAt(i));
    return all;
  };
  for (const char* shown : {"95", "84"}) {
    run(100);
    EXPECT_EQ(numbers(stage), shown);
    hazards.afflictions.onTurnEnded();
    hazards.backBoards.onTurnEnded();
  }
  hazards.backBoards.strike(std::array{board::Cell{5, 4}});
  run(1000);
  EXPECT_EQ(numbers(stage), "7");
}

TEST_F(Battles, PauseMenuLowersTheMusicAndSilencesTheGame) {
  using profile::Player;
  Player::initCommonSystemInfo({});
  openBoard();
  until([] { return media::SoundManager::getInstance().positionOfBGM() > 0; });
  auto loudness = [this] {
    const std::string file = (folder / "music.wav").string();
    run(1000);  // until the volume has changed
    platform::Mixer::record(file);
    run(3000);
    platform::Mixer::record("");
    return std::ranges::max(Recording(file).samples);
  };
  scenes::current()->interrupted();  // by a question, for example because the player has been logged out
  EXPECT_TRUE(currentBattle()->isGamePaused());
  const int paused = loudness();
  pressKey(platform::key::kBack);
  EXPECT_GT(loudness(), paused * 1.5);
  pressKey(platform::key::kBack);
  run(500);
  for (int volume : {0, 1}) {
    tap("BtnMusicOpen");
    EXPECT_EQ(std::pair(Player::bgMusicVolume(), Player::effectMusicVolume()), std::pair(1. * volume, 1. * volume));
  }
}

TEST_F(Battles, SpeedUpWithoutMovesAndSoldiers) {
  openLevel(9);
  until([] { return currentBattle()->runs(battle::Lane) && currentBattle()->board->clickEnable(); });
  auto passedLaneTime = [&] {
    double before = currentBattle()->laneTime.now();
    run(500);
    return currentBattle()->laneTime.now() - before;
  };
  EXPECT_NEAR(passedLaneTime(), 500, 100);
  currentBattle()->board->steps.decreaseGemSteps(99);
  EXPECT_GT(passedLaneTime(), 1500);
  EXPECT_EQ(textOf("toast"), Text::TEXT_CELL_MOVES_NOT_ENOUGH);
  auto bringsNurse = [&](int damage) {
    currentBattle()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(damage);
    return find(stage, "nurse") != nullptr;
  };
  EXPECT_FALSE(bringsNurse(2000)) << "the nurse could only delay a certain defeat";
  currentBattle()->summon({.kind = 1, .from = arena::Spot::Patient});
  run(1000);
  EXPECT_EQ(textOf("toast"), Text::TEXT_CELL_MOVES_UP_TO_FIGHTERS);
  EXPECT_TRUE(bringsNurse(10));
  EXPECT_NEAR(passedLaneTime(), 500, 100);
  currentBattle()->lane->knockBack(*currentBattle()->lane->getFrontUnit(arena::Side::Right));
  EXPECT_NEAR(passedLaneTime(), 500, 100) << "a soldier who was knocked back still counts";
}

TEST_F(Battles, SayEachTimeThatNoMovesAreLeft) {
  openLevel(9);
  until([] { return currentBattle()->runs(battle::Lane) && currentBattle()->board->clickEnable(); });
  auto& steps = currentBattle()->board->steps;
  for (int time : {1, 2}) {
    steps.decreaseGemSteps(steps.maxGemSteps());
    run(500);
    EXPECT_EQ(textOf("toast"), Text::TEXT_CELL_MOVES_NOT_ENOUGH) << time;
    forms::clearToasts();
    steps.increaseGemSteps(1);  // a star brings new moves
    run(100);
  }
}

TEST_F(Battles, DefeatSaysWhy) {
  struct Case {
    int moves, damage;
    const std::string& reason;
  };
  for (const Case& c :
       {Case{1, 9999, Text::TEXT_LOSE_FLOWER_WILTED}, Case{0, 9999, Text::TEXT_LOSE_NO_MOVES},
        Case{1, 0, Text::TEXT_LOSE_TIME_OVER}}) {
    openLevel(9);
    until([] { return currentBattle()->runs(battle::Lane); });
    auto& steps = currentBattle()->board->steps;
    steps.decreaseGemSteps(steps.maxGemSteps() - c.moves);
    currentBattle()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(c.damage);
    currentBattle()->judge->playerLoss();
    FormBattleResult::show(currentBattle(), [](auto...) {});
    until([this] { return find(stage, "reason"); });
    EXPECT_EQ(textOf("reason"), c.reason);
    scenes::current()->dispose();
  }
}

// The frame of a magic is bright while the player can use it. The button flashes when that becomes possible, and when
// the first germ bites the flower after a while.
TEST_F(Battles, MagicShowsThatItIsReady) {
  openLevel(3);
  until([] { return currentBattle()->runs(battle::Lane); });
  Battle& battle = *currentBattle();
  auto& box = dynamic_cast<platform::Container&>(*find(stage, "IconMagic_0"));
  auto& button = dynamic_cast<platform::Container&>(*box.childAt(0));
  auto freezer = [&, partCount = button.numChildren()] {
    run(50);
    std::string look = find(&button, "iconEdgeReady") ? "bright" : "plain";
    if (button.numChildren() > partCount) look += ", flashes";
    run(900);  // until the flash has faded
    return look;
  };
  auto bite = [&] { battle.lane->baseOf(arena::Side::Right)->takeDamageDirectly(10); };
  EXPECT_EQ(freezer(), "bright");
  battle.lane->mana.useMagic(20);
  EXPECT_EQ(freezer(), "plain");
  battle.lane->mana.recoverMp(20);
  EXPECT_EQ(freezer(), "bright, flashes");
  run(8000);
  bite();
  EXPECT_EQ(freezer(), "bright, flashes");
  bite();
  EXPECT_EQ(freezer(), "bright");
  battle.powers.use(battle::Powers::Freezer);
  battle.lane->mana.recoverMp();
  EXPECT_EQ(freezer(), "plain");
  battle.powers.refund(battle::Powers::Freezer);
  EXPECT_EQ(freezer(), "bright, flashes");
  battle.judge->playerWin();
  EXPECT_EQ(freezer(), "plain");
}

// The gem moves along the axis on which the finger has moved further, as soon as that is at least 5 units.
TEST_F(Battles, DragSwapsGems) {
  using board::Cell, board::GemCoord;
  auto& board = openBoard();
  struct Case {
    base::Point movement;
    Cell to;
  };
  for (const Case& c :
       {Case{{5, -5}, {2, 4}}, Case{{4, -5}, {1, 3}}, Case{{-5, 2}, {2, 2}}, Case{{0, 30}, {3, 3}},
        Case{{3, 3}, {2, 3}}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.movement.x, c.movement.y));
    until([&] { return board.clickEnable(); });
    base::Ref<board::ModelGem> gem = board.gem({2, 3});
    base::Point from = GemCoord::getStandLocFromCoord({2, 3});
    touch(Finger::Down, from);
    touch(Finger::Move, from + c.movement);
    EXPECT_EQ(gem->cell, c.to);
    touch(Finger::Up, from + c.movement);
  }
}

// A forgotten selection doesn't spoil the next drag: if swapping the selected gem with the pressed neighbor is no move,
// the finger can still drag that neighbor.
TEST_F(Battles, NeighborOfSelectionCanBeDragged) {
  using board::Cell, board::GemCoord;
  auto& board = openBoard();
  Cell selected{1, 0};
  while (board.isMove(*board.gem(selected), *board.gem({1, selected.col + 1}))) ++selected.col;
  Cell neighbor{1, selected.col + 1};
  base::Point at = GemCoord::getStandLocFromCoord(neighbor);
  base::Ref<board::ModelGem> gem = board.gem(neighbor);
  for (const auto& [movement, to] : {std::pair{base::Point{}, selected}, {base::Point{0, 30}, Cell{2, neighbor.col}}}) {
    until([&] { return board.clickEnable(); });
    touch(Finger::Down, GemCoord::getStandLocFromCoord(selected));
    touch(Finger::Up, GemCoord::getStandLocFromCoord(selected));
    touch(Finger::Down, at);
    EXPECT_EQ(gem->cell, neighbor);
    touch(Finger::Move, at + movement);
    touch(Finger::Up, at + movement);
    EXPECT_EQ(gem->cell, to);
  }
}

TEST_F(Battles, NothingIsSelectedAfterADrag) {
  using board::Cell, board::GemCoord;
  auto& board = openBoard();
  Cell dragged{1, 0};
  while (board.isMove(*board.gem(dragged), *board.gem({1, dragged.col + 1}))) ++dragged.col;
  const base::Point from = GemCoord::getStandLocFromCoord(dragged), to = from + base::Point{GemCoord::GAP_X, 0};
  touch(Finger::Down, from);
  for (auto change : {Finger::Move, Finger::Up}) touch(change, to);
  until([&] { return board.clickEnable(); });
  base::Ref<board::ModelGem> neighbor = board.gem({1, dragged.col + 1});
  for (auto change : {Finger::Down, Finger::Up}) touch(change, to);
  EXPECT_EQ(neighbor->cell, (Cell{1, dragged.col + 1})) << "the tap has swapped it with the dragged gem";
}

TEST_F(Battles, TwoFingersCanSwapNeighbors) {
  using board::GemCoord;
  auto& board = openBoard();
  base::Ref<board::ModelGem> gem = board.gem({2, 3});
  auto pressCell = [&](int finger, board::Cell cell) {
    platform::App::touch(finger, Finger::Down, GemCoord::getStandLocFromCoord(cell));
    run(10);
  };
  pressCell(1, {2, 3});
  pressCell(2, {3, 3});
  platform::App::touch(2, Finger::Up, GemCoord::getStandLocFromCoord({3, 3}));
  run(10);
  EXPECT_EQ(gem->cell, (board::Cell{3, 3}));
}

// A finger that takes a sun can go on to drag the gem below it. If it only taps, another finger can still drag its gem.
TEST_F(Battles, SunsDontSpoilDrags) {
  using board::Cell, board::GemCoord;
  auto& board = openBoard();
  auto move = [&](int finger, Finger change, base::Point at) {
    platform::App::touch(finger, change, at);
    run(10);
  };
  const base::Point onSun = GemCoord::getStandLocFromCoord({2, 3}), onGem = GemCoord::getStandLocFromCoord({4, 1}),
                    down{0, 30}, slip{0, 10};
  for (bool isTap : {false, true}) {
    until([&] { return board.clickEnable(); });
    board.suns.hangSun(onSun);
    base::Ref<board::ModelSunshine> sun = board.suns.suns().back();
    run(100);
    base::Ref<board::ModelGem> belowSun = board.gem({2, 3}), other = board.gem({4, 1});
    move(1, Finger::Down, onGem);
    move(2, Finger::Down, onSun);
    EXPECT_TRUE(sun->isTaken());
    run(1000);  // the sun disappears, and the finger stays where it is
    move(2, Finger::Move, onSun + (isTap ? slip : down));
    EXPECT_EQ(belowSun->cell, (Cell{isTap ? 2 : 3, 3}));
    move(2, Finger::Up, onSun + (isTap ? slip : down));
    until([&] { return board.clickEnable(); });
    move(1, Finger::Move, onGem + down);
    EXPECT_EQ(other->cell, (Cell{5, 1}));
    move(1, Finger::Up, onGem + down);
  }
}

TEST_F(Battles, HintButtonWorksWhileAnotherFingerPlays) {
  openBoard();
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 1;
  int mana = currentBattle()->lane->mana.mp();
  base::Rect eye = find(stage, "eye")->stageBounds();
  auto moveFinger = [&](int finger, Finger change, base::Point at) {
    platform::App::touch(finger, change, at);
    run(10);
  };
  base::Point onEye{eye.x + eye.width / 2, eye.y + eye.height / 2},
      onCell = board::GemCoord::getStandLocFromCoord({2, 3});
  moveFinger(1, Finger::Down, onEye);
  moveFinger(2, Finger::Down, onCell);
  moveFinger(2, Finger::Up, onCell);
  moveFinger(1, Finger::Up, onEye);
  EXPECT_EQ(currentBattle()->lane->mana.mp(), mana - 1);
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
}

// Outside a task, a tap only turns the page of a lesson, and a long press only explains the button.
TEST_F(Battles, ButtonsUseNothingUpWhileALessonIsRead) {
  using battle::Powers, guide::GuideManager;
  constexpr int kSceneScript = 10009;  // two texts, and first a speaker on the left, away from the buttons
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 1;
  openLevel(14);
  until([] { return currentBattle()->runs(battle::Board) && currentBattle()->board->clickEnable(); });
  Battle& battle = *currentBattle();
  battle.lane->mana.useMagic(1);  // otherwise a bottle would be of no use
  auto state = [&] {
    return std::tuple(battle.lane->mana.mp(), battle.powers.freeItemUses, battle.powers.isHoldingHammer());
  };
  auto press = [&](const char* name, double ms) {
    const base::Rect box = find(stage, name)->stageBounds();
    for (auto change : {Finger::Down, Finger::Up}) {
      platform::App::touch(1, change, {box.x + box.width / 2, box.y + box.height / 2});
      run(change == Finger::Down ? ms : 50);
    }
  };
  auto textOfLesson = [&] { return find(stage, "said") ? textOf("said") : ""; };
  for (const char* name : {"IconItem_0", "Action_01", "IconItem_2", "Action_00", "eye"}) {
    SCOPED_TRACE(name);
    GuideManager::getInstance(kSceneScript);
    run(3000);
    battle.powers.freeItemUses = 1;
    const auto before = state();
    const std::string text = textOfLesson();
    if (name[0] == 'I') {
      press(name, 1500);
      run(1000);
      EXPECT_EQ(textOfLesson(), text);
    }
    press(name, 50);
    run(1000);
    EXPECT_NE(textOfLesson(), text);
    EXPECT_EQ(state(), before);
    press(name, 50);
    EXPECT_FALSE(GuideManager::getExistInstance());
    battle.powers.freeItemUses = 1;
    press(name, 50);
    EXPECT_EQ(state(), before) << "the second tap of a double tap on the last page";
    run(1000);
    press(name, 50);
    EXPECT_NE(state(), before) << "it works again after the lesson";
    battle.powers.cancelKnockHammer();
    run(2000);
  }
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
}

// A power that changes cells has to wait while they fall. The tap isn't lost.
TEST_F(Battles, FlaskThatIsTappedWhileCellsFallWorksOnceTheyAreAtRest) {
  openLevel(14);
  until([] { return currentBattle()->runs(battle::Board) && currentBattle()->board->clickEnable(); });
  Battle& battle = *currentBattle();
  const auto magic = battle::Powers::Catalyzer;
  battle.board->blasts.remove(*battle.board->gem({5, 3}));
  run(50);
  ASSERT_TRUE(battle.powers.waitsForBoard(magic));
  tap("IconMagic_1");
  EXPECT_FALSE(battle.powers.isUsed(magic));
  until([&] { return battle.board->clickEnable(); });
  run(50);
  EXPECT_TRUE(battle.powers.isUsed(magic));
}

TEST_F(Battles, PausePutsTheHammerAway) {
  openLevel(14);
  until([] { return currentBattle()->runs(battle::Board); });
  pressKey(platform::key::kBack);
  auto& powers = currentBattle()->powers;
  // The player takes the hammer in the same frame in which the pause begins.
  ASSERT_EQ(powers.use(battle::Powers::KnockHammer), battle::Powers::Answer::Done);
  run(50);
  EXPECT_FALSE(powers.isHoldingHammer());
  EXPECT_TRUE(currentBattle()->isGamePaused());
  pressKey(platform::key::kBack);
  EXPECT_FALSE(currentBattle()->isGamePaused());
}

// Once the player has chosen a gem, the hammer hits it, even if the player taps somewhere else or pauses the game
// meanwhile. A finger that was already down on another gem can't move that gem.
TEST_F(Battles, HammerBlowCantBeInterrupted) {
  using board::Cell, board::GemCoord;
  openLevel(14);
  until([] { return currentBattle()->runs(battle::Board) && currentBattle()->board->clickEnable(); });
  auto& powers = currentBattle()->powers;
  base::Ref<board::ModelGem> dragged = currentBattle()->board->gem({2, 3}),
                             hitGem = currentBattle()->board->gem({5, 5});
  base::Point from = GemCoord::getStandLocFromCoord({2, 3});
  touch(Finger::Down, from);
  powers.freeItemUses = 1;
  ASSERT_EQ(powers.use(battle::Powers::KnockHammer), battle::Powers::Answer::Done);
  run(50);
  touch(Finger::Move, from + base::Point{0, 30});
  EXPECT_EQ(dragged->cell, (Cell{2, 3}));
  // The player taps the gem, and then a position beside the board.
  for (base::Point at : {GemCoord::getStandLocFromCoord(hitGem->cell), base::Point{800, 500}}) {
    platform::App::touch(1, Finger::Down, at);
    run(10);
    platform::App::touch(1, Finger::Up, at);
    run(50);
    EXPECT_TRUE(powers.isHoldingHammer() && hitGem->isValid());
  }
  pressKey(platform::key::kBack);
  pressKey(platform::key::kBack);
  run(50);
  EXPECT_FALSE(powers.isHoldingHammer() || hitGem->isValid() || powers.freeItemUses);
}

TEST_F(Battles, DoubleTapOnPauseDoesntLeaveTheBattle) {
  scenes::services().menu.make = [this](const auto&, const auto& built) {
    note("left");
    built();
    return base::make<scenes::Scene>();
  };
  openBoard();
  const int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
  struct Case {
    double x, delay;  // position of the tap, and ms between the back key and the tap
    const char* log;
  };
  // The first tap hits the menu button while it slides out, the second while it slides back, the third when it rests.
  for (const Case& c : {Case{870, 50, ""}, Case{830, 50, ""}, Case{840, 400, "left "}}) {
    pressKey(platform::key::kBack);
    run(c.delay);
    touch(Finger::Down, {c.x, 40});
    touch(Finger::Up, {c.x, 40});
    run(1500);
    EXPECT_EQ(log, c.log) << c.x;
  }
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts) << "the player has made no move";
}

TEST_F(Battles, BringTheNurseOnlyIfThePlayerCanUseHer) {
  struct {
    int newUses, diamonds;
    bool areGoalsMet, comes;
  } cases[] = {{0, 0, false, true}, {0, 0, true, false}, {1, 19, false, false}, {0, 20, false, true}};
  constexpr int kLevelWithGoals = 3, kNurse = profile::ItemConst::ITEM_ID_ADD_BLOOD_DIRECTLY;
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{} diamonds, goals met: {}", c.diamonds, c.areGoalsMet));
    openLevel(kLevelWithGoals);
    until([] { return currentBattle()->runs(battle::Lane); });
    profile::Statistics::addItemPurchasedStatis(kNurse, c.newUses);
    profile::Player::setDiamond(c.diamonds);
    if (c.areGoalsMet)
      for (int color = 0; color < board::ModelGem::kColors; ++color)
        currentBattle()->statistics.cancelled[board::ModelGem::getGemKey(color, 0)] = 99;
    currentBattle()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
    EXPECT_EQ(find(stage, "nurse") != nullptr, c.comes);
    scenes::current()->dispose();
  }
}

TEST_F(Battles, LessonsCanDisableANurseWhoComesLater) {
  openBoard();
  auto lesson = base::make<guide::GuideManager>(6);
  lesson->runScript("this.setAddBloodMouseEnable(false, 0).addPause();");
  currentBattle()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  until([this] { return find(stage, "nurse"); });
  run(2000);
  auto opensOffer = [this] {
    tap("nurse");
    run(500);
    return forms::FormConfirm::curConfirmNum() > 0;
  };
  EXPECT_FALSE(opensOffer());
  lesson->dispose();
  EXPECT_TRUE(opensOffer());
}

// Between the end of the battle and the result window, all offers are closed, and the player can't pause or leave.
TEST_F(Battles, OffersCloseBeforeTheResult) {
  openBoard();
  currentBattle()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  until([this] { return find(stage, "nurse"); });
  pressKey(platform::key::kBack);
  run(500);
  config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
  currentBattle()->judge->playerWin();  // also ends the pause and the nurse's offer
  run(50);
  config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
  EXPECT_TRUE(profile::Progress::hasFlag("researchOwed0"));  // the lesson on research is already saved as due
  pressKey(platform::key::kBack);
  run(50);
  EXPECT_FALSE(find(stage, "nurse"));
  until([this] { return find(stage, "FormBattleResult"); });
}

TEST_F(Battles, StarsLandOnTheBeatEvenIfTheMusicIsLate) {
  constexpr double kBeatMs = 60000. / 132, kTwoFramesMs = 40;
  auto& sounds = media::SoundManager::getInstance();
  sounds.setBgmVolume(0);  // the music plays silently, so that the stars can be heard
  bool loaded = false;
  sounds.initSoundEffects([&] { loaded = true; });
  until([&] { return loaded; });
  auto battle = makeBattle(battle::Result::Won);
  while (battle->starsWon() < 3) {
    battle->stars->onTurnEnded();
    if (auto* star = battle->stars->star()) star->gem->isRemoving = true;
  }
  FormBattleResult::show(battle, [](auto...) {});
  until([&] { return sounds.positionOfBGM() > 0; });
  sounds.pauseBGM();
  run(200);
  sounds.resumeBGM();
  const double start = sounds.positionOfBGM();
  const std::string file = (folder / "stars.wav").string();
  platform::Mixer::record(file);
  run(2500);
  platform::Mixer::record("");
  const std::vector<int> onsets = Recording(file).onsets();
  ASSERT_FALSE(onsets.empty());
  const double late = std::remainder(start + onsets[0], kBeatMs);
  EXPECT_GE(late, -1);
  EXPECT_LE(late, kTwoFramesMs);
  closeBattleForms();
}

TEST_F(Battles, OfferToContinueWaitsWhileTheGameIsInTheBackground) {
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
TEST_F(Battles, ResultButtonsLeadToTheirPages) {
  scenes::services().menu.make = [this](const scenes::Menu& request, const auto& built) {
    note(fmt::format(
        "page {} stage {} level {} detail {}", int(request.page), request.stage, request.level, request.detail));
    built();
    return base::make<scenes::Scene>();
  };
  scenes::services().battle(arena::Mode::Campaign).make = [this](const scenes::Battle& request, const auto& built) {
    note(fmt::format("battle {}", request.level));
    return base::make<battle::GemScene>(request, built);
  };
  profile::Player::setGold(60);  // for the research that the advice is about
  struct Case {
    bool won;
    const char* button;
    const char* log;
    int lostHearts;
    bool hasOneHeart = false;
  };
  for (const Case& c :
       {Case{true, "winOneMore", "battle 1 ", 0}, Case{true, "next", "page 0 stage 0 level -1 detail -1 ", 0},
        Case{true, "upgrade", "page 2 stage 0 level -1 detail -1 ", 0}, Case{false, "loseAgain", "battle 1 ", 1},
        Case{false, "loseExit", "page 0 stage 0 level -1 detail -1 ", 1},
        Case{false, "upgrade", "page 2 stage 0 level 1 detail 10000 ", 1},
        Case{false, "loseAgain", "page 0 stage 0 level 1 detail -1 ", 1, true}}) {
    SCOPED_TRACE(c.button);
    scenes::enterGemSceneAction({.level = 1});
    until([] { return !scenes::isSwitching(); });
    auto& energy = profile::EnergyManager::getInstance();
    if (c.hasOneHeart) {
      energy.reduceEnergyPoints(energy.getEnergyPoints() - 1);
      profile::Player::addDiamond(100);  // for new hearts
    }
    int before = energy.getEnergyPoints();
    log.clear();
    c.won ? currentBattle()->judge->playerWin() : wiltFlower();
    until([&] {
      if (find(stage, "btnCancelBack")) tap("btnCancelBack");
      return find(stage, c.button);
    });
    run(700);
    tap(c.button);
    until([&] { return !log.empty(); });
    EXPECT_EQ(log, c.log);
    EXPECT_EQ(energy.getEnergyPoints(), before - c.lostHearts);
    until([] { return !scenes::isSwitching(); });
  }
}

TEST_F(Battles, AdviseTheFreezerIfThePlayerCouldHaveUsedIt) {
  struct {
    bool isFreezerUsed;
    int manaLeft;
    bool isAdvised;
  } cases[] = {{false, 40, true}, {false, 39, false}, {true, 100, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{} mana left, freezer used: {}", c.manaLeft, c.isFreezerUsed));
    openLevel();
    until([] { return currentBattle()->runs(battle::Lane); });
    if (c.isFreezerUsed) currentBattle()->powers.use(battle::Powers::Freezer);
    lane::MpManager& mana = currentBattle()->lane->mana;
    mana.recoverMp();
    mana.useMagic(mana.mp() - c.manaLeft);
    wiltFlower();
    until([this] { return find(stage, "advice"); });
    EXPECT_EQ(textOf("advice") == Text::TEXT_LOSE_ADVICE_MAGIC, c.isAdvised) << textOf("advice");
    scenes::current()->dispose();
  }
}

// The levels of The Family cost 60, 105, 175, 280 and 430 CP, and those of Adrenaline 60, 90, 130, 190, 280 and 400.
TEST_F(Battles, AdviseResearchThatHelpsAndCanBePaid) {
  using profile::Progress, profile::TechConst;
  constexpr int kNone = -1, kFamily = 0, kFlower = 10000, kAntibiotic = 10004;
  enum Defeat { Wilted, WiltedDespiteMagic, OutOfMoves };
  struct {
    const char* what;
    int level, gold, family, flower;  // the player's research counts from 0
    Defeat defeat;
    int advised;
  } cases[] = {
      {"the flower comes first", 6, 400, 0, 0, Wilted, kFlower},
      {"the flower's research is ahead", 6, 400, 0, 1, Wilted, kFamily},
      {"only the flower's research can be paid, though it is ahead", 6, 400, 3, 4, Wilted, kFlower},
      {"only the soldiers' research can be paid", 6, 105, 0, 1, Wilted, kFamily},
      {"there are no soldiers", 12, 400, 0, 1, Wilted, kFlower},
      {"there are no soldiers, and the flower's research is too expensive", 12, 120, 0, 2, Wilted, kNone},
      {"missing moves weren't the flower's fault", 9, 400, 1, 0, OutOfMoves, kFamily},
      {"only the antibiotic's research can be paid", 11, 100, 1, 1, WiltedDespiteMagic, kAntibiotic},
      {"the player doesn't use magic", 11, 100, 1, 1, Wilted, kNone},
      {"the antibiotic isn't open yet", 2, 100, 1, 1, WiltedDespiteMagic, kNone},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    profile::Player::setGold(c.gold);
    Progress::setTechLevel(kFamily, c.family);
    Progress::setTechLevel(kFlower, c.flower);
    openLevel(c.level);
    until([] { return currentBattle()->runs(battle::Lane); });
    if (c.defeat == WiltedDespiteMagic) currentBattle()->powers.use(battle::Powers::Freezer);
    auto& steps = currentBattle()->board->steps;
    if (c.defeat == OutOfMoves) steps.decreaseGemSteps(steps.maxGemSteps());
    wiltFlower();
    EXPECT_EQ(adviseAfter(*currentBattle()).research, c.advised);
    scenes::current()->dispose();
  }
}

// The player has no gold, so only general advice is left. An old level can be won for gold only if it still pays well.
TEST_F(Battles, GeneralAdviceNeverComesTwiceInARow) {
  using profile::Progress;
  profile::Player::setGold(0);
  for (int level : {1, 2}) Progress::openStageLevel(0, level);
  for (int wins : {0, 1, 3}) {
    Progress::setStageLevel(0, 0, 1, wins);
    int advisedGold = 0;
    std::string last;
    for (int defeat = 0; defeat < 6; ++defeat) {
      openLevel(1 + defeat % 2);
      until([] { return currentBattle()->runs(battle::Lane); });
      wiltFlower();
      const std::string text = adviseAfter(*currentBattle()).text;
      EXPECT_NE(text, last);
      last = text;
      advisedGold += text == Text::TEXT_LOSE_ADVICE_GOLD;
      scenes::current()->dispose();
    }
    EXPECT_EQ(advisedGold > 0, wins == 1) << wins;
    EXPECT_LE(advisedGold, 3);
  }
}

TEST_F(Battles, GeneralAdviceStartsAnewForEachPlayer) {
  std::string first;
  for (int player : {1, 2}) {
    profile::Player::clearLocal();
    profile::Player::open();
    profile::Player::setGold(0);
    openLevel();
    until([] { return currentBattle()->runs(battle::Lane); });
    wiltFlower();
    const std::string text = adviseAfter(*currentBattle()).text;
    if (player == 1) first = text;
    EXPECT_EQ(text, first);
    scenes::current()->dispose();
    profile::Player::destroy();
  }
}

TEST_F(Battles, ContinuedBattleResumesAfterTheBanner) {
  openBoard();
  profile::Player::addDiamond(battle::WinLossManager::kRebornPrice);
  currentBattle()->judge->playerLoss();
  run(600);
  EXPECT_FALSE(find(stage, "btnConfirmBack")) << "the question covers the flower before it has wilted";
  until([this] { return find(stage, "btnConfirmBack"); });
  run(1000);
  tap("btnConfirmBack");
  until([] { return currentBattle()->judge->result() == battle::Result::None; });
  EXPECT_TRUE(currentBattle()->isGamePaused());
  run(1000);
  EXPECT_TRUE(currentBattle()->runs(battle::Whole));
}

// The player looks at the diamond packs for a while, and closes them without buying any. The battle goes on after the
// nurse's offer, and the offers to play on are still there.
TEST_F(Battles, PlayersCanDeclineToBuyDiamonds) {
  std::function<void()> closePacks;
  profile::ui().sellDiamonds = [&](const auto& closed) { closePacks = closed; };
  auto browsePacks = [&](const char* button, double milliseconds) {
    profile::Player::setDiamond(99);  // without diamonds or a store, the game offers nothing
    until([&] { return find(stage, button); });
    run(1000);
    profile::Player::setDiamond(0);
    tap(button);
    run(milliseconds);
    closePacks();
    run(500);
  };
  openBoard();
  // The nurse is free the first time.
  profile::Statistics::addItemPurchasedStatis(profile::ItemConst::ITEM_ID_ADD_BLOOD_DIRECTLY, 1);
  profile::Player::setDiamond(99);
  currentBattle()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  run(2000);
  tap("nurse");
  browsePacks("btnYes", 100);
  EXPECT_TRUE(currentBattle()->runs(battle::Whole));
  currentBattle()->judge->playerLoss();
  browsePacks("btnConfirmBack", 11000);  // the offer only lasts for 10 s
  tap("btnCancelBack");
  browsePacks("losePlayOn", 100);
  profile::Player::setDiamond(99);
  tap("losePlayOn");
  until([] { return currentBattle()->runs(battle::Whole); });
}

// `leaving` is called twice if the program is closed while the curtain hides the battle.
TEST_F(Battles, ClearedGemsAreCountedOnce) {
  using profile::Player;
  Player::change(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, [](base::Value& mode) { mode = 1; });
  openBoard();
  currentBattle()->statistics.cancelled[1] = 5;
  for (int time = 0; time < 2; ++time) scenes::current()->leaving();
  EXPECT_EQ(profile::Statistics::getCellsCancelTotalCount(), 5);
}

TEST_F(Battles, ChallengeRunCountsHoweverItEnds) {
  using profile::Challenge, profile::Player;
  auto makeEmptyScene = [](const auto&, const scenes::Done& built) {
    built();
    return base::make<scenes::Scene>();
  };
  scenes::services().menu.make = makeEmptyScene;
  scenes::services().title.make = makeEmptyScene;
  scenes::services().battle(arena::Mode::Challenge).make = [](const scenes::Battle& request, const auto& built) {
    return base::make<battle::GemScene>(request, built, challenge::challengeBehavior());
  };
  const std::pair<const char*, std::function<void()>> kExits[] = {
      {"time", [] { currentBattle()->judge->increaseTimeRemain(-1'000'000); }},
      {"pause menu",
       [this] {
         tap("BtnLevelPause");
         run(500);
         tap("BtnMainMenu");
       }},
      {"menu", [] { scenes::gotoHudMenuMain({}); }},
      {"title", [] { scenes::exitGameView(); }}};
  int runs = 0;
  for (const auto& [what, leave] : kExits) {
    SCOPED_TRACE(what);
    scenes::enterGemSceneAction({.stage = 100, .mode = arena::Mode::Challenge});
    until([] { return !scenes::isSwitching(); });
    until([] { return currentBattle()->runs(battle::Lane); });
    leave();
    run(6000);
    Player::open();
    EXPECT_EQ(Challenge::getVSChallengeCountTotal(0), ++runs);
    scenes::gotoHudMenuMain({});
    until([] { return !scenes::isSwitching(); });
  }
}

using BattlesWithoutImages = Forms;
TEST_F(BattlesWithoutImages, StillEnd) {
  install("assets/gemui_vexel");
  scenes::services().menu.make = [this](const auto&, const auto& built) {
    note("menu");
    built();
    return base::make<scenes::Scene>();
  };
  FormRebornGuide::show([] {}, [this] { note("given up"); });
  run(100);
  FormChallengeResult::show(battle::RunResult());
  run(3000);
  EXPECT_EQ(log, "given up menu ");
  scenes::services() = {};
}
