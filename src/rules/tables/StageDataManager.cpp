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
  for (StageData& stage : readRows(rows, kColumns, 4, "levels")) STAGE_DATA_INFOS_DIC[stage.ID] = std::move(stage);
}

const StageData* StageDataManager::getStageLevelData(int stageIndex, int levelIndex) {
  auto stage = STAGE_DATA_INFOS_DIC.find(getStageLevelID(stageIndex, levelIndex));
  return stage == STAGE_DATA_INFOS_DIC.end() ? nullptr : &stage->second;
}

}  // namespace tables
