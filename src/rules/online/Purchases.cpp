/*
 * Decides after each reply, failure or second whether the first purchase is over. The queue must
 * not be empty, and the caller removes the purchase once its state isn't `Pending`.
 */
#include "rules/online/Purchases.h"

#include "rules/online/Client.h"

namespace online {

using base::Value;

Purchases::Purchase Purchases::removeFirst() {
  Purchase purchase = std::move(queue_.front());
  queue_.pop_front();
  return purchase;
}

Value Purchases::markSent() {
  queue_.front().isSent = true;
  Value data = Value::record();
  for (const auto& [key, text] : first().texts) data.set(std::to_string(key), text);
  return data;
}

Purchases::State Purchases::handleReply(int code, const Value& reply, bool isOffline) {
  // With three records but only two in `success_list`, a positive code still goes on to
  // `countFailure`.
  if (code > 0 && reply["success_list"].size() >= first().texts.size()) return Accepted;
  bool isRefused = code == Client::REQUEST_RESULT_TOKEN_ERROR || code == Client::REQUEST_RESULT_LOGIC_ERROR;
  if (!isRefused) return countFailure(isOffline);
  return first().failures > 0 ? Unknown : Failed;  // the service may have accepted an earlier attempt
}

// While the game is offline, further attempts would only keep the player waiting.
Purchases::State Purchases::countFailure(bool isOffline) {
  constexpr int kMaxAttempts = 5;
  // The fifth failure gives `Unknown` after sending, but `Failed` if only earlier changes were
  // being uploaded.
  return ++queue_.front().failures == kMaxAttempts || isOffline ? stateIfCanceled() : Pending;
}

Purchases::State Purchases::countSecond() {
  constexpr int kMaxSeconds = 20;
  // The 21st call ends it, even with attempts left.
  return ++queue_.front().seconds > kMaxSeconds ? stateIfCanceled() : Pending;
}

}  // namespace online
