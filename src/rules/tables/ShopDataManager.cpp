/*
 * Reads the shop's goods into one static vector and answers lookups in it. A `goodsID` indexes the
 * vector directly, while the searches by product or item go through it from the front and stop at
 * the first match. The pointers returned lead into this vector, so don't keep them past the next
 * `readShopData` or `recycle`.
 */
#include "rules/tables/ShopDataManager.h"

#include <cstdlib>
#include <limits>

namespace tables {
namespace {

constexpr Column<ShopData> kColumns[] = {
    {"item", &ShopData::itemID},
    {"icon", &ShopData::icon},
    {"-"},
    {"once", &ShopData::isOnceOnly},
    {"money", &ShopData::moneyType},
    {"price", &ShopData::price},
    {"name", &ShopData::name},
    {"description", &ShopData::description},
    {"count", &ShopData::count},
    {"product", &ShopData::productID},
    {"type", &ShopData::goodsType},
    {"log", &ShopData::logType},
};

}  // namespace

ColumnNames ShopDataManager::columns() { return namesOf(kColumns); }

void ShopDataManager::readShopData(const Rows& rows) {
  // With a minimum of 0 cells no row is skipped. Each must keep its number, which is the `goodsID`.
  GAME_ITEM_INFO_DETAILS = readRows(rows, kColumns, 0, "shop");
}

const ShopData* ShopDataManager::getShopData(int goodsID) {
  // Rejects -1 too, so the result of `getGoodsIDByItemId` can be passed on unchecked.
  bool known = goodsID >= 0 && goodsID < int(GAME_ITEM_INFO_DETAILS.size());
  return known ? &GAME_ITEM_INFO_DETAILS[goodsID] : nullptr;
}

int ShopDataManager::getPrice(int goodsID) {
  const ShopData* goods = getShopData(goodsID);
  // `atoi` reads only a leading number: "250" gives 250, and text that starts with a letter gives
  // 0.
  return goods ? std::atoi(goods->price.c_str()) : std::numeric_limits<int>::max();
}

const ShopData* ShopDataManager::getShopDataByShopId(const std::string& productID) {
  for (const ShopData& goods : GAME_ITEM_INFO_DETAILS)
    if (goods.productID == productID) return &goods;
  return nullptr;
}

int ShopDataManager::getGoodsIDByItemId(int itemID) {
  for (std::size_t i = 0; i < GAME_ITEM_INFO_DETAILS.size(); ++i)
    if (GAME_ITEM_INFO_DETAILS[i].itemID == itemID) return int(i);
  return -1;
}

}  // namespace tables
