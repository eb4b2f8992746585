#include <gtest/gtest.h>

#include "engine/core/MathUtil.h"
#include "engine/core/StringUtil.h"
#include "engine/core/TimeUtil.h"
#include "platform/time/Clock.h"

using namespace core;

TEST(StringUtil, SplitsAndReplaces) {
  using Pieces = std::vector<std::string>;
  struct {
    const char* text;
    int limit;
    bool trimmed;
    Pieces pieces;
  } cases[] = {
      {"", 9, false, {}},          {"a,,b", 9, false, {"a", "", "b"}}, {"a,", 9, false, {"a"}},
      {",a", 9, false, {"", "a"}}, {"a,b,c", 1, false, {"a", "b,c"}},  {" a ,\tb\f", 9, true, {"a", "b"}},
      {",,", 9, false, {"", ""}},
  };
  for (auto& c : cases) EXPECT_EQ(StringUtil::splitString(c.text, ",", c.limit, c.trimmed), c.pieces) << c.text;
  EXPECT_EQ(StringUtil::trim(" \t\n"), "");
  EXPECT_EQ(StringUtil::trim("\r a b\f"), "a b");
  EXPECT_EQ(StringUtil::replaceString("aaa", "aa", "a"), "aa");
  EXPECT_EQ(StringUtil::replaceString("x-x-x", "x", "xx", 2), "xx-xx-x");
}

TEST(TimeUtil, FormatsTimesAndCountsDays) {
  struct {
    double seconds;
    const char *hours, *minutes;
  } times[] = {{3725.9, "01:02:05", "02:05"}, {360000, "100:00:00", "00:00"}, {-1, "", ""}, {0, "00:00:00", "00:00"}};
  for (auto& t : times) {
    EXPECT_EQ(TimeUtil::formatTimeString(t.seconds), t.hours);
    EXPECT_EQ(TimeUtil::formatSecondString(t.seconds), t.minutes);
  }
  struct {
    int year, month, days;
  } months[] = {{2000, 2, 29},  {1900, 2, 28}, {2013, 2, 28}, {2012, 2, 29},
                {2013, 12, 31}, {2013, 13, 0}, {2013, 0, 0},  {2013, -1, -1}};
  for (auto& m : months) EXPECT_EQ(TimeUtil::getDaysOfMonth(m.year, m.month), m.days) << m.year << ' ' << m.month;
  auto midnight = TimeUtil::fromLocal({2026, 3, 1});
  EXPECT_FALSE(TimeUtil::isSameDay(midnight - 1, midnight));
  EXPECT_TRUE(TimeUtil::isSameDay(midnight, midnight + 86399999));
}

// On January 31, a date in February must not become one in March. Only fields that the text lacks come from today.
TEST(TimeUtil, ReadsDatesOnAnyDay) {
  platform::Clock::stepByHand();
  platform::Clock::setWall(TimeUtil::fromLocal({2026, 1, 31, 15, 30, 20}));
  for (auto [text, date] :
       {std::pair{"2026,2,5,10,20,30", "2026-02-05 10:20:30"},
        {"2026,2,5,10,20,30,", "2026-02-05 10:20:30"},
        {"2026, 4, 30", "2026-04-30 00:00:00"},
        {"", "2026-01-31 00:00:00"}})
    EXPECT_EQ(TimeUtil::formatDateString(TimeUtil::getDateFromString(text)), date) << text;
}

TEST(MathUtil, ChoosesByWeight) {
  EXPECT_EQ(MathUtil::RandomRelativeRatio(std::vector<int>()), -1);
  EXPECT_EQ(MathUtil::RandomRelativeRatio(std::vector{0, 0}), -1);
  EXPECT_EQ(MathUtil::getRandomIntByRange(5, 5), 5);
  std::map<int, int> drawn;
  for (int i = 0; i < 4000; ++i) ++drawn[MathUtil::RandomRelativeRatio(std::vector{1, 0, 3})];
  EXPECT_NEAR(drawn[0], 1000, 150);
  EXPECT_EQ(drawn[1], 0);
}
