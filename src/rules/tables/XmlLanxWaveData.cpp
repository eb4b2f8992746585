/*
 * Reads a wave's entries from XML, then links them to the definitions of their units. `read` has
 * to come first, since `resolve` requests one definition for each entry in the list. The results
 * are stored by position, and entries left without a definition are removed at the end.
 */
#include "rules/tables/XmlLanxWaveData.h"

#include "base/Join.h"
#include "rules/tables/Binder.h"

namespace tables {
namespace {

constexpr Column<XmlLanxWaveData> kWave[] = {
    {"ID", &XmlLanxWaveData::ID},
    {"Name", &XmlLanxWaveData::Name},
    {"TipsType", &XmlLanxWaveData::TipsType},
};
constexpr Column<EnemySchedule> kEntry[] = {
    {"id", &EnemySchedule::id},
    {"type", &EnemySchedule::type},
    {"appearTime", &EnemySchedule::appearTime},
    {"appearRow", &EnemySchedule::appearRow},
    {"appearCol", &EnemySchedule::appearCol},
    {"appearType", &EnemySchedule::appearType},
    {"MaxHp"},  // this and the next four are ignored: stats come from the unit's definition
    {"attackPhys"},
    {"attackMagic"},
    {"defencePhys"},
    {"defenceMagic"},
    {"sourceID", &EnemySchedule::sourceID},
    {"level", &EnemySchedule::level},
    {"deadType", &EnemySchedule::deadType},
    {"flagEffectID", &EnemySchedule::specialFlag},
};

}  // namespace

// Appends to `enemySchedules`, so a second call on the same object would keep the old entries.
void XmlLanxWaveData::read(const platform::Xml& root) {
  readInOrder(*this, kWave, root.attributes());
  for (const platform::Xml& entry : root.children())
    readInOrder(enemySchedules.emplace_back(), kEntry, entry.attributes());
}

void XmlLanxWaveData::resolve(std::function<void(bool)> done) {
  // The callbacks hold this reference, so the wave outlives them even if the caller lets go of it.
  base::Ref<XmlLanxWaveData> self(this);
  base::Join join(base::Scope::program(), fmt::format("wave {}", ID), [self, done = std::move(done)] {
    // Erasing earlier would shift the entries, and the `i` of a pending callback would then point
    // to the wrong one.
    std::erase_if(self->enemySchedules, [](const EnemySchedule& entry) { return !entry.UnitData; });
    done(true);
  });
  for (std::size_t i = 0; i < enemySchedules.size(); ++i) {
    int unit = enemySchedules[i].sourceID;
    DataLanxUnit::instance().getSingleData(
        base::Scope::program(), unit,
        [self, i, ended = join.part(fmt::format("unit {}", unit))](XmlLanxUnitData* found) {
          self->enemySchedules[i].UnitData = found;
          ended(found);
        });
  }
  join.go();
}

}  // namespace tables
