/*
 * Writes one XML file for each research in the table of techs, with the price and the bonuses of
 * its units at every level. `writeTechs` passes each row to `writeTech`, which reads and checks
 * all columns before it builds the document. A `ContentError` thrown on the way therefore leaves
 * that research without a file, while `forEach` goes on with the others.
 */
#include <algorithm>

#include "pack/ContentError.h"
#include "pack/data/Definitions.h"
#include "pack/data/Element.h"

namespace pack {
namespace {

// Reads ten numbers, one for each level of the research. For "-" all are 0, if that isn't below `least`.
std::vector<int> readLevels(const SourceTable::Row& row, const char* column, int least = 0) {
  if (row.isNone(column) && least == 0) return std::vector<int>(kTechLevels);
  std::vector<int> values;
  Scanner scanner(row[column], row.line);
  do values.push_back(scanner.readInt(least));
  while (scanner.accept(","));
  scanner.expectEnd();
  if (values.size() != kTechLevels)
    throw ContentError(row.line, std::string(column) + " needs " + std::to_string(kTechLevels) + " numbers");
  // Equal neighbours are valid: 5,5,8 passes, but 5,4,8 doesn't.
  if (!std::ranges::is_sorted(values))
    throw ContentError(row.line, std::string(column) + " can't be lower for a higher level of the research");
  return values;
}

std::vector<int> readUnits(const SourceTable::Row& row, const BattleTables& tables) {
  std::vector<int> units;
  if (row.isNone("units")) return units;
  for (const std::string& text : split(row["units"], ',')) {
    Scanner scanner(text, row.line);
    const int unit = scanner.readInt();
    scanner.expectEnd();
    // The ID of the research decides whether its units are looked up as germs or as soldiers.
    tables.requireUnit(isGermTech(row.number("id")) ? kGerm : kSoldier, unit, row.line);
    // A repeated unit would get every bonus twice in the XML.
    if (std::ranges::count(units, unit)) throw ContentError(row.line, "the unit " + text + " is listed twice");
    units.push_back(unit);
  }
  return units;
}

void writeTech(Package& package, const SourceTable::Row& row, const BattleTables& tables) {
  const int type = row.number("id");
  // Only germ techs may cost 0, so "-" is a valid price for them alone. All others need at least 1
  // at each level.
  const auto prices = readLevels(row, "price", isGermTech(type) ? 0 : 1), hp = readLevels(row, "hp"),
             attack = readLevels(row, "attack");
  const auto units = readUnits(row, tables);

  pugi::xml_document document;
  auto line =
      add(document, "TechLineXML",
          {{"type", type}, {"name", row["name"]}, {"maxLevel", kTechLevels}, {"baseDescription", ""}});
  // Levels count from 0 in the file, so the first number of a column belongs to level 0, and the
  // last level is one below `maxLevel`.
  for (int level = 0; level < kTechLevels; ++level) {
    auto list =
        add(line, "TechList",
            {{"type", type},
             {"level", level},
             {"description", ""},
             {"gold_required", prices[level]},
             {"diamond_required", 0},
             {"playerHpMaxStrengthen", 0}});
    auto soldiers = add(list, "SoldierStrengthenList");
    auto strengthen = [&](int unit, int property, int percent) {
      // Ratios are in 1/10000, so 15 percent is written as 1500.
      add(soldiers, "SoldierStrengThen",
          {{"soldierType", unit}, {"propType", property}, {"isRatio", true}, {"value", percent * 100}});
    };
    // Each unit gets three entries per level: property 0 from "hp", and properties 1 and 3 both
    // from "attack". Two units make six entries. Without units the list stays empty.
    for (int unit : units) {
      strengthen(unit, 0, hp[level]);
      strengthen(unit, 1, attack[level]);
      strengthen(unit, 3, attack[level]);
    }
    add(list, "MagicStrengthenList");
    add(list, "OpenSoldierList");
  }
  package.write("xml/xmlfile/TechXml/techLine_" + std::to_string(type) + ".xml", textOf(document));
}

}  // namespace

void writeTechs(Package& package, const BattleTables& tables) {
  tables.techs.forEach([&](const SourceTable::Row& row) { writeTech(package, row, tables); });
}

}  // namespace pack
