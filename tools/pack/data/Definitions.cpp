#include "pack/data/Definitions.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <span>

#include "pack/ContentError.h"
#include "rules/lane/BuffsPacker.h"

namespace pack {
namespace {

using lane::BuffLanx;
using profile::Soldier;

// IDs for which the tables must have a row. The code uses most of them directly.
struct Range {
  int first, last;
};
constexpr Range kUnits[] = {{1, Soldier::Last}, {10001, 10017}, {11005, 11005}, {11010, 11010}, {11014, 11017},
                            {12001, 12017},     {13012, 13012}, {13014, 13017}, {40001, 40005}, {50001, 50002}};
constexpr Range kMagics[] = {{10000, 10010}, {20000, 20010}, {30000, 30010}, {50000, 50006},  {50010, 50010},
                             {60000, 60010}, {70000, 70010}, {71000, 71000}, {130000, 130000}};
constexpr Range kTechs[] = {{0, 10}, {10000, 10008}, {20001, 20004}, {21000, 21000}};
constexpr Range kLevels[] = {{0, 15},        {10001, 10015},   {20001, 20015},   {30001, 30015},
                             {40001, 40015}, {800001, 800001}, {900001, 900008}, {1000001, 1000001}};

void requireRows(Package& package, const SourceTable& table, std::span<const Range> ranges) {
  for (const Range& range : ranges)
    for (int id = range.first; id <= range.last; ++id)
      if (!table.has(id)) package.reportError(table.file, 0, "the game needs a row for " + std::to_string(id));
}

}  // namespace

BattleTables::BattleTables(Package& package)
    : units(package, package.content / "data/units.tsv"),
      magics(package, package.content / "data/magics.tsv"),
      techs(package, package.content / "data/techs.tsv"),
      levels(package, package.content / "data/levels.tsv"),
      openings(package, package.content / "data/openings.tsv"),
      heroes(package, package.content / "data/heroes.tsv") {}

void BattleTables::requireUnit(const UnitKind& kind, int id, int line) const {
  if (id < kind.firstId || id > kind.lastId || !units.has(id))
    throw ContentError(line, fmt::format("there is no {} {}", kind.name, id));
}

void writeDefinitions(Package& package) {
  const BattleTables tables(package);
  requireRows(package, tables.units, kUnits);
  requireRows(package, tables.magics, kMagics);
  requireRows(package, tables.techs, kTechs);
  requireRows(package, tables.levels, kLevels);
  writeUnits(package, tables);
  writeMagics(package, tables);
  writeTechs(package, tables);
  writeLevels(package, tables);
  writeHeroes(package, tables);
}

std::vector<Buff> readBuffs(const SourceTable::Row& row) {
  // How the size of a buff is given: in percent, not at all, or in hit points. Buffs with hit points need no duration,
  // since they end once the points are used up.
  enum Size { Percent, None, Points };
  static constexpr struct {
    const char* name;
    int type;
    Size size;
    int least, most;  // limits of the size
    int mark = 0;     // the mark above the unit; 0: the usual one for helpful or harmful buffs
  } kKinds[] = {
      {"attack", BuffLanx::BUFF_ATK_TYPE, Percent, -100, 1000},
      {"speed", BuffLanx::BUFF_SPD_TYPE, Percent, -100, 1000},
      {"poison", BuffLanx::BUFF_POISON_TYPE, Percent, 0, 100, 100009},
      {"stun", BuffLanx::BUFF_STUN_TYPE, None, 0, 0, 100008},
      {"freeze", BuffLanx::BUFF_STUN_TYPE, None, 0, 0, 100007},
      {"shield", BuffLanx::BUFF_SHIELD_TYPE, Points, 1, kNoLimit},
  };
  std::vector<Buff> buffs;
  if (row.isNone("buffs")) return buffs;
  for (const std::string& text : split(row["buffs"], ' ')) {
    Scanner scanner(text, row.line);
    const std::string name = scanner.readWord();
    const auto* kind = std::ranges::find_if(kKinds, [&](auto& one) { return name == one.name; });
    if (kind == std::end(kKinds)) throw ContentError(row.line, "unknown buff \"" + name + "\"");
    Buff buff{.type = kind->type, .mark = kind->mark};
    if (kind->size != None) {
      scanner.accept("+");
      buff.effect = scanner.readDouble(kind->least, kind->most);
    }
    if (kind->size == Percent) {
      scanner.expect("%");
      buff.effect /= 100;
    }
    if (kind->size != Points || scanner.isNext('/')) {
      scanner.expect("/");
      buff.durationMs = int(std::lround(scanner.readDouble() * 1000));
      scanner.expect("s");
    }
    if (scanner.accept("@")) {
      buff.chance = scanner.readInt(1, 100) * 100;
      scanner.expect("%");
    }
    scanner.expectEnd();
    buff.harmful = buff.type == BuffLanx::BUFF_POISON_TYPE || buff.type == BuffLanx::BUFF_STUN_TYPE || buff.effect < 0;
    if (!buff.mark) buff.mark = buff.harmful ? 100004 : 100003;
    buffs.push_back(buff);
  }
  return buffs;
}

}  // namespace pack
