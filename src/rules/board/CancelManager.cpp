#include "rules/board/CancelManager.h"

#include "rules/board/GemMapData.h"

namespace board {

ModelGem* CancelManager::GemCancelSet::crossing(const GemCancelSet& other) const {
  if (type != other.type) return nullptr;
  for (const Gem& gem : gems)
    if (std::ranges::count(other.gems, gem)) return gem.get();
  return nullptr;
}

bool CancelManager::findCancel(ModelGem& gem1, ModelGem& gem2, bool canTwoSpecialGemsMatch) {
  base::Point position = gem1.position();
  if (canTwoSpecialGemsMatch && board_.blasts.firePair(gem1, gem2)) {
    board_.combos.addCombos();
    // A pair costs no move, but the caller deducts one for each successful swap. It is given back here.
    board_.steps.makeGemStepsChange(1, position);
    reportMatches();
    return true;
  }
  auto [top, bottom] = std::minmax(gem1.cell.row, gem2.cell.row);
  auto [left, right] = std::minmax(gem1.cell.col, gem2.cell.col);
  return search({top, left}, {bottom, right});
}

void CancelManager::reportMatches() {
  board_.arena.onMatchesFound();
  board_.arena.send(SYNC_ONCE_CANCEL_OVER_EVENT);
}

// Searches all rows from `from.row` to `to.row`, and all columns from `from.col` to `to.col`, each in its full length.
bool CancelManager::search(Cell from, Cell to) {
  Sets sets;
  for (int row = from.row; row <= to.row; ++row) findRuns(sets, {row, 0}, 0, 1);
  for (int col = from.col; col <= to.col; ++col) findRuns(sets, {0, col}, 1, 0);
  findMirages(sets);
  if (sets.empty()) return false;
  for (const GemCancelSet& set : sets)
    for (const Gem& gem : set.gems) gem->isRemoving = true;
  cancelSets(std::move(sets));
  reportMatches();
  return true;
}

void CancelManager::findRuns(Sets& sets, Cell cell, int down, int right) const {
  Gems run;
  for (;; cell.row += down, cell.col += right) {
    ModelGem* gem = GemCoord::isCellValid(cell) ? board_.gem(cell) : nullptr;
    bool fits = gem && gem->canMatch();
    if (!run.empty() && !(fits && gem->type() == run[0]->type())) {
      if (run.size() >= 3) sets.push_back({run[0]->type(), run});
      run.clear();
    }
    if (!gem) return;
    if (fits) run.push_back(gem);
  }
}

void CancelManager::findMirages(Sets& sets) const {
  for (int col = 0; col < GemCoord::colMax; ++col)
    if (ModelGem* gem = board_.gem({GemCoord::rowMax - 1, col}); gem->isGemMirage() && !gem->isRemoving)
      sets.push_back({gem->type(), {gem}});
}

// Two crossing matches of one color are removed together and create a bomb. A third match that crosses them is removed
// on its own.
void CancelManager::cancelSets(Sets sets) {
  for (std::size_t i = 0; i < sets.size(); ++i) {
    auto crosses = [&](const GemCancelSet& other) { return sets[i].crossing(other); };
    auto crossed = std::find_if(sets.begin() + std::ptrdiff_t(i) + 1, sets.end(), crosses);
    if (crossed == sets.end()) continue;
    cancelWithCrossedSet(sets[i], *crossed);
    board_.combos.addCombos();
    sets.erase(crossed);
    sets.erase(sets.begin() + std::ptrdiff_t(i--));
  }
  for (const GemCancelSet& set : sets) {
    cancelAlone(set);
    if (set.type != ModelGem::Mirage) board_.combos.addCombos();
  }
}

void CancelManager::cancelWithCrossedSet(const GemCancelSet& set, const GemCancelSet& crossed) {
  ModelGem* crossing = set.crossing(crossed);
  Gems members = set.gems;
  for (const Gem& gem : crossed.gems)
    if (gem != crossing) members.push_back(gem);
  makeSpecial(set.type, ModelGem::LType, crossing->cell, members);
  remove(members);
  board_.gemToLanx.statisCancelSet(arena::Crossing, set.type, set.middle());
}

void CancelManager::cancelAlone(const GemCancelSet& set) {
  std::size_t size = set.gems.size();
  if (size == 4) {
    ModelGem& at = target(set);
    // The stripe has the direction in which this gem was swapped, not that of the match. If it wasn't swapped, the
    // stripe is vertical.
    bool isHorizontal = at.lastSwap == ModelGem::SwapDirection::Horizontal;
    makeSpecial(set.type, isHorizontal ? ModelGem::StripeHorizontal : ModelGem::StripeVertical, at.cell, set.gems);
  } else if (size > 4) {
    Cell cell = target(set).cell;
    makeSpecial(ModelGem::Colorful, ModelGem::Plain, cell, set.gems);
    board_.suns.makeBombOutSunshine(cell, SunshineManager::Five);
  }
  remove(set.gems);
  if (size < 3) return;  // a mirage in the bottom row
  auto matchKind = size == 3 ? arena::Three : size == 4 ? arena::Four : arena::Five;
  board_.gemToLanx.statisCancelSet(matchKind, set.type, set.middle());
}

// Picks a gem that was swapped, in this turn or an earlier one. If there is none, picks one in the middle.
ModelGem& CancelManager::target(const GemCancelSet& set) const {
  Gems swapped;
  for (const Gem& gem : set.gems)
    if (gem->lastSwap != ModelGem::SwapDirection::None) swapped.push_back(gem);
  auto any = [this](int count) { return std::size_t(board_.arena.random.below(count)); };
  if (!swapped.empty()) return *swapped[any(int(swapped.size()))];
  return *set.gems[set.gems.size() == 4 ? 1 + any(2) : 2];
}

// The special gem is on the board immediately, but gets its view only when the matched gems have gathered in its cell.
void CancelManager::makeSpecial(int type, int subType, Cell cell, const Gems& members) {
  ModelGem& made = board_.createGem(type, subType, cell);
  made.isNewborn = true;
  board_.show({.what = GemEffect::SpecialBorn, .cell = cell});
  for (const Gem& gem : members)
    if (gem->cell != cell) gem->gatherTo(cell);
  board_.beginRemoval();
  board_.arena.boardTime.after(ModelGem::kFade, [this, gem = Gem(&made)] {
    board_.addGemToStage(*gem);
    board_.endRemoval();
  });
}

void CancelManager::remove(const Gems& members) {
  Cells range;
  for (const Gem& gem : members) {
    range.push_back(gem->cell);
    board_.blasts.remove(*gem);
  }
  board_.arena.onCellsHit(range);
}

}  // namespace board
