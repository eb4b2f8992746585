#include "platform/app/Pace.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace platform;

// Simulates ten seconds on a screen that refreshes a little more slowly than it reports.
TEST(Pace, PicturesStandForWholeBeats) {
  constexpr double kTime = 10000, kDraws = 3, kSlower = 1.001;  // ms
  struct Case {
    double screen;    // Hz; 0: unknown
    bool waits;       // presenting a frame waits for the next refresh
    double pictures;  // shown per second
  } cases[] = {{50, true, 50},  {60, true, 60},  {75, true, 75},    {90, true, 90},   {120, true, 60},  {144, true, 72},
               {165, true, 55}, {240, true, 60}, {60, false, 61.2}, {120, false, 60}, {144, false, 72}, {0, false, 60}};
  for (auto& c : cases) {
    double next = 0, now = 0;
    int pictures = 0, uneven = 0;
    const double beat = c.screen > 0 ? 1000 / c.screen * kSlower : 1;
    for (double last = 0, stood = 0; now < kTime; ++pictures) {
      const double begun = std::max(now, next), drawn = begun + kDraws;
      now = c.waits ? std::ceil(drawn / beat + 1e-6) * beat : drawn;
      next = std::max(nextPicture({next, now, now - drawn}, c.screen, 60), begun);
      uneven += pictures > 9 && std::abs(now - last - stood) > beat / 2;
      stood = now - last;
      last = now;
    }
    EXPECT_NEAR(pictures / (kTime / 1000), c.pictures, 0.5) << c.screen;
    EXPECT_EQ(uneven, 0) << c.screen;
  }
}
