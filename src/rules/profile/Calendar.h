#pragma once
// Time and date for daily and weekly events. The time comes from the game service, the time zone from the device. Weeks
// begin on Sunday at 0:00.
#include <cstdint>
#include <optional>
#include <string>

namespace profile::Calendar {

// The current time in seconds. Once the service has sent its time, this continues from there, even if the player
// changes the device's clock. Until then it is the time of that clock.
std::int64_t getServerTime();
inline std::int64_t milliseconds() { return getServerTime() * 1000; }
// While an object of this type exists, `getServerTime` returns the given time.
struct FrozenTime {
  explicit FrozenTime(std::int64_t second);
  ~FrozenTime();
  FrozenTime(const FrozenTime&) = delete;
  std::int64_t before;
};
// Sets the service's time minus the time since the device was started. Without a value, the device's clock is used.
void setServerOffset(std::optional<std::int64_t> seconds);

std::string dateText();  // today's date, such as "2031-3-7"
bool isToday(std::int64_t milliseconds);
int week(std::int64_t milliseconds);                   // a consecutive number for each week
int weeksPassed(std::int64_t last, std::int64_t now);  // both in ms; returns 0, 1, or 2 for two weeks or more

}  // namespace profile::Calendar
