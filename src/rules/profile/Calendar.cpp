#include "rules/profile/Calendar.h"

#include <fmt/format.h>
#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/core/TimeUtil.h"

namespace profile::Calendar {
namespace {

std::int64_t offset = 0, held = 0;  // s

}  // namespace

std::int64_t getServerTime() { return held ? held : core::TimeUtil::getCurLocalTimeSecond() + offset; }
Moment::Moment(std::int64_t second) : before(std::exchange(held, second)) {}
Moment::~Moment() { held = before; }
void setServerOffset(std::int64_t seconds) { offset = seconds; }

std::string dateText() {
  auto today = core::TimeUtil::localDate(milliseconds());
  return fmt::format("{}-{}-{}", today.year, today.month, today.day);
}

bool isToday(std::int64_t time) { return core::TimeUtil::isSameDay(time, milliseconds()); }

int weeksPassed(std::int64_t last, std::int64_t now) {
  using std::chrono::sys_days, std::chrono::weekday;
  auto day = [](std::int64_t time) {  // of the calendar: not every one has 24 hours
    auto date = core::TimeUtil::localDate(time);
    return sys_days(std::chrono::year(date.year) / date.month / date.day);
  };
  auto sunday = [](sys_days day) { return day - (weekday(day) - std::chrono::Sunday); };
  sys_days from = day(last), to = day(now);
  // A clock set back to an earlier weekday begins a new week, too.
  if (to < from) return weekday(to).c_encoding() < weekday(from).c_encoding();
  return std::min(int((sunday(to) - sunday(from)).count() / 7), 2);
}

}  // namespace profile::Calendar
