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

std::optional<std::int64_t> offset;  // s
std::int64_t held = 0;               // s

sys_days day(std::int64_t time) {  // of the calendar: not every one has 24 hours
  auto date = core::TimeUtil::localDate(time);
  return sys_days(std::chrono::year(date.year) / date.month / date.day);
}

}  // namespace

std::int64_t getServerTime() {
  if (held) return held;
  return offset ? platform::Clock::sinceBoot() + *offset : core::TimeUtil::getCurLocalTimeSecond();
}
Moment::Moment(std::int64_t second) : before(std::exchange(held, second)) {}
Moment::~Moment() { held = before; }
void setServerOffset(std::optional<std::int64_t> seconds) { offset = seconds; }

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
  // A clock that is put right takes nothing away; one set back by a week and more begins a new week.
  if (to < from) return from - to >= std::chrono::weeks(1);
  return std::min(week(now) - week(last), 2);
}

}  // namespace profile::Calendar
