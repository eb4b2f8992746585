/*
 * Turns the XML element of a unit into its stats, collision shapes and attack buffs. Most
 * attributes are taken by position and a few by name. The name and the speed belong to the
 * definition and not to the shared stats, so they are picked out of the same attribute list by
 * index.
 */
#include "rules/tables/DataLanxUnit.h"

#include "rules/tables/Binder.h"

namespace tables {
namespace {

// Attributes are read by their order in the file, so columns without a member are needed as well.
constexpr Column<DataLanx> kUnit[] = {
    {"ID"},
    {"name"},
    {"ImageType", &DataLanx::type},
    {"ImageIndex", &DataLanx::resIndex},
    {"Race", &DataLanx::race},
    {"resourcePath"},
    {"attackPointX", &DataLanx::atkEmitterX},
    {"attackPointY", &DataLanx::atkEmitterY},
    {"MoveSpeed"},
    {"AtkInterval", &DataLanx::atkFreq},
    {"AtkDelay", &DataLanx::atkDelay},
    {"AttackRate", &DataLanx::atkFactor},
    {"DefenceRate", &DataLanx::defFactor},
    {"HpRate", &DataLanx::hpFactor},
    {"AtkAiType", &DataLanx::aiStyleType},
    {"isSlefBlast", &DataLanx::isAtkSelfDestruction},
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
    {"AtkSkill"},
    {"isDirectlyDamage", &DataLanx::isDirectlyDamage},
    {"isRecoverly", &DataLanx::isHealing},
    {"autoMagicID", &DataLanx::autoMagicID},
    {"atuoUseMagicDelayWhenComeOut", &DataLanx::autoUseMagicDelayWhenComeOut},
    {"atuoUseMagicInterval", &DataLanx::autoUseMagicInterval},
    {"atuoUseMagicProbability", &DataLanx::autoUseMagicProbability},
    {"autoUseMagicCoolTime", &DataLanx::autoUseMagicCoolTime},
    {"autoUseMagicEffectiveCounts", &DataLanx::autoUseMagicEffectiveCounts},
    {"isBodyUnreal", &DataLanx::isBodyUnreal},
    {"canAttackUnreal", &DataLanx::canAttackUnreal},
    {"eraseType", &DataLanx::eraseType},
    {"MaxHp", &DataLanx::maxHp},
    {"AttackPhys", &DataLanx::atkPhys},
    {"AttackMagic", &DataLanx::atkMagic},
    {"DefencePhys", &DataLanx::defPhys},
    {"DefenceMagic", &DataLanx::defMagic},
};
// Indexes into `kUnit`, counted from 0. They must be changed if a column is inserted before
// `MoveSpeed`.
constexpr int kName = 1, kMoveSpeed = 8;

constexpr Column<DataLanx> kNamed[] = {
    {"isAtkDapBack", &DataLanx::isAtkKnockBack},
    {"settledEffectID", &DataLanx::decorationEffectType},
    {"deadMagicID", &DataLanx::deadUseMagicID},
    {"targetEffectType", &DataLanx::targetAtkEffectType},
};

// Unlike the buffs of a magic's area, these have a seventh attribute, `probability`, so a hit may
// fail to give them.
constexpr Column<BuffAtkAttached> kBuff[] = {
    {"effectType", &BuffAtkAttached::effectType},
    {"type", &BuffAtkAttached::type},
    {"sourceSkillId", &BuffAtkAttached::sourceSkillId},
    {"isDebuff", &BuffAtkAttached::isDebuff},
    {"effect", &BuffAtkAttached::effect},
    {"durationTime", &BuffAtkAttached::durationTime},
    {"probability", &BuffAtkAttached::probability},
};

struct Shape {
  int type = 0, shape = 0;
  double x = 0, y = 0, width = 0, height = 0, radius = 0;
};
// The radius is in seventh place, so an ellipse needs attributes for width and height before it,
// although their values aren't used.
constexpr Column<Shape> kShape[] = {{"type", &Shape::type},    {"shape", &Shape::shape}, {"x", &Shape::x},
                                    {"y", &Shape::y},          {"width", &Shape::width}, {"height", &Shape::height},
                                    {"radius", &Shape::radius}};

}  // namespace

void XmlLanxUnitData::read(const platform::Xml& root) {
  auto attributes = root.attributes();
  readInOrder(*dataLanx, kUnit, attributes);
  readByName(*dataLanx, kNamed, root);
  // Pads a short list, so that both indexes below exist. This comes after `readInOrder`, which
  // therefore gets just the attributes that the file has.
  attributes.resize(std::size(kUnit));
  Name = attributes[kName].value;
  assign(MoveSpeed, attributes[kMoveSpeed].value);
  // The id is the `ImageType`, not the attribute `ID`, which `kUnit` skips. A unit with `ID` 7 and
  // `ImageType` 12 is thus found under 12.
  ID = dataLanx->type;
  // Needs the values that were read above. The list gets one entry even if the unit has no such
  // magic, and the id in it is then -1.
  dataLanx->autoMagicIDs = {{dataLanx->autoMagicID, dataLanx->autoUseMagicProbability}};

  for (const platform::Xml& item : root.child("CollisionItemList").children()) {
    Shape shape;
    readInOrder(shape, kShape, item.attributes());
    // Items with an unknown type or shape are skipped. After this check, a type other than 0 can
    // only be 1, and a shape that isn't an ellipse is taken as a rectangle.
    if (shape.type < 0 || shape.type > 1 || shape.shape < 0 || shape.shape > 1) continue;
    auto& shapes = shape.type == 0 ? collisionAtk : collisionDef;
    // An ellipse passes its radius in third place and 0 in fourth: x 10, y 20 and radius 30 become
    // {10, 20, 30, 0}.
    if (shape.shape == core::CollisionItem::ELLIPSE)
      shapes.createFromObj(core::CollisionItem::ELLIPSE, {shape.x, shape.y, shape.radius, 0});
    else
      shapes.createFromObj(core::CollisionItem::RECT, {shape.x, shape.y, shape.width, shape.height});
  }
  for (const platform::Xml& buff : root.child("BuffList").children())
    readInOrder(dataLanx->atkBuffs.emplace_back(), kBuff, buff.attributes());
}

}  // namespace tables
