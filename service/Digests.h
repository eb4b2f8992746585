#pragma once
// Passwords wait here for their digests, which cost tens of ms each. Every place has a queue of its own, and another
// one for its new accounts; they are served in turn. So a place that sends many passwords delays only its own.
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "base/Scope.h"

namespace service {

class Digests {
 public:
  using Made = std::function<void(const std::string& digest)>;
  // To check a password, give the kept digest as `setting`: the right password gives the same digest again. An empty
  // `setting` makes a new digest.
  void add(const std::string& queue, const std::string& password, const std::string& setting, Made made);
  bool isBusy() const { return working_ > 0; }

 private:
  struct Password {
    std::string text, setting;
    Made made;
  };
  void next();
  std::map<std::string, std::deque<Password>> queues_;  // a queue that becomes empty is removed
  std::deque<std::string> turns_;                       // the names of the queues, the one to be served next first
  int working_ = 0;
  base::Scope scope_;
};

}  // namespace service
