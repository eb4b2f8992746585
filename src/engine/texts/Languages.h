#pragma once
// The languages that the game speaks. Each has a column in the tables of texts.
#include <algorithm>
#include <iterator>
#include <string_view>

namespace texts {

inline constexpr const char* kLanguages[] = {"en", "cn", "kr"};
inline constexpr int kLanguageCount = int(std::size(kLanguages));

// -1: none of them.
constexpr int languageNamed(std::string_view code) {
  auto found = std::ranges::find(kLanguages, code);
  return found == std::end(kLanguages) ? -1 : int(found - kLanguages);
}

}  // namespace texts
