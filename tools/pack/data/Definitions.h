#pragma once
// Units, magics, techs and levels become the definition files that the battle reads.
#include "pack/data/SourceTable.h"

namespace pack {

struct Rules {
  explicit Rules(Package& package);
  SourceTable units, magics, techs, levels, openings, heroes;
};

void writeUnits(Package& package, const Rules& rules);
void writeMagics(Package& package, const Rules& rules);
void writeTechs(Package& package, const Rules& rules);
void writeLevels(Package& package, const Rules& rules);
void writeHeroes(Package& package, const Rules& rules);

void writeDefinitions(Package& package);

// What a unit or magic does to whom it strikes, written as what±size/seconds@chance.
struct Buff {
  int type = 0, source = 0;
  bool harmful = false;
  double effect = 0;  // a share, or the hit points of a shield
  int ms = 0, chance = 10000;
};
std::vector<Buff> readBuffs(const SourceTable::Row& row);

// The figures that versus play has instead of the campaign's, written as "180/27"; 0: the same.
std::vector<int> readVersus(const SourceTable::Row& row, std::size_t count);

}  // namespace pack
