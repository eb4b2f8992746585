#pragma once
// Hashes passwords in the background. Each takes tens of ms, so passwords wait in queues. Each client address has one
// queue for logins and one for new accounts. The queues take turns, so an address that sends many passwords only delays
// itself.
#include <deque>
#include <functional>
#include <string>

#include "base/Scope.h"

namespace service {

class PasswordHasher {
 public:
  using Callback = std::function<void(const std::string& digest)>;
  // To check a password, pass the stored hash as `setting`: the right password results in the same hash. To hash a new
  // password, leave `setting` empty.
  void add(const std::string& queue, const std::string& password, const std::string& setting, Callback callback);

 private:
  struct Password {
    std::string text, setting;
    Callback callback;
  };
  void startNext();
  struct Queue {
    std::string name;
    std::deque<Password> waiting = {};
  };
  std::deque<Queue> queues_;  // those with waiting passwords, in the order of their turns
  int running_ = 0;
  base::Scope scope_;
};

}  // namespace service
