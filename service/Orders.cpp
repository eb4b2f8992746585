#include "service/Orders.h"

#include <gnutls/abstract.h>

#include <stdexcept>

#include "engine/core/Base64.h"
#include "engine/core/TimeUtil.h"
#include "platform/data/Json.h"

namespace service {

using base::Value;
using core::Base64;

static gnutls_datum_t datum(std::string& bytes) {
  return {reinterpret_cast<unsigned char*>(bytes.data()), unsigned(bytes.size())};
}

Orders::Orders(Database& data, const std::string& storeKey) : data_(data) {
  if (storeKey.empty()) return;
  std::string key = Base64::decode(storeKey);
  gnutls_datum_t bytes = datum(key);
  gnutls_pubkey_init(&key_);
  if (gnutls_pubkey_import(key_, &bytes, GNUTLS_X509_FMT_DER) < 0)
    throw std::invalid_argument("--store-key isn't a valid key");
}
Orders::~Orders() { gnutls_pubkey_deinit(key_); }

bool Orders::isSigned(const std::string& data, const std::string& signature) const {
  std::string text = data, seal = signature;
  gnutls_datum_t signedText = datum(text), sealBytes = datum(seal);
  return gnutls_pubkey_verify_data2(
             key_, GNUTLS_SIGN_RSA_SHA1, GNUTLS_VERIFY_ALLOW_SIGN_WITH_SHA1, &signedText, &sealBytes) >= 0;
}

// An order belongs to the account that sends it first, or to the device if a guest has paid. If its owner sends it
// again, the reply is the same.
Value Orders::check(const Call& call) {
  if (!key_) throw std::runtime_error("orders can't be checked without --store-key");
  constexpr int kPaid = 0;
  std::string data = Base64::decode(call.text("data"));
  auto order = platform::parseJson(data);
  std::string id = order ? (*order)["orderId"].text() : "";
  std::int64_t account = Value(call.text("account_id")).integer();
  // The signature has two layers of Base64: one of the app store, and one of the game.
  if (id.empty() || (*order)["purchaseState"].integer() != kPaid ||
      !isSigned(data, Base64::decode(Base64::decode(call.text("signature")))))
    return Value::record({{"result", false}});
  data_.run(
      "insert or ignore into purchase (id, account, product, time, device) values (?, ?, ?, ?, ?)",
      {id, account, (*order)["productId"].text(), core::TimeUtil::getCurLocalTimeSecond(), call.device});
  // Older versions of the game didn't send the device. If a newer one sends the order again, the device is added.
  data_.run("update purchase set device = ? where id = ? and device = ''", {call.device, id});
  Value owner = data_.row("select account, device from purchase where id = ?", {id});
  bool isOwn = owner.at(0).integer() == account && (account || owner.at(1).text() == call.device);
  return Value::record({{"result", isOwn}, {"recordID", id}});
}

Value Orders::receipt(const Call& call) {
  Value found = data_.row(
      "select 1 from purchase where id = ? and account = ?",
      {call.text("id"), Value(call.text("account_id")).integer()});
  return Value::record({{"result", bool(found)}});
}

}  // namespace service
