#include "rules/shop/StoreManager.h"

#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/Base64.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "platform/files/Request.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"
#include "rules/profile/Shown.h"
#include "rules/tables/ShopDataManger.h"

namespace shop {
namespace {

using base::Value;
using config::ConfigDynamic;
using platform::Store;
using profile::Player, profile::shown;
using texts::Text;
using Answer = std::function<void(Outcome)>;

// --- orders on the device ---

constexpr const char* kOrders = "paid_orders";  // [{product, data, signature, account, id once it is checked}]

base::Ref<Store> device() { return Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME); }
std::vector<Value> orders() { return device()->get(kOrders).items(); }
bool isSame(const Value& a, const Value& b) { return a["data"] == b["data"]; }

void keep(const Value& order) {
  std::vector<Value> all = orders();
  std::erase_if(all, [&](const Value& other) { return isSame(other, order); });
  all.push_back(order);
  device()->set(kOrders, Value::list(std::move(all)));
  Store::writePending();  // before the store forgets it
}
void forget(const Value& order) {
  std::vector<Value> all = orders();
  std::erase_if(all, [&](const Value& other) { return isSame(other, order); });
  device()->set(kOrders, Value::list(std::move(all)));
}

std::string account() { return Player::isOnlineUser ? Player::getOnlineUserID() : ""; }
std::string accountNumber() { return account().empty() ? "0" : account(); }

// --- into the profile ---

std::vector<Value> credited() {
  auto list = platform::parseJson(Player::storeInfo());
  return list ? list->items() : std::vector<Value>();
}

bool isCredited(const Value& order) {
  auto all = credited();
  return std::ranges::any_of(all, [&](const Value& other) { return other["id"] == order["id"]; });
}

// The goods, and the order among those that have been credited: in one deal, so it cannot happen twice.
void credit(const Value& order, const tables::ShopData& goods) {
  constexpr std::size_t kMost = 50;
  std::vector<Value> all = credited();
  if (isCredited(order)) return;
  all.push_back(
      Value::record({{"id", order["id"]}, {"product", order["product"]}, {"time", profile::Calendar::milliseconds()}}));
  if (all.size() > kMost) all.erase(all.begin(), all.end() - kMost);
  Player::setStoreInfo(*platform::writeJson(Value::list(std::move(all))));
  deliver(goods);
}

void verifyReceipt(const std::string& orderID) {
  if (!platform::isWebAddress(ConfigDynamic::PAYMENT_VERIFY_RECEIPT)) return;
  platform::Request::start(
      base::Scope::program(), ConfigDynamic::PAYMENT_VERIFY_RECEIPT, [](const platform::Answer&) {},
      {.fields = {{"id", orderID}, {"account_id", accountNumber()}}, .post = true});
}

void deliverOrder(const Value& order, const Answer& answer) {
  const tables::ShopData* found = tables::ShopDataManger::getShopDataByShopId(order["product"].text());
  if (!found || !Player::exists() || order["account"].text() != account()) return answer(Outcome::Failed);  // later
  if (isCredited(order)) {
    forget(order);
    return answer(Outcome::Bought);
  }
  auto finish = [order, answer, goods = *found](bool made) {
    if (!made) return answer(Outcome::Failed);
    forget(order);
    showDelivery(goods);
    shown().toast(Text::TEXT_RECHARGE_SUCCESS);
    verifyReceipt(order["id"].text());
    answer(Outcome::Bought);
  };
  Player::deal(
      base::Scope::program(), [order, goods = *found] { credit(order, goods); }, finish);
}

// --- the check ---

void checkReply(Value order, const platform::Answer& reply, const Answer& answer) {
  auto json = reply.good ? platform::parseJson(base::asText(reply.body)) : std::nullopt;
  if (!json || !json->has("result")) return answer(Outcome::Failed);  // asked again
  std::string id = (*json)["recordID"].text();
  if (!(*json)["result"].boolean() || id.empty()) {
    base::log("an order for {} was refused", order["product"].text());
    forget(order);
    return answer(Outcome::Cancelled);
  }
  order = order.copy();
  order.set("id", id);
  keep(order);
  deliverOrder(order, answer);
}

void settleOne(const Value& order, const Answer& answer) {
  if (order.has("id")) return deliverOrder(order, answer);
  auto encoded = [&](const char* field) { return core::Base64::encodeURLSafe(order[field].text()); };
  platform::Request::start(
      base::Scope::program(), ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL,
      [=](const platform::Answer& reply) { checkReply(order, reply, answer); },
      {.fields =
           {{"version", "storvane"},
            {"account_id", accountNumber()},
            {"data", encoded("data")},
            {"signature", encoded("signature")}},
       .post = true});
}

void refuse(const std::string& why, const Answer& answer) {
  shown().toast(why);
  answer(Outcome::Failed);
}

}  // namespace

bool StoreManager::isOpen() { return store && platform::isWebAddress(ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL); }

void StoreManager::purchase(const tables::ShopData& goods, Answer told) {
  if (!isOpen()) return refuse(Text::TEXT_RECHARGE_VERSION_NOT_SUPPORT, told);
  if (account().empty() && !ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT)
    return refuse(Text::TEXT_LOCAL_ACCOUNT_RECHARGE_DISABLE, told);
  Answer answer = [told, wait = shown().waiting(Text::TEXT_RECHARGING_TIPS_WHEN_LOADING_ACTION)](Outcome outcome) {
    told(outcome);
  };
  std::string product = goods.productID, buyer = account();
  store->purchaseProduct(product, [=](const IProductStore::Receipt& receipt) {
    if (receipt.data.empty())
      return refuse(Text::TEXT_RECHARGE_CANCEL + (receipt.error.empty() ? "" : ": " + receipt.error), answer);
    Value order = Value::record(
        {{"product", product}, {"data", receipt.data}, {"signature", receipt.signature}, {"account", buyer}});
    keep(order);
    store->consume(product, [=](bool used) {
      if (used)
        return settleOne(order, [=](Outcome outcome) {
          if (outcome == Outcome::Cancelled) shown().toast(Text::TEXT_RECHARGE_CANCEL);
          if (outcome == Outcome::Failed) shown().toast(Text::TEXT_ONLINE_SAVE_DATA_ERROR);  // it comes later
          answer(outcome);
        });
      forget(order);  // the store still has it, and offers it with the next purchase
      refuse(Text::TEXT_RECHARGE_CANCEL, answer);
    });
  });
}

void StoreManager::settle() {
  if (!Player::exists() || !platform::isWebAddress(ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL)) return;
  for (const Value& order : orders())
    if (order["account"].text() == account()) settleOne(order, [](Outcome) {});
}

}  // namespace shop
