/*
 * Remembers one item and queues a single offer for it, which looks up the goods for the item and
 * lets the queue go on when the purchase ends.
 */
#include "rules/shop/ShopItemGuideManager.h"

#include <utility>

#include "engine/core/FuncOrderManager.h"
#include "rules/profile/Progress.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/ShopDataManager.h"

namespace shop {

using core::FuncOrderManager;

static void offer(const FuncOrderManager::Next& next) {
  // Emptied first, so that an item set during the offer queues another one.
  int item = std::exchange(ShopItemGuideManager::GUIDE_ITEM_ID, -1);
  int goods = item < 0 ? -1 : tables::ShopDataManager::getGoodsIDByItemId(item);
  if (goods < 0) return next();
  offerInShop(base::Scope::program(), goods, [next](bool) { next(); });
}

void ShopItemGuideManager::setGuideItem(int itemID) {
  if (itemID < 0 || !profile::Progress::isStageLevelOpen(0, 1)) return;
  if (std::exchange(GUIDE_ITEM_ID, itemID) < 0) FuncOrderManager::push(offer);
}

}  // namespace shop
