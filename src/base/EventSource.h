#pragma once
// An object that others listen to by name. Delivery is inside the call, in order of registration, and heard only here.
#include <map>
#include <string>

#include "base/Handler.h"
#include "base/Value.h"

namespace base {

class EventSource : public Object {
 public:
  bool addListener(std::string_view name, Handler<const Value&> handler) {
    return signals_.try_emplace(std::string(name)).first->second.add(std::move(handler));
  }
  void send(std::string_view name, const Value& payload = {}) {
    auto signal = signals_.find(name);
    if (signal != signals_.end()) signal->second.send(payload);
  }

 private:
  std::map<std::string, Signal<const Value&>, std::less<>> signals_;
};

}  // namespace base
