/*
 * Reads the list of heroes from one XML file and hands it to the callback, without keeping a copy
 * here. Each child of the root becomes one hero, in the order of the file.
 */
#include "rules/tables/HeroDataLanx.h"

#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "rules/tables/Binder.h"

namespace tables {
namespace {

// The cooling times are left out because they belong to a battle; they keep their initial 0.
constexpr Column<HeroDataLanx> kColumns[] = {
    {"id", &HeroDataLanx::id},
    {"level", &HeroDataLanx::level},
    {"modelType", &HeroDataLanx::modelType},
    {"magicID", &HeroDataLanx::magicID},
    {"magicCoolTime", &HeroDataLanx::magicCoolTime},
    {"maxHp", &HeroDataLanx::maxHp},
    {"atkPhys", &HeroDataLanx::atkPhys},
    {"defPhys", &HeroDataLanx::defPhys},
    {"atkMagic", &HeroDataLanx::atkMagic},
    {"defMagic", &HeroDataLanx::defMagic},
};

}  // namespace

void HeroTable::load(const base::Life& life, std::function<void(std::vector<HeroDataLanx>)> done) {
  loading::load(
      life, loading::getXmlFile("Heroes.xml"), loading::Kind::Xml,
      [done = std::move(done)](const loading::Content& content) {
        // Created before the check, so that `done` is called with an empty list on failure. Heroes
        // with the same ID are all kept.
        std::vector<HeroDataLanx> heroes;
        if (content.good)
          for (const platform::Xml& hero : content.xml.children()) readByName(heroes.emplace_back(), kColumns, hero);
        done(std::move(heroes));
      });
}

}  // namespace tables
