#pragma once
// Compiles the tables of units, magics, techs, levels and heroes into the XML files that the battle reads.
#include "pack/data/SourceTable.h"

namespace pack {

struct BattleTables {
  explicit BattleTables(Package& package);
  SourceTable units, magics, techs, levels, openings, heroes;
};

void writeUnits(Package& package, const BattleTables& tables);
void writeMagics(Package& package, const BattleTables& tables);
void writeTechs(Package& package, const BattleTables& tables);
void writeLevels(Package& package, const BattleTables& tables);
void writeHeroes(Package& package, const BattleTables& tables);

void writeDefinitions(Package& package);

// A temporary effect on the target of an attack or of magic. The column "buffs" has its kind, size, duration and
// chance, such as "attack-35%/4s@40%". Buffs of magic have no chance: they always take effect.
struct Buff {
  int type = 0, mark = 0;
  bool harmful = false;
  double effect = 0;  // the size: a fraction, or the hit points of a shield
  int durationMs = 0, chance = 10000;
};
std::vector<Buff> readBuffs(const SourceTable::Row& row);

// Reads the column "versus", such as "180/27": numbers that replace those of the campaign in versus play. All are 0 if
// the column has none.
std::vector<int> readVersus(const SourceTable::Row& row, std::size_t count);

}  // namespace pack
