#pragma once

namespace shop {

// What a player has run out of in a versus battle is offered to him when he is back in the menu.
class ShopItemGuideManager {
 public:
  inline static int GUIDE_ITEM_ID = -1;  // the item that waits to be offered; -1: none
  static void setGuideItem(int itemID);  // in place of one that waits
};

}  // namespace shop
