/*
 * Gives one battle its own unit and magic definitions, read on first use and kept by ID. Research
 * gains are written into a unit when it is read, and again by `applyResearch`.
 */
#include "rules/arena/Arena.h"

namespace arena {

// Initializers read `options`, not `o`, which has been moved from by then.
Arena::Arena(Options o)
    : options(std::move(o)),
      mode(Mode::of(options.mode)),
      random(options.seed),
      difficulty(options.difficulty),
      techs(options.techs ? options.techs->copy() : base::make<research::TechManager>()),
      scene_(options.scene ? options.scene : base::make<tables::XmlLanxSceneData>()) {}

tables::XmlLanxUnitData* Arena::kind(int unit) {
  auto [entry, isNew] = kinds_.try_emplace(unit);
  if (!isNew) return entry->second.get();
  entry->second = tables::readNow<tables::XmlLanxUnitData>(unit);
  // The null entry stays in the map, so a missing unit is looked up only once.
  if (!entry->second) return nullptr;
  addGains(*entry->second);
  return entry->second.get();
}

tables::XmlLanxMagicData* Arena::magic(int id) {
  auto [entry, isNew] = magics_.try_emplace(id);
  if (isNew) entry->second = tables::readNow<tables::XmlLanxMagicData>(id);
  return entry->second.get();
}

void Arena::addGains(tables::XmlLanxUnitData& unit) const {
  const auto* gain = mode.research ? techs->gain(unit.dataLanx->type) : nullptr;
  for (int property = 0; property < tables::DataLanx::PropertyCount; ++property) {
    // Zeros are written too, which clears gains from an earlier call.
    unit.dataLanx->gains[property].techAbs = gain ? gain->absolute[property] : 0;
    unit.dataLanx->gains[property].tech = gain ? gain->ratio[property] : 0;
  }
}

void Arena::applyResearch() {
  for (auto& [id, unit] : kinds_)
    if (unit) addGains(*unit);
}

}  // namespace arena
