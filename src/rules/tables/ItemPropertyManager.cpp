/*
 * Fills the item dictionary from spreadsheet rows and answers filtered queries on it. The query
 * for a player's items first filters the whole table, then keeps what the player's record
 * contains, so an ID that the table doesn't know is left out.
 */
#include "rules/tables/ItemPropertyManager.h"

namespace tables {
namespace {

constexpr Column<ItemProperty> kColumns[] = {
    {"ID", &ItemProperty::ID},     {"icon", &ItemProperty::icon},
    {"name", &ItemProperty::name}, {"description", &ItemProperty::description},
    {"type", &ItemProperty::type}, {"subType", &ItemProperty::subType},
    {"flag", &ItemProperty::flag}, {"sellFlag", &ItemProperty::sellFlag},
};

}  // namespace

ColumnNames ItemPropertyManager::columns() { return namesOf(kColumns); }

// A row with an ID that is already present replaces the whole item.
void ItemPropertyManager::readItemAndShowData(const Rows& rows) {
  for (ItemProperty& item : readRows(rows, kColumns, 6, "items")) ITEM_PROPERTY_DICT[item.ID] = std::move(item);
}

// All four filters must fit: type 3 with -1 for the rest gives every item of type 3. The items are
// copies, so callers can change or move them.
std::vector<ItemProperty> ItemPropertyManager::getSpecifiedTypeItems(int type, int subType, int flag, int sellFlag) {
  auto fits = [](int wanted, int value) { return wanted == -1 || wanted == value; };
  std::vector<ItemProperty> items;
  for (auto& [id, item] : ITEM_PROPERTY_DICT)
    if (fits(type, item.type) && fits(subType, item.subType) && fits(flag, item.flag) && fits(sellFlag, item.sellFlag))
      items.push_back(item);
  return items;
}

// The record's keys are IDs as decimal text, so item 12 is looked up as "12".
std::vector<ItemPack> ItemPropertyManager::getPlayerSpecifiedTypeItems(
    const base::Value& itemInfos, int type, int subType, int flag, int sellFlag) {
  std::vector<ItemPack> packs;
  for (ItemProperty& item : getSpecifiedTypeItems(type, subType, flag, sellFlag))
    if (std::string key = std::to_string(item.ID); itemInfos.has(key))
      packs.push_back({item.ID, std::move(item), int(itemInfos[key].integer())});
  return packs;
}

int ItemPropertyManager::getSpecifiedIDItemIcon(int itemID) {
  const ItemProperty* item = propertyOf(itemID);
  return item ? item->icon : -1;
}

}  // namespace tables
