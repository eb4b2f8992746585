#pragma once
// The profile's time: the game service's clock on the device's calendar. Weeks begin on Sunday at midnight.
#include <cstdint>
#include <optional>
#include <string>

namespace profile::Calendar {

// Whole seconds. Once the service has told its time, they count on from there, and the device's clock can be set as one
// likes; until then it is what there is.
std::int64_t getServerTime();
inline std::int64_t milliseconds() { return getServerTime() * 1000; }
// While one lives, time stands at its second.
struct Moment {
  explicit Moment(std::int64_t second);
  ~Moment();
  Moment(const Moment&) = delete;
  std::int64_t before;
};
// What to add to the seconds since the device was switched on, to get the service's time.
void setServerOffset(std::optional<std::int64_t> seconds);

std::string dateText();  // today, "2031-3-7"
bool isToday(std::int64_t milliseconds);
int week(std::int64_t milliseconds);                   // the number of the week in which this moment lies
int weeksPassed(std::int64_t last, std::int64_t now);  // 0, 1, or 2 for two and more; ms

}  // namespace profile::Calendar
