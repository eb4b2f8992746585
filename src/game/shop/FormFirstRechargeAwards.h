#pragma once
// The award for a player's first purchase of diamonds, which can be claimed once.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "rules/tables/PromotionDataManager.h"

namespace shop {

inline resources::ScreenAtlas FormFirstRechargeAwardsResourceManager{
    "gemui_vexel/formfirstrecharge/FormFirstRechargeAwards"};

class FormFirstRechargeAwards : public forms::Window<FormFirstRechargeAwards> {
 public:
  static auto& art() { return FormFirstRechargeAwardsResourceManager; }
  // `closed` is called even if there is no such award at present.
  explicit FormFirstRechargeAwards(std::function<void()> closed);

 private:
  void build() override;
  void getAwards();

  std::optional<tables::PromotionData> promotionData_;
  base::Ref<platform::TextField> txtElixirRecharged_;
};

}  // namespace shop
