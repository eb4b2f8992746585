#pragma once
// The box of one of the shop's goods: its picture, name and price, and how many the player has. Its origin is the
// middle of its lower edge.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace tables {
struct ShopData;
}

namespace shop {

class ShopBox : public forms::View {
 public:
  // The menu's shop, the question before a purchase and `FormRecharge` each have their own `drawing` of the box.
  ShopBox(int goodsID, resources::Drawing drawing) : goodsID_(goodsID), drawing_(std::move(drawing)) {}
  void onCreate() override;

  int goodsID() const { return goodsID_; }
  int itemType() const;  // the item's ID, or -1 if the goods aren't an item
  void refreshBox();     // updates what the player already has
  void flash();

 private:
  void addIcon(std::uint32_t number);
  void addPrice(const tables::ShopData& goods);
  void addCount(const tables::ShopData& goods);

  const int goodsID_;
  resources::Drawing drawing_;
  base::Ref<media::Bitmap> back_, purchased_;
  base::Ref<platform::TextField> owned_;
};

}  // namespace shop
