#pragma once
// Purchases on their way to the service, one after another. Each is there with all of its records or not at all.
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "base/Value.h"

namespace online {

class Purchases {
 public:
  struct Purchase {
    std::map<int, std::string> texts;  // of the records
    std::function<void(bool taken)> answer;
    int changes;  // the number of the newest one that it knows of
    int failures = 0, seconds = 0;
    bool isSent = false;
  };
  // What becomes of the first one. `Unsure`: it is given up, but the service may have taken it after all.
  enum Fate { Waits, Taken, Failed, Unsure };

  bool isEmpty() const { return all_.empty(); }
  const Purchase& first() const { return all_.front(); }
  // The service's version of the record may be newer.
  bool isOnItsWay(int key) const { return !isEmpty() && first().isSent && first().texts.contains(key); }

  void add(Purchase purchase) { all_.push_back(std::move(purchase)); }
  Purchase take();  // the first one, out of the queue

  base::Value send();  // what goes out
  Fate hear(int code, const base::Value& reply, bool isLineAway);
  Fate fail(bool isLineAway);
  Fate wait();  // another second
  Fate giveUp() const { return first().isSent ? Unsure : Failed; }

 private:
  std::deque<Purchase> all_;
};

}  // namespace online
