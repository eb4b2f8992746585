#pragma once
// Sells diamonds for real money to players who lack some, on whichever screen that happens.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/shop/ShopBox.h"

namespace shop {

inline resources::ScreenAtlas FormRechargeResourceManager{"gemui_vexel/formrecharge/formRecharge"};

class FormRecharge : public forms::Window<FormRecharge> {
 public:
  static auto& art() { return FormRechargeResourceManager; }
  // `closed` is called once, when the form has gone, with or without a purchase. Where nobody sells diamonds, and
  // while they are being sold already, it is called at once.
  static void offer(std::function<void()> closed = {});
  // Hides `form` while diamonds are sold, and shows it again afterwards.
  static void offerInPlaceOf(forms::Form& form, const base::Life& life);

  explicit FormRecharge(std::function<void()> closed);

 private:
  void build() override;
  void setSelect(std::size_t selected);
  void buy();

  std::vector<base::Ref<ShopBox>> rechargeBoxes_;
  std::size_t currentSelect_ = 0;
};

}  // namespace shop
