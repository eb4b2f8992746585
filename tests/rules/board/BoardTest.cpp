/*
 * Drives the board rules through a bare battle in which time passes only when a test calls tick.
 * BoardTest builds a scene from a text picture of the board and starts a Battle, whose overridden
 * callbacks write what the board reports into plain fields that the tests then compare. Tests set
 * mode, seed and techs before startBattle, which reads them, and hook up the battle's own fields
 * afterwards, because each call replaces the battle and its board. After a swap or a removal, run
 * passes a fixed time to look at a moment in between, while settle passes as much as the board
 * needs to accept clicks again.
 */
#include <gtest/gtest.h>

#include "engine/config/ConfigDynamic.h"
#include "rules/board/GemInitDataManager.h"
#include "rules/board/GemMapData.h"
#include "rules/profile/Codes.h"

using namespace board;
using arena::Arena;

// NOLINTNEXTLINE: the sanitizer's own name
extern "C" int __sanitizer_install_malloc_and_free_hooks(
    void (*allocated)(const volatile void*, std::size_t), void (*freed)(const volatile void*));

namespace {

// A battle with nothing but a board, which records what the board reports.
struct Battle : Arena {
  using Arena::Arena;
  void onCreate() override { gems = base::make<GemMapData>(*this); }

  void onCellsHit(std::span<const Cell> cells) override { hitCells.insert(hitCells.end(), cells.begin(), cells.end()); }
  bool isCellLocked(Cell cell) const override { return cell == locked; }
  // Counts by color and ignores the second argument. A color that was not cleared is missing from
  // the map until a test reads it with [], which yields 0.
  void onGemCleared(int color, int) override { ++cleared[color]; }
  // The key is color * 10000 + subType, so a vertical stripe of color 5 is 50001 and a bomb of
  // color 1 is 10003. The expected madeGems in the tests are written in this form.
  void onSpecialGemMade(int color, int subType) override { madeGems.push_back(ModelGem::getGemKey(color, subType)); }
  void onMatchCleared(arena::MatchKind matchKind, base::Point) override { matches.push_back(matchKind); }
  // Keeps the highest count, because the board also reports the reset to 0, which would otherwise
  // wipe the value before a test reads it.
  void onCombosChanged(int count) override { combos = std::max(combos, count); }
  void onTurnEnded() override {
    ++turns;
    if (hazard) hazard();
    // Sends the troops collected during the turn. It comes after the hazard, so what the hazard
    // clears at once is already known here.
    gems->gemToLanx.roundHandler();
  }
  // The battle owns one piece of the item whose number is in badge and none of the others. useItem
  // sets badge to -1, so the piece can be spent once.
  int itemCount(int item) const override { return item == badge; }
  void useItem(int) override { badge = -1; }
  bool isSuperManTime() const override { return superTime; }
  // Pays only if the mana suffices: with 25 mana and a price of 20 it leaves 5 and returns true,
  // and a second call returns false and leaves the 5 alone. A price of 0 succeeds even without
  // mana.
  bool useMagic(int price) override { return mana >= price && (mana -= price, true); }
  void addSun(bool small) override { mana += small ? 5 : 11; }
  void sendTroops(std::vector<int> kinds) override { troops.insert(troops.end(), kinds.begin(), kinds.end()); }
  void cast(const arena::CastRequest& request) override { magics.push_back(request.magic); }
  void hurtMarked(int mark, int damage, base::Point) override { blows.push_back({mark, damage}); }

  void run(int milliseconds) {
    // Time passes in steps of 10 ms and is rounded up, so run(25) passes 30 ms. Tests that check
    // an exact moment should use multiples of 10.
    for (int passed = 0; passed < milliseconds; passed += 10) gems->tick(10);
  }
  void settle() {
    // The limit stands for 160 seconds of board time. A failed ASSERT leaves only this helper, so
    // the calling test goes on unless it checks HasFatalFailure itself.
    for (int ticks = 0; !gems->clickEnable(); ++ticks) {
      ASSERT_LT(ticks, 10000) << "the board never comes to rest";
      // Runs before the tick, so magic also strikes while gems are fading or falling, not just
      // when the board is at rest.
      if (magic) magic();
      gems->tick(16);
    }
  }

  base::Ref<GemMapData> gems;
  // This cell lies outside the board, so nothing is locked until a test sets it.
  Cell locked{-1, -1};
  std::function<void()> hazard, magic;
  std::vector<Cell> hitCells;
  std::map<int, int> cleared;
  std::vector<int> madeGems, matches, magics, troops;
  // Pairs of mark and damage, in the order in which they were dealt.
  std::vector<std::pair<int, int>> blows;
  int combos = 0, turns = 0, badge = -1, mana = 0;
  bool superTime = false;
};

// A board without matches, on which no swap makes a match.
const std::string kBoardWithoutMoves = "0123450 3450123 0123450 3450123 0123450 3450123";

// Creates a fresh battle for each call of startBattle, so one test can go through many boards. The
// raw pointer board belongs to the current battle and must not be kept across calls.
struct BoardTest : testing::Test {
  // `rows` has six rows of seven gems: 0 to 5 are the colors, 9 is a rainbow flower, and a dot leaves the gem to
  // chance. If `rows` is empty, all gems are left to chance.
  void startBattle(const std::string& rows, std::function<void(tables::XmlLanxSceneData&)> change = {}) {
    auto scene = base::make<tables::XmlLanxSceneData>();
    int at = 0;
    for (char letter : rows) {
      if (letter == ' ') continue;
      // Spaces are skipped without counting, so at is the index of the gem: the tenth gem has at =
      // 9 and lands in row 1, column 2. A dot adds no opening cell but still counts, which keeps
      // the later gems in place.
      if (letter != '.') scene->opening.push_back({at / 7, at % 7, letter - '0', 0});
      ++at;
    }
    // The change runs after the opening is filled and before the battle is made, so it can replace
    // single cells or set limits that the battle reads at its start.
    if (change) change(*scene);
    battle = base::make<Battle>(Arena::Options{.mode = mode, .seed = seed, .scene = scene, .techs = techs});
    board = battle->gems.get();
    // Drops what was reported while the board was being set up, so that madeGems holds only what
    // the test itself causes.
    battle->madeGems.clear();
  }
  void swap(Cell a, Cell b) { board->changeGemPos(board->gem(a), board->gem(b)); }

  std::string boardText() const {
    std::string rows;
    // A gem that is not valid becomes a dot. The result has the same form as the rows for
    // startBattle, so the text of a failed board can be pasted into a new test.
    for (const Gem& gem : board->getMapData()) rows += gem->isValid() ? char('0' + gem->type()) : '.';
    // Goes from the last row to the first, inserting at 35, 28, 21, 14 and 7. From the front, each
    // space would shift the places of the later ones.
    for (std::size_t row = 6; --row > 0;) rows.insert(row * 7, " ");
    return rows;
  }
  // Checks that the board is consistent once it accepts clicks: each gem knows its own cell, is
  // drawn there, and no animation or removal is left over.
  void expectRest() const {
    ASSERT_TRUE(board->clickEnable());
    for (int row = 0; row < 6; ++row)
      for (int col = 0; col < 7; ++col) {
        const ModelGem& gem = *board->gem({row, col});
        ASSERT_EQ(gem.cell, (Cell{row, col}));
        ASSERT_TRUE(gem.isValid() && !gem.isRemoving && !gem.isNewborn && !gem.isFalling() && gem.isViewPosMatched());
        // A phantom vanishes in the bottom row, so none may still be there when the board is at
        // rest.
        ASSERT_FALSE(row == 5 && gem.isGemMirage());
      }
    Types types = board->types();
    // Three equal neighbors are allowed for types from 6 upwards, such as rainbow flowers, since
    // these don't clear as a match. For the colors 0 to 5 they would be a missed match.
    for (Cell cell : Patterns::matchCells(types)) ASSERT_GE(types[Patterns::index(cell)], 6) << "a match is left";
    ASSERT_TRUE(board->hasMove());
  }

  // These three are read by startBattle, so a change takes effect with the next battle. Without
  // techs the pointer is null.
  arena::Mode::Kind mode = arena::Mode::Campaign;
  std::uint64_t seed = 1;
  base::Ref<research::TechManager> techs;
  base::Ref<Battle> battle;
  GemMapData* board = nullptr;
};

}  // namespace

// Plays random swaps with disturbances on 20 seeds and checks the whole board after each one. It
// looks for states that the tests with fixed boards don't reach.
TEST_F(BoardTest, EveryTurnEndsWithTheBoardAtRest) {
  for (seed = 1; seed <= 20; ++seed) {
    startBattle("");
    // The player draws from its own generator with the same seed as the battle, so a failing game
    // can be replayed from the seed in the message.
    base::Random player(seed);
    auto anyCell = [&] { return Cell{player.below(6), player.below(7)}; };
    // At the end of a turn, hazards may remove gems and turn others into phantoms.
    battle->hazard = [&] {
      if (player.below(4) == 0) board->blasts.cancelAsNormal(*board->gem(anyCell()));
      if (player.below(6) == 0) board->blasts.vanish(*board->gem(anyCell()));
      if (player.below(4) == 0)
        for (const Gem& gem : board->getRandomGeneralNormalGemArr(1, {.lowerRow = 2}))
          board->resetGemType(*gem, ModelGem::Mirage, 0);
    };
    // At any time, magic may change gems that were chosen earlier, and the hammer may strike.
    Gems chosen;
    battle->magic = [&] {
      // Magic is called once per tick of 16 ms, so each of the two steps with 60 happens about
      // once a second. The chosen gems are kept across ticks, and may have been cleared or turned
      // into phantoms before they are changed.
      if (player.below(60) == 0) chosen = board->getRandomGeneralNormalGemArr(2);
      if (player.below(60) == 0) board->changeGemToSpecial(chosen, 3, GemMapData::Change(player.below(3)));
      if (player.below(300) == 0) board->knock(*board->gem(anyCell()));
    };
    for (int turns = 0; turns < 50;) {
      // The partner is the neighbor below or to the right, which covers each pair of neighbors
      // once. In the last row or column it can fall off the board and is then drawn again.
      Cell cell = anyCell(), other = cell;
      (player.below(2) ? other.row : other.col) += 1;
      if (!GemCoord::isCellValid(other)) continue;
      int before = battle->turns;
      swap(cell, other);
      battle->settle();
      expectRest();
      // The assertions in settle and expectRest return only from those helpers, so the test has to
      // stop here itself. The message gives what is needed to repeat the game.
      if (HasFatalFailure()) return void(ADD_FAILURE() << "seed " << seed << ", turn " << turns << ": " << boardText());
      // Counts only swaps that ended a turn. Refused swaps and those taken back leave
      // battle->turns as it was, and the loop tries again.
      turns += battle->turns > before;
    }
  }
}

TEST_F(BoardTest, SwapsMakeMatchesAndSpecialGems) {
  struct SwapCase {
    std::string name, rows;
    std::vector<tables::OpeningCell> special;
    Cell from, to;
    std::vector<int> matches, madeGems;
    int combos;
    Cell at;  // the cell in which the first special gem is made
  };
  const std::string threes = "4042020 0201210 3032125 1231050 0300225 1142144";
  const std::string rainbow = "4052130 2343425 3019314 1235020 0120235 1045142";
  const std::string stripes = "4052130 2340425 3013014 1230520 0125235 1045142";
  // In the first case the 5 from (3,5) moves to (3,6), where column 6 then holds 5 in rows 2 to 4.
  // In the second case the swap completes a row of 1 in row 1 and a row of 2 in row 2, hence two
  // matches and two combos. The four becomes 2, a horizontal stripe of color 0, because it was
  // swapped sideways. The corner joins row 2 and column 4 in the cell (2,4).
  const SwapCase swapCases[] = {
      {"three", threes, {}, {3, 5}, {3, 6}, {arena::Three}, {}, 1, {}},
      {"two threes", threes, {}, {1, 4}, {2, 4}, {arena::Three, arena::Three}, {}, 2, {}},
      {"four, swapped sideways",
       "4051020 2041521 3102142 1031020 0320235 5545142",
       {},
       {2, 1},
       {2, 2},
       {arena::Four},
       {2},
       1,
       {2, 1}},
      {"corner",
       "4052130 2343125 3011314 1235020 0120235 1045142",
       {},
       {2, 4},
       {2, 5},
       {arena::Crossing},
       {10003},
       1,
       {2, 4}},
      {"rainbow and bomb", rainbow, {{2, 4, 3, ModelGem::LType}}, {2, 3}, {2, 4}, {arena::ColorfulAndBomb}, {}, 1, {}},
      {"two stripes",
       stripes,
       {{2, 5, 1, ModelGem::StripeVertical}, {2, 6, 4, ModelGem::StripeHorizontal}},
       {2, 5},
       {2, 6},
       {arena::TwoStripes},
       {},
       1,
       {}},
  };
  for (const SwapCase& swapCase : swapCases) {
    SCOPED_TRACE(swapCase.name);
    startBattle(swapCase.rows, [&](auto& scene) {
      scene.canHandleStep = 5;
      for (auto cell : swapCase.special) {
        // The picture has already filled this cell, so its entry is removed first. Otherwise the
        // opening would hold two gems for one cell.
        std::erase_if(scene.opening, [&](auto& c) { return c.row == cell.row && c.col == cell.col; });
        scene.opening.push_back(cell);
      }
    });
    swap(swapCase.from, swapCase.to);
    // The matches are searched when the swap animation is over, so this is the earliest moment at
    // which they can be checked, before gems fall and cause further ones.
    battle->run(GemMapData::kSwap);
    EXPECT_EQ(battle->matches, swapCase.matches);
    EXPECT_EQ(battle->madeGems, swapCase.madeGems);
    EXPECT_EQ(battle->combos, swapCase.combos);
    EXPECT_GE(battle->hitCells.size(), 3u) << "a match also hits what is under its gems";
    // The scene allows 5 moves and the swap has taken one. For a pair of special gems it comes
    // back only after the flight that is awaited below.
    EXPECT_EQ(board->steps.curGemSteps(), 4);
    if (!swapCase.madeGems.empty()) EXPECT_EQ(board->gem(swapCase.at)->resIndex(), swapCase.madeGems[0]);
    bool pair = !swapCase.special.empty();
    if (pair) {
      battle->run(GemEffect::kMoveFlight);  // a swap of two special gems gives the move back
      EXPECT_EQ(board->steps.curGemSteps(), 5);
    }
    if (swapCase.matches[0] == arena::TwoStripes) EXPECT_EQ(battle->magics, std::vector{70000});
    if (swapCase.matches[0] == arena::ColorfulAndBomb) {
      EXPECT_GE(battle->cleared[3], 4);
      EXPECT_GE(battle->hitCells.size(), 25u);
    }
    battle->settle();
    expectRest();
  }
}

// `Patterns::hasMove` must be true exactly if some swap of two neighbors that aren't locked makes a match.
TEST(PatternsTest, FindsAMoveIfAnySwapMakesAMatch) {
  base::Random random(3);
  int boardsWithoutMove = 0;
  for (int boards = 0; boards < 4000; ++boards) {
    Types types;
    // Runs from 6 to 17 colors.
    int colors = 6 + boards % 12;  // more colors leave fewer moves
    // Fills the board anew until it has no match, because a match that is already there would make
    // each swap look like a move.
    do
      for (int& type : types) type = random.below(colors);
    while (Patterns::hasMatch(types));
    Patterns::Locks locks;
    // Draws 0, 6, 12, 18 or 24 cells. Draws may repeat, so the number of locked cells can be
    // smaller.
    for (int i = boards % 5 * 6; i > 0; --i) locks.set(std::size_t(random.below(42)));
    bool found = false;
    for (std::size_t i = 0; i < types.size(); ++i)
      for (std::size_t j : {i + 1, i + 7}) {
        // Leaves out partners below the last row and those that wrap into the next row: for i = 6
        // the right partner would be 7, which is the first cell of row 1.
        if (j >= types.size() || (j == i + 1 && j % 7 == 0) || locks[i] || locks[j]) continue;
        std::swap(types[i], types[j]);
        found |= Patterns::hasMatch(types);
        std::swap(types[i], types[j]);
      }
    ASSERT_EQ(Patterns::hasMove(types, locks), found);
    // Counted so that the test can't pass by seeing only boards that have a move.
    boardsWithoutMove += !found;
  }
  EXPECT_GT(boardsWithoutMove, 10);
}

TEST_F(BoardTest, RefusesInvalidSwaps) {
  startBattle("4042020 0201210 3032125 1231050 0300225 1142144", [](auto& scene) { scene.canHandleStep = 1; });
  auto moves = [&](Cell a, Cell b) {
    swap(a, b);
    // An accepted swap makes the board busy at once, even if it matches nothing and is taken back
    // later. So this tells a refused swap from one that was undone.
    bool moved = !board->clickEnable();
    battle->settle();
    return moved;
  };
  std::string before = boardText();
  EXPECT_FALSE(moves({0, 0}, {0, 2}));
  EXPECT_FALSE(moves({0, 0}, {1, 1}));
  EXPECT_FALSE(moves({0, 0}, {0, 0}));
  EXPECT_TRUE(moves({0, 0}, {0, 1}));  // matches nothing and is taken back
  EXPECT_EQ(boardText(), before);

  // With this limit the gem may go down but not to the right.
  board->setUnitGemMoveLimit({0, 0}, MoveLimit::Down);
  EXPECT_FALSE(moves({0, 0}, {0, 1}));
  EXPECT_TRUE(moves({0, 1}, {0, 0})) << "only the cell of the gem that the player moves counts";
  EXPECT_TRUE(moves({0, 0}, {1, 0}));
  board->setAllGemMoveLimit(MoveLimit::Locked);
  // This swap would complete three gems of color 5 in column 6, so it is refused because of the
  // limit and not for want of a match. The same swap is used below for the locked cell.
  EXPECT_FALSE(moves({3, 5}, {3, 6}));
  board->setAllGemMoveLimit(MoveLimit::None);

  battle->locked = {3, 6};
  EXPECT_FALSE(moves({3, 5}, {3, 6}));
  battle->locked = {-1, -1};
  board->resetGemType(*board->gem({0, 0}), ModelGem::Mirage, 0);
  EXPECT_FALSE(moves({0, 0}, {0, 1}));
  EXPECT_EQ(battle->turns, 0);
  // Neither refused swaps nor those taken back cost a move or end a turn.
  EXPECT_EQ(board->steps.curGemSteps(), 1);
}

// Checks which cells are hit when a special gem in the middle of the board explodes, or when two gems there are
// swapped. `#` marks cells that are hit once, and `2` those that are hit more often.
TEST_F(BoardTest, SpecialGemsHitTheirCells) {
  enum { Alone = -1, Plain, Vertical, Horizontal, Bomb, Rainbow };
  struct Blast {
    const char* what;
    int cell, other;
    std::string hitCells;
  };
  // The first gem starts at (2,2) and the second at (2,3), and the swap exchanges them. So for a
  // stripe and a bomb, the stripe clears column 3 while the bomb clears rows 1 to 3 and columns 1
  // to 3 around (2,2). They overlap in column 3, which gives the three cells marked 2. A lone gem
  // explodes at (2,3).
  const Blast blasts[] = {
      {"a vertical stripe", Vertical, Alone, "...#... ...#... ...#... ...#... ...#... ...#..."},
      {"a horizontal stripe", Horizontal, Alone, "....... ....... ####### ....... ....... ......."},
      {"a bomb", Bomb, Alone, "....... ..###.. ..###.. ..###.. ....... ......."},
      {"a rainbow and a color", Rainbow, Plain, "...#... #.....# ...#... #.....# ...#... #.....#"},
      {"two stripes", Horizontal, Horizontal, "...#... ...#... ####### ...#... ...#... ...#..."},
      {"a stripe and a bomb", Vertical, Bomb, "...#... .##2... .##2... .##2... ...#... ...#..."},
      {"two bombs", Bomb, Bomb, ".#####. .#####. .#####. .#####. .#####. ......."},
      {"a rainbow and a stripe", Rainbow, Horizontal, "..##... #.#...# ###2### #.#...# ..##... #.#...#"},
      {"a rainbow and a bomb", Rainbow, Bomb, "###2#.. 2####.# ###2#.. 2####.# ###2#.. #.....#"},
      {"two rainbows", Rainbow, Rainbow, "####### ####### ###.### ####### ####### #######"},
  };
  // A color of -1 keeps the gem's present color and changes only its kind. A rainbow has a type of
  // its own and no kind, hence the 0.
  auto set = [&](Cell cell, int kind) {
    bool isRainbow = kind == Rainbow;
    board->resetGemType(*board->gem(cell), isRainbow ? int(ModelGem::Colorful) : -1, isRainbow ? 0 : kind);
  };
  const Cell left{2, 2}, middle{2, 3};
  for (const Blast& blast : blasts) {
    SCOPED_TRACE(blast.what);
    startBattle(kBoardWithoutMoves);
    if (blast.other == Alone) {
      set(middle, blast.cell);
      // A lone gem is set off directly, since swapping it with a plain gem would match nothing on
      // this board and be taken back.
      board->blasts.remove(*board->gem(middle));
    } else {
      set(left, blast.cell);
      set(middle, blast.other);
      swap(left, middle);
    }
    battle->run(GemMapData::kSwap + 300);  // no falling gem has landed yet
    std::string hitCells = "....... ....... ....... ....... ....... .......";
    for (Cell cell : battle->hitCells) {
      // Each row takes 8 characters, seven cells and a space, so the cell (2,3) is at 19.
      char& seen = hitCells[std::size_t(cell.row * 8 + cell.col)];
      seen = seen == '.' ? '#' : '2';
    }
    EXPECT_EQ(hitCells, blast.hitCells);
  }
}

TEST_F(BoardTest, UndoesSwapsIfNoMovesAreLeft) {
  startBattle("4042020 0201210 3032125 1231050 0300225 1142144", [](auto& scene) { scene.canHandleStep = 1; });
  // Makes a match and thereby spends the only move.
  swap({3, 5}, {3, 6});
  battle->settle();
  EXPECT_EQ(board->steps.curGemSteps(), 0);
  int turns = battle->turns;
  std::string before = boardText();
  Move move = Patterns::moves(board->types()).at(0);
  // Moving the gem in move.third to the right neighbor would complete a match. All its neighbors
  // are tried, so the right one is among them, and each swap has to be undone.
  for (Cell next : GemCoord::getSquareGrids(move.third)) {
    swap(move.third, next);
    battle->settle();
  }
  // The reset keeps the colors, so the text taken before still applies. A pair of special gems
  // would work without any match, but must be undone as well.
  for (Cell cell : {Cell{2, 2}, Cell{2, 3}}) board->resetGemType(*board->gem(cell), -1, ModelGem::StripeVertical);
  swap({2, 2}, {2, 3});
  battle->settle();
  EXPECT_EQ(boardText(), before);
  EXPECT_EQ(battle->turns, turns);
  board->steps.increaseGemSteps(5);
  // The scene allows one move, and adding five doesn't lift the count above that.
  EXPECT_EQ(board->steps.curGemSteps(), 1);
}

TEST_F(BoardTest, NewGemsFallFromAbove) {
  startBattle(kBoardWithoutMoves);
  // The appointment names the cell that the new gem will have in the map. It must be made before
  // the gems are cleared, since the clearing leads to the refill.
  board->addCreateAppointGem(5, ModelGem::StripeVertical, {1, 3});
  for (int row : {2, 3, 4}) board->blasts.cancelAsNormal(*board->gem({row, 3}));
  EXPECT_EQ(board->gem({2, 3})->gatherCell(), (Cell{2, 3})) << "it fades in its own cell";
  EXPECT_FALSE(board->clickEnable());
  battle->run(ModelGem::kFade);
  // Three gems are gone from column 3, so the two above them move down in the map and the rows 0
  // to 2 are new. These are stacked 77 apart and are still above their cells, although the map
  // already lists them in their final ones.
  const double heights[] = {-53, 24, 101};
  for (int row = 0; row < 3; ++row) EXPECT_EQ(board->gem({row, 3})->position().y, heights[row]);
  EXPECT_EQ(board->gem({1, 3})->resIndex(), 50001);
  EXPECT_EQ(board->gem({2, 3})->resIndex(), 0) << "new gems that aren't appointed have the color 0";

  // Another gem is cleared during the fall. All gems go on falling, and the turn ends only once.
  battle->run(200);
  board->blasts.cancelAsNormal(*board->gem({5, 3}));
  battle->settle();
  expectRest();
  EXPECT_EQ(battle->turns, 1);
}

TEST_F(BoardTest, ShufflesABoardWithoutMoves) {
  for (seed = 1; seed <= 10; ++seed) {
    startBattle(kBoardWithoutMoves);
    // A rainbow flower can be swapped with any neighbor, so the board has a move even though no
    // swap makes a match. Locking its cell takes this move away again.
    board->resetGemType(*board->gem({5, 6}), ModelGem::Colorful, 0);
    EXPECT_TRUE(board->hasMove());
    battle->locked = {5, 6};
    EXPECT_FALSE(board->hasMove()) << "a locked gem can't be moved";
    // The shuffle may move this phantom into the bottom row.
    board->resetGemType(*board->gem({0, 1}), ModelGem::Mirage, 0);
    board->changeGemToSpecial({board->gem({0, 1})}, 3, GemMapData::ToColorful);
    EXPECT_TRUE(board->gem({0, 1})->isGemMirage()) << "magic doesn't change a gem that has become a phantom";
    std::multiset<int> before;
    for (const Gem& gem : board->getMapData()) before.insert(gem->type());
    // The cell (0,0) holds color 0, and its replacement is appointed with the same color. So
    // clearing it ends a turn without changing how many gems of each type there are.
    board->addCreateAppointGem(0, ModelGem::Plain, {0, 0});
    board->blasts.cancelAsNormal(*board->gem({0, 0}));
    while (battle->turns == 0) battle->run(10);
    EXPECT_FALSE(board->clickEnable()) << "the board takes no moves while the banner is shown";
    battle->run(GemEffect::kShuffle);
    Types types = board->types();
    // A phantom in the bottom row vanishes immediately.
    std::ranges::replace(types, int(ModelGem::Cancelled), int(ModelGem::Mirage));
    // A shuffle changes the places of the gems but not their types, as long as an order without
    // matches exists.
    EXPECT_EQ(std::multiset<int>(types.begin(), types.end()), before);
    battle->settle();
    expectRest();
  }
  startBattle("4042020 0201210 3032125 1231050 0300225 1142144");
  swap({3, 5}, {3, 6});
  while (battle->turns == 0) battle->run(10);
  EXPECT_TRUE(board->hasMove() && board->clickEnable()) << "a board with a possible move isn't shuffled";
}

TEST_F(BoardTest, SaysThatOnlyPairsAreLeft) {
  struct Listener : base::Object {
    // Other effects arrive through the same event and are not counted.
    void effect(const GemEffect& effect) { reports += effect.what == GemEffect::OnlyPairsLeft; }
    int reports = 0;
  };
  auto listener = base::make<Listener>();
  core::GlobalEventManager::add(
      listener.get(), SYNC_GEM_EFFECT_VIEW_ADDED, base::handler(listener.get(), &Listener::effect));
  startBattle(kBoardWithoutMoves);
  // The two stripes keep their colors, so there is still no swap that makes a match, but the pair
  // itself can be swapped. That is why the board reports instead of shuffling.
  for (Cell cell : {Cell{2, 2}, Cell{2, 3}}) board->resetGemType(*board->gem(cell), -1, ModelGem::StripeVertical);
  board->addCreateAppointGem(0, ModelGem::Plain, {0, 0});
  board->blasts.cancelAsNormal(*board->gem({0, 0}));
  battle->settle();
  EXPECT_EQ(listener->reports, 1);
  swap({5, 0}, {5, 1});
  battle->settle();
  EXPECT_EQ(listener->reports, 2) << "the player has tried a swap that is no move";
  swap({2, 2}, {2, 3});
  battle->settle();
  // A precondition of the last check: if the refilled board had no match to offer, a further
  // report would be right.
  ASSERT_TRUE(Patterns::hasMove(board->types()));
  EXPECT_EQ(listener->reports, 2);
}

// With more than 28 gems of one type, every order has a match. So the shuffle has to change the type of some gems.
TEST_F(BoardTest, ShufflesABoardWithTooManyEqualGems) {
  startBattle("0000000 0000000 0000000 0000000 0000000 0012345");
  board->resetGemType(*board->gem({0, 0}), -1, ModelGem::LType);
  Gem special = board->gem({0, 0});
  // The shuffle reorders this list, in which the index stands for the cell. The entries are the
  // same gems as on the board.
  Gems gems(board->getMapData().begin(), board->getMapData().end());
  GemInitDataManager::shuffle(gems, {}, battle->random);
  Types types;
  std::ranges::transform(gems, types.begin(), [](const Gem& gem) { return gem->type(); });
  EXPECT_FALSE(Patterns::hasMatch(types));
  EXPECT_TRUE(Patterns::hasMove(types));
  EXPECT_EQ(std::ranges::count(gems, special), 1);
  // The key 3 is color 0 with a bomb. Special gems must keep both, so the change of type has to
  // fall on plain ones.
  EXPECT_EQ(special->resIndex(), 3);
}

// These boards already have matches, as if gems had just fallen.
TEST_F(BoardTest, MatchesMakeTheirSpecialGems) {
  struct Search {
    std::string name, rows;
    std::vector<int> matches, madeGems;
    int combos;
  };
  // Six in a row count as one five and not as two threes. In the plus, the crossing wins over the
  // five in row 2 and makes a bomb instead of a rainbow. Three rainbow flowers are no match, so
  // the fourth board reports only its row of color 2.
  const Search searches[] = {
      {"six in a row", "1111112 2345345 3452453 4523524 5234235 2345342", {arena::Five}, {90000}, 1},
      {"two threes in a row", "1112224 2345345 3452453 4523524 5234235 2345342", {arena::Three, arena::Three}, {}, 2},
      {"a plus of five and three", "2342345 3451452 4111113 3451524 5234235 2345342", {arena::Crossing}, {10003}, 1},
      {"three rainbow flowers", "9992224 2345345 3452453 4523524 5234235 2345342", {arena::Three}, {}, 1},
  };
  for (const Search& search : searches) {
    SCOPED_TRACE(search.name);
    startBattle(search.rows);
    // The pair removes nothing here. Ending the removal is what makes the board look for matches.
    board->beginRemoval();
    board->endRemoval();
    battle->run(10);
    EXPECT_EQ(battle->matches, search.matches);
    EXPECT_EQ(battle->madeGems, search.madeGems);
    EXPECT_EQ(battle->combos, search.combos);
    battle->settle();
    expectRest();
  }
}

// A row of matching gems crosses two columns. The row is cleared together with the first column, so the second column
// is a match of its own. It makes a striped gem in the cell that it shares with the row. The old gem in this cell has
// already been cleared by then, but the striped gem must still get the color of the match.
TEST_F(BoardTest, StripedGemHasTheColorOfItsMatch) {
  startBattle("2345345 3423452 4000003 3045205 2034304 3425203");
  // The direction of the last swap decides the stripe of a four: vertical gives the key 1 here,
  // and sideways would give 2.
  board->gem({2, 5})->lastSwap = ModelGem::SwapDirection::Vertical;
  board->beginRemoval();
  board->endRemoval();
  battle->run(10);
  // Row 2 holds color 0 in columns 1 to 5. Column 1 holds it in rows 2 to 4 and forms the
  // crossing, and column 5 holds it in rows 2 to 5 and remains as a four.
  EXPECT_EQ(battle->matches, (std::vector<int>{arena::Crossing, arena::Four}));
  EXPECT_EQ(battle->madeGems, (std::vector{3, 1}));
  EXPECT_EQ(board->gem({2, 5})->resIndex(), 1);
  battle->settle();
  expectRest();
}

TEST_F(BoardTest, MatchesOfATurnSendTroops) {
  using Levels = research::TechManager::Levels;
  struct Turn {
    std::string name;
    Levels levels;
    std::vector<std::pair<arena::MatchKind, int>> matches;  // with their colors
    int combos, badge;
    bool superTime;
    std::vector<int> troops, magics;
  };
  const std::pair three{arena::Three, 2};
  // Troops leave in the order of their rank and not of their matches: the third turn has a four
  // between two threes, but its 6 comes last. In the turn with the badge, the single item is spent
  // on the first four, which sends 21, and the second sends the ordinary 6. Pairs that cast magic
  // send no troops.
  const Turn turns[] = {
      {"babies", {{0, 1}}, {three, three}, 6, -1, false, {1, 1}, {}},
      {"uncle first", {{0, 2}}, {three}, 3, -1, false, {2}, {}},
      {"super and uncle, then the four", {{0, 4}}, {three, {arena::Four, 2}, three}, 5, -1, false, {3, 2, 6}, {}},
      {"few combos", {{0, 4}}, {three, three}, 2, -1, false, {1, 1}, {}},
      {"super time", {}, {three, three}, 1, -1, true, {3, 3}, {}},
      {"badge of the color", {}, {{arena::Four, 2}, {arena::Four, 2}}, 1, 5, false, {21, 6}, {}},
      {"pairs",
       {},
       {{arena::StripeAndBomb, 5},
        {arena::TwoBombs, 1},
        {arena::ColorfulAndStripe, 1},
        {arena::ColorfulAndBomb, 1},
        {arena::Crossing, 1},
        {arena::Five, 1}},
       1,
       -1,
       false,
       {16, 31, 17, 18, 10},
       {}},
      {"magic", {{10006, 2}}, {{arena::TwoStripes, 1}, {arena::TwoColorful, 9}}, 1, -1, false, {}, {70003, 60000}},
  };
  for (const Turn& turn : turns) {
    SCOPED_TRACE(turn.name);
    techs = base::make<research::TechManager>(turn.levels);
    startBattle("");
    battle->badge = turn.badge;
    battle->superTime = turn.superTime;
    for (auto [matchKind, color] : turn.matches) board->gemToLanx.statisCancelSet(matchKind, color, {});
    // The highest count of the turn has to be remembered, or the reset in the next line would make
    // all turns look like the one with few combos.
    board->gemToLanx.onCombosChanged(turn.combos);
    board->gemToLanx.onCombosChanged(0);  // the combos are reset before the turn ends
    board->gemToLanx.roundHandler();
    EXPECT_EQ(battle->troops, turn.troops);
    EXPECT_EQ(battle->magics, turn.magics);
    battle->troops.clear();
    board->gemToLanx.roundHandler();
    EXPECT_TRUE(battle->troops.empty()) << "the troops of a turn leave only once";
  }
}

TEST_F(BoardTest, HigherCombosMakeBetterSpecialGems) {
  constexpr int kCertainLevel = 14;
  techs = base::make<research::TechManager>(
      research::TechManager::Levels{{profile::TechConst::TECH_INDEX_CHAIN_REACTION, kCertainLevel}});
  startBattle("");
  // Reports the combos one by one, as a long chain would. Three of these nine steps make a gem.
  for (int combos = 1; combos <= 9; ++combos) board->gemToLanx.onCombosChanged(combos);
  ASSERT_EQ(battle->madeGems.size(), 3u);
  // The remainder drops the color, which is left to chance, and keeps the kind.
  EXPECT_LT(battle->madeGems[0] % 10000, ModelGem::LType);
  EXPECT_EQ(battle->madeGems[1] % 10000, ModelGem::LType);
  EXPECT_EQ(battle->madeGems[2], ModelGem::getGemKey(ModelGem::Colorful, 0));
}

TEST_F(BoardTest, TroopsDependOnModeAndLevel) {
  startBattle("", [](auto& scene) {
    scene.battleType = 1;
    scene.noTroops = true;
  });
  board->gemToLanx.statisCancelSet(arena::Three, 4, {});
  board->gemToLanx.statisCancelSet(arena::TwoStripes, 4, {});
  board->gemToLanx.roundHandler();
  // The scene forbids troops, so both matches strike instead. The three hits the mark of its
  // color, and the two stripes hit with the mark -1.
  EXPECT_EQ(battle->blows, (std::vector<std::pair<int, int>>{{4, 250}, {-1, 400}}));
  EXPECT_TRUE(battle->troops.empty() && battle->magics.empty());

  mode = arena::Mode::Online;  // in this mode, troops leave every second, even during a turn
  startBattle("");
  board->gemToLanx.onCombosChanged(5);
  for (int i = 0; i < 2; ++i) board->gemToLanx.statisCancelSet(arena::Three, 4, {});
  // No turn ends here, so the troops can come only from the clock: nothing after 990 ms, and both
  // after 1000 ms.
  battle->run(990);
  EXPECT_TRUE(battle->troops.empty());
  battle->run(10);
  EXPECT_EQ(battle->troops, (std::vector{3, 2}));
}

TEST_F(BoardTest, ShowsHintsForMana) {
  struct HintCounter : base::Object {
    void events(ModelGem::Event event) { tips += event == ModelGem::Event::Hinted; }
    int tips = 0;
  };
  // Listens to the gem that is in the cell now, not to the cell. So it must be called after
  // startBattle, and the counter must be held as long as it is needed.
  auto at = [&](Cell cell) {
    auto counter = base::make<HintCounter>();
    board->gem(cell)->events.add(base::handler(counter.get(), &HintCounter::events));
    return counter;
  };
  startBattle(kBoardWithoutMoves);
  EXPECT_FALSE(board->eyeTips.doEyeTips());

  // In row 5, the 4 at (5,3) can move left and complete 4 4 4, so this is the gem that gets the
  // hint.
  startBattle("0123450 3450123 0123450 3450123 0123450 4404123");
  auto match = at({5, 3});
  EXPECT_TRUE(board->eyeTips.doEyeTips());
  EXPECT_EQ(match->tips, 1);

  startBattle("9123450 3450123 0123450 3450123 0123450 4404123");
  auto colorful = at({0, 0}), right = at({0, 1}), below = at({1, 0});
  EXPECT_TRUE(board->eyeTips.doEyeTips());
  EXPECT_FALSE(board->eyeTips.doEyeTips()) << "there is one hint per second at most";
  battle->run(EyeTipsManager::EYE_CHECK_INTERVAL_TIME);
  EXPECT_TRUE(board->eyeTips.doEyeTips());
  EXPECT_EQ(colorful->tips, 2);
  // The rainbow can go with either neighbor. A maximum of 2 means that the same neighbor was shown
  // both times, while a change of partner would leave both at 1.
  EXPECT_EQ(std::max(right->tips, below->tips), 2) << "the second hint shows the same move";

  board->resetGemType(*board->gem({3, 3}), -1, ModelGem::LType);
  board->resetGemType(*board->gem({3, 4}), -1, ModelGem::StripeVertical);
  auto special = at({3, 3});
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 20;
  // Enough for one hint at 20 but not for two.
  battle->mana = 25;
  battle->run(1000);
  EXPECT_TRUE(board->eyeTips.doEyeTips());
  battle->run(1000);
  EXPECT_FALSE(board->eyeTips.doEyeTips()) << "too little mana";
  // The price is static and shared by all tests, so it has to go back to 0 before the next one
  // asks for a hint.
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
  EXPECT_EQ(battle->mana, 5);
  EXPECT_EQ(special->tips, 1) << "a swap of two special gems is shown first";
}

TEST_F(BoardTest, SunsGiveManaOnceOrExpire) {
  struct SunCollector : base::Object {
    void added(ModelSunshine& sun) { suns.push_back(&sun); }
    // Holds references, so the suns can still be examined after the board has let go of them.
    std::vector<base::Ref<ModelSunshine>> suns;
  };
  auto collector = base::make<SunCollector>();
  core::GlobalEventManager::add(
      collector.get(), SunshineManager::SYNC_MODEL_SUNSHINE_VIEW_ADDED,
      base::handler(collector.get(), &SunCollector::added));
  startBattle("");
  board->suns.makeBombOutSunshine({5, 3}, SunshineManager::Five);
  ASSERT_EQ(collector->suns.size(), 5u);
  auto pass = [&](int seconds) {
    // Ticks the suns alone, 100 steps of 10 ms for each second, so nothing else on the board can
    // change the mana.
    for (int i = 0; i < seconds * 100; ++i) board->suns.tick(10);
  };
  pass(2);
  // The second tap comes while the sun is already on its way, and must not pay again: one sun
  // gives 11.
  for (int taps = 0; taps < 2; ++taps) board->suns.take(*collector->suns[0]);
  pass(1);
  EXPECT_EQ(battle->mana, 11);
  EXPECT_TRUE(collector->suns[0]->isGone());
  // Three seconds have passed. After eight the sun is fading, and after thirteen it is gone.
  EXPECT_EQ(collector->suns[1]->alpha(), 1);
  pass(5);
  EXPECT_LT(collector->suns[1]->alpha(), 1);
  EXPECT_LT(collector->suns[1]->position().y, 640) << "it doesn't leave the screen before it expires";
  pass(5);
  EXPECT_TRUE(collector->suns[1]->isGone());
  // A sun that has expired gives nothing any more.
  board->suns.take(*collector->suns[1]);
  pass(1);
  EXPECT_EQ(battle->mana, 11);
}

#ifdef __SANITIZE_ADDRESS__
TEST_F(BoardTest, TickWithoutEventsAllocatesNothing) {
  // Static, because the hook is a plain function pointer and its lambda can't capture a local
  // variable.
  static int allocations = 0;
  ASSERT_GT(
      __sanitizer_install_malloc_and_free_hooks(
          [](const volatile void*, std::size_t) { ++allocations; }, [](const volatile void*) {}),
      0);
  startBattle(kBoardWithoutMoves);
  board->blasts.cancelAsNormal(*board->gem({5, 3}));
  battle->run(ModelGem::kFade + GemMapData::kRefillDelay + 20);  // now the gems above are falling
  // Reset directly before the measured time, since starting the battle and clearing the gem do
  // allocate. The 100 ms end before a gem lands, as landing would be an event.
  allocations = 0;
  battle->run(100);
  EXPECT_EQ(allocations, 0);
  battle->settle();
  allocations = 0;
  battle->run(1000);
  EXPECT_EQ(allocations, 0);
}
#endif
