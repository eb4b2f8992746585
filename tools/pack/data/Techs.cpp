#include "pack/ContentError.h"
#include "pack/Scanner.h"
#include "pack/data/Definitions.h"
#include "pack/data/Element.h"

namespace pack {
namespace {

constexpr int kLevels = 10;

// Reads ten numbers, one for each level of the research. For "-" all are 0.
std::vector<int> readLevels(const SourceTable::Row& row, const char* column) {
  if (row.isNone(column)) return std::vector<int>(kLevels);
  std::vector<int> values;
  Scanner scanner(row[column], row.line);
  do values.push_back(scanner.readInt());
  while (scanner.accept(","));
  scanner.expectEnd();
  if (values.size() != kLevels)
    throw ContentError(row.line, std::string(column) + " needs " + std::to_string(kLevels) + " numbers");
  return values;
}

std::vector<int> readUnits(const SourceTable::Row& row, const BattleTables& tables) {
  std::vector<int> units;
  if (row.isNone("units")) return units;
  for (const std::string& text : split(row["units"], ',')) {
    Scanner scanner(text, row.line);
    units.push_back(scanner.readInt());
    scanner.expectEnd();
    if (!tables.units.has(units.back())) throw ContentError(row.line, "there is no unit " + text);
  }
  return units;
}

void writeTech(Package& package, const SourceTable::Row& row, const BattleTables& tables) {
  const int type = row.number("id");
  const auto prices = readLevels(row, "price"), hp = readLevels(row, "hp"), attack = readLevels(row, "attack");
  const auto units = readUnits(row, tables);

  pugi::xml_document document;
  auto line = add(
      document, "TechLineXML", {{"type", type}, {"name", row["name"]}, {"maxLevel", kLevels}, {"baseDescription", ""}});
  for (int level = 0; level < kLevels; ++level) {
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
      add(soldiers, "SoldierStrengThen",
          {{"soldierType", unit}, {"propType", property}, {"isRatio", true}, {"value", percent * 100}});
    };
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
