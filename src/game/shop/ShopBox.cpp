/*
 * Draws a box for one row of the shop's table and keeps the row's number rather than the row,
 * which is looked up again when needed. Parts that not all goods have, such as the count and the
 * purchased mark, stay null, and refreshBox tests for them. If the row doesn't exist, onCreate
 * stops early and the box stays empty.
 */
#include "game/shop/ShopBox.h"

#include <sstream>

#include "engine/config/ConfigDynamic.h"
#include "engine/resources/AssetTables.h"
#include "game/effects/BattleSpecialUtil.h"
#include "rules/profile/Items.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/ShopDataManager.h"

namespace shop {
namespace {

using tables::ShopData;

struct Money {
  int number;  // for real money: value of the setting `CURRENCY_ICON_INDEX` that selects it
  const char *state, *icon;
};
// moneyOf returns these two before it searches by number, so their 0 is never compared.
constexpr Money kGold{0, "gold", "IconCP"}, kDiamonds{0, "diamonds", "IconElixir"};
constexpr Money kRealMoney[] = {
    {66, "dollar", "IconDollar"},
    {100, "yuan", "IconRMB"},
    {101, "coin-1", "IconKonCoin"},
    {119, "won", "IconWon"},
    {122, "coin-2", "IconMbi"}};

const Money& moneyOf(const ShopData& goods) {
  if (goods.moneyType == ShopData::Gold) return kGold;
  if (goods.moneyType == ShopData::Diamonds) return kDiamonds;
  for (const Money& money : kRealMoney)
    if (money.number == config::ConfigDynamic::CURRENCY_ICON_INDEX) return money;
  // A setting that isn't in the table falls back to dollars: 101 gives coin-1, but 102 gives
  // dollar.
  return kRealMoney[0];
}

}  // namespace

void ShopBox::onCreate() {
  View::onCreate();
  setTouchable(false);
  const ShopData* goods = tables::ShopDataManager::getShopData(goodsID_);
  if (!goods) return;
  back_ = drawing_.picture(*this, "ShopBoxBack");
  // In "8_113", for example, 8 is the number of the image, and 113 the number of an image drawn on top of it.
  std::istringstream numbers(goods->icon);
  // "8_113" leads to addIcon(8) and then addIcon(113). The order matters, as later pictures lie on
  // top.
  for (std::string number; std::getline(numbers, number, '_');) addIcon(std::uint32_t(std::atoi(number.c_str())));
  addCount(*goods);
  drawing_.picture(*this, "ShopBoxPart_1");
  drawing_.field(*this, "name", goods->name);
  addPrice(*goods);
  if (goods->isOnceOnly == 1) purchased_ = drawing_.in("owned").picture(*this, "IconPurchased");
  setPivot(back_->x() + back_->width() / 2, back_->y() + back_->height());
  // Has to follow the parts above, since it fills in the count and the mark.
  refreshBox();
}

int ShopBox::itemType() const {
  const ShopData* goods = tables::ShopDataManager::getShopData(goodsID_);
  return goods ? goods->itemID : -1;
}

void ShopBox::refreshBox() {
  const ShopData* goods = tables::ShopDataManager::getShopData(goodsID_);
  if (!goods) return;
  if (owned_) owned_->setText(std::to_string(profile::Items::getItemCount(goods->itemID)));
  if (purchased_) purchased_->setVisible(isBoughtForever(*goods));
}

void ShopBox::flash() {
  if (back_) effects::BattleSpecialUtil::addFlashMask(*this, *back_);
}

void ShopBox::addIcon(std::uint32_t number) {
  // The empty bitmap takes its place before its picture has loaded, so the images keep their order
  // whichever arrives first. If there is no picture, the bitmap stays empty.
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
  if (goods.goodsType != ShopData::Item) return;
  drawing_.picture(*this, "IconNowHave");
  owned_ = drawing_.field(*this, "owned");
}

}  // namespace shop
