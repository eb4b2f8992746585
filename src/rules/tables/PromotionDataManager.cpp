/*
 * Keeps the offers by ID and selects from them by type and time. Callers pass in the current time,
 * so nothing here reads a clock. The page of offers gets copies, while the other queries go
 * through `firstMatching` and return pointers into the dictionary.
 */
#include "rules/tables/PromotionDataManager.h"

namespace tables {
namespace {

// These numbers are compared with the `type` column, and the first four count from 0, so their
// order must not change.
enum Type { Promotion, FirstRecharge, RechargeAwards, ConsumeAwards, NavigationTopic = 999 };

constexpr Column<PromotionData> kColumns[] = {
    {"ID", &PromotionData::ID},
    {"type", &PromotionData::type},
    {"icon", &PromotionData::icon},
    {"name", &PromotionData::name},
    {"description", &PromotionData::description},
    {"oldPrice", &PromotionData::oldPrice},
    {"currentPrice", &PromotionData::currentPrice},
    {"CP", &PromotionData::awardsCP},
    {"elixir", &PromotionData::awardsElixir},
    {"energy", &PromotionData::awardsEnergy},
    {"gifts", &PromotionData::awardsGifts},
    {"items", &PromotionData::awardsItems},
    {"start", &PromotionData::awardsStartTime},
    {"end", &PromotionData::awardEndTime},
    {"exclusion", &PromotionData::mutualExclusionType},
    {"limit", &PromotionData::limitCount},
};

// The map is sorted, so the match with the lowest ID wins. The pointer is valid until `recycle`
// clears the dictionary, which each new load of the offers does first.
template <class Fits>
const PromotionData* firstMatching(Fits&& fits) {
  for (auto& [id, promotion] : PromotionDataManager::PROMOTION_DATA_DICT)
    if (fits(promotion)) return &promotion;
  return nullptr;
}

}  // namespace

// The first recharge and the navigation topic are excluded even while open; they have queries of
// their own.
bool PromotionData::isValid(std::int64_t now) const {
  return (type == Promotion || type == RechargeAwards || type == ConsumeAwards) && isOpen(now);
}

ColumnNames PromotionDataManager::columns() { return namesOf(kColumns); }

void PromotionDataManager::readPromotionData(const Rows& rows) {
  constexpr std::size_t kMinCells = 14;
  for (PromotionData& promotion : readRows(rows, kColumns, kMinCells, "promotions"))
    PROMOTION_DATA_DICT[promotion.ID] = std::move(promotion);
}

// Returns copies, which stay usable after the dictionary is cleared.
std::map<int, PromotionData> PromotionDataManager::getPromotionActivityDatas(std::int64_t now) {
  std::map<int, PromotionData> valid;
  for (auto& [id, promotion] : PROMOTION_DATA_DICT)
    if (promotion.isValid(now)) valid.emplace(id, promotion);
  return valid;
}

// Null also if the offer exists but is closed, or has a type that isn't on the page.
const PromotionData* PromotionDataManager::getSpecifiedIDActivityData(int activityID, std::int64_t now) {
  return firstMatching(
      [&](const PromotionData& promotion) { return promotion.ID == activityID && promotion.isValid(now); });
}

const PromotionData* PromotionDataManager::getFirstRechargeActivityData(std::int64_t now) {
  return firstMatching(
      [&](const PromotionData& promotion) { return promotion.type == FirstRecharge && promotion.isOpen(now); });
}

// Ignores the start and end times, unlike the other queries.
const PromotionData* PromotionDataManager::getActivityNavigationTopicData() {
  return firstMatching([](const PromotionData& promotion) { return promotion.type == NavigationTopic; });
}

}  // namespace tables
