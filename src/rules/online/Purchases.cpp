#include "rules/online/Purchases.h"

#include "rules/online/Client.h"

namespace online {

using base::Value;

Purchases::Purchase Purchases::take() {
  Purchase purchase = std::move(all_.front());
  all_.pop_front();
  return purchase;
}

Value Purchases::send() {
  all_.front().isSent = true;
  Value data = Value::record();
  for (const auto& [key, text] : first().texts) data.set(std::to_string(key), text);
  return data;
}

Purchases::Fate Purchases::hear(int code, const Value& reply, bool isLineAway) {
  if (code > 0 && reply["success_list"].size() >= first().texts.size()) return Taken;
  bool isRefused = code == Client::REQUEST_RESULT_TOKEN_ERROR || code == Client::REQUEST_RESULT_LOGIC_ERROR;
  if (!isRefused) return fail(isLineAway);
  return first().failures > 0 ? Unsure : Failed;  // the service may have accepted an earlier attempt
}

// While the game is offline, further attempts would only keep the player waiting.
Purchases::Fate Purchases::fail(bool isLineAway) {
  constexpr int kSendings = 5;
  return ++all_.front().failures == kSendings || isLineAway ? giveUp() : Waits;
}

Purchases::Fate Purchases::wait() {
  constexpr int kPlayerWaits = 20;
  return ++all_.front().seconds > kPlayerWaits ? giveUp() : Waits;
}

}  // namespace online
