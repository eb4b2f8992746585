#pragma once
// Helpers for strings. White space means space, tab, carriage return, line feed and form feed.
#include <limits>
#include <string>
#include <string_view>
#include <vector>

namespace core::StringUtil {

constexpr int kNoLimit = std::numeric_limits<int>::max();

bool isWhitespace(char character);
std::string trim(std::string_view text);
std::string replaceString(
    std::string_view text, std::string_view search, std::string_view replacement, int limit = kNoLimit);
std::string arrayToString(const std::vector<std::string>& pieces, std::string_view separator = ",");
// Splits at the first `limit` separators. A separator at the very end adds no empty piece.
std::vector<std::string> splitString(
    std::string_view text, std::string_view separator, int limit = kNoLimit, bool trimmed = false);

}  // namespace core::StringUtil
