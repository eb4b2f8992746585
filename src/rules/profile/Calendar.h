#pragma once
// The profile's time: the game service's clock on the device's calendar. Weeks begin on Sunday at midnight.
#include <cstdint>
#include <string>

namespace profile::Calendar {

std::int64_t getServerTime();  // whole seconds; the device's own clock until the service has answered
inline std::int64_t milliseconds() { return getServerTime() * 1000; }
// While one lives, time stands at its second.
struct Moment {
  explicit Moment(std::int64_t second);
  ~Moment();
  Moment(const Moment&) = delete;
  std::int64_t before;
};
void setServerOffset(std::int64_t seconds);

std::string dateText();  // today, "2031-3-7"
bool isToday(std::int64_t milliseconds);
int week(std::int64_t milliseconds);                   // its number
int weeksPassed(std::int64_t last, std::int64_t now);  // 0, 1, or 2 for two and more; ms

}  // namespace profile::Calendar
