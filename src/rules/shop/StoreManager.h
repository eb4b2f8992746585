#pragma once
// Purchases with real money. Paid orders are kept on the device until the goods are in the profile of the account that
// paid. So each order is delivered exactly once, even if the connection fails or the game crashes.
#include <functional>
#include <string>
#include <vector>

#include "base/Value.h"
#include "rules/shop/Purchase.h"

namespace shop {

// The interface to the platform's store. Except for `restore`, each function calls `answer` once.
class IProductStore : public base::Object {
 public:
  // Prepares the store. `publicKey` belongs to the key with which the store signs this game's receipts.
  virtual void initialize(const std::string& publicKey, std::function<void(bool good)> answer) = 0;
  // Looks for purchases of these products that were never finished by `consume`, so that `purchaseProduct` finds them.
  virtual void restore(const std::vector<std::string>& productIDs) = 0;

  struct ProductInfo {
    std::string price;  // as the store shows it, such as "$0.99"; "" if the store doesn't know the product
    // Some stores also give the price in millionths, and the code of the currency, such as "USD".
    std::int64_t priceMicros = 0;
    std::string currency = {};
  };
  virtual void getProductInfo(const std::string& productID, std::function<void(const ProductInfo&)> answer) = 0;

  struct Receipt {  // signed by the store; `data` is empty if nothing was bought
    std::string data, signature, error;
  };
  // Buys a product. If an earlier purchase of it was never finished by `consume`, returns the receipt of that one.
  virtual void purchaseProduct(const std::string& productID, std::function<void(const Receipt&)> answer) = 0;
  // Finishes a purchase, so that the product can be bought again. Also succeeds if there is no such purchase.
  virtual void consume(const std::string& productID, std::function<void(bool good)> answer) = 0;
};

class StoreManager {
 public:
  inline static base::Ref<IProductStore> store;  // null on platforms that have none
  inline static std::string publicKey;           // see `IProductStore::initialize`

  static void begin();   // prepares the store; call it once the table of goods is loaded
  static bool isOpen();  // there is a store, and a URL to check its receipts
  static void purchase(const tables::ShopData& goods, std::function<void(bool bought)> answer);
  // Delivers goods that this account has paid for and not received. Call it when a profile is opened.
  static void deliverPaidOrders();
};

}  // namespace shop
