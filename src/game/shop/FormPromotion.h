#pragma once
// The current offers, in a row: sets of goods that cost diamonds, and awards for buying or spending diamonds.
#include "engine/forms/DragStrip.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/shop/PromotionBox.h"

namespace shop {

class FormPromotion : public forms::Window<FormPromotion> {
 public:
  static auto& art() { return resources::FormPromotionResourceManager; }
  FormPromotion() : Window("FormPromotion") {}

 private:
  void build() override;
  void onDisposed() override;
  void addTopic();
  void addButtons();
  void buildList();
  void beginTurn();
  void handleMove();
  void handleRest();
  void showDescription();
  void refreshCards();
  void buyOrTake();
  void ask(const tables::PromotionData& promotion);
  void take(const tables::PromotionData& promotion);

  base::Ref<forms::DragStrip> strip_;
  std::vector<base::Ref<PromotionBox>> boxes_;
  base::Ref<platform::DisplayObject> previous_, next_, buyLabel_, getLabel_;
  base::Ref<platform::TextField> description_, progress_;
};

}  // namespace shop
