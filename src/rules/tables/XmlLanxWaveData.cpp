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
constexpr Column<EnemyScheduel> kEntry[] = {
    {"id", &EnemyScheduel::id},
    {"type", &EnemyScheduel::type},
    {"appearTime", &EnemyScheduel::appearTime},
    {"appearRow", &EnemyScheduel::appearRow},
    {"appearCol", &EnemyScheduel::appearCol},
    {"appearType", &EnemyScheduel::appearType},
    {"MaxHp"},  // the stats are those of the kind
    {"attackPhys"},
    {"attackMagic"},
    {"defencePhys"},
    {"defenceMagic"},
    {"sourceID", &EnemyScheduel::sourceID},
    {"level", &EnemyScheduel::level},
    {"deadType", &EnemyScheduel::deadType},
    {"flagEffectID", &EnemyScheduel::specialFlag},
};

}  // namespace

void XmlLanxWaveData::read(const platform::Xml& root) {
  readInOrder(*this, kWave, root.attributes());
  for (const platform::Xml& entry : root.children())
    readInOrder(EnemyScheduelArr.emplace_back(), kEntry, entry.attributes());
}

void XmlLanxWaveData::resolve(std::function<void(bool)> done) {
  base::Ref<XmlLanxWaveData> self(this);
  base::Join join(base::Scope::program(), fmt::format("wave {}", ID), [self, done = std::move(done)] {
    std::erase_if(self->EnemyScheduelArr, [](const EnemyScheduel& entry) { return !entry.UnitData; });
    done(true);
  });
  for (std::size_t i = 0; i < EnemyScheduelArr.size(); ++i) {
    int unit = EnemyScheduelArr[i].sourceID;
    DataLanxUnit::instance().getSingleData(
        base::Scope::program(), unit,
        [self, i, ended = join.part(fmt::format("unit {}", unit))](XmlLanxUnitData* found) {
          self->EnemyScheduelArr[i].UnitData = found;
          ended(found);
        });
  }
  join.go();
}

}  // namespace tables
