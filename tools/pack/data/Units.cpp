/*
 * Writes one XML file for each row of the table of units, which holds both fighters and the
 * bullets they shoot. For each row, `writeUnit` first checks what the row refers to, then decodes
 * the compact columns "more" and "area", and at last builds the document with its collision shapes
 * and buffs. The file is written in the final step, so an error in any column, even in the buffs,
 * leaves the unit without a file. `forEach` reports that error and goes on with the next row.
 */
#include "engine/resources/AssetTables.h"
#include "pack/ContentError.h"
#include "pack/Scanner.h"
#include "pack/data/Definitions.h"
#include "pack/data/Element.h"
#include "pack/data/References.h"
#include "rules/lane/LanxCoord.h"
#include "rules/tables/DataLanx.h"

namespace pack {
namespace {

using resources::DataGameEffectResource, resources::DataLanxModelResource;
using tables::DataLanx;

// The column "more" of units.tsv.
struct UnitExtras {
  bool knocksBack = false;
  // -1 stands for no magic. `writeUnit` also compares `ownMagic` with it to choose the fighting
  // style.
  int magicAttack = 0, deathMagic = -1;
  // The default for `casts` is the largest 32-bit number, so in practice repeated casts have no
  // limit.
  int ownMagic = -1, firstCast = -1, castInterval = 5000, casts = 2147483647;
};

// Reads words separated by spaces, in any order. For example, "knocks cast=12/3/0" sets
// `knocksBack`, `ownMagic` 12, `firstCast` 3000 and `casts` 0, and leaves the other defaults. If a
// word is repeated, the last one counts.
UnitExtras readExtras(const SourceTable::Row& row, const BattleTables& tables) {
  UnitExtras extras;
  // Used for "dies=" and "cast=", whose numbers are IDs of magics and must exist. The number after
  // "magic=" is an attack value, so it is read without this check.
  auto magic = [&](Scanner& scanner) {
    const int id = scanner.readInt();
    if (!tables.magics.has(id)) throw ContentError(row.line, "there is no magic " + std::to_string(id));
    return id;
  };
  if (row.isNone("more")) return extras;
  for (const std::string& text : split(row["more"], ' ')) {
    Scanner scanner(text, row.line);
    if (scanner.accept("knocks")) {
      extras.knocksBack = true;
    } else if (scanner.accept("magic=")) {
      extras.magicAttack = scanner.readInt();
    } else if (scanner.accept("dies=")) {
      extras.deathMagic = magic(scanner);
    } else {
      // A word with none of the beginnings above has to be a cast, so a misspelt word ends up here
      // too.
      scanner.expect("cast=");
      extras.ownMagic = magic(scanner);
      scanner.expect("/");
      extras.firstCast = scanner.readInt() * 1000;
      scanner.expect("/");
      // 0 means a single cast. `castInterval` then keeps its default.
      if (const int again = scanner.readInt())
        extras.castInterval = again * 1000;
      else
        extras.casts = 0;  // no more casts after the first one
    }
    scanner.expectEnd();
  }
  return extras;
}

// How an attack hurts units near its target.
struct SplashDamage {
  int size = 0, splash = 10000;  // `size`: px around the target; `splash`: damage there in 1/10000 of the full damage
};

// "40x25" means 40 px around the target and 25 percent of the damage, which gives `size` 40 and
// `splash` 2500. "one" keeps `size` 0, which `writeUnit` takes as a hit on the target alone, so a
// written size must be at least 1.
SplashDamage readSplashDamage(const SourceTable::Row& row) {
  SplashDamage area;
  if (row["area"] == "one") return area;
  Scanner scanner(row["area"], row.line);
  area.size = scanner.readInt(1);
  scanner.expect("x");
  area.splash = scanner.readInt(1, 100) * 100;
  scanner.expectEnd();
  return area;
}

// Bullets are told from fighters by their ID alone, so fighters must have IDs below
// `kShot.firstId`.
bool isBullet(const SourceTable::Row& row) { return row.number("id") >= kShot.firstId; }

// For "shot" and "effect", -1 means none and isn't looked up. "art" is required: for a bullet it
// must be in the table of effects, for other units in the table of models.
void checkReferences(const SourceTable::Row& row, const BattleTables& tables) {
  const int bullet = row.number("shot", -1), art = row.number("art"), effect = row.number("effect", -1);
  const resources::AssetTable& pictures = DataLanxModelResource;
  if (bullet != -1) tables.requireUnit(kShot, bullet, row.line);
  if (!hasArt(isBullet(row) ? DataGameEffectResource : pictures, art))
    throw ContentError(row.line, "art " + std::to_string(art) + " is missing in engine/resources/AssetTables.cpp");
  if (effect != -1 && !hasArt(DataGameEffectResource, effect))
    throw ContentError(row.line, "there is no effect " + std::to_string(effect));
}

// Rectangles are centred on the unit and reach from 60 px above its origin down to it. With a
// width of 40, the body (type 1) goes from x = -20 to 20, and the attack area (type 0) is 56 wide,
// from -28 to 28. An odd width is one px longer on the right, because the division drops the half:
// 41 goes from -20 to 21. Bullets have only the body.
void addShapes(pugi::xml_node unit, const SourceTable::Row& row) {
  const int width = row.number("width", 1, lane::LanxCoord::GRID_COUNT_X);
  auto shapes = add(unit, "CollisionItemList");
  auto rectangle = [&](int type, int wide) {
    add(shapes, "CollisionItemObj",
        {{"type", type}, {"shape", 0}, {"x", -wide / 2}, {"y", -60}, {"width", wide}, {"height", 60}, {"radius", 0}});
  };
  if (!isBullet(row)) rectangle(0, width + 16);  // the unit can attack what comes within 8 px of its body
  rectangle(1, width);
}

void writeUnit(Package& package, const SourceTable::Row& row, const BattleTables& tables) {
  checkReferences(row, tables);
  const int id = row.number("id"), range = row.number("range", 0, lane::LanxCoord::GRID_COUNT_X),
            bullet = row.number("shot", -1), every = row.number("every", 1);
  const bool shoots = bullet != -1;
  const UnitExtras extras = readExtras(row, tables);
  const SplashDamage area = readSplashDamage(row);
  // The order matters, because a later case replaces an earlier one: a bullet flies even if its
  // row also has a cast.
  int style = DataLanx::Fights;
  if (extras.ownMagic != -1) style = DataLanx::CastsAndFights;
  if (isBullet(row)) style = DataLanx::Flies;

  pugi::xml_document document;
  // "delay" can't be longer than "every", so the delay of an attack fits into the time between two
  // attacks. A "range" of 0 means that the unit fights only what it touches; any other value makes
  // it reach in front of itself. Only units with a bullet get an attack point away from their
  // origin, and attack style 1.
  auto unit =
      add(document, "FightUnitObj",
          {{"ID", id},
           {"name", row["name"]},
           {"ImageType", id},
           {"ImageIndex", row.number("art")},
           {"Race", 0},
           {"resourcePath", ""},
           {"attackPointX", shoots ? 18 : 0},
           {"attackPointY", shoots ? -30 : 0},
           {"MoveSpeed", row.number("speed")},
           {"AtkInterval", every},
           {"AtkDelay", row.number("delay", 0, every)},
           {"AttackRate", 1},
           {"DefenceRate", 1},
           {"HpRate", 1},
           {"AtkAiType", style},
           {"isSlefBlast", false},
           {"DamageType", 0},
           {"AtkRangeType", range ? DataLanx::InFront : DataLanx::Touched},
           {"AtkRangeSize", range},
           {"AtkDamageRangeType", area.size ? DataLanx::AroundTarget : DataLanx::OnlyTarget},
           {"AtkDamageRangeSize", area.size},
           {"DamageSplashRatio", area.splash},
           {"AtkStyleType", shoots ? 1 : 0},
           {"BulletUnitID", bullet},
           {"AtkEffectType", row.number("effect", -1)},
           {"AtkEffectDelay", 0},
           {"AtkSkill", 0},
           {"isDirectlyDamage", false},
           {"isRecoverly", false},
           {"autoMagicID", extras.ownMagic},
           {"atuoUseMagicDelayWhenComeOut", extras.firstCast},
           {"atuoUseMagicInterval", extras.castInterval},
           {"atuoUseMagicProbability", 10000},
           {"autoUseMagicCoolTime", 0},
           {"autoUseMagicEffectiveCounts", extras.casts},
           {"isBodyUnreal", false},
           {"canAttackUnreal", false},
           {"eraseType", -1},
           {"MaxHp", row.number("hp", 1)},
           {"AttackPhys", row.number("attack")},
           {"AttackMagic", extras.magicAttack},
           {"DefencePhys", 0},
           {"DefenceMagic", 0},
           {"isAtkDapBack", extras.knocksBack},
           {"settledEffectID", -1},
           {"deadMagicID", extras.deathMagic},
           {"targetEffectType", 0}});

  addShapes(unit, row);
  // Added before the loop, so a unit without buffs still has an empty list.
  auto buffs = add(unit, "BuffList");
  for (const Buff& buff : readBuffs(row))
    add(buffs, "Buff",
        {{"effectType", 0},
         {"type", buff.type},
         {"sourceSkillId", buff.mark},
         {"isDebuff", buff.harmful},
         {"effect", buff.effect},
         {"durationTime", buff.durationMs},
         {"probability", buff.chance}});
  package.write("xml/xmlfile/LanxUnitXml/Unit_" + std::to_string(id) + ".xml", textOf(document));
}

}  // namespace

void writeUnits(Package& package, const BattleTables& tables) {
  tables.units.forEach([&](const SourceTable::Row& row) { writeUnit(package, row, tables); });
}

}  // namespace pack
