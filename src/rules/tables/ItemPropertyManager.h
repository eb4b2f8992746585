#pragma once
// The table of items and costumes, with their names, icons and types.
#include <map>

#include "base/Value.h"
#include "rules/tables/Binder.h"

namespace tables {

struct ItemProperty {
  int ID = 0, icon = 0;
  std::string name, description;
  int type = 0, subType = 0;  // see `profile::ItemConst`
  int flag = 0;
  int sellFlag = 0;  // 2: a costume in the shop's catalog
};

struct ItemPack {
  int ID = 0;
  ItemProperty itemData;
  int count = 0;
};

struct ItemPropertyManager {
  inline static std::map<int, ItemProperty> ITEM_PROPERTY_DICT;

  static ColumnNames columns();
  static void readItemAndShowData(const Rows& rows);  // keeps the items that aren't in `rows`
  // Sorted by ID. An argument of -1 matches any value.
  static std::vector<ItemProperty> getSpecifiedTypeItems(int type, int subType, int flag = -1, int sellFlag = -1);
  // The same, but only items that `itemInfos` contains. That is the profile's record with the number of each item that
  // the player has; an item whose number is 0 is included.
  static std::vector<ItemPack> getPlayerSpecifiedTypeItems(
      const base::Value& itemInfos, int type, int subType, int flag = -1, int sellFlag = -1);
  static int getSpecifiedIDItemIcon(int itemID);  // -1: no such item; unused at present
  static void recycle() { ITEM_PROPERTY_DICT.clear(); }
};

// Returns null if there is no such item.
inline const ItemProperty* propertyOf(int item) { return entryOf(ItemPropertyManager::ITEM_PROPERTY_DICT, item); }
inline std::string itemName(int item) {  // empty if there is no such item
  const ItemProperty* found = propertyOf(item);
  return found ? found->name : "";
}

}  // namespace tables
