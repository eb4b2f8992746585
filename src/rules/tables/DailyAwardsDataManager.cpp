/*
 * Binds the columns of the daily task table to the members of its record, fills the shared map
 * from rows, and copies tasks out of that map by category.
 */
#include "rules/tables/DailyAwardsDataManager.h"

#include <algorithm>

namespace tables {
namespace {

constexpr Column<DailyAwardsData> kColumns[] = {
    {"ID", &DailyAwardsData::ID},
    {"category", &DailyAwardsData::category},
    {"icon", &DailyAwardsData::icon},
    {"name", &DailyAwardsData::name},
    {"need", &DailyAwardsData::descriptionNeed},
    {"award", &DailyAwardsData::descriptionAwards},
    {"condition", &DailyAwardsData::awardsConditionType},
    {"p1", &DailyAwardsData::extendsParam_1},
    {"p2", &DailyAwardsData::extendsParam_2},
    {"p3", &DailyAwardsData::extendsParam_3},
    {"p4", &DailyAwardsData::extendsParam_4},
    {"list", &DailyAwardsData::extendsParam_Str},
    {"CP", &DailyAwardsData::awardsCP},
    {"elixir", &DailyAwardsData::awardsElixir},
    {"energy", &DailyAwardsData::awardsEnergy},
    {"gifts", &DailyAwardsData::awardsGifts},
    {"items", &DailyAwardsData::awardsItems},
};

}  // namespace

ColumnNames DailyAwardsDataManager::columns() { return namesOf(kColumns); }

void DailyAwardsDataManager::readDailyAwardsData(const Rows& rows) {
  // Comes before the rows are read, so tasks that are missing from `rows` disappear, and a call
  // without rows leaves the table empty.
  recycle();
  for (DailyAwardsData& task : readRows(rows, kColumns, std::size(kColumns), "daily awards"))
    DAILY_AWARDS_INFOS_DIC[task.ID] = std::move(task);
}

std::vector<DailyAwardsData> DailyAwardsDataManager::getSpecifiedCategoryDailyAwardsData(
    const std::optional<std::vector<int>>& categories) {
  std::vector<DailyAwardsData> tasks;
  // No value and an empty list differ: the first selects every task, the second none. A category
  // that is listed twice still adds its tasks once, because the count is just tested for zero.
  for (auto& [id, task] : DAILY_AWARDS_INFOS_DIC)
    if (!categories || std::count(categories->begin(), categories->end(), task.category)) tasks.push_back(task);
  return tasks;
}

}  // namespace tables
