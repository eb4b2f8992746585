#include "platform/app/Pace.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace platform;

// Simulates ten seconds on a screen that refreshes a little more slowly than it reports.
TEST(Pace, FramesLastForWholeRefreshes) {
  constexpr double kDuration = 10000, kDrawTime = 3;  // ms
  constexpr double kSlower = 1.001;                   // actual time between two refreshes, divided by the reported one
  struct Case {
    double refreshRate;  // Hz; 0: unknown
    bool hasVsync;       // presenting a frame waits for the next refresh
    double frames;       // shown per second
  } cases[] = {{50, true, 50},  {60, true, 60},  {75, true, 75},    {90, true, 90},   {120, true, 60},  {144, true, 72},
               {165, true, 55}, {240, true, 60}, {60, false, 61.2}, {120, false, 60}, {144, false, 72}, {0, false, 60}};
  for (auto& c : cases) {
    double next = 0, now = 0;
    int frames = 0, uneven = 0;
    const double refreshTime = c.refreshRate > 0 ? 1000 / c.refreshRate * kSlower : 1;
    for (double last = 0, lastDuration = 0; now < kDuration; ++frames) {
      const double begun = std::max(now, next), drawn = begun + kDrawTime;
      now = c.hasVsync ? std::ceil(drawn / refreshTime + 1e-6) * refreshTime : drawn;
      next = std::max(nextFrameTime({next, now, now - drawn}, c.refreshRate, 60), begun);
      uneven += frames > 9 && std::abs(now - last - lastDuration) > refreshTime / 2;
      lastDuration = now - last;
      last = now;
    }
    EXPECT_NEAR(frames / (kDuration / 1000), c.frames, 0.5) << c.refreshRate;
    EXPECT_EQ(uneven, 0) << c.refreshRate;
  }
}
