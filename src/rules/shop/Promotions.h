#pragma once
// Promotions are offers for a limited time. Some sell goods. Others give awards to players who buy or spend a certain
// number of diamonds.
#include <functional>

#include "base/Scope.h"
#include "rules/tables/PromotionDataManager.h"

namespace shop {

class Promotions {
 public:
  // `Open`: can be taken now. `NotYet`: the player must buy or spend more diamonds first. `Taken`: the player can't
  // take it again. `Over`: it isn't open now.
  enum State { Open, NotYet, Taken, Over };
  // The current promotions. On a device without a store, awards for which the player would have to buy diamonds are
  // left out.
  static std::vector<tables::PromotionData> offered();
  static State stateOf(const tables::PromotionData& promotion);
  // The player's progress: how often they have bought the promotion, or the diamonds that they have bought or spent.
  static int progressOf(const tables::PromotionData& promotion);
  // Pays the price and gives the award, if the state is `Open`. `answer` is called with true if that succeeded.
  static void take(
      const tables::PromotionData& promotion, const base::Life& life, std::function<void(bool taken)> answer);
};

}  // namespace shop
