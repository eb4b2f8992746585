#pragma once
// The table of the campaign's levels, with their names and descriptions.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct StageData {
  int ID = 0;  // also the ID of the level's `XmlLanxSceneData`
  std::string name, description;
  double difficultyRatio = 0;
};

struct StageDataManager {
  inline static std::map<int, StageData> STAGE_DATA_INFOS_DIC;

  // Stages and levels are counted from 0.
  static constexpr int getStageLevelID(int stageIndex, int levelIndex) { return stageIndex * 10000 + levelIndex + 1; }
  static const StageData* getStageLevelData(int stageIndex, int levelIndex) {
    return entryOf(STAGE_DATA_INFOS_DIC, getStageLevelID(stageIndex, levelIndex));
  }
  static ColumnNames columns();
  static void readStageData(const Rows& rows);  // replaces the old table
  static void recycle() { STAGE_DATA_INFOS_DIC.clear(); }
};

}  // namespace tables
