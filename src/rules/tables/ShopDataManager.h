#pragma once
// What the shop sells. A thing's number is its place in the table; screens and offers rely on these numbers.
#include "rules/tables/Binder.h"

namespace tables {

struct ShopData {
  enum Money { Gold, Diamonds, Store };
  enum Type { Item, GoldPack, DiamondPack, HammerDraw, DifficultySelector };

  int itemID = -1;
  std::string icon;    // one or two numbers parted by "_": the picture, and one laid over it
  int isOnceOnly = 0;  // 1: owned once and for all
  int moneyType = Gold;
  std::string price;  // a number; for the store any text
  std::string name, description;
  int count = 0;          // that one purchase gives
  std::string productID;  // of the platform's store; empty or "0": not sold there
  int goodsType = Item;
  int logType = -1;  // of the usage log; -1: not logged

  bool soldInStore() const { return !productID.empty() && productID != "0"; }
};

struct ShopDataManager {
  inline static std::vector<ShopData> GAME_ITEM_INFO_DETAILS;

  static void readShopData(const Rows& rows);
  static const ShopData* getShopData(int goodsID);
  static const ShopData* getShopDataByShopId(const std::string& productID);
  static const ShopData* getShopDataByItemId(int itemID) { return getShopData(getGoodsIDByItemId(itemID)); }
  static int getGoodsIDByItemId(int itemID);  // -1: not sold
  static void recycle() { GAME_ITEM_INFO_DETAILS.clear(); }
};

}  // namespace tables
