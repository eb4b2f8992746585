#pragma once
// The card of one offer. It stands on its origin.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/PromotionDataManager.h"

namespace shop {

class PromotionBox : public forms::View {
 public:
  explicit PromotionBox(tables::PromotionData promotion);
  void onCreate() override;

  const tables::PromotionData& promotionData() const { return promotion_; }
  void refreshDataView();  // shows how far the player has come with this offer

 private:
  const tables::PromotionData promotion_;
  const resources::Drawing drawing_;
  base::Ref<platform::TextField> progress_;
  base::Ref<platform::DisplayObject> mark_;
};

}  // namespace shop
