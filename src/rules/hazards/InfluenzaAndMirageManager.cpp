#include "rules/hazards/InfluenzaAndMirageManager.h"

#include <map>

#include "engine/core/MathUtil.h"

namespace hazards {

using board::GemEffect;
using board::ModelGem;
using core::MathUtil::getRandomIntByRange;

std::span<const Hazard::Kind> InfluenzaAndMirageManager::kinds() {
  static constexpr Kind kinds[] = {
      {.word = "flu",
       .element = "InfluenzaObj",
       .clock = Kind::Turns,
       .attributes = "round=for damage=hurt backHP=pay numMin=least numMax=most+",
       .befall = befalls<InfluenzaAndMirageManager, &InfluenzaAndMirageManager::addInfluenza>},
      {.word = "mirage",
       .element = "MirageObj",
       .clock = Kind::Turns,
       .attributes = "count=most round=for damage=hurt backHP=pay numMin=least numMax=most+",
       .befall = befalls<InfluenzaAndMirageManager, &InfluenzaAndMirageManager::makeMirages>}};
  return kinds;
}

void InfluenzaAndMirageManager::addInfluenza(const tables::HazardData& data) {
  for (int count = getRandomIntByRange(data.numMin, data.numMax, arena_.random); count > 0; --count)
    for (const auto& gem :
         board_.getRandomGeneralNormalGemArr(1, {.isGemGeneralNormal = false, .forbidGemAttached = true}))
      add(GemSick::Influenza, gem.get(), data.round, Outcome(data));
}

void InfluenzaAndMirageManager::makeMirages(const tables::HazardData& data) {
  for (int count = getRandomIntByRange(data.numMin, data.numMax, arena_.random); count > 0; --count)
    for (const auto& gem : board_.getRandomGeneralNormalGemArr(1, {.isGemGeneralNormal = false, .lowerRow = 2}))
      add(GemSick::Mirage, gem.get(), data.round, Outcome(data));
}

void InfluenzaAndMirageManager::addInfluenzaDirectly(arena::Cell cell, int rounds, Outcome outcome) {
  if (board::GemCoord::isCellValid(cell)) add(GemSick::Influenza, board_.gem(cell), rounds, std::move(outcome));
}
void InfluenzaAndMirageManager::makeMiragesDirectly(arena::Cell cell, int rounds, Outcome outcome) {
  if (board::GemCoord::isCellValid(cell)) add(GemSick::Mirage, board_.gem(cell), rounds, std::move(outcome));
}

void InfluenzaAndMirageManager::add(GemSick::Kind kind, ModelGem* gem, int rounds, Outcome outcome) {
  if (!gem || gem->isRemoving) return;
  gem->isAttached = true;
  if (kind == GemSick::Mirage) {
    board_.resetGemType(*gem, ModelGem::Mirage, 0);
    gem->setLocked(true);
  } else {
    gem->callHelp();
  }
  sicks_.push_back(base::make<GemSick>(kind, *gem, rounds, std::move(outcome)));
  arena_.tell(SYNC_GEM_SICK_ADDED, *sicks_.back());
  board_.show({.what = GemEffect::Fog, .cell = gem->cell});
}

void InfluenzaAndMirageManager::leave(const Sick& sick) {
  std::erase(sicks_, sick);
  if (sick->kind == GemSick::Influenza) sick->targetGem->pauseHelp();
}

// The newest first.
void InfluenzaAndMirageManager::cancelFound() {
  std::map<GemSick::Kind, int> before;
  auto sicks = sicks_;
  for (auto sick = sicks.rbegin(); sick != sicks.rend(); ++sick) {
    if ((*sick)->isStillSick()) continue;
    leave(*sick);
    if ((*sick)->kind == GemSick::Influenza)  // a mirage's ghost rises whenever it goes
      board_.show({.what = GemEffect::DeadGhost, .point = (*sick)->targetGem->position()});
    if (mastered) {
      const Success what = (*sick)->kind == GemSick::Mirage ? Success::Mirage : Success::Influenza;
      mastered(what, before[(*sick)->kind]++, (*sick)->targetGem->position());
    }
    (*sick)->outcome.reward(arena_, (*sick)->targetGem->position());
  }
}

// All rounds are counted before any affliction fails, since a demon under a mirage fails together with it.
void InfluenzaAndMirageManager::turnEnded() {
  std::vector<Sick> sicks = sicks_, over;
  for (auto sick = sicks.rbegin(); sick != sicks.rend(); ++sick) {
    ++(*sick)->curRound;
    if (!(*sick)->isStillSick())
      leave(*sick);  // a back board has just eaten its gem: neither cured nor failed
    else if ((*sick)->roundsLeft() <= 0)
      over.push_back(*sick);
  }
  for (const Sick& sick : over) fail(sick);
}

void InfluenzaAndMirageManager::fail(const Sick& sick) {
  leave(sick);
  base::Point place = sick->targetGem->position();
  if (sick->kind == GemSick::Mirage) board_.blasts.vanish(*sick->targetGem);
  sick->outcome.punish(arena_, place);
}

}  // namespace hazards
