/*
 * Writes one XML file for each row of the table of magics. A row is first checked and translated
 * into numbers, and only then become the document: the magic itself, inside it the area that hurts
 * or heals, and inside that the buffs. Errors are thrown with the line of the row, before its file
 * is written.
 */
#include <algorithm>
#include <utility>

#include "pack/ContentError.h"
#include "pack/Scanner.h"
#include "pack/data/Definitions.h"
#include "pack/data/Element.h"
#include "rules/tables/DataLanxMagic.h"

namespace pack {
namespace {

using tables::DataLanx, tables::MagicData;

// The size written for the reach "lane", in place of a number from the table.
constexpr int kWholeLane = 2000;

// Finds the text of a cell in `words`, and returns the number next to it. Any other text is an error.
int lookUp(
    const SourceTable::Row& row, const char* column, std::initializer_list<std::pair<std::string_view, int>> words) {
  for (const auto& [word, number] : words)
    if (word == row[column]) return number;
  throw ContentError(row.line, "unknown " + std::string(column) + " \"" + row[column] + "\"");
}

// The column "more" of magics.tsv.
struct MagicExtras {
  bool knocksBack = false;
  // -1 means that nothing is summoned; `count` then stays 1, which gives a range of 0 in the XML.
  int summonedUnit = -1, count = 1;  // the unit that it summons, and how many
};

// The column has either "knocks" or "brings=", never both. "brings=10001x3" summons three units,
// and without "x" it is one.
MagicExtras readExtras(const SourceTable::Row& row, const BattleTables& tables) {
  MagicExtras extras;
  if (row.isNone("more")) return extras;
  Scanner scanner(row["more"], row.line);
  extras.knocksBack = scanner.accept("knocks");
  if (!extras.knocksBack) {
    scanner.expect("brings=");
    extras.summonedUnit = scanner.readInt();
    if (scanner.accept("x")) extras.count = scanner.readInt(1);
    tables.requireUnit(kSoldierOrGerm, extras.summonedUnit, row.line);
    // The XML holds only the number of units on each side of the middle, (count - 1) / 2. 3 gives
    // 1, but 4 would give 1 too and lose a unit.
    if (extras.count % 2 == 0)
      throw ContentError(row.line, "the number of units must be odd, since one is in the middle");
  }
  scanner.expectEnd();
  return extras;
}

void writeMagic(Package& package, const SourceTable::Row& row, const BattleTables& tables) {
  const int id = row.number("id"), blows = row.number("blows", 1), every = row.number("every", 1),
            look = row.number("look"), hurt = row.number("hurt"), heal = row.number("heal");
  if (!std::ranges::count(MagicData::kLooks, look)) throw ContentError(row.line, "there is no look " + row["look"]);
  const int side = lookUp(row, "on", {{"foe", 0}, {"own", 1}});
  // The number that doesn't fit the side must be 0. The sum `hurt + heal` further down relies on
  // this: at most one of the two counts, and "isRecoverly" tells which it is.
  if (side == 0 ? heal : hurt)
    throw ContentError(row.line, "magic can only hurt the caster's enemies, and only heal the caster's side");
  const int aim = lookUp(
      row, "aim",
      {{"here", MagicData::Caster},
       {"hurt", MagicData::LessHp},
       {"plain", MagicData::LessBuff},
       {"ahead", MagicData::Summon}});

  const MagicExtras extras = readExtras(row, tables);
  Scanner reach(row["reach"], row.line);
  // "1of" is a prefix for either form of the reach, so "300", "1of300", "lane" and "1oflane" are
  // all possible. It changes how targets are picked, not the size.
  const bool leastBuffed = reach.accept("1of");
  const int size = reach.accept("lane") ? kWholeLane : reach.readInt();
  reach.expectEnd();

  pugi::xml_document document;
  // The duration is 500 longer than all blows together: 5 blows, one every 1000, give 5500.
  // Summoning shows in three places, the effect type, the range and the id, which must agree.
  auto magic =
      add(document, "MagicObj",
          {{"ID", id},
           {"Name", row["name"]},
           {"EffectType", extras.summonedUnit == -1 ? 0 : 1},
           {"ResIndex", look},
           {"MagicRangeType", extras.count == 1 ? 0 : 2},
           {"MagicRangeSize", (extras.count - 1) / 2},
           {"IsNoMansLandValid", true},
           {"ActivateDelayTime", 0},
           {"EffectiveCounts", blows},
           {"DurationTime", blows * every + 500},
           {"ManaCost", 0},
           {"CoolDownTime", 0},
           {"SummonId", extras.summonedUnit},
           {"SummonName", ""},
           {"SummonType", -1},
           {"magicTargetType", side},
           {"magicAutoTargetType", aim}});
  auto area =
      add(magic, "DataLanx",
          {{"AtkInterval", every},
           {"AtkDelay", 0},
           {"AttackRate", 1},
           {"DefenceRate", 1},
           {"HpRate", 1},
           {"AtkAiType", DataLanx::IsArea},
           {"isSlefBlast", false},
           {"DamageType", 1},
           {"AtkRangeType", leastBuffed ? DataLanx::AroundFewestBuffs : DataLanx::AroundWithoutBases},
           {"AtkRangeSize", size},
           {"AtkDamageRangeType", DataLanx::AllAttacked},
           {"AtkDamageRangeSize", 0},
           {"DamageSplashRatio", 10000},
           {"AtkStyleType", 0},
           {"BulletUnitID", -1},
           {"AtkEffectType", -1},
           {"AtkEffectDelay", 0},
           {"isDirectlyDamage", false},
           {"isRecoverly", side == 1},
           {"isBodyUnreal", false},
           {"canAttackUnreal", false},
           {"eraseType", -1},
           {"AttackPhys", 0},
           {"AttackMagic", hurt + heal},
           {"DefencePhys", 0},
           {"DefenceMagic", 0},
           {"isAtkDapBack", extras.knocksBack},
           {"targetEffectType", 0}});
  for (const Buff& buff : readBuffs(row)) {
    // A chance that differs from that of a fresh `Buff` must have been set in the table. It is
    // refused because the element below has no attribute for it, so it would be lost silently.
    if (buff.chance != Buff().chance)
      throw ContentError(row.line, "buffs of magic always take effect, so they can't have a chance (@)");
    add(area, "BuffInfo",
        {{"effectType", 0},
         {"type", buff.type},
         {"sourceSkillId", buff.mark},
         {"isDebuff", buff.harmful},
         {"effect", buff.effect},
         {"durationTime", buff.durationMs}});
  }
  package.write("xml/xmlfile/MagicXml/Magic_" + std::to_string(id) + ".xml", textOf(document));
}

}  // namespace

void writeMagics(Package& package, const BattleTables& tables) {
  tables.magics.forEach([&](const SourceTable::Row& row) { writeMagic(package, row, tables); });
}

}  // namespace pack
