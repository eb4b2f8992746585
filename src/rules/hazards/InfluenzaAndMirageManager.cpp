/*
 * Puts flus and mirages on gems, and ends them by cure or by expiry. Both kinds pass through `add`
 * into `active_`. `onMatchesFound` rewards the player for those whose gem is being removed, while
 * `onTurnEnded` counts down the rest and punishes the player for those that run out. Each
 * affliction holds a reference to its gem, so the gem's position can still be read during its
 * removal.
 */
#include "rules/hazards/InfluenzaAndMirageManager.h"

#include <map>

#include "engine/core/MathUtil.h"

namespace hazards {

using board::GemEffect;
using board::ModelGem;
using core::MathUtil::getRandomIntByRange;

std::span<const Hazard::Kind> InfluenzaAndMirageManager::kinds() {
  static constexpr Kind kinds[] = {
      {.keyword = "flu",
       .element = "InfluenzaObj",
       .clock = Kind::Turns,
       .attributes = "round=for damage=hurt backHP=pay numMin=least numMax=most+",
       .trigger = triggerWith<InfluenzaAndMirageManager, &InfluenzaAndMirageManager::addInfluenza>},
      {.keyword = "mirage",
       .element = "MirageObj",
       .clock = Kind::Turns,
       .attributes = "count=most round=for damage=hurt backHP=pay numMin=least numMax=most+",
       .trigger = triggerWith<InfluenzaAndMirageManager, &InfluenzaAndMirageManager::makeMirages>}};
  return kinds;
}

void InfluenzaAndMirageManager::addInfluenza(const tables::HazardData& data) {
  // `numMax` is exclusive, as `most+` has already added 1. Gems are drawn one at a time, because
  // `add` marks each as attached and the next draw must not pick it again.
  for (int count = getRandomIntByRange(data.numMin, data.numMax, arena_.random); count > 0; --count)
    for (const auto& gem :
         board_.getRandomGeneralNormalGemArr(1, {.isGemGeneralNormal = false, .forbidGemAttached = true}))
      add(Affliction::Influenza, gem.get(), data.round, Outcome(data));
}

void InfluenzaAndMirageManager::makeMirages(const tables::HazardData& data) {
  for (int count = getRandomIntByRange(data.numMin, data.numMax, arena_.random); count > 0; --count)
    for (const auto& gem : board_.getRandomGeneralNormalGemArr(1, {.isGemGeneralNormal = false, .lowerRow = 2}))
      add(Affliction::Mirage, gem.get(), data.round, Outcome(data));
}

void InfluenzaAndMirageManager::addInfluenzaDirectly(arena::Cell cell, int rounds, Outcome outcome) {
  // The cell is checked before the board is asked for its gem. If the cell is empty, `add` ignores
  // the null.
  if (board::GemCoord::isCellValid(cell)) add(Affliction::Influenza, board_.gem(cell), rounds, std::move(outcome));
}
void InfluenzaAndMirageManager::makeMiragesDirectly(arena::Cell cell, int rounds, Outcome outcome) {
  if (board::GemCoord::isCellValid(cell)) add(Affliction::Mirage, board_.gem(cell), rounds, std::move(outcome));
}

// The gem becomes a mirage and the affliction enters `active_` before the event is sent, so
// receivers see the finished state.
void InfluenzaAndMirageManager::add(Affliction::Kind kind, ModelGem* gem, int rounds, Outcome outcome) {
  if (!gem || gem->isRemoving) return;
  gem->isAttached = true;
  if (kind == Affliction::Mirage) board_.resetGemType(*gem, ModelGem::Mirage, 0);
  active_.push_back(base::make<Affliction>(kind, *gem, rounds, std::move(outcome)));
  arena_.send(SYNC_GEM_SICK_ADDED, *active_.back());
  board_.show({.what = GemEffect::HazardAppears, .cell = gem->cell});
}

bool InfluenzaAndMirageManager::callsHelp(const ModelGem& gem) const {
  return std::ranges::any_of(
      active_, [&gem](const AfflictionRef& affliction) { return affliction->targetGem == &gem; });
}

// Gems that are being removed are cured, the newest affliction first.
void InfluenzaAndMirageManager::onMatchesFound() {
  // Counts the cures of each kind within this call: two flus and a mirage report 0 and 1 for the
  // flus, and 0 for the mirage.
  std::map<Affliction::Kind, int> before;
  // Loops over a copy, since cured afflictions are erased from `active_` on the way and callbacks
  // could change it too.
  auto active = active_;
  for (auto affliction = active.rbegin(); affliction != active.rend(); ++affliction) {
    if ((*affliction)->isUncured()) continue;
    std::erase(active_, *affliction);
    if ((*affliction)->kind == Affliction::Influenza)  // for mirages, `Blasts` shows the ghost
      board_.show({.what = GemEffect::GhostRises, .point = (*affliction)->targetGem->position()});
    if (onMastered) {
      const Success what = (*affliction)->kind == Affliction::Mirage ? Success::Mirage : Success::Influenza;
      onMastered(what, before[(*affliction)->kind]++, (*affliction)->targetGem->position());
    }
    (*affliction)->outcome.reward(arena_, (*affliction)->targetGem->position());
  }
}

// First counts down all afflictions, then lets the expired ones fail together: a mirage can hide a flu on the same gem,
// and removing that gem first would spare the player the punishment for the flu.
void InfluenzaAndMirageManager::onTurnEnded() {
  std::vector<AfflictionRef> active = active_, expired;
  for (auto affliction = active.rbegin(); affliction != active.rend(); ++affliction) {
    // With a limit of 3, the affliction expires in the third call.
    ++(*affliction)->curRound;
    if (!(*affliction)->isUncured())
      std::erase(active_, *affliction);  // a back board has just removed the gem, which is neither a cure nor a failure
    else if ((*affliction)->roundsLeft() <= 0)
      expired.push_back(*affliction);
  }
  for (const AfflictionRef& affliction : expired) fail(affliction);
}

// Doesn't ask whether the gem is already being removed, so a flu under a mirage that has just
// vanished is still punished. The argument must not refer to an element of `active_`, because the
// erasure would move or destroy it. A gem with an expired flu stays on the board.
void InfluenzaAndMirageManager::fail(const AfflictionRef& affliction) {
  std::erase(active_, affliction);
  base::Point position = affliction->targetGem->position();
  if (affliction->kind == Affliction::Mirage) board_.blasts.vanish(*affliction->targetGem);
  affliction->outcome.punish(arena_, position);
}

}  // namespace hazards
