#pragma once
// Passwords wait here for their digests, which cost tens of ms each. Every place has a queue of its own, and another
// one for its new accounts; they are served in turn. So who brings many waits behind himself, and nobody else does.
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "base/Scope.h"

namespace service {

class Digests {
 public:
  using Made = std::function<void(const std::string& digest)>;
  // A kept digest is its own `setting`, and the same password gives it again; none makes a new one.
  void add(const std::string& queue, const std::string& password, const std::string& setting, Made made);
  bool isBusy() const { return working_ > 0; }

 private:
  struct Password {
    std::string text, setting;
    Made made;
  };
  void next();
  std::map<std::string, std::deque<Password>> queues_;  // none is empty
  std::deque<std::string> turns_;                       // their names, the next one first
  int working_ = 0;
  base::Scope scope_;
};

}  // namespace service
