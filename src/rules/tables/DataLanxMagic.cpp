/*
 * Turns the XML element of a magic into a definition, the `MagicData` that it owns, and the stats
 * of its areas. The attributes of the root are read twice, with two lists that each skip what the
 * other one stores. The first child element, if there is one, then supplies the area stats, and
 * its own children supply the buffs. Timing is given on the root but needed by the areas, so it is
 * copied over at the end.
 */
#include "rules/tables/DataLanxMagic.h"

#include "rules/tables/Binder.h"

namespace tables {
namespace {

// Selects the conversion of `TrueUnlessFalse` instead of the one for a plain bool member. Members
// of `DataLanx` need the explicit template argument: they are inherited, so `Record` would be
// deduced as `LanxStats`, which doesn't fit a `Column<DataLanx>`.
template <class Record>
constexpr TrueUnlessFalse<Record> unlessFalse(bool Record::* flag) {
  return {flag};
}

// Attributes are read by their order in the file, so columns without a member are needed as well. The first two lists
// describe the same attributes, which are split between two records.
constexpr Column<XmlLanxMagicData> kDefinition[] = {
    {"ID", &XmlLanxMagicData::ID},
    {"Name", &XmlLanxMagicData::Name},
    {"EffectType"},
    {"ResIndex"},
    {"MagicRangeType"},
    {"MagicRangeSize"},
    {"IsNoMansLandValid"},
    {"ActivateDelayTime", &XmlLanxMagicData::ActivateDelayTime},
    {"EffectiveCounts", &XmlLanxMagicData::EffectiveCounts},
    {"DurationTime", &XmlLanxMagicData::DurationTime},
    {"ManaCost"},
    {"CoolDownTime"},
    {"SummonId"},
    {"SummonName", &XmlLanxMagicData::SummonName},
    {"SummonType", &XmlLanxMagicData::SummonViewType},
};
// The first 15 entries must stay in step with `kDefinition`. A column that is inserted in one list
// needs an entry at the same position in the other, or the later members there get their
// neighbors' values.
constexpr Column<MagicData> kMagic[] = {
    {"ID"},
    {"Name"},
    {"EffectType", &MagicData::magicType},
    {"ResIndex", &MagicData::resIndex},
    {"MagicRangeType", &MagicData::magicRangeType},
    {"MagicRangeSize", &MagicData::magicRangeSize},
    {"IsNoMansLandValid", unlessFalse<MagicData>(&MagicData::isNoMansLandValid)},
    {"ActivateDelayTime"},
    {"EffectiveCounts"},
    {"DurationTime"},
    {"ManaCost", &MagicData::manaCost},
    {"CoolDownTime", &MagicData::coolDownTime},
    {"SummonId", &MagicData::summonID},
    {"SummonName"},
    {"SummonType"},
    {"magicTargetType", &MagicData::magicTargetType},
    {"magicAutoTargetType", &MagicData::magicAutoTargetType},
};

constexpr Column<DataLanx> kArea[] = {
    {"AtkInterval", &DataLanx::atkFreq},
    {"AtkDelay", &DataLanx::atkDelay},
    {"AttackRate", &DataLanx::atkFactor},
    {"DefenceRate", &DataLanx::defFactor},
    {"HpRate", &DataLanx::hpFactor},
    {"AtkAiType", &DataLanx::aiStyleType},
    {"isSlefBlast", unlessFalse<DataLanx>(&DataLanx::isAtkSelfDestruction)},
    {"DamageType", &DataLanx::damageType},
    {"AtkRangeType", &DataLanx::atkRangeType},
    {"AtkRangeSize", &DataLanx::atkRangeSize},
    {"AtkDamageRangeType", &DataLanx::atkDamageRangeType},
    {"AtkDamageRangeSize", &DataLanx::atkDamageSize},
    {"DamageSplashRatio", &DataLanx::atkDamageSplashRatio},
    {"AtkStyleType", &DataLanx::atkStyleType},
    {"BulletUnitID", &DataLanx::atkBulletType},
    {"AtkEffectType", &DataLanx::atkEffectType},
    {"AtkEffectDelay", &DataLanx::atkEffectDelay},
    {"isDirectlyDamage", unlessFalse<DataLanx>(&DataLanx::isDirectlyDamage)},
    {"isRecoverly", unlessFalse<DataLanx>(&DataLanx::isHealing)},
    {"isBodyUnreal", &DataLanx::isBodyUnreal},
};
// These attributes of the area are found by name, so their position in the element has no
// influence, unlike that of the ones in `kArea`.
constexpr Column<DataLanx> kNamed[] = {
    {"AttackPhys", &DataLanx::atkPhys},          {"AttackMagic", &DataLanx::atkMagic},
    {"DefencePhys", &DataLanx::defPhys},         {"DefenceMagic", &DataLanx::defMagic},
    {"isAtkDapBack", &DataLanx::isAtkKnockBack}, {"targetEffectType", &DataLanx::targetAtkEffectType},
};

constexpr Column<BuffAtkAttached> kBuff[] = {
    // no `probability`, so these buffs always take effect
    {"effectType", &BuffAtkAttached::effectType},
    {"type", &BuffAtkAttached::type},
    {"sourceSkillId", &BuffAtkAttached::sourceSkillId},
    {"isDebuff", unlessFalse(&BuffAtkAttached::isDebuff)},
    {"effect", &BuffAtkAttached::effect},
    {"durationTime", &BuffAtkAttached::durationTime},
};

}  // namespace

// Buffs are appended to the existing record, so a second call on the same object would add them
// again.
void XmlLanxMagicData::read(const platform::Xml& root) {
  auto attributes = root.attributes();
  readInOrder(*this, kDefinition, attributes);
  readInOrder(*magicData, kMagic, attributes);
  auto children = root.children();
  // Without a child element, the area stats keep their defaults, such as 1 for `effectiveCounts`
  // and `kNoLimit` for `durationTime`, even if the root has other values. Those then remain in
  // this definition alone.
  if (children.empty()) return;

  // Further children of the root are ignored.
  const platform::Xml& area = children.front();
  DataLanx& data = *magicData->data;
  readInOrder(data, kArea, area.attributes());
  readByName(data, kNamed, area);
  data.activateDelayTime = ActivateDelayTime;
  data.effectiveCounts = EffectiveCounts;
  data.durationTime = DurationTime;
  // Each child of the area counts as a buff, whatever the name of its element.
  for (const platform::Xml& buff : area.children()) readInOrder(data.atkBuffs.emplace_back(), kBuff, buff.attributes());
}

}  // namespace tables
