#pragma once
// What players call themselves.
#include <string>

inline std::string oddName(int number) {
  static const char* const kNames[] = {
      "Mister Bling",
      "The Honourable Professor Doctor Bartholomew Featherstonehaugh",
      "🌸🐛🌸",
      "عبد الرحمن",
      "维布鲁克的好朋友",
      "벨브룩의 친구들",
      "יעל",
      "Łucja Żółć ❤"};
  return kNames[std::size_t(number) % std::size(kNames)];
}
