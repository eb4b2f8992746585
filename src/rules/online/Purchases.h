#pragma once
// The queue of an account's purchases. They are uploaded one after another, and the service accepts all records of a
// purchase or none.
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "base/Value.h"

namespace online {

class Purchases {
 public:
  struct Purchase {
    std::map<int, std::string> texts;  // the new records, by key
    std::function<void(bool isAccepted)> callback;
    int latestChange;  // number of the latest change that these records include
    int failures = 0, seconds = 0;
    bool isSent = false;
  };
  // The state of the first purchase. `Unknown`: it is over without a clear result, so the service may have accepted it.
  enum State { Pending, Accepted, Failed, Unknown };

  bool isEmpty() const { return queue_.empty(); }
  const Purchase& first() const { return queue_.front(); }
  // Whether the first purchase has been sent and includes this record. Then the service may have a newer version of it.
  bool isBeingSent(int key) const { return !isEmpty() && first().isSent && first().texts.contains(key); }

  void add(Purchase purchase) { queue_.push_back(std::move(purchase)); }
  Purchase removeFirst();

  // These functions apply to the first purchase.
  base::Value markSent();  // returns its records
  State handleReply(int code, const base::Value& reply, bool isOffline);
  State countFailure(bool isOffline);
  State countSecond();  // called once per second
  State stateIfCanceled() const { return first().isSent ? Unknown : Failed; }

 private:
  std::deque<Purchase> queue_;
};

}  // namespace online
