#pragma once
// Offers for a limited time: how far the player has come with each, and the taking of what it gives.
#include <functional>

#include "base/Scope.h"
#include "rules/tables/PromotionDataManager.h"

namespace shop {

class Promotions {
 public:
  enum State { Open, NotYet, Taken, Over };  // what can be had; what must be done first; sold out; too late
  // The promotions that run now. On a device without a store, those that only a purchase can earn are left out.
  static std::vector<tables::PromotionData> offered();
  static State stateOf(const tables::PromotionData& promotion);
  // What the player has bought, recharged or spent within the promotion's time.
  static int figureOf(const tables::PromotionData& promotion);
  // Price, award and claim are one deal, and only while it is open. Answers once; `shown` when the award has been seen.
  static void take(
      const tables::PromotionData& promotion, const base::Life& life, std::function<void(bool taken)> answer,
      std::function<void()> shown = {});
};

}  // namespace shop
