#pragma once
// The menu's shop: a row of goods, with a description of those in the middle and a button to buy them.
#include "engine/forms/LoadingAction.h"
#include "game/common/Carousel.h"
#include "game/common/MenuPage.h"
#include "game/shop/ShopBox.h"

namespace shop {

class FormShop : public common::MenuPage {
 public:
  // Rows of the shop's table at which the menu opens the shop.
  enum Goods { kDiamondGoods = 1, kHeartGoods = 9, kGoldGoods = 22 };

  explicit FormShop(int goods = 0);
  void onCreate() override;
  void turnTo(int goods) override;

 private:
  void build();
  void addTabs();
  int boxIndexOf(int goods) const;  // index of the box with these goods, or of the next one if they aren't sold here
  void showDescription();
  void buyGoods();
  void handleItemCount(int item);

  const int firstGoods_;
  resources::Drawing drawing_;
  forms::LoadingAction loading_;
  std::vector<base::Ref<ShopBox>> shopBoxes_;
  base::Ref<common::Carousel> carousel_;
  base::Ref<platform::TextField> description_;
};

}  // namespace shop
