/*
 * Binds the columns of the challenge level table to the members of its record, so that one list
 * serves both to name the columns and to fill the shared map from rows.
 */
#include "rules/tables/ChallengeLevelDataManager.h"

namespace tables {
namespace {

constexpr Column<ChallengeLevelData> kColumns[] = {
    {"level", &ChallengeLevelData::level},
    {"icon", &ChallengeLevelData::icon},
    {"name", &ChallengeLevelData::name},
    {"description", &ChallengeLevelData::description},
    {"needExperience", &ChallengeLevelData::needExperience},
    {"score", &ChallengeLevelData::scoreGainRatio},
    {"time", &ChallengeLevelData::timeGain},
    {"strength", &ChallengeLevelData::soldierStrengthenRatio},
    {"award", &ChallengeLevelData::descriptionAwards},
    {"CP", &ChallengeLevelData::awardsCP},
    {"elixir", &ChallengeLevelData::awardsElixir},
    {"energy", &ChallengeLevelData::awardsEnergy},
    {"gifts", &ChallengeLevelData::awardsGifts},
    {"items", &ChallengeLevelData::awardsItems},
    {"run", &ChallengeLevelData::expLevelBonus},
};

}  // namespace

ColumnNames ChallengeLevelDataManager::columns() { return namesOf(kColumns); }

void ChallengeLevelDataManager::readLevelData(const Rows& rows) {
  // A level that is already in the map is replaced as a whole, not merged member by member. If two
  // records have the same level, the later one wins.
  for (ChallengeLevelData& level : readRows(rows, kColumns, 4, "challenge levels"))
    CHALLENGE_LEVEL_DATA_DICT[level.level] = std::move(level);
}

}  // namespace tables
