#pragma once
// A simulated connection from a game to a service in the same process, for tests, `drive` and `sim`. In the state
// `Cut`, requests get lost. In the state `RepliesLost`, they arrive, but the replies get lost.
#include <deque>

#include "rules/online/Client.h"
#include "service/Service.h"

namespace service {

struct Connection {
  enum State { Whole, Cut, RepliesLost };
  State state = Whole;
  std::deque<State> next = {};  // one state for each of the next requests; after these, `state` applies again

  void ask(
      Service& service, const online::Request& request, const online::Fields& fields,
      const online::Client::TransportCallback& callback, const std::string& from = "") {
    State now = state;
    if (!next.empty()) {
      now = next.front();
      next.pop_front();
    }
    if (now != Cut) service.ask(request.path, fields, now == Whole ? callback : [](const auto&) {}, from);
    if (now != Whole) platform::Timers::set(base::Scope::program(), 0, [callback] { callback({}); });
  }
};

}  // namespace service
