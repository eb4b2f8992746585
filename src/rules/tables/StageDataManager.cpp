/*
 * Fills the map of levels from the rows, with each level's ID as its key.
 */
#include "rules/tables/StageDataManager.h"

namespace tables {
namespace {

constexpr Column<StageData> kColumns[] = {
    {"ID", &StageData::ID},
    {"name", &StageData::name},
    {"description", &StageData::description},
    {"difficultyRatio", &StageData::difficultyRatio},
};

}  // namespace

ColumnNames StageDataManager::columns() { return namesOf(kColumns); }

void StageDataManager::readStageData(const Rows& rows) {
  recycle();
  // If an ID occurs twice, the later row replaces the earlier one.
  for (StageData& stage : readRows(rows, kColumns, 4, "levels")) STAGE_DATA_INFOS_DIC[stage.ID] = std::move(stage);
}

}  // namespace tables
