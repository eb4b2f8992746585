#pragma once
// Compiles the tables of units, magics, techs, levels and heroes into the XML files that the battle reads.
#include "pack/data/SourceTable.h"
#include "rules/profile/Codes.h"

namespace pack {

struct UnitKind {
  const char* name;
  int firstId, lastId;  // in units.tsv
};
inline constexpr UnitKind kSoldier{"soldier", 1, profile::Soldier::Last}, kGerm{"germ", 10001, 49999},
    kSoldierOrGerm{"soldier or germ", kSoldier.firstId, kGerm.lastId}, kShot{"shot", 61000, kNoLimit};

inline constexpr int kTechLevels = 10;
inline bool isGermTech(int id) { return id > 20000; }  // research that makes germs stronger, in techs.tsv

struct BattleTables {
  explicit BattleTables(Package& package);
  // Throws a `ContentError` for `line` if there is no unit of this kind with this ID.
  void requireUnit(const UnitKind& kind, int id, int line) const;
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

}  // namespace pack
