#include "platform/time/Clock.h"

#include <chrono>
#include <ctime>

#include "base/Numbers.h"

namespace platform {
namespace {

using Steady = std::chrono::steady_clock;
const Steady::time_point programStart = Steady::now();
bool byHand = false;
double steppedNow = 0;
std::int64_t wallOffset = 0;  // added to the system's wall clock, or to the stepped time

std::int64_t systemWall() {
  return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
      .count();
}

}  // namespace

double Clock::now() {
  if (byHand) return steppedNow;
  return std::chrono::duration<double, std::milli>(Steady::now() - programStart).count();
}

// Begins at 1, since the game clock uses 0 for "there was no frame yet".
std::uint32_t Clock::milliseconds() { return std::uint32_t(base::truncate<std::int64_t>(now())) + 1; }

std::int64_t Clock::wall() { return (byHand ? base::truncate<std::int64_t>(steppedNow) : systemWall()) + wallOffset; }

std::int64_t Clock::sinceBoot() {
  if (byHand) return base::truncate<std::int64_t>(steppedNow / 1000);
  std::timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);  // unlike `steady_clock`, it also counts while the device sleeps
  return time.tv_sec;
}

void Clock::stepByHand(std::int64_t wall) {
  std::int64_t start = wall ? wall : Clock::wall();
  byHand = true;
  setWall(start);
}

void Clock::runByItself() {
  byHand = false;
  wallOffset = 0;
}

bool Clock::steppedByHand() { return byHand; }

void Clock::step(double milliseconds) { steppedNow += milliseconds; }

void Clock::setWall(std::int64_t milliseconds) { wallOffset += milliseconds - wall(); }

}  // namespace platform
