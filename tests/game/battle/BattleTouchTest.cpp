#include "game/battle/Battles.h"
#include "game/guide/GuideManager.h"
#include "rules/profile/EnergyManager.h"

using namespace battleui;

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

// A trembling finger lands twice. By then, another gem may be in the cell.
TEST_F(Battles, SecondTapAfterASwapSelectsNothing) {
  using board::Cell, board::GemCoord, board::Patterns;
  auto& board = openBoard();
  // Finds a move that doesn't remove the dragged gem. So the second tap hits a gem at rest.
  auto stays = [&](const std::pair<board::ModelGem*, board::ModelGem*>& swap) {
    board::Types types = board.types();
    std::swap(types[Patterns::index(swap.first->cell)], types[Patterns::index(swap.second->cell)]);
    const board::Cells matched = Patterns::matchCells(types);
    return !matched.empty() && !std::ranges::count(matched, swap.second->cell);
  };
  const auto swaps = board.swaps();
  const auto found = std::ranges::find_if(swaps, stays);
  ASSERT_NE(found, swaps.end());
  base::Ref<board::ModelGem> dragged = found->first;
  const base::Point from = dragged->position(), to = found->second->position(), aside{9, 12};
  touch(Finger::Down, from);
  for (auto change : {Finger::Move, Finger::Up}) touch(change, to);
  run(200);
  for (auto change : {Finger::Down, Finger::Up}) touch(change, to + aside);
  until([&] { return board.clickEnable(); });
  const Cell cell = dragged->cell, neighbor{cell.row, cell.col ? cell.col - 1 : 1};
  for (auto change : {Finger::Down, Finger::Up}) touch(change, GemCoord::getStandLocFromCoord(neighbor));
  EXPECT_TRUE(board.clickEnable()) << "the tap has swapped the two";
}

// The gem below a resting finger can fall when others are removed.
TEST_F(Battles, LiftingAFingerSwapsNoGemThatHasFallen) {
  auto& board = openBoard();
  base::Ref<board::ModelGem> held = board.gem({4, 3});
  const base::Point at = held->position();
  board.blasts.remove(*board.gem({5, 3}));
  touch(Finger::Down, at);
  until([&] { return board.clickEnable(); });
  EXPECT_EQ(held->cell, (board::Cell{5, 3}));
  touch(Finger::Up, at);
  EXPECT_TRUE(board.clickEnable()) << "a swap has begun";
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

// A tap on a sun that floats over the second gem of a swap takes the sun and ends the swap. The second tap of a double
// tap on a sun selects the gem below only if the next tap follows soon, as it does when a quick player swaps the two.
TEST_F(Battles, SunsDontSpoilTaps) {
  auto& board = openBoard();
  auto tapAt = [&](base::Point at, double pause) {
    for (auto change : {Finger::Down, Finger::Up}) touch(change, at);
    run(pause);
  };
  const auto swaps = board.swaps();
  const auto [first, second] =
      *std::ranges::find_if(swaps, [&](const auto& swap) { return board.isMove(*swap.first, *swap.second); });
  const base::Point from = first->position(), to = second->position();
  struct Case {
    base::Point sun;
    std::vector<double> pauses;  // after each tap in the first cell
    bool swaps;
  };
  for (const Case& c : {Case{to, {600}, true}, {from, {100, 100}, true}, {from, {100, 600}, false}}) {
    until([&] { return board.clickEnable(); });
    board.suns.hangSun(c.sun);
    base::Ref<board::ModelSunshine> sun = board.suns.suns().back();
    run(100);
    for (double pause : c.pauses) tapAt(from, pause);
    tapAt(to, 0);
    EXPECT_TRUE(sun->isTaken());
    EXPECT_EQ(!board.clickEnable(), c.swaps) << c.pauses.back();
  }
}

TEST_F(Battles, HintButtonWorksWhileAnotherFingerPlays) {
  openBoard();
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 1;
  int mana = Battle::current()->lane->mana.mp();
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
  EXPECT_EQ(Battle::current()->lane->mana.mp(), mana - 1);
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
}

// Outside a task, a tap only turns the page of a lesson.
TEST_F(Battles, TapsSwapNothingWhileALessonIsRead) {
  constexpr int kSceneScript = 10009;  // two texts
  board::GemMapData& board = openBoard();
  auto tapGem = [this](const board::ModelGem& gem) {
    for (auto change : {Finger::Down, Finger::Up})
      platform::App::touch(1, change, board::GemCoord::getStandLocFromCoord(gem.cell));
    run(1000);
  };
  for (bool isReading : {true, false}) {
    if (isReading) guide::GuideManager::getInstance(kSceneScript);
    run(3000);
    Battle::current()->resume(battle::PauseReason::Guide);  // as in lessons that go on to talk after a move
    run(50);
    const auto swaps = board.swaps();
    const auto [from, to] =
        *std::ranges::find_if(swaps, [&](const auto& swap) { return board.isMove(*swap.first, *swap.second); });
    const base::Ref<board::ModelGem> gem(from);
    const board::Cell cell = gem->cell;
    tapGem(*from);
    tapGem(*to);
    EXPECT_EQ(board.gem(cell) == gem, isReading);
    EXPECT_FALSE(guide::GuideManager::getExistInstance());
  }
}

// A long press only explains the button.
TEST_F(Battles, ButtonsUseNothingUpWhileALessonIsRead) {
  using battle::Powers, guide::GuideManager;
  constexpr int kSceneScript = 10009;  // two texts, and first a speaker on the left, away from the buttons
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 1;
  openLevel(14);
  until([] { return Battle::current()->runs(battle::Board) && Battle::current()->board->clickEnable(); });
  Battle& battle = *Battle::current();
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
  until([] { return Battle::current()->runs(battle::Board) && Battle::current()->board->clickEnable(); });
  Battle& battle = *Battle::current();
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

TEST_F(Battles, GeneratorWaitsForTheHammer) {
  openLevel(14);
  until([] { return Battle::current()->runs(battle::Board) && Battle::current()->board->clickEnable(); });
  Battle& battle = *Battle::current();
  auto& powers = battle.powers;
  powers.freeItemUses = 2;
  battle.board->blasts.remove(*battle.board->gem({5, 3}));
  run(50);
  for (const char* item : {"IconItem_0", "Action_01"}) tap(item);
  until([&] { return battle.board->clickEnable(); });
  run(50);
  EXPECT_TRUE(powers.isHoldingHammer() && !powers.isUsed(battle::Powers::CellGenerator));
  pressKey(platform::key::kBack);  // the pause puts the hammer away
  run(50);
  EXPECT_FALSE(powers.isHoldingHammer() || powers.isUsed(battle::Powers::CellGenerator));
  pressKey(platform::key::kBack);
  run(50);
  EXPECT_TRUE(powers.isUsed(battle::Powers::CellGenerator));
}

TEST_F(Battles, SecondTapOnAButtonDoesNothing) {
  using battle::Powers;
  openLevel(14);
  until([] { return Battle::current()->runs(battle::Board) && Battle::current()->board->clickEnable(); });
  Battle& battle = *Battle::current();
  const Powers& powers = battle.powers;
  battle.powers.freeItemUses = 2;
  auto doubleTap = [&](const char* name, base::Point aside = {}) {
    const base::Rect box = find(stage, name)->stageBounds();
    const base::Point at{box.x + 5, box.y + box.height / 2};
    for (base::Point tapped : {at, at + aside}) {
      for (auto change : {Finger::Down, Finger::Up}) touch(change, tapped);
      run(150);
    }
    run(600);
  };
  for (bool isPaused : {true, false}) {
    doubleTap("BtnLevelPause");
    EXPECT_EQ(battle.isGamePaused(), isPaused);
  }
  doubleTap("IconMagic_0");
  EXPECT_TRUE(powers.isUsed(Powers::Freezer));
  EXPECT_FALSE(find(stage, "toast")) << "it says that the magic is cooling down";
  doubleTap("Action_01", {-15, 0});  // the second tap hits the dark mask beside the box
  EXPECT_TRUE(powers.isHoldingHammer());
  doubleTap("IconItem_0");
  EXPECT_FALSE(powers.isHoldingHammer() || powers.isUsed(Powers::CellGenerator));
}

TEST_F(Battles, PausePutsTheHammerAway) {
  openLevel(14);
  until([] { return Battle::current()->runs(battle::Board); });
  pressKey(platform::key::kBack);
  auto& powers = Battle::current()->powers;
  // The player takes the hammer in the same frame in which the pause begins.
  ASSERT_EQ(powers.use(battle::Powers::KnockHammer), battle::Powers::Answer::Done);
  run(50);
  EXPECT_FALSE(powers.isHoldingHammer());
  EXPECT_TRUE(Battle::current()->isGamePaused());
  pressKey(platform::key::kBack);
  EXPECT_FALSE(Battle::current()->isGamePaused());
}

// Once the player has chosen a gem, the hammer hits it, even if the player taps somewhere else or pauses the game
// meanwhile. A finger that was already down on another gem can't move that gem.
TEST_F(Battles, HammerBlowCantBeInterrupted) {
  using board::Cell, board::GemCoord;
  openLevel(14);
  until([] { return Battle::current()->runs(battle::Board) && Battle::current()->board->clickEnable(); });
  auto& powers = Battle::current()->powers;
  base::Ref<board::ModelGem> dragged = Battle::current()->board->gem({2, 3}),
                             hitGem = Battle::current()->board->gem({5, 5});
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
