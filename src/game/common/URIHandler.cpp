/*
 * Stores each invocation in `events`, and passes it to listeners at once only when `ready` is set.
 * `init` sets it and sends the stored ones; the end of a game clears events, flag and listeners.
 */
#include "game/common/URIHandler.h"

#include "engine/core/GameEnds.h"
#include "platform/app/App.h"

namespace common {
namespace {

std::vector<URIHandler::Invocation> events;
bool ready = false;

void add(const URIHandler::Invocation& event) {
  events.push_back(event);
  if (ready) URIHandler::invoked().send(event);
}

void end() {
  events.clear();
  ready = false;
  URIHandler::invoked().clear();
}

}  // namespace

void URIHandler::listen() {
  platform::App::onInvoke({base::Scope::program(), add});
  core::gameEnds().add({base::Scope::program(), end});
}

void URIHandler::init() {
  ready = true;
  // Loops over a copy, because a listener that calls `popEvent` would change `events` during the
  // loop.
  for (const Invocation& event : std::vector(events)) invoked().send(event);
}

base::Signal<const URIHandler::Invocation&>& URIHandler::invoked() {
  static base::Signal<const Invocation&> signal;
  return signal;
}

URIHandler::Invocation URIHandler::popEvent() {
  if (events.empty()) return {};
  Invocation newest = std::move(events.back());
  events.pop_back();
  return newest;
}

int URIHandler::eventCount() { return int(events.size()); }

}  // namespace common
