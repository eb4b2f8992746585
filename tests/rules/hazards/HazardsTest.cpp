/*
 * Runs hazards on a gem board inside a minimal battle and checks which units come and how much
 * damage is done. Battle passes the board's events on to the back boards and afflictions, whose
 * results return through summon and hurtBase and pile up in summoned and totalDamage. Wishes get a
 * manager of their own, which the tests drive by hand. Except for the timer, the hazards share one
 * outcome: success brings unit 3, failure brings an enemy and 100 damage.
 */
#include <gtest/gtest.h>

#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/CancelRequireManager.h"
#include "rules/hazards/HazardTimer.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"

using namespace hazards;
using arena::Cell, arena::Side;

namespace {

// A battle with nothing but a board and its hazards, which records the units and the damage that hazards cause.
struct Battle : arena::Arena {
  using Arena::Arena;
  // The board has to exist before the managers that are built from it. While it's being made,
  // backBoards is still empty, which is why isCellLocked checks for that.
  void onCreate() override {
    gems = base::make<board::GemMapData>(*this);
    backBoards.emplace(*this, *gems);
    afflictions.emplace(*this, *gems);
  }
  void onCellsHit(std::span<const Cell> cells) override { backBoards->strike(cells); }
  bool isCellLocked(Cell cell) const override { return backBoards && backBoards->isLocked(cell); }
  void onMatchesFound() override { afflictions->onMatchesFound(); }
  void onTurnEnded() override {
    ++turns;
    backBoards->onTurnEnded();
    afflictions->onTurnEnded();
  }
  void summon(const arena::Summons& request) override {
    summoned.push_back(request.side == Side::Left ? -request.kind : request.kind);
  }
  void hurtBase(Side, int damage, arena::Spot) override { totalDamage += damage; }

  // Runs for at least 40 ticks, which are 640 ms, even if the board accepts clicks earlier. The
  // assertion ends only this method, so the calling test goes on after a failure.
  void settle() {
    for (int tick = 0; tick < 40 || !gems->clickEnable(); ++tick) {
      ASSERT_LT(tick, 10000) << "the board never comes to rest";
      gems->tick(16);
    }
  }
  // The cell must hold a gem. Gems that fall afterwards can end more turns, so callers can't count
  // on a result of 1.
  int playTurn(Cell cell) {  // clears one gem, and returns how many turns ended
    int before = turns;
    gems->blasts.cancelAsNormal(*gems->gem(cell));
    settle();
    return turns - before;
  }

  base::Ref<board::GemMapData> gems;
  std::optional<BackBoardManager> backBoards;
  std::optional<InfluenzaAndMirageManager> afflictions;
  std::vector<int> summoned;  // kinds of the units that were summoned, negative for enemies
  int totalDamage = 0, turns = 0;
};

base::Ref<Battle> makeBattle(int seed = 1) { return base::make<Battle>(Battle::Options{.seed = std::uint64_t(seed)}); }
const Outcome kOutcome(100, {{.type = 10004, .ratio = 0}, {.type = 10006, .ratio = 0}}, 3);

}  // namespace

TEST(HazardTimer, CatchesUpWithOneHazardPerStep) {
  tables::HazardData hazard;
  hazard.start = 5;
  hazard.interval = 25;
  HazardTimer due;
  std::vector<int> acted;
  for (int time = 1; time <= 60; ++time)
    if (due.update(1, hazard)) acted.push_back(time);
  EXPECT_EQ(acted, (std::vector{5, 30, 55}));
  // The time is now 60 + 50 = 110, past two due times, but each call reports just one. The next
  // hazard is due at 130, so the third call returns false.
  EXPECT_TRUE(due.update(50, hazard) && due.update(0, hazard));  // the hazards that were due at 80 and 105
  EXPECT_FALSE(due.update(0, hazard));
}

TEST(Wishes, AreFulfilledOrFail) {
  struct Case {
    const char* what;
    // These are plain function pointers, so the lambdas in the table can't capture anything.
    void (*begin)(CancelRequireManager&);
    void (*play)(CancelRequireManager&);
    bool isFulfilled;
  };
  const Case cases[] = {
      {"a color in time", [](auto& w) { w.needCancelGemByType(1, 5000, 2, kOutcome); },
       [](auto& w) {
         // Color 0 doesn't count toward the two gems of color 1.
         w.setCancelGem(0);
         w.setCancelGem(1);
         w.setCancelGem(1);
       },
       true},
      {"a color too late", [](auto& w) { w.needCancelGemByType(1, 5000, 2, kOutcome); },
       [](auto& w) {
         w.setCancelGem(1);
         w.tick(5000);
       },
       false},
      {"a color avoided", [](auto& w) { w.forbiddenCancelGemByType(2, 5000, 2, kOutcome); },
       [](auto& w) {
         // One gem is still below the limit of 2, so the wish is fulfilled when the time is up.
         w.setCancelGem(2);
         w.tick(5000);
       },
       true},
      {"a color not avoided", [](auto& w) { w.forbiddenCancelGemByType(2, 5000, 2, kOutcome); },
       [](auto& w) {
         w.setCancelGem(2);
         w.setCancelGem(2);
       },
       false},
      {"the right shape", [](auto& w) { w.needCancelMode("4", 5000, kOutcome); },
       [](auto& w) {
         w.setCancelMode("5");
         w.setCancelMode("4");
       },
       true},
      {"another shape", [](auto& w) { w.needCancelMode("4", 5000, kOutcome); },
       [](auto& w) {
         w.setCancelMode("5");
         w.tick(6000);
       },
       false},
      {"combos", [](auto& w) { w.needCombos(3, 5000, kOutcome); },
       [](auto& w) {
         w.onCombosChanged(2);
         w.onCombosChanged(3);
         // The wish was fulfilled at 3, so the end of the combo must not change its outcome.
         w.onCombosChanged(0);
       },
       true}};
  for (const Case& test : cases) {
    SCOPED_TRACE(test.what);
    // summoned and totalDamage only grow, so each case needs a new battle.
    auto battle = makeBattle();
    CancelRequireManager wishes(*battle, *battle->gems);
    test.begin(wishes);
    test.play(wishes);
    EXPECT_TRUE(wishes.wishes().empty());
    // With weights of 0, the last enemy in the list comes.
    EXPECT_EQ(battle->summoned, std::vector{test.isFulfilled ? 3 : -10006});
    EXPECT_EQ(battle->totalDamage, test.isFulfilled ? 0 : 100);
  }
}

// After a wish, no other of its kind is accepted until all open wishes have ended. Shapes and combos are one kind.
TEST(Wishes, OfOneKindAreNeverOpenTogether) {
  auto battle = makeBattle();
  CancelRequireManager wishes(*battle, *battle->gems);
  wishes.needCancelMode("4", 5000, kOutcome);
  wishes.needCombos(3, 5000, kOutcome);
  wishes.needCancelGemByType(1, 5000, 1, kOutcome);
  EXPECT_EQ(wishes.wishes().size(), 2u);
  wishes.setCancelMode("4");
  // Refused although the shape wish has ended, because the color wish is still open. The same call
  // is accepted once setCancelGem(1) has ended that one as well.
  wishes.needCombos(3, 5000, kOutcome);
  EXPECT_EQ(wishes.wishes().size(), 1u);
  wishes.setCancelGem(1);
  wishes.needCombos(3, 5000, kOutcome);
  EXPECT_EQ(wishes.wishes().size(), 1u);
}

TEST(BackBoards, FallBreakOrEatGems) {
  auto battle = makeBattle();
  auto& boards = *battle->backBoards;
  // A cell in row 6 is refused, and for a sofa also one in row 5. A cell that already has a back
  // board takes no second one.
  EXPECT_FALSE(boards.makeBackBoardDirectly({6, 0}, 1, 1, 3, kOutcome));
  EXPECT_FALSE(boards.makeBackBoardDirectly({5, 0}, ModelBackBoard::BACKBOARD_SOFA, 1, 0, kOutcome));
  ASSERT_TRUE(boards.makeBackBoardDirectly({0, 0}, ModelBackBoard::BACKBOARD_SOFA, 2, 0, kOutcome));
  EXPECT_FALSE(boards.makeBackBoardDirectly({0, 0}, 1, 1, 3, kOutcome));

  Cell cell{0, 0};
  int shownHp = 2;
  base::Scope life;
  boards.boards().front()->events.add({life, [&] { shownHp = boards.boards().front()->hp(); }});
  boards.strike({&cell, 1});
  EXPECT_EQ(shownHp, 1);
  while (battle->turns < 4) battle->playTurn({0, 6});
  // One call of playTurn can end several turns, so the loops watch the counter. The sofa acts only
  // with the fifth turn.
  EXPECT_TRUE(battle->summoned.empty());
  while (battle->turns < 5) battle->playTurn({0, 6});
  for (int tick = 0; tick < 20; ++tick) battle->gems->tick(16);  // until the sofa has landed
  EXPECT_EQ(battle->summoned, std::vector{-10006});
  EXPECT_EQ(battle->totalDamage, 100);
  EXPECT_TRUE(boards.boards().empty());

  ASSERT_TRUE(boards.makeBackBoardDirectly({3, 3}, ModelBackBoard::BACKBOARD_WARDROBE, 1, 9, kOutcome));
  EXPECT_TRUE(boards.isLocked({3, 3}));
  cell = {3, 3};
  boards.strike({&cell, 1});
  EXPECT_EQ(battle->summoned.back(), 3);
  EXPECT_FALSE(boards.isLocked({3, 3}));
  // The reference keeps the gem readable wherever the turn moves it. Its broken back board must
  // have no later effect on it.
  base::Ref<board::ModelGem> freed = battle->gems->gem({3, 3});
  battle->playTurn({0, 6});
  EXPECT_FALSE(freed->isRemoving || boards.callsHelp(*freed));

  ASSERT_TRUE(boards.makeBackBoardDirectly({2, 2}, ModelBackBoard::BACKBOARD_GOLD_PLATE, 1, 1, kOutcome));
  base::Ref<board::ModelGem> above = battle->gems->gem({2, 2});
  EXPECT_GE(battle->playTurn({0, 6}), 2);  // the gems above the eaten one fall, which ends another turn
  EXPECT_TRUE(above->isRemoving);
  // 100 come from the sofa and 100 from the gold plate.
  EXPECT_EQ(battle->totalDamage, 200);

  ASSERT_TRUE(boards.makeBackBoardDirectly({2, 2}, ModelBackBoard::BACKBOARD_NIGHTCAP, 1, 9, kOutcome));
  int turns = battle->playTurn({0, 6});
  EXPECT_EQ(battle->totalDamage, 200 + 100 * turns) << "a nightcap does damage in each turn";
}

TEST(Afflictions, AreCuredIfTheirGemIsClearedInTime) {
  auto battle = makeBattle();
  auto& afflictions = *battle->afflictions;
  afflictions.addInfluenzaDirectly({9, 9}, 3, kOutcome);
  EXPECT_TRUE(afflictions.active().empty());
  afflictions.addInfluenzaDirectly({2, 2}, 3, kOutcome);
  // Clearing the gem before its 3 turns are over cures it, which brings unit 3 at once.
  battle->gems->knock(*battle->gems->gem({2, 2}));
  EXPECT_EQ(battle->summoned, std::vector{3});
  battle->settle();

  afflictions.addInfluenzaDirectly({0, 1}, 1, kOutcome);
  afflictions.makeMiragesDirectly({0, 1}, 1, kOutcome);
  afflictions.makeMiragesDirectly({0, 5}, 1, kOutcome);
  EXPECT_TRUE(battle->gems->gem({0, 1})->isGemMirage());
  // Clears a gem in another column, so that all three afflictions run out with this turn.
  battle->playTurn({5, 3});
  EXPECT_EQ(battle->summoned, (std::vector{3, -10006, -10006, -10006})) << "the flu under the phantom fails as well";
  EXPECT_TRUE(afflictions.active().empty());
  // The projection turns each Gem into its ModelGem, so this searches the whole board for leftover
  // mirages.
  EXPECT_TRUE(std::ranges::none_of(battle->gems->getMapData(), &board::ModelGem::isGemMirage, &board::Gem::operator*));
}
