#pragma once
// The card of an offer. Its origin is the middle of its lower edge.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/PromotionDataManager.h"

namespace shop {

class PromotionBox : public forms::View {
 public:
  explicit PromotionBox(tables::PromotionData promotion);
  void onCreate() override;

  const tables::PromotionData& promotionData() const { return promotion_; }
  void refreshDataView();  // updates the player's progress with this offer

 private:
  const tables::PromotionData promotion_;
  const resources::Drawing drawing_;
  base::Ref<platform::TextField> progress_;
  base::Ref<platform::DisplayObject> mark_;
};

}  // namespace shop
