#pragma once
// The languages in which the game exists. Each has a column in most tables in `content/texts/`, and rows in
// `arrays.tsv`.
#include <algorithm>
#include <iterator>
#include <string_view>

namespace texts {

inline constexpr const char* kLanguages[] = {"en", "cn", "kr"};
inline constexpr int kLanguageCount = int(std::size(kLanguages));

// Returns the index in `kLanguages`, or -1.
constexpr int languageIndex(std::string_view code) {
  auto found = std::ranges::find(kLanguages, code);
  return found == std::end(kLanguages) ? -1 : int(found - kLanguages);
}

}  // namespace texts
