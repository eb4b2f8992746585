#pragma once
// The table of goods that the shop sells. The `goodsID` is the number of the row, counted from 0. Screens and offers
// use these numbers, so new rows belong at the end.
#include "rules/tables/Binder.h"

namespace tables {

struct ShopData {
  enum Money { Gold, Diamonds, Store };
  enum Type { Item, GoldPack, DiamondPack, HammerDraw, DifficultySelector };

  int itemID = -1;
  std::string icon;    // number of the image; after a "_" the number of a second one, drawn over it
  int isOnceOnly = 0;  // 1: a player can buy it only once
  int moneyType = Gold;
  std::string price;  // a number; if `moneyType` is `Store`, it can be any text
  std::string name, description;
  int count = 0;          // how many the player gets for the price
  std::string productID;  // ID in the platform's store; empty or "0": not sold there
  int goodsType = Item;
  int logType = -1;  // number in the usage log; -1: not logged

  bool soldInStore() const { return !productID.empty() && productID != "0"; }
};

struct ShopDataManager {
  // Goods that the game also offers outside of the shop, for the same price in diamonds.
  static constexpr int kCostumeDraw = 0, kHeartBottle = 9;

  inline static std::vector<ShopData> GAME_ITEM_INFO_DETAILS;

  static ColumnNames columns();
  static void readShopData(const Rows& rows);
  static const ShopData* getShopData(int goodsID);
  static int getPrice(int goodsID);  // in gold or diamonds; if there are no such goods, more than any player has
  static const ShopData* getShopDataByShopId(const std::string& productID);
  static const ShopData* getShopDataByItemId(int itemID) { return getShopData(getGoodsIDByItemId(itemID)); }
  static int getGoodsIDByItemId(int itemID);  // -1: not sold
  static void recycle() { GAME_ITEM_INFO_DETAILS.clear(); }
};

}  // namespace tables
