#include "rules/profile/Calendar.h"

#include <algorithm>
#include <fmt/format.h>

#include "engine/core/TimeUtil.h"

namespace profile::Calendar {
namespace {

std::int64_t offset = 0;

}  // namespace

std::int64_t getServerTime() { return core::TimeUtil::getCurLocalTimeSecond() + offset; }
void setServerOffset(std::int64_t seconds) { offset = seconds; }

std::string dateText() {
  auto today = core::TimeUtil::localDate(milliseconds());
  return fmt::format("{}-{}-{}", today.year, today.month, today.day);
}

bool isToday(std::int64_t time) { return core::TimeUtil::isSameDay(time, milliseconds()); }

int weeksPassed(std::int64_t last, std::int64_t now) {
  std::int64_t days = (now - last) / 86'400'000;
  int from = core::TimeUtil::localDate(last).weekday, to = core::TimeUtil::localDate(now).weekday;
  // Whole weeks first; what is left has passed a Sunday when the weekday fell, or came round to itself. A clock set back to
  // an earlier weekday begins a new week, too.
  bool sunday = to < from || (to == from && days % 7 > 0);
  return int(std::min<std::int64_t>(std::max<std::int64_t>(days, 0) / 7 + sunday, 2));
}

}  // namespace profile::Calendar
