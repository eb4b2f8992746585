#pragma once
// Postpones an offer, because a versus battle doesn't wait while the player shops.

namespace shop {

// When players run out of an item in a versus battle, the menu later offers to sell them more of it.
class ShopItemGuideManager {
 public:
  inline static int GUIDE_ITEM_ID = -1;  // the item to offer next; -1: none
  static void setGuideItem(int itemID);  // replaces an item that hasn't been offered yet
};

}  // namespace shop
