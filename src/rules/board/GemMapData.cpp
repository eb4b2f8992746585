/*
 * Runs the board. `tick` moves gems and the current swap, and takes the next step of a running
 * turn once no swap or removal is pending. A swap exchanges the cells first; when the motion ends,
 * `finishSwap` looks for an effect or swaps back. After removals, `gemFall` closes the gaps and
 * `fillMap` adds gems; once all rest, the board is searched again, until nothing is found and
 * `oneTurnPast` ends the turn. `gems_` is ordered by cell, so a gem's slot and its `cell` must
 * change together. After `end`, `tickAfterEnd` replaces this cycle.
 */
#include "rules/board/GemMapData.h"

#include "engine/core/GuideEvents.h"
#include "rules/board/GemInitDataManager.h"

namespace board {

GemMapData* GemMapData::getExistInstance() {
  arena::Arena* arena = arena::Arena::current();
  return arena ? arena->board : nullptr;
}

GemMapData::GemMapData(arena::Arena& a)
    : arena(a),
      combos(*this),
      steps(*this),
      blasts(*this),
      cancels(*this),
      gemToLanx(a, *this),
      suns(a),
      eyeTips(*this) {
  limits_.fill(MoveLimit::None);
}

// Fills the board with plain gems, then changes those for which the level prescribes another
// subtype. Gems are added to the stage last, so each is announced in its final form.
void GemMapData::onCreate() {
  arena.board = this;
  const auto& fixed = arena.scene().opening;
  Types types = GemInitDataManager::getStageInitGemDataMap(fixed, arena.random);
  for (int row = 0; row < rowMax; ++row)
    for (int col = 0; col < colMax; ++col) createGem(types[Patterns::index({row, col})], ModelGem::Plain, {row, col});
  for (const tables::OpeningCell& cell : fixed)
    if (Cell at{cell.row, cell.col}; GemCoord::isCellValid(at) && cell.subType != ModelGem::Plain)
      resetGemType(*gem(at), cell.type, cell.subType);
  for (const Gem& gem : gems_) addGemToStage(*gem);
}

void GemMapData::tick(int milliseconds) {
  if (isOver_) return tickAfterEnd(milliseconds);
  arena.boardTime.tick(milliseconds);
  for (const Gem& gem : gems_) gem->tick(milliseconds);
  if (swap_ && moveSwap(milliseconds)) finishSwap();
  gemToLanx.tick(milliseconds);
  // While a swap or a removal is pending, gems neither start to fall nor are searched for matches.
  if (isTurnRunning_ && !swap_ && removals_ == 0) continueTurn();
}

// --- Swaps ---

bool GemMapData::canGemChangePos(const ModelGem* gem1, const ModelGem* gem2) const {
  if (!gem1 || !gem2 || !clickEnable()) return false;
  Cell a = gem1->cell, b = gem2->cell;
  // The two distances add up to 1 only for direct neighbors; a diagonal neighbor gives 2.
  return std::abs(a.row - b.row) + std::abs(a.col - b.col) == 1 && isMovable(*gem1) && isMovable(*gem2);
}

bool GemMapData::isMovable(const ModelGem& gem) const {
  return gem.isValid() && !gem.isGemMirage() && !gem.isRemoving && !arena.isCellLocked(gem.cell);
}

// Marks the cells whose gem can't be swapped now, for whatever reason: a lock of the arena, a
// mirage, or a removal.
Patterns::Locks GemMapData::locks() const {
  Patterns::Locks locks;
  for (const Gem& gem : gems_) locks[Patterns::index(gem->cell)] = !isMovable(*gem);
  return locks;
}

static MoveLimit directionBetween(Cell from, Cell to) {
  if (to.row < from.row) return MoveLimit::Up;
  if (to.row > from.row) return MoveLimit::Down;
  return to.col < from.col ? MoveLimit::Left : MoveLimit::Right;
}

// Only the limit in the cell of `gem1` counts, so the order of the arguments matters. If cell (2,
// 3) allows only `Left`, a swap from there to (2, 4) is refused, but one from (2, 4) to (2, 3) is
// allowed if (2, 4) has no limit.
bool GemMapData::isSwapForbidden(const ModelGem& gem1, const ModelGem& gem2) const {
  MoveLimit limit = limits_[Patterns::index(gem1.cell)];
  return limit != MoveLimit::None && limit != directionBetween(gem1.cell, gem2.cell);
}

// Looks in all four directions, so a pair can appear in both orders. `isSwapForbidden` may allow
// one of them and refuse the other.
std::vector<std::pair<ModelGem*, ModelGem*>> GemMapData::swaps() const {
  std::vector<std::pair<ModelGem*, ModelGem*>> found;
  for (const Gem& gem : gems_)
    for (auto [down, right] : {std::pair{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) {
      const Cell neighbor{gem->cell.row + down, gem->cell.col + right};
      ModelGem* other = GemCoord::isCellValid(neighbor) ? at(neighbor).get() : nullptr;
      if (canGemChangePos(gem.get(), other) && !isSwapForbidden(*gem, *other)) found.emplace_back(gem.get(), other);
    }
  return found;
}

bool GemMapData::changeGemPos(ModelGem* gem1, ModelGem* gem2) {
  if (!canGemChangePos(gem1, gem2) || isSwapForbidden(*gem1, *gem2)) return false;
  startSwap(gem1, gem2, false);
  return true;
}

// The gems' cells are exchanged immediately; their positions follow within `kSwap`.
void GemMapData::startSwap(Gem gem1, Gem gem2, bool back) {
  bool isVertical = gem1->cell.col == gem2->cell.col;
  for (const Gem& gem : {gem1, gem2}) {
    gem->lastSwap = isVertical ? ModelGem::SwapDirection::Vertical : ModelGem::SwapDirection::Horizontal;
    // A refused swap leaves no direction behind. Otherwise `CancelManager::target` would later
    // prefer this gem as the place for a special gem.
    if (back) gem->lastSwap = ModelGem::SwapDirection::None;
    gem->events.send(isVertical ? ModelGem::Event::StretchedVertically : ModelGem::Event::StretchedHorizontally);
  }
  std::swap(at(gem1->cell), at(gem2->cell));
  std::swap(gem1->cell, gem2->cell);
  show({.what = GemEffect::Swaps, .cell = gem1->cell, .target = gem2->cell, .strong = back});
  swap_ = Swap{std::move(gem1), std::move(gem2), 0, back};
}

bool GemMapData::moveSwap(int milliseconds) {
  swap_->time += milliseconds;
  // Capped at 1, so a long tick can't carry the gems past their cells.
  double progress = std::min(1., double(swap_->time) / kSwap);
  // The cells are already exchanged, so `gem1` starts from the place where `gem2` will rest.
  base::Point from = GemCoord::getStandLocFromCoord(swap_->gem2->cell),
              to = GemCoord::getStandLocFromCoord(swap_->gem1->cell);
  swap_->gem1->setPosition(progress < 1 ? from + (to - from) * progress : to);
  swap_->gem2->setPosition(progress < 1 ? to + (from - to) * progress : from);
  return progress == 1;
}

void GemMapData::finishSwap() {
  // Emptied before anything else, because `startSwap` may fill `swap_` again with the swap back.
  Swap swap = *std::exchange(swap_, std::nullopt);
  if (swap.back) {
    // Pairs are excluded here. With `true`, a pair that was refused for lack of moves would fire
    // on its way back.
    if (!cancels.findCancel(*swap.gem1, *swap.gem2, false)) reportIfOnlyPairs();
    return;
  }
  // Read before the deduction. Asked again after the last move is spent, it could show
  // `NoMovesLeft` for a swap that succeeded.
  const bool canMove = steps.canMove();
  if (canMove && cancels.findCancel(*swap.gem1, *swap.gem2, true))
    steps.decreaseGemSteps(1);
  else
    startSwap(swap.gem1, swap.gem2, true);
  if (canMove)
    arena.send(core::kGuideActionDone, core::GuideEvent::SYNC_GUIDE_GEM_MOVED);
  else
    show({.what = GemEffect::NoMovesLeft});
}

// --- The turn ---

void GemMapData::continueTurn() {
  // Gaps are closed first. The search waits until all gems rest in their cells; if it finds
  // something, the turn goes on with another round of removals, otherwise it ends.
  auto gone = [](const Gem& gem) { return !gem->isValid(); };
  if (std::ranges::any_of(gems_, gone)) return gemFall();
  if (std::ranges::all_of(gems_, &ModelGem::isViewPosMatched, &Gem::operator*) && !cancels.findCancel()) oneTurnPast();
}

// The board's delayed calls don't run any more after this. One of them would have created the view of a special gem
// once the gems of its match had faded, so the missing views are created now.
void GemMapData::end() {
  isOver_ = true;
  combos.clearCombos();
  suns.end();
  for (const Gem& gem : gems_)
    if (gem->isNewborn) arena.send(SYNC_MODEL_GEM_VIEW_ADDED, *gem);
}

// Gems still fall and are replaced, but no match is searched and no turn ends. `boardTime` isn't
// advanced here, so the delayed start from `fillMap` doesn't come, and gems that are out of place
// are started directly.
void GemMapData::tickAfterEnd(int milliseconds) {
  suns.tick(milliseconds);
  if (swap_) {
    if (moveSwap(milliseconds)) swap_.reset();
    return;
  }
  if (!std::ranges::all_of(gems_, &ModelGem::isValid, &Gem::operator*)) gemFall();
  for (const Gem& gem : gems_) {
    if (!gem->isViewPosMatched()) gem->startFreelyFall(0);
    gem->tick(milliseconds);
  }
}

// Moves gems down into the gaps below them. Removed gems move to the top of their column, where `fillMap` replaces
// them.
void GemMapData::gemFall() {
  for (const Gem& gem : gems_) gem->isNewborn = false;
  for (int col = 0; col < colMax; ++col) {
    int gaps = 0;
    // Goes from the bottom up, so `gaps` is the number of removed gems below the current one. If
    // rows 5 and 3 are removed, row 4 moves to 5, and rows 2, 1 and 0 move to 4, 3 and 2. The
    // removed gems end up in rows 0 and 1.
    for (int row = rowMax - 1; row >= 0; --row) {
      // A copy, not a reference: after the exchange below, a reference to this slot would lead to
      // the removed gem.
      Gem gem = at({row, col});
      if (!gem->isValid()) {
        ++gaps;
      } else if (gaps > 0) {
        double speed = speedAbove(*gem);
        std::swap(at(gem->cell), at({row + gaps, col}));
        // Only the falling gem gets a new `cell`. The removed one keeps its old value until
        // `fillMap` replaces it.
        gem->cell.row += gaps;
        gem->startFreelyFall(speed);
      }
    }
  }
  fillMap();
}

// Returns the initial speed for a gem that starts to fall. If another gem is already falling close above it, it gets
// the speed of that gem, so that they don't collide; otherwise 0.
double GemMapData::speedAbove(const ModelGem& gem) const {
  for (int row = gem.cell.row - 1; row >= 0; --row) {
    const ModelGem& above = *at({row, gem.cell.col});
    if (!above.isValid() || !above.isFalling()) continue;
    // Resting neighbors are exactly `GAP_Y` = 77 px apart, so only a smaller distance counts as
    // close. The nearest falling gem decides; gems at rest in between are skipped.
    return gem.position().y - above.position().y < GemCoord::GAP_Y ? base::truncate(above.speed()) : 0;
  }
  return 0;
}

// Creates the new gems, stacked above the board. They start to fall after `kRefillDelay`.
void GemMapData::fillMap() {
  Gems waiting;
  for (int col = 0; col < colMax; ++col) {
    double y = GemCoord::getYLocFromRow(0);
    for (const Gem& gem : gems_)
      if (gem->cell.col == col && gem->isValid()) y = std::min(y, gem->position().y);
    for (int row = rowMax - 1, above = -1; row >= 0; --row) {
      if (at({row, col})->isValid()) continue;
      ModelGem& gem = createRanGem({row, col});
      // `above` counts rows upward from the board's edge. In a column at rest, two new gems get y
      // = 101 and 24, the places of rows -1 and -2. If an earlier gem is still at y = 60, they get
      // -17 and -94 instead, so that they don't overlap it.
      y = std::min<double>(GemCoord::getYLocFromRow(above--), y - GemCoord::GAP_Y);
      gem.setPosition({gem.position().x, y});
      addGemToStage(gem);
      waiting.push_back(&gem);
    }
  }
  // The list holds the gems themselves, so one that is removed during the delay can still be
  // tested, and is skipped.
  arena.boardTime.after(kRefillDelay, [waiting = std::move(waiting)] {
    for (const Gem& gem : waiting)
      if (gem->isValid() && !gem->isViewPosMatched()) gem->startFreelyFall(0);
  });
}

// As long as `appointed_` has entries, nothing is random: a listed cell gets its gem and leaves
// the list, and any other cell gets a plain gem of type 0.
ModelGem& GemMapData::createRanGem(Cell cell) {
  if (appointed_.empty()) return createGem(arena.random.below(ModelGem::kColors), ModelGem::Plain, cell);
  auto found = std::ranges::find(appointed_, cell, &NewGem::cell);
  if (found == appointed_.end()) return createGem(0, ModelGem::Plain, cell);
  // Copied, because `erase` invalidates `found`.
  const NewGem gem = *found;
  appointed_.erase(found);
  return createGem(gem.type, gem.subType, cell);
}

void GemMapData::oneTurnPast() {
  ++totalTurnCount_;
  // Cleared before `onTurnEnded`, so that the check below notices if that call has set the turn
  // running again. The search for moves is then left to the end of that turn.
  isTurnRunning_ = false;
  combos.clearCombos();
  arena.onTurnEnded();
  if (isOver_ || isTurnRunning_) return;
  if (hasMove()) return reportIfOnlyPairs();
  isShufflePending_ = true;
  show({.what = GemEffect::Shuffle});
  arena.boardTime.after(GemEffect::kShuffle, [this] { shuffle(); });
}

// If no match is possible, but a pair of special gems can be swapped, the board isn't shuffled. Many players only look
// for matches, so they are told after such a turn, and after each refused swap.
void GemMapData::reportIfOnlyPairs() {
  if (clickEnable() && steps.canMove() && !Patterns::hasMove(types(), locks()))
    show({.what = GemEffect::OnlyPairsLeft});
}

// Rearranges the gems, since no move is left. If gems have been removed since the announcement, a turn is in progress,
// and its end checks for moves again. If so many cells are locked that no arrangement has a move, empty turns follow,
// until a hazard releases a cell.
void GemMapData::shuffle() {
  isShufflePending_ = false;
  if (isTurnRunning_) return;
  // Holds only the arena's locks, which belong to cells. Mirages change places, so
  // `GemInitDataManager::shuffle` adds their locks for each arrangement.
  Patterns::Locks lockedCells;
  for (const Gem& gem : gems_) lockedCells[Patterns::index(gem->cell)] = arena.isCellLocked(gem->cell);
  GemInitDataManager::shuffle(gems_, lockedCells, arena.random);
  // The shuffle has only reordered `gems_`. Each gem now takes its cell and position from its new
  // slot.
  for (int row = 0; row < rowMax; ++row)
    for (int col = 0; col < colMax; ++col) {
      at({row, col})->cell = {row, col};
      at({row, col})->setPosition(GemCoord::getStandLocFromCoord({row, col}));
    }
  bool removesGems = cancels.findCancel();  // a mirage may have moved to the bottom row, where it is removed
  isTurnRunning_ = removesGems || !hasMove();
}

Types GemMapData::types() const {
  Types types;
  std::ranges::transform(gems_, types.begin(), [](const Gem& gem) { return gem->type(); });
  return types;
}

// Tries the swap on a copy of the types. The whole board is tested, so an existing match elsewhere
// also gives true. Locks and move limits aren't checked.
bool GemMapData::isMove(const ModelGem& gem1, const ModelGem& gem2) const {
  Types swapped = types();
  std::swap(swapped[Patterns::index(gem1.cell)], swapped[Patterns::index(gem2.cell)]);
  return Blasts::isPair(gem1, gem2) || Patterns::hasMatch(swapped);
}

// Looks only down and to the right, so each pair of neighbors is met once. Move limits aren't
// considered.
std::vector<Gems> GemMapData::pairs() const {
  std::vector<Gems> found;
  for (const Gem& gem : gems_)
    for (Cell next : {Cell{gem->cell.row + 1, gem->cell.col}, Cell{gem->cell.row, gem->cell.col + 1}})
      if (GemCoord::isCellValid(next) && isMovable(*gem) && isMovable(*at(next)) && Blasts::isPair(*gem, *at(next)))
        found.push_back({gem, at(next)});
  return found;
}

bool GemMapData::hasMove() const { return !pairs().empty() || Patterns::hasMove(types(), locks()); }

// --- Gems ---

ModelGem& GemMapData::createGem(int type, int subType, Cell cell) {
  Gem& gem = at(cell) = base::make<ModelGem>(type, subType, cell);
  reportSpecialGem(*gem);
  return *gem;
}

void GemMapData::resetGemType(ModelGem& gem, int type, int subType) {
  if (!gem.isValid() || gem.isRemoving) return;
  gem.resetGemType(type, subType);
  reportSpecialGem(gem);
}

void GemMapData::reportSpecialGem(const ModelGem& gem) {
  // The subtype alone isn't enough: a rainbow flower is created as `Colorful` with the subtype
  // `Plain`.
  if (gem.subType() != ModelGem::Plain || !gem.isGemGeneral()) arena.onSpecialGemMade(gem.type(), gem.subType());
}

void GemMapData::addGemToStage(ModelGem& gem) {
  arena.send(SYNC_MODEL_GEM_VIEW_ADDED, gem);
  arena.onGemAdded(gem);
}

void GemMapData::show(const GemEffect& effect) { arena.send(SYNC_GEM_EFFECT_VIEW_ADDED, effect); }

// First picks the gems that a lesson has chosen with `pushGemInfoToSpecifiedInfo`.
Gems GemMapData::getRandomGeneralNormalGemArr(int count, Pick pick) const {
  Gems candidates, picked;
  for (const Gem& gem : gems_)
    if (gem->cell.row <= pick.lowerRow && !gem->isRemoving && !(pick.forbidGemAttached && gem->isAttached) &&
        (pick.isGemGeneralNormal ? gem->isGemGeneralNormal() : gem->isGemGeneral()))
      candidates.push_back(gem);
  // Without candidates the result is empty, even if a lesson has chosen gems.
  if (candidates.empty()) return {};
  for (const SpecialGem& special : specified_) {
    if (int(picked.size()) == count) break;
    // A chosen gem is taken even if it doesn't meet the conditions in `pick`. It leaves the
    // candidates, so that it isn't drawn a second time. Its entry stays in `specified_` until
    // `changeGemToSpecial` uses it.
    picked.push_back(at(special.cell));
    std::erase(candidates, at(special.cell));
  }
  // Returns fewer than `count` gems if the candidates run out.
  while (int(picked.size()) < count && !candidates.empty()) {
    auto next = candidates.begin() + arena.random.below(int(candidates.size()));
    picked.push_back(*next);
    candidates.erase(next);
  }
  return picked;
}

void GemMapData::changeGemToSpecial(const Gems& gems, int praise, Change change) {
  for (const Gem& gem : gems) {
    // Gems that are gone, being removed or mirages are skipped, and their entries in `specified_`
    // stay.
    if (!gem->isValid() || gem->isRemoving || gem->isGemMirage()) continue;
    SpecialGem special{gem->cell, change, 0};
    // Searches from the back, so the latest entry for a cell wins.
    auto found = std::ranges::find(specified_.rbegin(), specified_.rend(), gem->cell, &SpecialGem::cell);
    if (found != specified_.rend()) {
      special = *found;
      // `base()` of a reverse iterator points one element further on, hence the `next`.
      specified_.erase(std::next(found).base());
    }
    if (special.change == ToColorful) {
      resetGemType(*gem, ModelGem::Colorful, ModelGem::Plain);
    } else if (special.change == ToLType) {
      resetGemType(*gem, -1, ModelGem::LType);
    } else {
      bool hasDirection = special.subType == ModelGem::StripeVertical || special.subType == ModelGem::StripeHorizontal;
      // Adds 0 or 1, so the value of `StripeHorizontal` must directly follow that of
      // `StripeVertical`.
      resetGemType(*gem, -1, hasDirection ? special.subType : ModelGem::StripeVertical + arena.random.below(2));
    }
    show({.what = GemEffect::SpecialBorn, .cell = gem->cell});
    show({.what = GemEffect::Praise, .cell = gem->cell, .kind = praise});
  }
  // Sent once per call, even if no gem was changed.
  arena.send(core::kGuideActionDone, core::GuideEvent::SYNC_GUIDE_CELL_CHANGED);
}

void GemMapData::knock(ModelGem& gem) {
  // The span passed to `onCellsHit` refers to this copy, so it doesn't depend on the gem after its
  // removal.
  Cell cell = gem.cell;
  blasts.remove(gem);
  arena.onCellsHit({&cell, 1});
  // Reported like a match, but no combo is added.
  cancels.reportMatches();
}

}  // namespace board
