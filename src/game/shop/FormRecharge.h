#pragma once
// Sells diamonds for real money to who lacks some, wherever that shows.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/shop/ShopBox.h"

namespace shop {

class FormRecharge : public forms::Window<FormRecharge> {
 public:
  static auto& art() { return resources::FormRechargeResourceManager; }
  // `closed` once, when it has gone: after a purchase, or without one. At once where nobody sells diamonds.
  static void offer(std::function<void()> closed = {});
  static void offerInPlaceOf(forms::Form& form, const base::Life& life);  // which shows again afterwards

  explicit FormRecharge(std::function<void()> closed);

 private:
  void build() override;
  void ended() override;
  void setSelect(std::size_t selected);
  void buy();

  std::function<void()> closed_;
  std::vector<base::Ref<shop::ShopBox>> rechargeBoxs_;
  std::size_t currentSelect_ = 0;
};

}  // namespace shop
