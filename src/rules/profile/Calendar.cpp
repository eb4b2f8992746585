#include "rules/profile/Calendar.h"

#include <fmt/format.h>
#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/core/TimeUtil.h"
#include "platform/time/Clock.h"

namespace profile::Calendar {
namespace {

using std::chrono::sys_days, std::chrono::weekday;

std::optional<std::int64_t> serviceOffset;  // the service's time minus the time since boot, in seconds
std::int64_t frozenTime = 0;                // the time that a `FrozenTime` has set, in seconds; 0: none

// The local calendar day. It can't be calculated by dividing by 24 hours, since some days are longer or shorter.
sys_days day(std::int64_t time) {
  auto date = core::TimeUtil::localDate(time);
  return sys_days(std::chrono::year(date.year) / date.month / date.day);
}

}  // namespace

std::int64_t getServerTime() {
  if (frozenTime) return frozenTime;
  return serviceOffset ? platform::Clock::sinceBoot() + *serviceOffset : core::TimeUtil::getCurLocalTimeSecond();
}
FrozenTime::FrozenTime(std::int64_t second) : before(std::exchange(frozenTime, second)) {}
FrozenTime::~FrozenTime() { frozenTime = before; }
void setServerOffset(std::optional<std::int64_t> seconds) { serviceOffset = seconds; }

std::string dateText() {
  auto today = core::TimeUtil::localDate(milliseconds());
  return fmt::format("{}-{}-{}", today.year, today.month, today.day);
}

bool isToday(std::int64_t time) { return core::TimeUtil::isSameDay(time, milliseconds()); }

int week(std::int64_t time) {
  sys_days today = day(time), sunday = today - (weekday(today) - std::chrono::Sunday);
  return sunday.time_since_epoch().count() / 7;
}

int weeksPassed(std::int64_t last, std::int64_t now) {
  sys_days from = day(last), to = day(now);
  // The clock was set back after `last`. If it was set back by less than a week, the current week goes on. Otherwise, a
  // new one begins.
  if (to < from) return from - to >= std::chrono::weeks(1);
  return std::min(week(now) - week(last), 2);
}

}  // namespace profile::Calendar
