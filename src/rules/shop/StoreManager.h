#pragma once
// Goods for real money. What has been paid is kept on the device until the profile of the account that paid has it, so
// a lost line, a refused batch or a killed program costs nobody his purchase, and nobody gets it twice.
#include <functional>
#include <string>

#include "base/Value.h"
#include "rules/shop/Purchase.h"

namespace shop {

// The platform's store. There is none until somebody hands one in.
class IProductStore : public base::Object {
 public:
  struct Receipt {  // as the store has signed it; `data` is empty when nothing was bought
    std::string data, signature, error;
  };
  // Buys one, or finds one that was paid before and never used up.
  virtual void purchaseProduct(const std::string& productID, std::function<void(const Receipt&)> answer) = 0;
  // Finishes it, so that it can be bought again; good also where there is none.
  virtual void consume(const std::string& productID, std::function<void(bool good)> answer) = 0;
};

class StoreManager {
 public:
  inline static base::Ref<IProductStore> store;

  static bool isOpen();  // there is a store, and an address that checks its receipts
  static void purchase(const tables::ShopData& goods, std::function<void(Outcome)> answer);
  // Goes on with what this account has paid for: at a profile's start.
  static void settle();
};

}  // namespace shop
