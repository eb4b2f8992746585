#include "rules/shop/StoreManager.h"

#include <set>

#include "base/Join.h"
#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/Base64.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "platform/files/Request.h"
#include "rules/online/Client.h"
#include "rules/online/FetchUrl.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"
#include "rules/tables/ShopDataManager.h"

namespace shop {
namespace {

using base::Value;
using config::ConfigDynamic;
using platform::Store;
using profile::Player, profile::ui;
using texts::Text;
using Answer = std::function<void(bool bought)>;

// --- orders on the device ---

// A list of records with the fields product, data, signature and account, and with an id once the order is checked. If
// the store has named them, also with a price and a currency.
constexpr const char* kOrders = "paid_orders";

base::Ref<Store> deviceStore() { return Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME); }
std::vector<Value> orders() { return deviceStore()->get(kOrders).items(); }
bool isSame(const Value& a, const Value& b) { return a["data"] == b["data"]; }
bool isStored(const Value& order) {
  return std::ranges::any_of(orders(), [&](const Value& other) { return isSame(other, order); });
}

void storeOrder(const Value& order) {
  std::vector<Value> all = orders();
  std::erase_if(all, [&](const Value& other) { return isSame(other, order); });
  all.push_back(order);
  deviceStore()->set(kOrders, Value::list(std::move(all)));
  Store::writePending();  // the order must be on disk before the platform's store forgets it
}
void removeOrder(const Value& order) {
  std::vector<Value> all = orders();
  std::erase_if(all, [&](const Value& other) { return isSame(other, order); });
  deviceStore()->set(kOrders, Value::list(std::move(all)));
}

std::string account() { return Player::isOnlineUser() ? Player::getOnlineUserID() : ""; }
std::string accountNumber() { return account().empty() ? "0" : account(); }
// Whether another account has paid for this order on this device. The goods are delivered when that account logs in.
bool isFromOtherAccount(const Value& order) {
  return std::ranges::any_of(
      orders(), [&](const Value& other) { return isSame(other, order) && !(other["account"] == order["account"]); });
}

// --- delivery to the profile ---

std::vector<Value> creditedOrders() {
  auto list = platform::parseJson(Player::storeInfo());
  return list ? list->items() : std::vector<Value>();
}

bool isCredited(const Value& order) {
  auto all = creditedOrders();
  return std::ranges::any_of(all, [&](const Value& other) { return other["id"] == order["id"]; });
}

// Delivers the goods and notes that the order was credited. This runs in one deal, so that it can't happen twice.
void credit(const Value& order, const tables::ShopData& goods) {
  constexpr std::size_t kMaxCreditedOrders = 50;
  std::vector<Value> all = creditedOrders();
  if (isCredited(order)) return Player::refuse();
  all.push_back(
      Value::record({{"id", order["id"]}, {"product", order["product"]}, {"time", profile::Calendar::milliseconds()}}));
  if (all.size() > kMaxCreditedOrders) all.erase(all.begin(), all.end() - kMaxCreditedOrders);
  Player::setStoreInfo(*platform::writeJson(Value::list(std::move(all))));
  deliver(goods);
}

void verifyReceipt(const std::string& orderID) {
  if (!platform::isWebAddress(ConfigDynamic::PAYMENT_VERIFY_RECEIPT)) return;
  online::FetchUrl::getInstance().request(
      ConfigDynamic::PAYMENT_VERIFY_RECEIPT,
      {.post = true, .fields = online::Fields{{"id", orderID}, {"account_id", accountNumber()}}, .json = false},
      {base::Scope::program(), [](bool good, const Value&) {
         if (!good) base::log("the receipt of an order could not be verified");
       }});
}

// --- processing an order: check it, credit it, finish it ---

// `AlreadyDelivered`: the player already had the goods. `Pending`: it failed, and will be tried again.
enum class OrderResult { Delivered, AlreadyDelivered, Refused, Pending };
using OrderCallback = std::function<void(OrderResult)>;

// Marks the order as used in the store, and then removes it from this device.
void finish(const Value& order, const std::function<void(bool)>& done = {}) {
  auto used = [=](bool good) {
    if (good) removeOrder(order);
    if (done) done(good);
  };
  if (StoreManager::store)
    StoreManager::store->consume(order["product"].text(), used);
  else
    used(false);
}

void deliverOrder(const Value& order, const OrderCallback& callback) {
  const tables::ShopData* found = tables::ShopDataManager::getShopDataByShopId(order["product"].text());
  if (!found || !Player::exists() || order["account"].text() != account()) return callback(OrderResult::Pending);
  if (isCredited(order))
    return finish(order, [=](bool good) { callback(good ? OrderResult::AlreadyDelivered : OrderResult::Pending); });
  auto finished = [order, callback, goods = *found](bool made) {
    if (!made) return callback(isCredited(order) ? OrderResult::AlreadyDelivered : OrderResult::Pending);
    finish(order);
    showDelivery(goods);
    ui().toast(Text::TEXT_RECHARGE_SUCCESS);
    verifyReceipt(order["id"].text());
    profile::externalServices().track->trackEvent("purchase", order["price"].text("??"), order["currency"].text("??"));
    callback(OrderResult::Delivered);
  };
  Player::deal(base::Scope::program(), [order, goods = *found] { credit(order, goods); }, finished);
}

void checkReply(Value order, const platform::Response& reply, const OrderCallback& callback) {
  auto json = reply.good ? platform::parseJson(base::asText(reply.body)) : std::nullopt;
  if (!json || !json->has("result")) return callback(OrderResult::Pending);
  if (!isStored(order))
    return callback(OrderResult::AlreadyDelivered);  // another check of this order has already finished it
  const Value& result = (*json)["result"];
  if (!result.boolean(!result.text().empty())) {
    base::log("the service refused an order for {}", order["product"].text());
    finish(order);
    return callback(OrderResult::Refused);
  }
  std::string id = (*json)["recordID"].text();
  if (id.empty())
    return callback(OrderResult::Pending);  // the service has accepted the order, but hasn't said under which id
  order.set("id", id);
  storeOrder(order);
  deliverOrder(order, callback);
}

void processOrder(const Value& order, const OrderCallback& callback) {
  if (order.has("id")) return deliverOrder(order, callback);
  auto encoded = [&](const char* field) { return core::Base64::encodeURLSafe(order[field].text()); };
  platform::Request::start(
      base::Scope::program(), ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL,
      [=](const platform::Response& reply) { checkReply(order, reply, callback); },
      {.fields =
           {{"version", "storvane"},
            {"account_id", accountNumber()},
            {"data", encoded("data")},
            {"signature", encoded("signature")},
            {"_device", online::Client::getInstance().device()}},
       .post = true});
}

// --- a purchase ---

void refuse(const std::string& why, const Answer& answer) {
  ui().toast(why);
  answer(false);
}

// Notes the price and its currency, both for the tracking service.
void setPrice(Value& order, const IProductStore::ProductInfo& info) {
  if (info.priceMicros && !info.currency.empty()) {
    order.set("price", double(info.priceMicros) / 1e6);
    order.set("currency", info.currency);
  } else if (std::u32string price = platform::codePoints(info.price); !price.empty()) {
    order.set("price", Value(platform::utf8(price.substr(1))).real());
    order.set("currency", platform::utf8(price.substr(0, 1)));
  }
}

void pay(const std::string& product, const IProductStore::ProductInfo& info, const Answer& answer) {
  StoreManager::store->purchaseProduct(product, [=, buyer = account()](const IProductStore::Receipt& receipt) {
    if (receipt.data.empty()) {
      return refuse(Text::TEXT_RECHARGE_CANCEL + (receipt.error.empty() ? "" : ": " + receipt.error), answer);
    }
    Value order = Value::record(
        {{"product", product}, {"data", receipt.data}, {"signature", receipt.signature}, {"account", buyer}});
    setPrice(order, info);
    if (isFromOtherAccount(order)) return refuse(Text::TEXT_RECHARGE_OTHER_ACCOUNT, answer);
    storeOrder(order);
    processOrder(order, [=](OrderResult result) {
      // Instead of a new order, the store returned an old one, whose goods the player already has. Buy again.
      if (result == OrderResult::AlreadyDelivered) return pay(product, info, answer);
      if (result == OrderResult::Refused) ui().toast(Text::TEXT_RECHARGE_CANCEL);
      if (result == OrderResult::Pending) ui().toast(Text::TEXT_RECHARGE_UNCHECKED);
      answer(result == OrderResult::Delivered);
    });
  });
}

// Processes all orders of this account on this device. `done` gets the results for each product.
using OrderResults = std::set<std::pair<std::string, OrderResult>>;
void processOrders(std::function<void(const OrderResults& results)> done) {
  auto results = std::make_shared<OrderResults>();
  base::Join join(base::Scope::program(), "paid orders", [=] { done(*results); });
  for (const Value& order : orders()) {
    if (order["account"].text() != account()) continue;
    std::string product = order["product"].text();
    processOrder(order, [=, callback = join.part(product)](OrderResult result) {
      results->emplace(product, result);
      callback(result != OrderResult::Pending);
    });
  }
  join.go();
}

// `results` are the results of earlier orders. If one of them was for the same product, the player was waiting for it
// and doesn't pay again.
void payUnlessPaid(const std::string& product, const OrderResults& results, const Answer& answer) {
  if (results.contains({product, OrderResult::Delivered})) return answer(true);
  if (results.contains({product, OrderResult::Pending})) return refuse(Text::TEXT_RECHARGE_UNCHECKED, answer);
  StoreManager::store->getProductInfo(
      product, [=](const IProductStore::ProductInfo& info) { pay(product, info, answer); });
}

}  // namespace

void StoreManager::begin() {
  if (!store) return;
  store->initialize(publicKey, [](bool good) {
    if (!good) return;
    std::vector<std::string> products;
    for (const tables::ShopData& goods : tables::ShopDataManager::GAME_ITEM_INFO_DETAILS)
      if (goods.soldInStore()) products.push_back(goods.productID);
    store->restore(products);
  });
}

bool StoreManager::isOpen() { return store && platform::isWebAddress(ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL); }

void StoreManager::purchase(const tables::ShopData& goods, Answer callback) {
  if (!isOpen()) return refuse(Text::TEXT_RECHARGE_VERSION_NOT_SUPPORT, callback);
  if (account().empty() && !ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT)
    return refuse(Text::TEXT_LOCAL_ACCOUNT_RECHARGE_DISABLE, callback);
  Answer answer = [callback, wait = ui().waiting(Text::TEXT_RECHARGING_TIPS_WHEN_LOADING_ACTION)](bool bought) {
    callback(bought);
  };
  processOrders(
      [=, product = goods.productID](const OrderResults& results) { payUnlessPaid(product, results, answer); });
}

void StoreManager::deliverPaidOrders() {
  if (Player::exists() && platform::isWebAddress(ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL))
    processOrders([](const OrderResults&) {});
}

}  // namespace shop
