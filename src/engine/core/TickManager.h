#pragma once
// The frame driver, the game clock on it, and interval timers on that.
#include <cstdint>
#include <map>
#include <vector>

#include "base/Handler.h"

namespace core {

// What runs once a frame. An owner has one callback at most.
class OEFManager {
 public:
  static bool add(const base::Object* owner, base::Handler<> handler);  // false when refused
  static void remove(const base::Object* owner);
  static void frame();  // called by the main loop: owners' callbacks, then the game clock
};

struct TickEvent {
  int interval;  // ms, whole
};

// Whole ms, at most 3000 a tick, none on its first frame. An object that subscribes during a tick waits for the next
// one; one that unsubscribes during a tick is still called in it.
class TickManager {
 public:
  static TickManager& instance();
  void addEventListener(base::Handler<const TickEvent&> handler) { listeners_.add(std::move(handler)); }
  void removeEventListener(const base::Handler<const TickEvent&>& handler) { listeners_.remove(handler); }

  // The clock stands while any reason holds; one that ends does not set it going for the others.
  enum Reason { Background = 1, Restore = 2 };
  void pause(Reason reason) { paused_ |= reason; }
  void resume(Reason reason) { paused_ &= ~reason; }
  bool paused() const { return paused_; }

  void frame();
  void clear();

 private:
  static constexpr int kLongestTick = 3000;
  base::Walk<base::Handler<const TickEvent&>, base::Newcomers::Wait, base::Leavers::StillCalled> listeners_;
  std::uint32_t previous_ = 0;  // 0: no frame seen yet
  int paused_ = 0;
};

// Periods of the game clock. A timer is called at most once a tick and catches up later.
class TickTimerManager {
 public:
  static void add(base::Handler<> handler, int interval);  // the same handler again changes nothing
  static void remove(const base::Handler<>& handler);
  static void clear();
};

}  // namespace core
