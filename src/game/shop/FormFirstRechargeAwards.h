#pragma once
// For the first diamonds that a player buys there is a present, once.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "rules/tables/PromotionDataManager.h"

namespace shop {

inline resources::ScreenAtlas FormFirstRechargeAwardsResourceManager{
    "gemui_vexel/formfirstrecharge/FormFirstRechargeAwards"};

class FormFirstRechargeAwards : public forms::Window<FormFirstRechargeAwards> {
 public:
  static auto& art() { return FormFirstRechargeAwardsResourceManager; }
  // `closed` is called even when there is no such offer.
  explicit FormFirstRechargeAwards(std::function<void()> closed);

 private:
  void build() override;
  void getAwards();

  std::optional<tables::PromotionData> promotionData_;
  base::Ref<platform::TextField> txtElixirRecharged_;
};

}  // namespace shop
