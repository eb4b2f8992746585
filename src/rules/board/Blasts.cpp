#include "rules/board/Blasts.h"

#include "rules/board/GemMapData.h"

namespace board {
namespace {

constexpr int kStripeDelay = 200, kLTypeDelay = 50, kRing = 150;  // ms on the battle's clock

// Kinds of gems for `kPairs`. In each pair of the table, the one with the higher value comes first.
enum Rank { OfColor, Bomb, Stripe, Rainbow };
Rank rankOf(const ModelGem& gem) {
  if (gem.isGemColorful()) return Rainbow;
  if (gem.isGemStripe()) return Stripe;
  return gem.isGemLType() ? Bomb : OfColor;
}

enum class Goes { Fades, Fires, FiresStrongly, TakesColor, Sweeps };
struct Pair {
  Rank first, second;
  int matchKind;  // -1: isn't counted as a match
  Goes firstGoes, secondGoes;
};
constexpr Pair kPairs[] = {
    {Rainbow, Rainbow, arena::TwoColorful, Goes::Sweeps, Goes::Fades},
    {Rainbow, Stripe, arena::ColorfulAndStripe, Goes::TakesColor, Goes::FiresStrongly},
    {Rainbow, Bomb, arena::ColorfulAndBomb, Goes::TakesColor, Goes::FiresStrongly},
    {Rainbow, OfColor, -1, Goes::TakesColor, Goes::Fades},
    {Stripe, Stripe, arena::TwoStripes, Goes::FiresStrongly, Goes::Fades},
    {Stripe, Bomb, arena::StripeAndBomb, Goes::Fires, Goes::Fires},
    {Bomb, Bomb, arena::TwoBombs, Goes::FiresStrongly, Goes::Fades},
};

}  // namespace

void Blasts::remove(ModelGem& gem, bool waits) {
  if (gem.isGemStripe()) return fireStripe(gem);
  if (gem.isGemLType()) return fireLType(gem);
  if (gem.isGemColorful()) return fireColorful(gem, anyColor());
  if (gem.isGemMirage()) return cancelAsMirage(gem, waits);
  cancelAsNormal(gem, waits);
}

void Blasts::cancelAsNormal(ModelGem& gem, bool waits) {
  if (!gem.isValid()) return;
  board_.arena.onGemCleared(gem.type(), gem.subType());
  fade(gem, waits);
}

void Blasts::cancelAsMirage(ModelGem& gem, bool waits) {
  board_.show({.what = GemEffect::DeadGhost, .cell = gem.cell, .point = gem.position()});
  cancelAsNormal(gem, waits);
}

void Blasts::vanish(ModelGem& gem) {
  if (gem.isValid()) fade(gem, true);
}

void Blasts::fade(ModelGem& gem, bool waits) {
  gem.cancel();
  if (!waits) return;
  board_.hold();
  board_.arena.boardTime.after(ModelGem::kFade, [this] { board_.letGo(); });
}

void Blasts::fireStripe(ModelGem& gem, bool strengthen) {
  Cell cell = gem.cell;
  int key = gem.resIndex();
  bool upright = gem.subType() == ModelGem::StripeVertical;
  cancelAsNormal(gem, false);
  board_.suns.makeBombOutSunshine(cell, SunshineManager::Stripe);

  Cells range = strengthen || upright ? GemCoord::getColGrids(cell.col) : GemCoord::getRowGrids(cell.row);
  if (strengthen) {
    std::erase(range, cell);  // it is also in the row that is added next
    for (Cell other : GemCoord::getRowGrids(cell.row)) range.push_back(other);
  }
  for (int shown : strengthen ? std::vector{ModelGem::getGemKey(1, 1), ModelGem::getGemKey(1, 2)} : std::vector{key})
    board_.show({.what = GemEffect::StripeFires, .cell = cell, .kind = shown, .strong = strengthen});
  blast(range, targets(range), kStripeDelay);
}

void Blasts::fireLType(ModelGem& gem, bool strengthen) {
  Cell cell = gem.cell;
  cancelAsNormal(gem, false);
  board_.suns.makeBombOutSunshine(cell, SunshineManager::LType);
  board_.show({.what = GemEffect::LTypeExplodes, .cell = cell, .strong = strengthen});
  Cells range = GemCoord::getSquareGrids(cell, strengthen ? 5 : 3);
  blast(range, targets(range), kLTypeDelay);
}

void Blasts::fireColorful(ModelGem& gem, int color) {
  Cell cell = gem.cell;
  cancelAsNormal(gem, false);
  board_.suns.makeBombOutSunshine(cell, SunshineManager::Colorful);
  Gems struck = ofColor(color);
  Cells range;
  for (const Gem& target : struck) {
    board_.show({.what = GemEffect::Lightning, .cell = cell, .target = target->cell});
    range.push_back(target->cell);
  }
  range.push_back(cell);
  blast(range, std::move(struck), 0);
}

// Removes all gems of the board in growing rings around this one. Special gems don't fire.
void Blasts::sweep(ModelGem& gem) {
  Cell cell = gem.cell;
  cancelAsNormal(gem, false);
  int reach = std::max({cell.row, GemCoord::rowMax - 1 - cell.row, cell.col, GemCoord::colMax - 1 - cell.col});
  auto ring = [this, cell](int distance) {
    Cells range = GemCoord::getBorderGrids(cell, distance);
    board_.arena.onCellsHit(range);
    for (Cell each : range) cancelAsNormal(*board_.gem(each), false);
  };
  board_.hold();
  ring(1);
  for (int distance = 2; distance <= reach; ++distance)
    board_.arena.boardTime.after((distance - 1) * kRing, [=] { ring(distance); });
  board_.arena.boardTime.after(reach * kRing, [this] { board_.letGo(); });
}

Gems Blasts::targets(const Cells& cells) const {
  Gems found;
  for (Cell cell : cells)
    if (ModelGem* gem = board_.gem(cell); gem->isValid() && !gem->isRemoving && !gem->isNewborn) found.push_back(gem);
  return found;
}

Gems Blasts::ofColor(int color) const {
  Gems found;
  for (const Gem& gem : board_.getMapData())
    if (gem->isGemGeneral() && gem->type() == color && !gem->isRemoving && !gem->isNewborn && gem->isViewPosMatched())
      found.push_back(gem);
  return found;
}

int Blasts::anyColor() const {
  std::vector<int> colors;
  for (int color = 0; color < ModelGem::kColors; ++color)
    if (!ofColor(color).empty()) colors.push_back(color);
  return colors.empty() ? -1 : colors[std::size_t(board_.arena.random.below(int(colors.size())))];
}

// Removes the targets after the delay. They are marked right away, so that no other blast removes them a second time.
void Blasts::blast(const Cells& range, Gems targets, int delay) {
  for (const Gem& gem : targets) gem->isRemoving = true;
  board_.arena.onCellsHit(range);
  board_.hold();
  auto strike = [this, targets = std::move(targets)] {
    for (const Gem& gem : targets)
      if (gem->isValid()) remove(*gem, false);
    board_.letGo();
  };
  if (delay > 0)
    board_.arena.boardTime.after(delay, std::move(strike));
  else
    strike();
}

bool Blasts::isPair(const ModelGem& gem1, const ModelGem& gem2) {
  return gem1.isGemColorful() || gem2.isGemColorful() || (gem1.isGemSpecial() && gem2.isGemSpecial());
}

bool Blasts::pair(ModelGem& gem1, ModelGem& gem2) {
  if (!isPair(gem1, gem2)) return false;
  bool swapped = rankOf(gem2) > rankOf(gem1);
  ModelGem &first = swapped ? gem2 : gem1, &second = swapped ? gem1 : gem2;
  const Pair* pair = std::ranges::find_if(
      kPairs, [&](const Pair& row) { return row.first == rankOf(first) && row.second == rankOf(second); });

  int color = first.isGemColorful() ? second.type() : first.type();
  gem1.isRemoving = gem2.isRemoving = true;
  if (pair->matchKind >= 0) {
    int matchKind = pair->matchKind + (pair->matchKind == arena::StripeAndBomb ? color : 0);
    board_.gemToLanx.statisCancelSet(arena::MatchKind(matchKind), color, gem1.position());
  }

  auto go = [&](ModelGem& gem, Goes how) {
    if (how == Goes::Fades) return cancelAsNormal(gem);
    if (how == Goes::Fires) return remove(gem);
    if (how == Goes::TakesColor) return fireColorful(gem, color);
    if (how == Goes::Sweeps) return sweep(gem);
    if (gem.isGemStripe())
      fireStripe(gem, true);
    else
      fireLType(gem, true);
  };
  go(first, pair->firstGoes);
  go(second, pair->secondGoes);
  return true;
}

}  // namespace board
