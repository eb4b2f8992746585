/*
 * Distributes the time of each frame. The frame callbacks run first, then the game clock measures
 * the time since the last frame and passes it to its listeners. The repeating timers are one such
 * listener, registered while there are timers to serve. Callbacks run inside `base::guarded`.
 */
#include "engine/core/TickManager.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/core/GameEnds.h"
#include "engine/core/Registry.h"
#include "platform/time/Clock.h"

namespace core {
namespace {

// Created at first use. As a `Registry`, it also enters the list of all registries, through which
// an owner's handlers can be cleared. All frame callbacks share the key 0.
Registry<int>& frameCallbacks() {
  static Registry<int> registry;
  return registry;
}

struct Timers : base::Object {
  struct Timer {
    base::Handler<> handler;
    int interval;
    std::int64_t total = 0, calls = 0;
  };
  std::vector<Timer> timers;

  bool has(const base::Handler<>& handler) const {
    return std::any_of(timers.begin(), timers.end(), [&](const Timer& timer) { return timer.handler == handler; });
  }
  void tick(const TickEvent& event) {
    // Due handlers are collected first and called after the loop, because a handler may add or
    // remove timers and so change the vector.
    std::vector<base::Handler<>> due;
    std::erase_if(timers, [](const Timer& timer) { return !timer.handler; });
    for (Timer& timer : timers) {
      timer.total += event.interval;
      // Compares totals instead of resetting a counter, so no time is lost. With an interval of
      // 100, a tick of 250 ms gives one call, and the next tick of 16 ms gives the second, since
      // 266 >= 200. The third has to wait for 300.
      if (timer.total >= (timer.calls + 1) * timer.interval) {
        ++timer.calls;
        due.push_back(timer.handler);
      }
    }
    for (auto& handler : due)
      if (has(handler)) base::guarded("interval timer", handler);  // another handler may have removed it
    if (timers.empty()) TickManager::instance().removeEventListener(base::handler(this, &Timers::tick));
  }
};

base::Ref<Timers> timers;  // null until the first timer is added

}  // namespace

bool OEFManager::add(const base::Object* owner, base::Handler<> handler) {
  constexpr bool kOnePerOwner = true;
  bool added = frameCallbacks().add(0, owner, std::move(handler), kOnePerOwner);
  if (!added) base::log("a second frame callback was ignored: its owner already has one");
  return added;
}
void OEFManager::remove(const base::Object* owner) { frameCallbacks().remove(0, owner); }

void OEFManager::frame() {
  // These callbacks also run while the game clock is paused, as only `TickManager::frame` checks
  // for a pause.
  frameCallbacks().send(0);
  TickManager::instance().frame();
}

TickManager& TickManager::instance() {
  static TickManager manager;
  return manager;
}

void TickManager::frame() {
  std::uint32_t now = platform::Clock::milliseconds();
  // `previous_` is updated even while the clock is paused, so that the first tick after a pause covers only one frame.
  std::uint32_t previous = std::exchange(previous_, now);
  // The first frame has nothing to measure from, so it just stores its time.
  if (paused_ || previous == 0) return;
  // The unsigned subtraction stays right when the 32-bit counter wraps around: from 4294967290 to
  // 10 it gives 16. A gap of 5000 ms is reported as 3000.
  TickEvent event{int(std::min<std::uint32_t>(now - previous, kLongestTick))};
  listeners_.each(
      [&](const base::Handler<const TickEvent&>& handler) { base::guarded("tick", [&] { handler(event); }); });
  listeners_.removeIf([](const base::Handler<const TickEvent&>& handler) { return !handler; });
}

void TickManager::clear() {
  listeners_.clear();
  // The next frame counts as the first one again, so the time in between isn't reported as a tick.
  previous_ = 0;
  paused_ = 0;
}

void TickTimerManager::add(base::Handler<> handler, int interval) {
  if (!timers) timers = base::make<Timers>();
  atGameEnd(&TickTimerManager::clear);
  if (timers->has(handler)) return;
  // A timer that a handler adds during `Timers::tick` starts counting in the next tick, as the
  // loop over the totals is already done.
  timers->timers.push_back({std::move(handler), std::max(1, interval)});
  TickManager::instance().addEventListener(base::handler(timers.get(), &Timers::tick));
}

// Leaves the clock's listener in place even if no timer remains. The next `Timers::tick` finds the
// list empty and removes it.
void TickTimerManager::remove(const base::Handler<>& handler) {
  if (timers) std::erase_if(timers->timers, [&](const Timers::Timer& timer) { return timer.handler == handler; });
}

void TickTimerManager::clear() { timers = nullptr; }

}  // namespace core
