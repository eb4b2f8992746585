#include "rules/shop/Purchase.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Items.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ShopDataManager.h"

namespace shop {

using profile::Items, profile::Player, profile::Ui, profile::ui, profile::Statistics;
using tables::ShopData;
using texts::Text;

int priceOf(const ShopData& goods) { return std::atoi(goods.price.c_str()); }

std::string purchaseQuestion(const std::string& name, int moneyType, int price) {
  return texts::fill(
      Text::TEXT_ASK_PURCHASE_ITEMS,
      {{"[%name%]", name},
       {"[%money%]", moneyType == ShopData::Gold ? Text::TEXT_CP_NAME : Text::TEXT_ELIXIR_NAME},
       {"[%count%]", price}});
}

void showTooFewDiamonds(const std::function<void()>& closed) {
  ui().toast(Text::TEXT_DIAMOND_NOT_ENOUGH);
  if (closed) closed();
}

void offerDiamonds(std::function<void()> closed) {
  if (ui().sellDiamonds) {
    ui().sellDiamonds(std::move(closed));
  } else {
    showTooFewDiamonds(closed);
  }
}

namespace {

using Answer = std::function<void(bool bought)>;

int balance(const ShopData& goods) { return goods.moneyType == ShopData::Gold ? Player::gold() : Player::diamond(); }

void pay(const ShopData& goods) {
  if (goods.moneyType == ShopData::Gold) return Player::addGold(-priceOf(goods));
  Items::payDiamonds(priceOf(goods), profile::StatisConst::ELIXIR_CONSUME_TYPE_BUY_IN_SHOP);
}

// Buys the goods. If diamonds are missing, offers them for sale instead, and then calls `offered`.
void buy(const ShopData& goods, const Answer& answer, const std::function<void()>& offered) {
  if (balance(goods) < priceOf(goods)) {
    if (goods.moneyType == ShopData::Diamonds) return offerDiamonds(offered);
    ui().toast(Text::TEXT_GOLD_NOT_ENOUGH);
    return answer(false);
  }
  auto change = [goods] {
    pay(goods);
    deliver(goods);
  };
  Player::deal(base::Scope::program(), change, [goods, answer](bool made) {
    if (made) {
      ui().endQuestion();  // first, since messages have their place on the screen below it
      ui().flyCost(goods.moneyType == ShopData::Gold ? Ui::GoldPrice : Ui::DiamondPrice, priceOf(goods));
      showDelivery(goods);
    }
    answer(made);
  });
}

// Popups, such as those for new medals, are held back until the purchase has ended. Otherwise, the questions that it
// asks could cover them.
void purchase(const base::Life& life, int goodsID, bool isInShop, const Answer& callback) {
  Answer answer = [life, callback, popups = core::FuncOrderManager::hold()](bool bought) {
    if (callback && !life.over()) callback(bought);
  };
  const ShopData* found = tables::ShopDataManager::getShopData(goodsID);
  if (!found || !Player::exists()) return answer(false);
  const ShopData goods = *found;  // a copy, since the table may be reloaded during the purchase
  if (isBoughtForever(goods)) {
    ui().toast(Text::TEXT_GOODS_FOREVER_BOUGHT_WARNING);
    return answer(false);
  }
  if (goods.soldInStore()) return StoreManager::purchase(goods, answer);
  if (goods.moneyType == ShopData::Store || priceOf(goods) < 0) return answer(false);
  // In the shop, where the goods remain in view, a purchase also ends once diamonds were offered.
  auto offered = [=] {
    if (!isInShop) return;
    ui().endQuestion();
    answer(false);
  };
  if (isInShop && !config::ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN) return buy(goods, answer, offered);
  // The question stays open until the goods are bought or the player says no, so that players can try again.
  auto tried = [answer](bool bought) {
    if (bought) answer(true);
  };
  ui().askToBuy(
      goodsID, purchaseQuestion(goods.name, goods.moneyType, priceOf(goods)), [=] { buy(goods, tried, offered); },
      [=] { answer(false); });
}

}  // namespace

void purchaseInShop(const base::Life& life, int goodsID, Answer answer) { purchase(life, goodsID, true, answer); }
void offerInShop(const base::Life& life, int goodsID, Answer answer) { purchase(life, goodsID, false, answer); }

void ensureDiamonds(const base::Life& life, int count, std::function<void()> then, std::function<void()> tooFew) {
  auto proceed = [=] {
    if (life.over()) return;
    if (Player::diamond() >= count) return then();
    if (tooFew) tooFew();
  };
  if (Player::diamond() >= count)
    proceed();
  else
    offerDiamonds(proceed);
}

bool canGetDiamonds(int count) { return Player::diamond() >= count || StoreManager::isOpen(); }

bool isBoughtForever(const ShopData& goods) {
  if (goods.isOnceOnly != 1) return false;
  if (goods.goodsType == ShopData::Item) return Items::getItemCount(goods.itemID) > 0;
  return goods.goodsType == ShopData::DifficultySelector &&
         (config::ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION || Player::localIsDifficultySelectorBought());
}

// --- delivery ---

void deliver(const ShopData& goods) {
  switch (goods.goodsType) {
    case ShopData::Item:
      if (goods.itemID < 0) return;
      Items::addItem(goods.itemID, goods.count);
      return Statistics::addItemPurchasedStatis(goods.itemID, goods.count);
    case ShopData::GoldPack:
      Player::addGold(goods.count);
      return Statistics::addCPRechargeStatis(goods.count);
    case ShopData::DiamondPack:
      Statistics::addElixirRechargeStatis(goods.count);
      Statistics::addElixirRechargeDateStatis(goods.count);
      return Player::addDiamond(goods.count);  // last, since listeners to its event read the statistics
    case ShopData::DifficultySelector:
      return Statistics::setIsDifficultySelectorBought(true);
  }
}

void showDelivery(const ShopData& goods) {
  ui().sound("bgs_purchase_success");
  ui().delivered(goods);
  if (goods.goodsType == ShopData::DifficultySelector) {
    Player::setLocalIsDifficultySelectorBought(true);
    return ui().toast(Text::TEXT_DIFFICULTY_SELECTOR_BOUGHT_TIPS);
  }
  ui().toast(
      texts::fill(Text::TEXT_SHOP_GOODS_PURCHASE_SUCCESS, {{"[%name%]", goods.name}, {"[%count%]", goods.count}}));
  if (goods.goodsType == ShopData::DiamondPack) Player::send(rewards::kDiamondsBought, goods.count);
}

}  // namespace shop
