/*
 * Works out from the statistics how far the player is with each promotion, and gives its award.
 * `kKinds` holds what differs between the types, and `stateOf` combines it with the dates and
 * `isReached`. `take` asks for the state again inside the deal, then writes the record that the
 * `taken` tests read later.
 */
#include "rules/shop/Promotions.h"

#include "rules/profile/Calendar.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Statistics.h"
#include "rules/rewards/Grant.h"
#include "rules/shop/StoreManager.h"

namespace shop {

using profile::ActivityConst, profile::Statistics;
using tables::PromotionData, tables::PromotionDataManager;

namespace {

using Awards = Statistics::Awards;

// Awards for buying diamonds can form a group, of which the player can take only one. So can awards for spending them.
bool isGroupTaken(const PromotionData& promotion, const Awards& awards) {
  // The second part of each record is the id of a promotion that was taken. Ids that are no longer
  // found are ignored. A promotion is in the same group as itself, so this also detects that it
  // was taken before.
  return std::ranges::any_of(awards, [&](const auto& award) {
    const PromotionData* other =
        PromotionDataManager::getSpecifiedIDActivityData(award.second, profile::Calendar::getServerTime());
    return other && other->mutualExclusionType == promotion.mutualExclusionType;
  });
}

// The rules for one type of promotion. What `progress` counts depends on the type: times taken,
// diamonds bought, or diamonds spent. `claim` records that the award was taken.
struct Kind {
  int type;
  int (*progress)(const PromotionData& promotion);
  bool (*taken)(const PromotionData& promotion);
  void (*claim)(int promotion);
};
constexpr Kind kKinds[] = {
    {ActivityConst::ACTIVITY_TYPE_PROMOTION,
     [](const PromotionData& promotion) {
       return Statistics::getSpecifiedPromotionActivityRewardsIDCountStatis(
           promotion.ID, promotion.awardsStartTime, promotion.awardEndTime);
     },
     [](const PromotionData& promotion) {
       // A limit of 0 means that there is none. With a limit of 3, the promotion is `Taken` after
       // the third time.
       return promotion.limitCount > 0 && Promotions::progressOf(promotion) >= promotion.limitCount;
     },
     Statistics::addPromotionActivityRewardsDateStatis},
    {ActivityConst::ACTIVITY_TYPE_FIRST_RECHARGE,
     [](const PromotionData&) { return Statistics::getElixirRechargeStatis(); },
     [](const PromotionData&) { return Statistics::getFirstRechargeCountsStatis() > 0; },
     Statistics::addFirstRechargeDateStatis},
    {ActivityConst::ACTIVITY_TYPE_RECHARGE_AWARDS,
     [](const PromotionData& promotion) {
       return Statistics::getElixirRechargeDateRangeStatis(promotion.awardsStartTime, promotion.awardEndTime);
     },
     [](const PromotionData& promotion) {
       return isGroupTaken(
           promotion,
           Statistics::getRechargeActivityRewardsDateRangeStatis(promotion.awardsStartTime, promotion.awardEndTime));
     },
     Statistics::addRechargeActivityRewardsDateStatis},
    {ActivityConst::ACTIVITY_TYPE_CONSUME_AWARDS,
     [](const PromotionData& promotion) {
       return Statistics::getElixirConsumeDateRangeStatis(promotion.awardsStartTime, promotion.awardEndTime);
     },
     [](const PromotionData& promotion) {
       return isGroupTaken(
           promotion,
           Statistics::getConsumeActivityRewardsDateRangeStatis(promotion.awardsStartTime, promotion.awardEndTime));
     },
     Statistics::addConsumeActivityRewardsDateStatis}};

// Returns null for types that aren't in the table. Then `progressOf` gives 0 and `stateOf` gives
// `Over`.
const Kind* kindOf(const PromotionData& promotion) {
  auto found = std::ranges::find(kKinds, promotion.type, &Kind::type);
  return found == std::end(kKinds) ? nullptr : found;
}

bool isReached(const PromotionData& promotion) {
  switch (promotion.type) {
    case ActivityConst::ACTIVITY_TYPE_PROMOTION:
      return true;
    case ActivityConst::ACTIVITY_TYPE_FIRST_RECHARGE:
      // Any purchase is enough here, whatever its amount.
      return Statistics::getElixirRechargeTotalTimes() > 0;
    default:
      // For awards for buying or spending diamonds, `oldPrice` is no price but the number of
      // diamonds to reach: with 500, a progress of 499 is `NotYet`.
      return Promotions::progressOf(promotion) >= promotion.oldPrice;
  }
}

}  // namespace

// While the store is closed, an award for buying diamonds that isn't reached yet is left out,
// since the player couldn't work towards it. Once reached, it stays in the list and can be
// collected.
std::vector<PromotionData> Promotions::offered() {
  std::vector<PromotionData> all;
  for (const auto& [id, promotion] :
       PromotionDataManager::getPromotionActivityDatas(profile::Calendar::getServerTime()))
    if (promotion.type != ActivityConst::ACTIVITY_TYPE_RECHARGE_AWARDS || StoreManager::isOpen() ||
        stateOf(promotion) != NotYet)
      all.push_back(promotion);
  return all;
}

int Promotions::progressOf(const PromotionData& promotion) {
  const Kind* kind = kindOf(promotion);
  return kind ? kind->progress(promotion) : 0;
}

Promotions::State Promotions::stateOf(const PromotionData& promotion) {
  const Kind* kind = kindOf(promotion);
  // The dates come first: outside its period a promotion is `Over`, even if its award was reached
  // or taken.
  if (!kind || !promotion.isOpen(profile::Calendar::getServerTime())) return Over;
  if (!isReached(promotion)) return NotYet;
  return kind->taken(promotion) ? Taken : Open;
}

void Promotions::take(const PromotionData& promotion, const base::Life& life, std::function<void(bool)> answer) {
  auto claim = [promotion] {
    // The balance is tested here because `grant` takes the price only after the claim: with 49
    // diamonds, a price of 50 is refused. The state is tested again since it may have changed
    // while the screen was open. `Open` also implies a known type, so `kindOf` can't return null
    // below.
    bool pays = profile::Player::diamond() >= promotion.currentPrice;
    if (pays && stateOf(promotion) == Open) {
      kindOf(promotion)->claim(promotion.ID);
    } else {
      profile::Player::refuse();
    }
  };
  // The contents count as purchases even if the price is 0, so diamonds from a promotion are added
  // to the statistics of bought diamonds.
  rewards::grant(
      promotion, {.claim = claim, .price = promotion.currentPrice, .countsAsPurchase = true}, life, std::move(answer));
}

}  // namespace shop
