#include "game/battle/Battles.h"
#include "game/guide/GuideManager.h"
#include "rules/profile/EnergyManager.h"

using namespace battleui;

// The gem moves along the axis on which the finger has moved further, as soon as that is at least 5 units.
TEST_F(Battles, DragSwapsGems) {
  using board::Cell;
  auto& board = *play().board;
  struct Case {
    base::Point movement;
    Cell to;
  };
  for (const Case& c :
       {Case{{5, -5}, {2, 4}}, Case{{4, -5}, {1, 3}}, Case{{-5, 2}, {2, 2}}, Case{{0, 30}, {3, 3}},
        Case{{3, 3}, {2, 3}}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.movement.x, c.movement.y));
    waitForBoard();
    base::Ref<board::ModelGem> gem = board.gem({2, 3});
    const base::Point from = middleOf({2, 3});
    touch(Finger::Down, from);
    touch(Finger::Move, from + c.movement);
    EXPECT_EQ(gem->cell, c.to);
    touch(Finger::Up, from + c.movement);
  }
}

// A forgotten selection doesn't spoil the next drag: if swapping the selected gem with the pressed neighbor is no move,
// the finger can still drag that neighbor.
TEST_F(Battles, NeighborOfSelectionCanBeDragged) {
  using board::Cell;
  auto& board = *play().board;
  Cell selected{1, 0};
  while (board.isMove(*board.gem(selected), *board.gem({1, selected.col + 1}))) ++selected.col;
  Cell neighbor{1, selected.col + 1};
  const base::Point at = middleOf(neighbor);
  base::Ref<board::ModelGem> gem = board.gem(neighbor);
  for (const auto& [movement, to] : {std::pair{base::Point{}, selected}, {base::Point{0, 30}, Cell{2, neighbor.col}}}) {
    waitForBoard();
    tap(middleOf(selected));
    touch(Finger::Down, at);
    EXPECT_EQ(gem->cell, neighbor);
    touch(Finger::Move, at + movement);
    touch(Finger::Up, at + movement);
    EXPECT_EQ(gem->cell, to);
  }
}

TEST_F(Battles, NothingIsSelectedAfterADrag) {
  using board::Cell;
  auto& board = *play().board;
  Cell dragged{1, 0};
  while (board.isMove(*board.gem(dragged), *board.gem({1, dragged.col + 1}))) ++dragged.col;
  const Cell next{1, dragged.col + 1};
  drag(middleOf(dragged), middleOf(next));
  waitForBoard();
  base::Ref<board::ModelGem> neighbor = board.gem(next);
  tap(middleOf(next));
  EXPECT_EQ(neighbor->cell, next) << "the tap has swapped it with the dragged gem";
}

// A trembling finger lands twice. By then, another gem may be in the cell.
TEST_F(Battles, SecondTapAfterASwapSelectsNothing) {
  using board::Cell, board::Patterns;
  auto& board = *play().board;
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
  const base::Point to = found->second->position(), aside{9, 12};
  drag(dragged->position(), to);
  run(200);
  tap(to + aside);
  waitForBoard();
  const Cell cell = dragged->cell;
  tap(middleOf({cell.row, cell.col ? cell.col - 1 : 1}));
  EXPECT_TRUE(board.clickEnable()) << "the tap has swapped the two";
}

// The gem below a resting finger can fall when others are removed.
TEST_F(Battles, LiftingAFingerSwapsNoGemThatHasFallen) {
  auto& board = *play().board;
  base::Ref<board::ModelGem> held = board.gem({4, 3});
  const base::Point at = held->position();
  board.blasts.remove(*board.gem({5, 3}));
  touch(Finger::Down, at);
  waitForBoard();
  EXPECT_EQ(held->cell, (board::Cell{5, 3}));
  touch(Finger::Up, at);
  EXPECT_TRUE(board.clickEnable()) << "a swap has begun";
}

TEST_F(Battles, TwoFingersCanSwapNeighbors) {
  base::Ref<board::ModelGem> gem = play().board->gem({2, 3});
  touch(Finger::Down, middleOf({2, 3}), 1);
  touch(Finger::Down, middleOf({3, 3}), 2);
  touch(Finger::Up, middleOf({3, 3}), 2);
  EXPECT_EQ(gem->cell, (board::Cell{3, 3}));
}

// A finger that takes a sun can go on to drag the gem below it. If it only taps, another finger can still drag its gem.
TEST_F(Battles, SunsDontSpoilDrags) {
  using board::Cell;
  auto& board = *play().board;
  const base::Point onSun = middleOf({2, 3}), onGem = middleOf({4, 1}), down{0, 30}, slip{0, 10};
  for (bool isTap : {false, true}) {
    waitForBoard();
    board.suns.hangSun(onSun);
    base::Ref<board::ModelSunshine> sun = board.suns.suns().back();
    run(100);
    base::Ref<board::ModelGem> belowSun = board.gem({2, 3}), other = board.gem({4, 1});
    touch(Finger::Down, onGem, 1);
    touch(Finger::Down, onSun, 2);
    EXPECT_TRUE(sun->isTaken());
    run(1000);  // the sun disappears, and the finger stays where it is
    touch(Finger::Move, onSun + (isTap ? slip : down), 2);
    EXPECT_EQ(belowSun->cell, (Cell{isTap ? 2 : 3, 3}));
    touch(Finger::Up, onSun + (isTap ? slip : down), 2);
    waitForBoard();
    touch(Finger::Move, onGem + down, 1);
    EXPECT_EQ(other->cell, (Cell{5, 1}));
    touch(Finger::Up, onGem + down, 1);
  }
}

// A tap on a sun that floats over the second gem of a swap takes the sun and ends the swap. If it floats over the first
// gem, a tap or a double tap also selects that, but only if the next tap follows soon, as it does when a quick player
// swaps the two.
TEST_F(Battles, SunsDontSpoilTaps) {
  auto& board = *play().board;
  struct Case {
    bool isOverFirst;
    std::vector<double> pauses;  // after each tap in the first cell
    bool swaps;
  };
  for (const Case& c :
       {Case{false, {600}, true},
        {true, {600}, false},
        {true, {100, 600}, false},
        {true, {100}, true},
        {true, {100, 100}, true}}) {
    SCOPED_TRACE(fmt::format("{} taps, the last one {} ms before", c.pauses.size(), c.pauses.back()));
    const auto [first, second] = anyMove(board);
    const base::Point from = first->position(), to = second->position();
    board.suns.hangSun(c.isOverFirst ? from : to);
    base::Ref<board::ModelSunshine> sun = board.suns.suns().back();
    run(100);
    for (double pause : c.pauses) {
      tap(from);
      run(pause);
    }
    tap(to);
    EXPECT_TRUE(sun->isTaken());
    EXPECT_EQ(!board.clickEnable(), c.swaps);
    if (!c.swaps) tap(from);  // ends the swap
    waitForBoard();
  }
}

TEST_F(Battles, HintButtonWorksWhileAnotherFingerPlays) {
  lane::MpManager& energy = play().lane->mana;
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 1;
  const int before = energy.mp();
  const base::Point eye = middleOf("eye");
  touch(Finger::Down, eye, 1);
  for (auto change : {Finger::Down, Finger::Up}) touch(change, middleOf({2, 3}), 2);
  touch(Finger::Up, eye, 1);
  EXPECT_EQ(energy.mp(), before - 1);
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
}

// Outside a task, a tap only turns the page of a lesson.
TEST_F(Battles, TapsSwapNothingWhileALessonIsRead) {
  constexpr int kSceneScript = 10009;  // two texts
  board::GemMapData& board = *play().board;
  for (bool isReading : {true, false}) {
    if (isReading) guide::GuideManager::getInstance(kSceneScript);
    run(3000);
    Battle::current()->resume(battle::PauseReason::Guide);  // as in lessons that go on to talk after a move
    run(50);
    const auto [from, to] = anyMove(board);
    const base::Ref<board::ModelGem> gem(from);
    const board::Cell cell = gem->cell;
    for (base::Point at : {middleOf(cell), middleOf(to->cell)}) {
      tap(at);
      run(1000);
    }
    EXPECT_EQ(board.gem(cell) == gem, isReading);
    EXPECT_FALSE(guide::GuideManager::getExistInstance());
  }
}

TEST_F(Battles, FirstSwipeAfterALessonCounts) {
  constexpr int kSceneScript = 10009;  // two texts
  const board::GemMapData& board = *play().board;
  guide::GuideManager::getInstance(kSceneScript);
  for (int page : {1, 2}) {
    run(3000);
    ASSERT_TRUE(guide::GuideManager::getExistInstance()) << page;
    tap({480, 600});
  }
  ASSERT_FALSE(guide::GuideManager::getExistInstance());
  const auto [from, to] = anyMove(board);
  drag(from->position(), to->position());
  EXPECT_FALSE(board.clickEnable());
}

TEST_F(Battles, ButtonsUseNothingUpWhileALessonIsRead) {
  using battle::Powers, guide::GuideManager;
  constexpr int kSceneScript = 10009;  // two texts, and first a speaker on the left, away from the buttons
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 1;
  Battle& battle = play(14);
  battle.lane->mana.useMagic(1);  // otherwise a bottle would be of no use
  auto state = [&] {
    return std::tuple(battle.lane->mana.mp(), battle.powers.freeItemUses, battle.powers.isHoldingHammer());
  };
  auto textOfLesson = [&] { return find(stage, "said") ? textOf("said") : ""; };
  for (const char* name : {"IconItem_0", "Action_01", "IconItem_2", "Action_00", "eye"}) {
    SCOPED_TRACE(name);
    GuideManager::getInstance(kSceneScript);
    run(3000);
    battle.powers.freeItemUses = 1;
    const auto before = state();
    const std::string text = textOfLesson();
    tap(name);
    run(1000);
    EXPECT_NE(textOfLesson(), text);
    EXPECT_EQ(state(), before);
    tap(name);
    run(50);
    EXPECT_FALSE(GuideManager::getExistInstance());
    battle.powers.freeItemUses = 1;
    tap(name);
    run(50);
    EXPECT_EQ(state(), before) << "the second tap of a double tap on the last page";
    run(1000);
    tap(name);
    run(50);
    EXPECT_NE(state(), before) << "it works again after the lesson";
    battle.powers.cancelKnockHammer();
    run(2000);
  }
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
}

// A power that changes cells has to wait while they fall. The tap isn't lost.
TEST_F(Battles, FlaskThatIsTappedWhileCellsFallWorksOnceTheyAreAtRest) {
  Battle& battle = play(14);
  const auto magic = battle::Powers::Catalyzer;
  battle.board->blasts.remove(*battle.board->gem({5, 3}));
  run(50);
  ASSERT_TRUE(battle.powers.waitsForBoard(magic));
  tap("IconMagic_1");
  EXPECT_FALSE(battle.powers.isUsed(magic));
  waitForBoard();
  run(50);
  EXPECT_TRUE(battle.powers.isUsed(magic));
}

// The flask chooses gems, and changes them half a second later. A swap could remove one of them before that.
TEST_F(Battles, SwapWaitsUntilTheFlaskHasChangedTheGems) {
  Battle& battle = play(14);
  board::GemMapData& board = *battle.board;
  for (bool isDrag : {true, false}) {
    battle.powers.refund(battle::Powers::Catalyzer);
    tap("IconMagic_1");
    ASSERT_FALSE(battle.powers.targets().empty());
    const board::Gems changing = battle.powers.targets();
    const auto [first, second] = anyMove(board);
    const base::Point from = first->position(), to = second->position();
    if (isDrag) {
      drag(from, to);
    } else {
      tap(from);
      tap(to);
    }
    run(200);
    EXPECT_TRUE(board.clickEnable()) << "the gems were swapped too early";
    until([&] { return battle.powers.targets().empty(); });
    for (const board::Gem& gem : changing) EXPECT_FALSE(gem->isGemGeneralNormal());
    run(50);
    EXPECT_FALSE(board.clickEnable()) << "the swap was lost";
    waitForBoard();
  }
}

TEST_F(Battles, GeneratorWaitsForTheHammer) {
  Battle& battle = play(14);
  auto& powers = battle.powers;
  powers.freeItemUses = 2;
  battle.board->blasts.remove(*battle.board->gem({5, 3}));
  run(50);
  for (const char* item : {"IconItem_0", "Action_01"}) tap(item);
  waitForBoard();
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
  Battle& battle = play(14);
  const Powers& powers = battle.powers;
  battle.powers.freeItemUses = 2;
  auto doubleTap = [&](const char* name, base::Point aside = {}) {
    const base::Rect box = find(stage, name)->stageBounds();
    const base::Point at{box.x + 5, box.y + box.height / 2};
    for (base::Point tapped : {at, at + aside}) {
      tap(tapped);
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
  auto& powers = play(14).powers;
  pressKey(platform::key::kBack);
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
  Battle& battle = play(14);
  auto& powers = battle.powers;
  base::Ref<board::ModelGem> dragged = battle.board->gem({2, 3}), hitGem = battle.board->gem({5, 5});
  const base::Point from = middleOf({2, 3});
  touch(Finger::Down, from);
  powers.freeItemUses = 1;
  ASSERT_EQ(powers.use(battle::Powers::KnockHammer), battle::Powers::Answer::Done);
  run(50);
  touch(Finger::Move, from + base::Point{0, 30});
  EXPECT_EQ(dragged->cell, (board::Cell{2, 3}));
  // The player taps the gem, and then a position beside the board.
  for (base::Point at : {middleOf(hitGem->cell), base::Point{800, 500}}) {
    for (auto change : {Finger::Down, Finger::Up}) touch(change, at, 1);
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
  play();
  const int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
  struct Case {
    double x, delay;  // position of the tap, and ms between the back key and the tap
    const char* log;
  };
  // The first tap hits the menu button while it slides out, the second while it slides back, the third when it rests.
  for (const Case& c : {Case{870, 50, ""}, Case{830, 50, ""}, Case{840, 400, "left "}}) {
    pressKey(platform::key::kBack);
    run(c.delay);
    tap({c.x, 40});
    run(1500);
    EXPECT_EQ(log, c.log) << c.x;
  }
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts) << "the player has made no move";
}
