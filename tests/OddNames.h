#pragma once
// Unusual names of players: long ones, emoji, and several scripts.
#include <string>

inline std::string oddName(int number) {
  static const char* const kNames[] = {
      "Mister Bling",
      "The Honourable Professor Doctor Bartholomew Featherstonehaugh",
      "🌸🐛🌸",
      "عبد الرحمن",
      "维布鲁克诊所里最好的朋友",
      "벨브룩병원의가장좋은친구",
      "יעל",
      "Łucja Żółć ❤"};
  return kNames[std::size_t(number) % std::size(kNames)];
}
