/*
 * Converts between ms since 1970 and the calendar fields of the local time zone, and formats or
 * parses such values. `localDate` and `fromLocal` are the two directions of the conversion.
 * Comparing days, formatting a date and reading one from a table all go through them, so they
 * agree on the time zone.
 */
#include "engine/core/TimeUtil.h"

#include <fmt/format.h>
#include <ctime>

#include "base/Numbers.h"
#include "engine/core/StringUtil.h"
#include "platform/time/Clock.h"

namespace core::TimeUtil {

LocalDate localDate(std::int64_t milliseconds) {
  // Rounds down, also before 1970: -1 ms becomes second -1, not 0. Plain division would round
  // towards zero.
  std::time_t seconds = milliseconds / 1000 - (milliseconds % 1000 < 0);
  std::tm t{};
  localtime_r(&seconds, &t);
  return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec, t.tm_wday};
}

std::int64_t fromLocal(const LocalDate& date) {
  std::tm t{};
  t.tm_year = date.year - 1900;
  t.tm_mon = date.month - 1;
  t.tm_mday = date.day;
  t.tm_hour = date.hour;
  t.tm_min = date.minute;
  t.tm_sec = date.second;
  // This is much faster than `mktime`, which checks the time zone's file in each call. That matters because the game's
  // tables contain many dates.
  const std::time_t asUTC = timegm(&t);
  auto offset = [](std::time_t at) {
    std::tm local{};
    return localtime_r(&at, &local)->tm_gmtoff;
  };
  // The offset has to be that of the wanted moment, which isn't known yet, so it is approached in
  // two steps. Take a zone that changes from +1 to +2 hours at 01:00 UTC, and the local time 01:30
  // on that day. Read as UTC, 01:30 has offset +2, which gives 23:30. The offset there is +1, so
  // the result is 00:30 UTC, which is right. A single step would be an hour off.
  return std::int64_t(asUTC - offset(asUTC - offset(asUTC))) * 1000;
}

std::int64_t getCurLocalTimeSecond() { return platform::Clock::wall() / 1000; }

// Compares calendar days in local time, so 23:59 and 00:01 of the next day differ, though only two
// minutes lie between them.
bool isSameDay(std::int64_t a, std::int64_t b) {
  LocalDate first = localDate(a), second = localDate(b);
  return first.year == second.year && first.month == second.month && first.day == second.day;
}

int getDaysOfMonth(int year, int month) {
  if (year < 0 || month < 0) return -1;
  if (month == 0 || month > 12) return 0;
  bool leap = (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
  constexpr int kDays[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
  return month == 2 && leap ? 29 : kDays[month - 1];
}

std::string formatTimeInt(int number) { return fmt::format("{}{}", number >= 0 && number <= 9 ? "0" : "", number); }

std::string formatSecondString(double seconds) {
  if (seconds < 0) return "";
  auto whole = base::truncate<std::int64_t>(seconds);
  // Minutes start again at 0 after each hour: 3725 seconds give "02:05". `formatTimeString` puts
  // the hours in front, "01:02:05". Fractions are cut off, so 59.9 gives "00:59".
  return fmt::format("{:02}:{:02}", whole / 60 % 60, whole % 60);
}

std::string formatTimeString(double seconds) {
  if (seconds < 0) return "";
  return fmt::format("{:02}:{}", base::truncate<std::int64_t>(seconds) / 3600, formatSecondString(seconds));
}

std::string formatDateString(std::int64_t milliseconds) {
  LocalDate d = localDate(milliseconds);
  return fmt::format("{}-{:02}-{:02} {:02}:{:02}:{:02}", d.year, d.month, d.day, d.hour, d.minute, d.second);
}

std::int64_t getDateFromString(std::string_view text) {
  LocalDate date = localDate(platform::Clock::wall());
  date.hour = date.minute = date.second = 0;
  int* fields[] = {&date.year, &date.month, &date.day, &date.hour, &date.minute, &date.second};
  std::size_t index = 0;
  for (const std::string& piece : StringUtil::splitString(text, ",", StringUtil::kNoLimit, true)) {
    if (index == std::size(fields)) break;
    // An empty piece keeps today's value but still uses up its field: "2024,5,,8" means 8:00 in
    // May 2024, on today's day of the month. Pieces after the sixth are ignored.
    if (!piece.empty()) *fields[index] = std::atoi(piece.c_str());
    ++index;
  }
  return fromLocal(date);
}

}  // namespace core::TimeUtil
