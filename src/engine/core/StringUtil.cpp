/*
 * Plain helpers on strings that keep no state. Those that search work on a `string_view`, which is
 * shortened from the front as pieces are consumed, so the source text is never changed.
 */
#include "engine/core/StringUtil.h"

namespace core::StringUtil {

constexpr std::string_view kWhite = " \t\r\n\f";

bool isWhitespace(char character) { return kWhite.find(character) != kWhite.npos; }

std::string trim(std::string_view text) {
  auto first = text.find_first_not_of(kWhite);
  if (first == text.npos) return "";
  return std::string(text.substr(first, text.find_last_not_of(kWhite) - first + 1));
}

// The search goes on behind each match, so inserted text isn't searched again: replacing "a" by
// "aa" ends. An empty `search` returns the text unchanged.
std::string replaceString(std::string_view text, std::string_view search, std::string_view replacement, int limit) {
  std::string result;
  while (limit-- > 0 && !search.empty()) {
    auto found = text.find(search);
    if (found == text.npos) break;
    result.append(text.substr(0, found)).append(replacement);
    text.remove_prefix(found + search.size());
  }
  return result.append(text);
}

std::string arrayToString(const std::vector<std::string>& pieces, std::string_view separator) {
  std::string text;
  for (const std::string& piece : pieces) {
    // Compares addresses, not contents, so a later piece that equals the first one still gets its
    // separator.
    if (&piece != &pieces.front()) text += separator;
    text += piece;
  }
  return text;
}

std::vector<std::string> splitString(std::string_view text, std::string_view separator, int limit, bool trimmed) {
  std::vector<std::string> pieces;
  while (!text.empty()) {
    // Once the limit is used up, the rest becomes one piece: "a,b,c" with limit 1 gives "a" and
    // "b,c". An empty separator gives the whole text.
    auto end = limit-- > 0 && !separator.empty() ? text.find(separator) : text.npos;
    std::string_view piece = text.substr(0, end);
    pieces.push_back(trimmed ? trim(piece) : std::string(piece));
    if (end == text.npos) break;
    text.remove_prefix(end + separator.size());
  }
  return pieces;
}

}  // namespace core::StringUtil
