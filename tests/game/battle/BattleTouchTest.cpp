#include "game/battle/Battles.h"
#include "game/guide/GuideManager.h"
#include "platform/input/Touches.h"
#include "rules/profile/EnergyManager.h"

using namespace battleui;
using platform::kDoubleTapMs;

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

// The swap begins when the finger comes down on the neighbor, even if it is no move.
TEST_F(Battles, TapOnANeighborSwapsItWithTheSelectedGem) {
  using board::Cell;
  Battle& battle = play();
  layGems();
  battle.hazards->backBoards.makeBackBoardDirectly(
      {0, 6}, hazards::ModelBackBoard::BACKBOARD_WARDROBE, 1, 5, hazards::Outcome(0, {}, 0));
  const base::Ref<board::ModelGem> gem = battle.board->gem({2, 3});
  // The second gem takes over the selection. The last one is locked, so it doesn't.
  for (Cell cell : {Cell{4, 1}, gem->cell, Cell{0, 6}}) {
    tap(middleOf(cell));
    EXPECT_TRUE(battle.board->clickEnable());
  }
  touch(Finger::Down, middleOf({3, 3}));
  EXPECT_EQ(gem->cell, (Cell{3, 3}));
}

TEST_F(Battles, NothingIsSelectedAfterADrag) {
  board::GemMapData& board = *play().board;
  layGems();
  drag(middleOf({2, 3}), middleOf({2, 4}));
  waitForBoard();
  run(kDoubleTapMs);
  tap(middleOf({2, 4}));
  EXPECT_TRUE(board.clickEnable()) << "the tap has swapped the two again";
}

// A trembling finger lands twice. After a refused swap, the board already takes input again by then.
TEST_F(Battles, SecondTapSelectsNothing) {
  board::GemMapData& board = *play().board;
  layGems();
  drag(middleOf({2, 3}), middleOf({2, 4}));
  run(kDoubleTapMs - 30);
  ASSERT_TRUE(board.clickEnable());
  tap(middleOf({2, 4}));
  run(kDoubleTapMs);
  tap(middleOf({2, 5}));
  EXPECT_TRUE(board.clickEnable()) << "the tap has swapped the two";
}

// A lesson lets the player move only two gems: one up, and the one beside it to the right.
TEST_F(Battles, RefusedDragKeepsTheSelectionAndDoesntBlockTheNext) {
  using board::Cell, board::MoveLimit;
  constexpr Cell kMovesUp{2, 2}, kMovesRight{2, 3};
  for (Cell next : {kMovesUp, kMovesRight}) {
    board::GemMapData& board = *play().board;
    board.setAllGemMoveLimit(MoveLimit::Locked);
    board.setUnitGemMoveLimit(kMovesUp, MoveLimit::Up);
    board.setUnitGemMoveLimit(kMovesRight, MoveLimit::Right);
    drag(middleOf(kMovesUp), middleOf({3, 2}));
    EXPECT_TRUE(board.clickEnable());
    next == kMovesUp ? tap(middleOf({1, 2})) : drag(middleOf(kMovesRight), middleOf({2, 4}));
    EXPECT_FALSE(board.clickEnable()) << next.col;
    scenes::current()->dispose();
  }
}

struct EarlyTouch : Battles {
  // Touches a gem while others fall, and leaves the finger there until they rest.
  void SetUp() override {
    Battles::SetUp();
    board = play().board;
    board->blasts.remove(*board->gem({5, 6}));
    run(50);
    touch(Finger::Down, middleOf({2, 0}));
    waitForBoard();
    layGems();
  }
  board::GemMapData* board;
};

TEST_F(EarlyTouch, IsIgnored) {
  touch(Finger::Move, middleOf({2, 1}));
  EXPECT_TRUE(board->clickEnable()) << "the finger has dragged the gem";
  touch(Finger::Up, middleOf({2, 1}));
  run(kDoubleTapMs);
  tap(middleOf({2, 1}));
  EXPECT_TRUE(board->clickEnable()) << "the touch has selected the gem";
}

// The player taps again as soon as the gems rest.
TEST_F(EarlyTouch, DoesntMakeTheNextTapASecondTap) {
  touch(Finger::Up, middleOf({2, 0}));
  tap(middleOf({2, 0}));
  run(kDoubleTapMs);
  tap(middleOf({2, 1}));
  EXPECT_FALSE(board->clickEnable());
}

TEST_F(Battles, TwoFingersCanSwapNeighbors) {
  base::Ref<board::ModelGem> gem = play().board->gem({2, 3});
  touch(Finger::Down, middleOf({2, 3}), 1);
  touch(Finger::Down, middleOf({3, 3}), 2);
  touch(Finger::Up, middleOf({3, 3}), 2);
  EXPECT_EQ(gem->cell, (board::Cell{3, 3}));
}

// The second tap hits the place from which the sun has just flown away.
TEST_F(Battles, TouchesOnSunsDontReachTheGemsBelow) {
  board::GemMapData& board = *play().board;
  layGems();
  const base::Point at = middleOf({2, 3}), neighbor = middleOf({2, 4});
  board.suns.hangSun(at);
  const base::Ref<board::ModelSunshine> sun = board.suns.suns().back();
  const int energy = Battle::current()->lane->mana.mp();
  run(100);
  touch(Finger::Down, at);
  EXPECT_FALSE(sun->isTaken());
  for (auto change : {Finger::Move, Finger::Up}) touch(change, neighbor);
  EXPECT_TRUE(sun->isTaken());
  EXPECT_TRUE(board.clickEnable()) << "the finger has also dragged the gem";
  board.suns.hangSun(at);
  run(1000);
  EXPECT_GT(Battle::current()->lane->mana.mp(), energy);
  for (int taps = 0; taps < 2; ++taps) tap(at);
  run(kDoubleTapMs);
  tap(neighbor);
  EXPECT_TRUE(board.clickEnable()) << "the gem was selected";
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
    layGems();
    const int turns = board.totalTurnCount();
    for (board::Cell cell : {kFrom, kTo}) {
      tap(middleOf(cell));
      run(1000);
    }
    EXPECT_EQ(board.clickEnable() && board.totalTurnCount() == turns, isReading);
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
  makeTheMove();
  EXPECT_FALSE(board.clickEnable());
}

TEST_F(Battles, PausesDontTurnThePageOfALesson) {
  constexpr int kSceneScript = 10009;  // two texts
  play();
  guide::GuideManager::getInstance(kSceneScript);
  run(3000);
  const std::string text = textOf("said");
  EXPECT_NE(text, "");
  touch(Finger::Down, {480, 600});
  pressKey(platform::key::kBack);
  touch(Finger::Up, {480, 600});
  run(1000);
  tap("BtnLevelPause");
  run(1000);
  EXPECT_EQ(textOf("said"), text);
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

TEST_F(Battles, FlaskIgnoresTapsWhileCellsFall) {
  Battle& battle = play(3);
  battle.board->blasts.remove(*battle.board->gem({5, 3}));
  run(50);
  tap("IconMagic_1");
  waitForBoard();
  run(50);
  EXPECT_FALSE(battle.powers.isUsed(battle::Powers::Catalyzer));
  tap("IconMagic_1");
  EXPECT_TRUE(battle.powers.isUsed(battle::Powers::Catalyzer));
}

// The flask chooses gems, and changes them half a second later. Until then, a swap could remove one of them.
TEST_F(Battles, TouchesAreIgnoredUntilTheFlaskHasChangedTheGems) {
  Battle& battle = play(3);
  battle.lane->mana.recoverMp();
  layGems();
  touch(Finger::Down, middleOf({2, 3}), 1);
  tap("IconMagic_1");
  ASSERT_FALSE(battle.powers.targets().empty());
  touch(Finger::Move, middleOf({2, 4}), 1);
  EXPECT_TRUE(battle.board->clickEnable()) << "a finger that was already down has dragged its gem";
  makeTheMove();
  tap("IconMagic_0");
  EXPECT_FALSE(battle.powers.targets().empty());
  until([&] { return battle.powers.targets().empty(); });
  run(50);
  EXPECT_TRUE(battle.board->clickEnable() && !battle.powers.isUsed(battle::Powers::Freezer));
  makeTheMove();
  EXPECT_FALSE(battle.board->clickEnable());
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
