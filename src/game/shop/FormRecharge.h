#pragma once
// Sells diamonds for real money. It can open on any screen, when the player doesn't have enough.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/shop/ShopBox.h"

namespace shop {

inline resources::ScreenAtlas FormRechargeResourceManager{"gemui_vexel/formrecharge/formRecharge"};

class FormRecharge : public forms::Window<FormRecharge> {
 public:
  static auto& art() { return FormRechargeResourceManager; }
  static void load(const base::Life& life, std::function<void()> done);
  // `closed` is called when the form has closed, with or without a purchase. It is called immediately if the game has
  // no store, or if the form is already open. Meanwhile, a question about a purchase is hidden.
  static void offer(std::function<void()> closed = {});
  // Hides `form` while this form is open.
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
