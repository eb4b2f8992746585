#pragma once
// Dates on the device's own calendar. Times are ms since the epoch unless a name says seconds.
#include <cstdint>
#include <string>
#include <string_view>

namespace core::TimeUtil {

struct LocalDate {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, weekday = 0;  // month 1 to 12, Sunday is 0
};
LocalDate localDate(std::int64_t milliseconds);
std::int64_t fromLocal(const LocalDate& date);

std::int64_t getCurLocalTimeSecond();
bool isSameDay(std::int64_t a, std::int64_t b);
int getDaysOfMonth(int year, int month);  // -1 for a negative year or month, 0 for a month that is none

std::string formatTimeString(double seconds);             // hh:mm:ss; "" for a negative value
std::string formatSecondString(double seconds);           // mm:ss within the hour
std::string formatDateString(std::int64_t milliseconds);  // yyyy-mm-dd hh:mm:ss
std::string formatTimeInt(int number);                    // two digits at least; not called by the game today

// From "year,month,day,hour,minute,second", with or without a closing comma. Missing dates are today's, missing times
// 0.
std::int64_t getDateFromString(std::string_view text);

}  // namespace core::TimeUtil
