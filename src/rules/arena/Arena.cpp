#include "rules/arena/Arena.h"

#include "base/Log.h"

namespace arena {
namespace {

thread_local Arena* currentArena = nullptr;

// All definitions are loaded before a battle begins, so the callback runs before `getSingleData` returns.
template <class Definition, class Table>
Definition* cached(Table& table, int id) {
  Definition* found = nullptr;
  if (table.hasKey(std::uint32_t(id)))
    table.getSingleData(base::Scope::program(), id, [&](Definition* definition) { found = definition; });
  return found;
}

}  // namespace

Arena* Arena::current() { return currentArena; }

Arena::CurrentGuard::CurrentGuard(Arena& arena) : previous_(std::exchange(currentArena, &arena)) {}
Arena::CurrentGuard::~CurrentGuard() { currentArena = previous_; }

Arena::Arena(Options o)
    : options(std::move(o)),
      mode(Mode::of(options.mode)),
      random(options.seed),
      difficulty(options.difficulty),
      techs(options.techs ? options.techs->copy() : base::make<research::TechManager>()),
      scene_(options.scene ? options.scene : base::make<tables::XmlLanxSceneData>()) {}

tables::XmlLanxUnitData* Arena::kind(int unit) {
  auto [own, first] = kinds_.try_emplace(unit);
  if (!first) return own->second.get();
  if (auto* definition = cached<tables::XmlLanxUnitData>(tables::DataLanxUnit::instance(), unit)) {
    own->second = definition->copy();
    if (mode.isVersus()) own->second->dataLanx->takeVersusStats();
    addGains(*own->second);
  } else {
    base::log("battle: there is no unit {}", unit);
  }
  return own->second.get();
}

tables::XmlLanxMagicData* Arena::magic(int id) {
  auto [own, first] = magics_.try_emplace(id);
  if (!first) return own->second.get();
  if (auto* definition = cached<tables::XmlLanxMagicData>(tables::DataLanxMagic::instance(), id)) {
    own->second = definition->copy();
    if (mode.isVersus()) own->second->magicData->data->takeVersusStats();
  } else {
    base::log("battle: there is no magic {}", id);
  }
  return own->second.get();
}

void Arena::addGains(tables::XmlLanxUnitData& unit) const {
  const auto* gain = mode.research ? techs->gain(unit.dataLanx->type) : nullptr;
  for (int property = 0; property < tables::DataLanx::PropertyCount; ++property) {
    unit.dataLanx->gains[property].techAbs = gain ? gain->absolute[property] : 0;
    unit.dataLanx->gains[property].tech = gain ? gain->ratio[property] : 0;
  }
}

void Arena::applyResearch() {
  for (auto& [id, unit] : kinds_)
    if (unit) addGains(*unit);
}

}  // namespace arena
