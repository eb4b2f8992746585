#pragma once
// What items and looks are: their names, pictures and kinds.
#include <map>

#include "base/Value.h"
#include "rules/tables/Binder.h"

namespace tables {

struct ItemProperty {
  int ID = 0, icon = 0;
  std::string name, description;
  int type = 0, subType = 0;  // as `profile::ItemConst` names them
  int flag = 0;
  int sellFlag = 0;  // 2: a look of the catalogue
};

struct ItemPack {
  int ID = 0;
  ItemProperty itemData;
  int count = 0;
};

struct ItemPropertyManager {
  inline static std::map<int, ItemProperty> ITEM_PROPERTY_DICT;

  static void readItemAndShowData(const Rows& rows);  // adds to what is there
  // In the order of their ids; -1 stands for any value.
  static std::vector<ItemProperty> getSpecifiedTypeItems(int type, int subType, int flag = -1, int sellFlag = -1);
  // The same of what a player owns, a record of counts by item id. A count may be 0.
  static std::vector<ItemPack> getPlayerSpecifiedTypeItems(
      const base::Value& itemInfos, int type, int subType, int flag = -1, int sellFlag = -1);
  static int getSpecifiedIDItemIcon(int itemID);  // -1: no such item; not called by the game today
  static void recycle() { ITEM_PROPERTY_DICT.clear(); }
};

}  // namespace tables
