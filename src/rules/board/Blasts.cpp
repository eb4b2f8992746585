/*
 * Removes gems and lets special ones set off chain reactions. `remove` picks the effect by the
 * kind of gem; a firing gem is cancelled first, then hands its range and targets to `blast`, which
 * later calls `remove` on each target, so special gems among them fire in turn. Delayed steps run
 * on the board's clock between `beginRemoval` and `endRemoval`, and these calls must stay
 * balanced. Swapped pairs enter through `firePair`, which looks up both gems' actions in a table.
 */
#include "rules/board/Blasts.h"

#include "rules/board/GemMapData.h"

namespace board {
namespace {

constexpr int kStripeDelay = 200, kLTypeDelay = 50, kRingDelay = 150;  // ms on the battle's clock

// Kinds of gems for `kPairs`. In each pair of the table, the one with the higher value comes first.
enum PairRole { Plain, Bomb, Stripe, Rainbow };
// A gem that is neither rainbow, stripe nor L type counts as Plain, including a mirage.
PairRole pairRoleOf(const ModelGem& gem) {
  if (gem.isGemColorful()) return Rainbow;
  if (gem.isGemStripe()) return Stripe;
  return gem.isGemLType() ? Bomb : Plain;
}

// Fade cancels the gem without firing it. FireStrongly uses the strengthened form, while Fire goes
// through `remove` like a single gem.
enum class Action { Fade, Fire, FireStrongly, RemoveColor, RemoveAll };
struct Pair {
  PairRole first, second;
  std::optional<arena::MatchKind> matchKind;  // empty: the pair isn't reported as a match
  Action firstAction, secondAction;
};
// The first gem acts before the second. With two stripes, for example, the first fires strongly
// along its row and column, and the second only fades. `firePair` uses the row it finds without a
// check, so each combination that `isPair` lets through needs one here.
constexpr Pair kPairs[] = {
    {Rainbow, Rainbow, arena::TwoColorful, Action::RemoveAll, Action::Fade},
    {Rainbow, Stripe, arena::ColorfulAndStripe, Action::RemoveColor, Action::FireStrongly},
    {Rainbow, Bomb, arena::ColorfulAndBomb, Action::RemoveColor, Action::FireStrongly},
    {Rainbow, Plain, {}, Action::RemoveColor, Action::Fade},
    {Stripe, Stripe, arena::TwoStripes, Action::FireStrongly, Action::Fade},
    {Stripe, Bomb, arena::StripeAndBomb, Action::Fire, Action::Fire},
    {Bomb, Bomb, arena::TwoBombs, Action::FireStrongly, Action::Fade},
};

}  // namespace

void Blasts::remove(ModelGem& gem, bool waits) {
  if (gem.isGemStripe()) return fireStripe(gem);
  if (gem.isGemLType()) return fireLType(gem);
  if (gem.isGemColorful()) return fireColorful(gem, randomColor());
  if (gem.isGemMirage()) return cancelAsMirage(gem, waits);
  cancelAsNormal(gem, waits);
}

// Reports the gem to the arena before cancelling it. Rings and blasts can overlap, so a gem that
// is no longer valid is skipped and isn't reported again.
void Blasts::cancelAsNormal(ModelGem& gem, bool waits) {
  if (!gem.isValid()) return;
  board_.arena.onGemCleared(gem.type(), gem.subType());
  fade(gem, waits);
}

void Blasts::cancelAsMirage(ModelGem& gem, bool waits) {
  board_.show({.what = GemEffect::GhostRises, .cell = gem.cell, .point = gem.position()});
  cancelAsNormal(gem, waits);
}

// Unlike `cancelAsNormal`, this doesn't report the gem as cleared.
void Blasts::vanish(ModelGem& gem) {
  if (gem.isValid()) fade(gem, true);
}

// The gem is cancelled at once in either case; `waits` only decides whether the removal stays open
// until the fade is over. Firing gems pass false, because their blast opens a removal of its own.
void Blasts::fade(ModelGem& gem, bool waits) {
  gem.cancel();
  if (!waits) return;
  board_.beginRemoval();
  board_.arena.boardTime.after(ModelGem::kFade, [this] { board_.endRemoval(); });
}

void Blasts::fireStripe(ModelGem& gem, bool strengthen) {
  Cell cell = gem.cell;
  // Read before the gem is cancelled, since a normal shot is shown with this gem's own image. A
  // strengthened one shows two fixed images instead.
  int key = gem.resIndex();
  bool isVertical = gem.subType() == ModelGem::StripeVertical;
  cancelAsNormal(gem, false);
  board_.suns.makeBombOutSunshine(cell, SunshineManager::Stripe);

  Cells range = strengthen || isVertical ? GemCoord::getColGrids(cell.col) : GemCoord::getRowGrids(cell.row);
  if (strengthen) {
    // Otherwise `onCellsHit` would get this cell twice in one blast.
    std::erase(range, cell);  // it is also in the row that is added next
    for (Cell other : GemCoord::getRowGrids(cell.row)) range.push_back(other);
  }
  for (int imageKey : strengthen ? std::vector{ModelGem::getGemKey(1, 1), ModelGem::getGemKey(1, 2)} : std::vector{key})
    board_.show({.what = GemEffect::StripeFires, .cell = cell, .kind = imageKey, .strong = strengthen});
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
  Gems struck = gemsOfColor(color);
  Cells range;
  for (const Gem& target : struck) {
    board_.show({.what = GemEffect::Lightning, .cell = cell, .target = target->cell});
    range.push_back(target->cell);
  }
  // The gem's own cell counts as hit too, although the gem is already cancelled and isn't a
  // target.
  range.push_back(cell);
  blast(range, std::move(struck), 0);
}

// Removes all gems of the board in growing rings around this one. Special gems don't fire, and a back board behind this
// gem isn't damaged.
void Blasts::removeAll(ModelGem& gem) {
  Cell cell = gem.cell;
  cancelAsNormal(gem, false);
  // The distance to the farthest edge, so that the last ring still reaches every side.
  int reach = std::max({cell.row, GemCoord::rowMax - 1 - cell.row, cell.col, GemCoord::colMax - 1 - cell.col});
  auto ring = [this, cell](int distance) {
    Cells range = GemCoord::getBorderGrids(cell, distance);
    board_.arena.onCellsHit(range);
    for (Cell each : range) cancelAsNormal(*board_.gem(each), false);
  };
  board_.beginRemoval();
  ring(1);
  for (int distance = 2; distance <= reach; ++distance)
    board_.arena.boardTime.after((distance - 1) * kRingDelay, [=] { ring(distance); });
  // One removal spans all rings. With a reach of 4, they strike at 0, 150, 300 and 450 ms, and the
  // removal ends at 600 ms.
  board_.arena.boardTime.after(reach * kRingDelay, [this] { board_.endRemoval(); });
}

// Skips gems that another blast has already marked, and newborn ones. Each cell passed in must
// have a gem object, since it is used without a null check.
Gems Blasts::targets(const Cells& cells) const {
  Gems found;
  for (Cell cell : cells)
    if (ModelGem* gem = board_.gem(cell); gem->isValid() && !gem->isRemoving && !gem->isNewborn) found.push_back(gem);
  return found;
}

Gems Blasts::gemsOfColor(int color) const {
  Gems found;
  for (const Gem& gem : board_.getMapData())
    if (gem->canMatch() && gem->type() == color) found.push_back(gem);
  return found;
}

// Draws among the colors that still have a matchable gem, each with one entry however many gems it
// has. Returns -1 if there are none.
int Blasts::randomColor() const {
  std::vector<int> colors;
  for (int color = 0; color < ModelGem::kColors; ++color)
    if (!gemsOfColor(color).empty()) colors.push_back(color);
  return colors.empty() ? -1 : colors[std::size_t(board_.arena.random.below(int(colors.size())))];
}

// Removes the targets after the delay. They are marked right away, so that no other blast removes them a second time.
void Blasts::blast(const Cells& range, Gems targets, int delay) {
  for (const Gem& gem : targets) gem->isRemoving = true;
  board_.arena.onCellsHit(range);
  board_.beginRemoval();
  // Another effect, such as a ring of `removeAll`, can cancel a target during the delay, so
  // validity is checked again when the strike runs.
  auto strike = [this, targets = std::move(targets)] {
    for (const Gem& gem : targets)
      if (gem->isValid()) remove(*gem, false);
    // Comes after the loop, so that special gems fired there have begun their own removals before
    // this one ends.
    board_.endRemoval();
  };
  if (delay > 0)
    board_.arena.boardTime.after(delay, std::move(strike));
  else
    strike();
}

// A rainbow gem pairs with any gem, even a plain one; otherwise both must be special.
bool Blasts::isPair(const ModelGem& gem1, const ModelGem& gem2) {
  return gem1.isGemColorful() || gem2.isGemColorful() || (gem1.isGemSpecial() && gem2.isGemSpecial());
}

bool Blasts::firePair(ModelGem& gem1, ModelGem& gem2) {
  if (!isPair(gem1, gem2)) return false;
  // Puts the higher role first, as the table expects: a bomb (1) swapped with a stripe (2) is
  // looked up as Stripe, Bomb.
  bool swapped = pairRoleOf(gem2) > pairRoleOf(gem1);
  ModelGem &first = swapped ? gem2 : gem1, &second = swapped ? gem1 : gem2;
  const Pair* pair = std::ranges::find_if(
      kPairs, [&](const Pair& row) { return row.first == pairRoleOf(first) && row.second == pairRoleOf(second); });

  // A rainbow takes its partner's color, which is the one that RemoveColor clears.
  int color = first.isGemColorful() ? second.type() : first.type();
  // Both are marked before either acts, so `targets` leaves the partner out of the first blast and
  // it can still perform its own action.
  gem1.isRemoving = gem2.isRemoving = true;
  if (pair->matchKind) board_.gemToLanx.statisCancelSet(*pair->matchKind, color, gem1.position());

  auto act = [&](ModelGem& gem, Action action) {
    if (action == Action::Fade) return cancelAsNormal(gem);
    if (action == Action::Fire) return remove(gem);
    if (action == Action::RemoveColor) return fireColorful(gem, color);
    if (action == Action::RemoveAll) return removeAll(gem);
    if (gem.isGemStripe())
      fireStripe(gem, true);
    else
      fireLType(gem, true);
  };
  act(first, pair->firstAction);
  act(second, pair->secondAction);
  return true;
}

}  // namespace board
