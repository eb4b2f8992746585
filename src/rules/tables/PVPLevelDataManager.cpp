/*
 * Stores the versus ranks by level, for `levelUp` to walk in ascending order. That walk stops at
 * the first rank that needs too much experience, so the needs must not fall as levels rise: with
 * needs of 0, 100 and 300, a score of 150 reaches the second rank.
 */
#include "rules/tables/PVPLevelDataManager.h"

namespace tables {
namespace {

// `award` is only a text; the amounts come from the columns after it.
constexpr Column<PVPLevelData> kColumns[] = {
    {"level", &PVPLevelData::level},
    {"icon", &PVPLevelData::icon},
    {"name", &PVPLevelData::name},
    {"description", &PVPLevelData::description},
    {"needExperience", &PVPLevelData::needExperience},
    {"award", &PVPLevelData::descriptionAwards},
    {"CP", &PVPLevelData::awardsCP},
    {"elixir", &PVPLevelData::awardsElixir},
    {"energy", &PVPLevelData::awardsEnergy},
    {"gifts", &PVPLevelData::awardsGifts},
    {"items", &PVPLevelData::awardsItems},
};

}  // namespace

ColumnNames PVPLevelDataManager::columns() { return namesOf(kColumns); }

void PVPLevelDataManager::readLevelData(const Rows& rows) {
  for (PVPLevelData& rank : readRows(rows, kColumns, 4, "versus ranks"))
    PVP_STAGE_LEVEL_DATA_DICT[rank.level] = std::move(rank);
}

}  // namespace tables
