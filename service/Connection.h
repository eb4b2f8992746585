#pragma once
// The way from a game to a service in the same process. It can be cut, or lose the answers alone.
#include <deque>

#include "rules/online/Client.h"
#include "service/Service.h"

namespace service {

struct Connection {
  enum State { Whole, Cut, Deaf };
  State state = Whole;
  std::deque<State> next = {};  // for single requests, before `state` holds again

  void ask(
      Service& service, const online::Request& request, const online::Fields& fields,
      const online::Client::TransportCallback& answered, const std::string& from = "") {
    State now = state;
    if (!next.empty()) {
      now = next.front();
      next.pop_front();
    }
    if (now != Cut) service.ask(request.path, fields, now == Whole ? answered : [](const auto&) {}, from);
    if (now != Whole) platform::Timers::set(base::Scope::program(), 0, [answered] { answered({}); });
  }
};

}  // namespace service
