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
    std::function<void(bool taken)> answer;
    int changes;  // number of the latest change that these records include
    int failures = 0, seconds = 0;
    bool isSent = false;
  };
  // The state of the first purchase. `Unsure`: it was canceled, but the service may have accepted it.
  enum Fate { Waits, Taken, Failed, Unsure };

  bool isEmpty() const { return all_.empty(); }
  const Purchase& first() const { return all_.front(); }
  // Whether the first purchase has been sent and includes this record. Then the service may have a newer version of it.
  bool isOnItsWay(int key) const { return !isEmpty() && first().isSent && first().texts.contains(key); }

  void add(Purchase purchase) { all_.push_back(std::move(purchase)); }
  Purchase take();  // removes the first one from the queue

  base::Value send();  // marks the first one as sent, and returns its records
  Fate hear(int code, const base::Value& reply, bool isLineAway);
  Fate fail(bool isLineAway);
  Fate wait();  // called once per second
  Fate giveUp() const { return first().isSent ? Unsure : Failed; }

 private:
  std::deque<Purchase> all_;
};

}  // namespace online
