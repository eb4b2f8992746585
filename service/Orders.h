#pragma once
// What players have paid for at the device's store. These two requests come from the store's side of the game: no
// signature, no session, plain JSON back.
#include "rules/online/Requests.h"
#include "service/Call.h"
#include "service/Database.h"

struct gnutls_pubkey_st;

namespace service {

inline constexpr online::Request kOrderCheck{"/order/check/", "version account_id data signature", online::Plain},
    kOrderReceipt{"/order/receipt/", "id account_id", online::Plain};

class Orders {
 public:
  // The key is the store's own, in Base64, as it gives it to each program. Without it no order is answered, and the
  // game keeps what was paid and asks again.
  Orders(Database& data, const std::string& storeKey);
  ~Orders();

  base::Value check(const Call& call);
  base::Value receipt(const Call& call);

 private:
  bool isSigned(const std::string& data, const std::string& signature) const;
  Database& data_;
  gnutls_pubkey_st* key_ = nullptr;
};

}  // namespace service
