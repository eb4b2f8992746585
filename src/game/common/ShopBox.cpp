/*
 * Draws one item of the shop as a box that takes no touches: back, icon layers, owned count, name,
 * price and, if it applies, the mark for goods bought forever. `onCreate` looks the goods up by
 * `goodsID_` and adds the parts from bottom to top, so the order of its calls decides what covers
 * what. Unknown goods leave the view empty.
 */
#include "game/common/ShopBox.h"

#include <sstream>

#include "engine/config/ConfigDynamic.h"
#include "engine/resources/AssetTables.h"
#include "rules/profile/Items.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/ShopDataManger.h"

namespace common {
namespace {

using tables::ShopData;

struct Money {
  int number;  // of the setting that chooses it
  const char *state, *icon;
};
// The number 0 isn't compared with the setting, since `moneyOf` picks these two by the type of
// money.
constexpr Money kGold{0, "gold", "IconCP"}, kDiamonds{0, "diamonds", "IconElixir"};
constexpr Money kReal[] = {
    {66, "dollar", "IconDollar"},
    {100, "yuan", "IconRMB"},
    {101, "coin-1", "IconKonCoin"},
    {119, "won", "IconWon"},
    {122, "coin-2", "IconMbi"}};

const Money& moneyOf(const ShopData& goods) {
  if (goods.moneyType == ShopData::Gold) return kGold;
  if (goods.moneyType == ShopData::Diamonds) return kDiamonds;
  for (const Money& money : kReal)
    if (money.number == config::ConfigDynamic::CURRENCY_ICON_INDEX) return money;
  // A setting that isn't in the list falls back to the dollar.
  return kReal[0];
}

}  // namespace

void ShopBox::onCreate() {
  View::onCreate();
  setTouchable(false);
  const ShopData* goods = tables::ShopDataManger::getShopData(goodsID_);
  if (!goods) return;
  auto back = drawing_.picture(*this, "ShopBoxBack");
  // "8_113": the picture, and what is laid over it.
  std::istringstream numbers(goods->icon);
  // Each bitmap is added before its image loads, so for "8_113" picture 113 lies above 8,
  // whichever arrives first.
  for (std::string number; std::getline(numbers, number, '_');) addIcon(std::uint32_t(std::atoi(number.c_str())));
  addCount(*goods);
  drawing_.picture(*this, "ShopBoxPart_1");
  drawing_.field(*this, "name", goods->name);
  addPrice(*goods);
  if (shop::isBoughtForever(*goods)) drawing_.in("owned").picture(*this, "IconPurchased");
  // The middle of the lower edge becomes the pivot: a back at x = 10 that is 200 wide gives 110.
  // Whoever positions or scales the box does so about this point.
  setPivot(back->x() + back->width() / 2, back->y() + back->height());
}

void ShopBox::addIcon(std::uint32_t number) {
  auto icon = base::make<media::Bitmap>();
  drawing_.put(*this, icon, "goods");
  resources::DataIconShopResource.getSingleData(scope_, number, [icon](const base::Ref<media::BitmapData>* picture) {
    if (picture) icon->setBitmapData(*picture);
  });
}

void ShopBox::addPrice(const ShopData& goods) {
  const Money& money = moneyOf(goods);
  drawing_.picture(*this, "ShopBoxPart_2");
  drawing_.in(money.state).picture(*this, money.icon);
  drawing_.field(*this, "price", goods.price);
}

void ShopBox::addCount(const ShopData& goods) {
  drawing_.picture(*this, "IconNowHave");
  // Only goods of type `Item` have a count in the stock; others show the icon without a number.
  if (goods.goodsType == ShopData::Item)
    drawing_.field(*this, "owned", std::to_string(profile::Items::getItemCount(goods.itemID)));
}

}  // namespace common
