#pragma once
// Dates in the device's time zone. Times are in ms since 1970, unless the name says seconds.
#include <cstdint>
#include <string>
#include <string_view>

namespace core::TimeUtil {

struct LocalDate {  // months are counted from 1; weekday 0 is Sunday
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, weekday = 0;
};
LocalDate localDate(std::int64_t milliseconds);
std::int64_t fromLocal(const LocalDate& date);

std::int64_t getCurLocalTimeSecond();
bool isSameDay(std::int64_t a, std::int64_t b);
int getDaysOfMonth(int year, int month);  // -1 if year or month is negative, 0 if the month doesn't exist

std::string formatTimeString(double seconds);             // hh:mm:ss; "" for a negative value
std::string formatSecondString(double seconds);           // mm:ss, without the hours
std::string formatDateString(std::int64_t milliseconds);  // yyyy-mm-dd hh:mm:ss
std::string formatTimeInt(int number);                    // at least two digits; currently unused

// Reads "year,month,day,hour,minute,second". Missing parts are taken from today at 0:00.
std::int64_t getDateFromString(std::string_view text);

}  // namespace core::TimeUtil
