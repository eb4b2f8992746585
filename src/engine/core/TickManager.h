#pragma once
// Callbacks for each frame, the game clock, and repeating timers on the game clock.
#include <cstdint>
#include <map>
#include <vector>

#include "base/Handler.h"

namespace core {

// Calls functions once per frame (OEF stands for "on enter frame"). Each owner can have one.
class OEFManager {
 public:
  static bool add(const base::Object* owner, base::Handler<> handler);  // false if the owner already has one
  static void remove(const base::Object* owner);
  static void frame();  // called by the main loop; runs the callbacks, then the game clock
};

struct TickEvent {
  int interval;  // ms since the last tick
};

// The game clock. It ticks once per frame, with at most 3000 ms even if the frame took longer. A listener that is added
// during a tick is first called in the next one. A listener that is removed during a tick is still called in this one.
class TickManager {
 public:
  static TickManager& instance();
  void addEventListener(base::Handler<const TickEvent&> handler) { listeners_.add(std::move(handler)); }
  void removeEventListener(const base::Handler<const TickEvent&>& handler) { listeners_.remove(handler); }

  // Reasons to pause the clock: the game is in the background, or lost textures are being loaded again. The clock runs
  // again once no reason is left.
  enum Reason { Background = 1, Restore = 2 };
  void pause(Reason reason) { paused_ |= reason; }
  void resume(Reason reason) { paused_ &= ~reason; }
  bool paused() const { return paused_; }

  void frame();
  void clear();

 private:
  static constexpr int kLongestTick = 3000;
  base::ReentrantList<base::Handler<const TickEvent&>, base::AddedEntries::Wait, base::RemovedEntries::StillCalled>
      listeners_;
  std::uint32_t previous_ = 0;  // 0: no frame seen yet
  int paused_ = 0;
};

// Repeating timers on the game clock. They are called once per tick at most. Missed calls follow in the next ticks.
class TickTimerManager {
 public:
  static void add(base::Handler<> handler, int interval);  // `interval` in ms; adding a handler twice has no effect
  static void remove(const base::Handler<>& handler);
  static void clear();
};

}  // namespace core
