#pragma once
// Checks purchases that players have made in their device's app store. The game's shop sends these two requests without
// a signature or session, and gets plain JSON.
#include "rules/online/Requests.h"
#include "service/Call.h"
#include "service/Database.h"

struct gnutls_pubkey_st;

namespace service {

inline constexpr online::Request kOrderCheck{"/order/check/", "version account_id data signature", online::Plain},
    kOrderReceipt{"/order/receipt/", "id account_id", online::Plain};

class Orders {
 public:
  // `storeKey` is the public key that the app store provides for the game, in Base64. Without it, `check` fails, and
  // the game asks again later.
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
