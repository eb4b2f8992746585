#include <gtest/gtest.h>

#include "engine/config/ConfigDynamic.h"
#include "rules/board/GemInitDataManager.h"
#include "rules/board/GemMapData.h"

using namespace board;
using arena::Arena;

extern "C" int __sanitizer_install_malloc_and_free_hooks(
    void (*allocated)(const volatile void*, std::size_t), void (*freed)(const volatile void*));

namespace {

// A battle that is only a board, and writes down what the board tells.
struct Battle : Arena {
  using Arena::Arena;
  void onCreate() override { gems = base::make<GemMapData>(*this); }

  void cellsStruck(std::span<const Cell> cells) override { struck.insert(struck.end(), cells.begin(), cells.end()); }
  bool isCellLocked(Cell cell) const override { return cell == locked; }
  void cellCancelled(int colour, int) override { ++cancelled[colour]; }
  void cellMade(int colour, int subType) override { made.push_back(ModelGem::getGemKey(colour, subType)); }
  void setCancelled(arena::Tally tally, int, base::Point) override { sets.push_back(tally); }
  void combosChanged(int count) override { combos = std::max(combos, count); }
  void turnEnded() override {
    ++turns;
    if (hazard) hazard();
    gems->gemToLanx.roundHandler();
  }
  int itemCount(int item) const override { return item == badge; }
  void useItem(int) override { badge = -1; }
  bool isSuperManTime() const override { return superTime; }
  bool useMagic(int price) override { return mana >= price && (mana -= price, true); }
  void addSun(bool small) override { mana += small ? 5 : 11; }
  void sendTroops(std::vector<int> kinds) override { troops.push_back(std::move(kinds)); }
  void cast(const arena::CastRequest& request) override { magics.push_back(request.magic); }
  void hurtMarked(int mark, int damage, base::Point) override { blows.push_back({mark, damage}); }

  void run(int milliseconds) {
    for (int passed = 0; passed < milliseconds; passed += 10) gems->tick(10);
  }
  void settle() {
    for (int ticks = 0; !gems->clickEnable(); ++ticks) {
      ASSERT_LT(ticks, 10000) << "the board never comes to rest";
      if (magic) magic();
      gems->tick(16);
    }
  }

  base::Ref<GemMapData> gems;
  Cell locked{-1, -1};
  std::function<void()> hazard, magic;
  std::vector<Cell> struck;
  std::map<int, int> cancelled;
  std::vector<int> made, sets, magics;
  std::vector<std::pair<int, int>> blows;
  std::vector<std::vector<int>> troops;
  int combos = 0, turns = 0, badge = -1, mana = 0;
  bool superTime = false;
};

// No line, no move.
const std::string kDead = "0123450 3450123 0123450 3450123 0123450 3450123";

struct BoardTest : testing::Test {
  // Six rows of seven: colours, 9 a colourful gem, a dot is dealt.
  void begin(const std::string& rows, std::function<void(tables::XmlLanxSceneData&)> change = {}) {
    auto scene = base::make<tables::XmlLanxSceneData>();
    int at = 0;
    for (char letter : rows) {
      if (letter == ' ') continue;
      if (letter != '.') scene->opening.push_back({at / 7, at % 7, letter == ':' ? 10 : letter - '0', 0});
      ++at;
    }
    if (change) change(*scene);
    battle = base::make<Battle>(Arena::Options{.mode = mode, .seed = seed, .scene = scene, .techs = techs});
    board = battle->gems.get();
    battle->made.clear();
  }
  void swap(Cell a, Cell b) { board->changeGemPos(board->gem(a), board->gem(b)); }

  std::string seen() const {
    std::string rows;
    for (const Gem& gem : board->getMapData()) rows += gem->isValid() ? char('0' + gem->type()) : '.';
    for (std::size_t row = 6; --row > 0;) rows.insert(row * 7, " ");
    return rows;
  }
  void expectRest() const {
    ASSERT_TRUE(board->clickEnable());
    for (int row = 0; row < 6; ++row)
      for (int col = 0; col < 7; ++col) {
        const ModelGem& gem = *board->gem({row, col});
        ASSERT_EQ(gem.cell, (Cell{row, col}));
        ASSERT_TRUE(gem.isValid() && !gem.isRemoving && !gem.isNewborn && !gem.isFalling() && gem.isViewPosMatched());
        ASSERT_FALSE(row == 5 && gem.isGemMirage());
      }
    Types types = board->types();
    for (Cell cell : Patterns::lineCells(types)) ASSERT_GE(types[Patterns::index(cell)], 6) << "a line is left";
    ASSERT_TRUE(board->findRoad());
  }

  arena::Mode::Kind mode = arena::Mode::Campaign;
  std::uint64_t seed = 1;
  base::Ref<research::TechManager> techs;
  base::Ref<Battle> battle;
  GemMapData* board = nullptr;
};

}  // namespace

TEST_F(BoardTest, AThousandTurnsEndAtRest) {
  for (seed = 1; seed <= 20; ++seed) {
    begin("");
    base::Random player(seed);
    auto anyCell = [&] { return Cell{player.below(6), player.below(7)}; };
    // What befalls a board when a turn ends: gems are eaten, mirages come and fail.
    battle->hazard = [&] {
      if (player.below(4) == 0) board->blasts.cancelAsNormal(*board->gem(anyCell()));
      if (player.below(6) == 0) board->blasts.vanish(*board->gem(anyCell()));
      if (player.below(4) == 0)
        for (const Gem& gem : board->getRandomGeneralNormalGemArr(1, {.lowerRow = 2}))
          board->resetGemType(*gem, ModelGem::Mirage, 0);
    };
    // And at any time: a magic turns gems half a second after it chose them, a hammer strikes.
    Gems chosen;
    battle->magic = [&] {
      if (player.below(60) == 0) chosen = board->getRandomGeneralNormalGemArr(2);
      if (player.below(60) == 0) board->changeGemToSpecial(chosen, 3, GemMapData::Change(player.below(3)));
      if (player.below(300) == 0) board->knock(*board->gem(anyCell()));
    };
    for (int turns = 0; turns < 50;) {
      Cell cell = anyCell(), other = cell;
      (player.below(2) ? other.row : other.col) += 1;
      if (!GemCoord::isCellValid(other)) continue;
      int before = battle->turns;
      swap(cell, other);
      battle->settle();
      expectRest();
      if (HasFatalFailure()) return void(ADD_FAILURE() << "seed " << seed << ", turn " << turns << ": " << seen());
      turns += battle->turns > before;
    }
  }
}

// Boards of which each shows one thing that a swap can do.
TEST_F(BoardTest, FirstWaves) {
  struct Play {
    std::string name, rows;
    std::vector<tables::OpeningCell> special;
    Cell from, to;
    std::vector<int> sets, made;
    int combos;
    Cell at;  // where a gem of the first kind made stands now
  };
  const std::string a = "4042020 0201210 3032125 1231050 0300225 1142144";
  const std::string d = "4052130 2343425 3019314 1235020 0120235 1045142";
  const std::string e = "4052130 2340425 3013014 1230520 0125235 1045142";
  const Play plays[] = {
      {"three", a, {}, {3, 5}, {3, 6}, {arena::Three}, {}, 1, {}},
      {"two threes", a, {}, {1, 4}, {2, 4}, {arena::Three, arena::Three}, {}, 2, {}},
      {"four, swapped sideways",
       "4051020 2041521 3102142 1031020 0320235 5545142",
       {},
       {2, 1},
       {2, 2},
       {arena::Four + 0},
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
      {"colourful and bomb", d, {{2, 4, 3, ModelGem::LType}}, {2, 3}, {2, 4}, {arena::ColourfulAndBomb}, {}, 1, {}},
      {"two stripes",
       e,
       {{2, 5, 1, ModelGem::StripeVertical}, {2, 6, 4, ModelGem::StripeHorizontal}},
       {2, 5},
       {2, 6},
       {arena::TwoStripes},
       {},
       1,
       {}},
  };
  for (const Play& play : plays) {
    SCOPED_TRACE(play.name);
    begin(play.rows, [&](auto& scene) {
      scene.canHandleStep = 5;
      for (auto cell : play.special)
        std::erase_if(scene.opening, [&](auto& c) { return c.row == cell.row && c.col == cell.col; }),
            scene.opening.push_back(cell);
    });
    swap(play.from, play.to);
    battle->run(GemMapData::kSwap);
    EXPECT_EQ(battle->sets, play.sets);
    EXPECT_EQ(battle->made, play.made);
    EXPECT_EQ(battle->combos, play.combos);
    EXPECT_EQ(board->steps.curGemSteps(), 4);
    if (!play.made.empty()) EXPECT_EQ(board->gem(play.at)->resIndex(), play.made[0]);
    bool pair = !play.special.empty();
    if (pair) {
      battle->run(GemEffect::kMoveFlight);  // such a pair costs no move
      EXPECT_EQ(board->steps.curGemSteps(), 5);
    }
    if (play.sets[0] == arena::TwoStripes) EXPECT_EQ(battle->magics, std::vector{70000});
    if (play.sets[0] == arena::ColourfulAndBomb) {
      EXPECT_GE(battle->cancelled[3], 4);
      EXPECT_GE(battle->struck.size(), 25u);
    }
    battle->settle();
    expectRest();
  }
}
