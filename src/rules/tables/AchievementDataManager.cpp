/*
 * Turns spreadsheet rows into sets of achievements, one set for each type, and hands them out by
 * category. Loading empties the shared map, files each row under its type, and sorts the sets by
 * level once all rows are in. Queries then walk the map, so they see what the last load left.
 */
#include "rules/tables/AchievementDataManager.h"

#include <algorithm>

namespace tables {
namespace {

// The order must match the cells of a row, since `readRows` goes by position and not by name.
constexpr Column<AchievementData> kColumns[] = {
    {"category", &AchievementData::category},
    {"type", &AchievementData::type},
    {"level", &AchievementData::level},
    {"icon", &AchievementData::iconType},
    {"name", &AchievementData::name},
    {"description", &AchievementData::description},
    {"awardsGifts", &AchievementData::awardsGifts},
    {"condition", &AchievementData::achieveConditionType},
    {"p1", &AchievementData::extendsParam_1},
    {"p2", &AchievementData::extendsParam_2},
    {"p3", &AchievementData::extendsParam_3},
    {"p4", &AchievementData::extendsParam_4},
    {"list", &AchievementData::extendsParam_Str},
    {"kongregate", &AchievementData::kongregateStatis},
    {"mochimedia", &AchievementData::mochimediaAchievementID},
};

}  // namespace

bool AchievementDataSet::isDataLevelRepeated(int level) const {
  return std::any_of(achievementDatas.begin(), achievementDatas.end(), [&](auto& data) { return data.level == level; });
}

ColumnNames AchievementDataManager::columns() { return namesOf(kColumns); }

void AchievementDataManager::transformExcelInfosToUsableDatas(const Rows& rows) {
  recycle();
  for (AchievementData& data : readRows(rows, kColumns, 0, "achievements")) {
    AchievementDataSet& set = GAME_ACHIEVEMENT_INFOS_DETAILS_DIC[data.type];
    set.category = data.category;
    set.type = data.type;
    set.achieveConditionType = data.achieveConditionType;
    // The first row with a level wins. Levels 2, 1, 2 end up as 1, 2, but even the dropped row has
    // set the fields above.
    if (!set.isDataLevelRepeated(data.level)) set.achievementDatas.push_back(std::move(data));
  }
  for (auto& [type, set] : GAME_ACHIEVEMENT_INFOS_DETAILS_DIC)
    std::sort(
        set.achievementDatas.begin(), set.achievementDatas.end(), [](auto& a, auto& b) { return a.level < b.level; });
}

std::vector<AchievementDataSet> AchievementDataManager::getAchievementDataByCategory(int category) {
  std::vector<AchievementDataSet> sets;
  for (auto& [type, set] : GAME_ACHIEVEMENT_INFOS_DETAILS_DIC)
    if (set.category == category) sets.push_back(set);
  // These are copies, so they outlive a reload of the table.
  return sets;
}

}  // namespace tables
