#pragma once
// Purchases with real money. Paid orders are kept on the device until the goods are in the profile of the account that
// paid. So each order is delivered exactly once, even if the connection fails or the game crashes.
#include <functional>
#include <string>

#include "base/Value.h"
#include "rules/shop/Purchase.h"

namespace shop {

// The interface to the platform's store. `StoreManager::store` is null on platforms that have none.
class IProductStore : public base::Object {
 public:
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
  inline static base::Ref<IProductStore> store;

  static bool isOpen();  // there is a store, and a URL to check its receipts
  static void purchase(const tables::ShopData& goods, std::function<void(bool bought)> answer);
  // Delivers goods that this account has paid for and not received. Call it when a profile is opened.
  static void deliverPaidOrders();
};

}  // namespace shop
