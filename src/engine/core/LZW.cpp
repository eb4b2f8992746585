/*
 * Compresses a text by replacing repeated phrases with single codes, and restores it. Codes below
 * 256 stand for the characters themselves, higher ones for phrases. The dictionary isn't stored:
 * both directions build it from the data in the same order, so their rules for adding phrases must
 * stay the same.
 */
#include "engine/core/LZW.h"

#include <map>
#include <vector>

#include "platform/data/Text.h"

namespace core {
namespace {

constexpr char32_t kFirstFree = 256;
constexpr char32_t kLimit = 0xD800;  // the first surrogate, which UTF-8 can't encode: the dictionary stops here
constexpr std::size_t kLongestText = 1 << 20;

}  // namespace

std::string LZW::compress(std::string_view text) {
  // The dictionary: code of a phrase, and the character that follows it → code of both together.
  std::map<std::pair<char32_t, char32_t>, char32_t> phrases;
  std::u32string codes;
  for (char32_t character : platform::codePoints(text)) {
    if (character >= kFirstFree) return {};
    if (codes.empty()) {
      codes += character;
      continue;
    }
    // The last code stands for the phrase matched so far. It is replaced in place as long as a
    // longer phrase is known.
    auto known = phrases.find({codes.back(), character});
    if (known != phrases.end()) {
      codes.back() = known->second;
      continue;
    }
    if (kFirstFree + phrases.size() < kLimit)
      phrases.emplace(std::pair(codes.back(), character), kFirstFree + char32_t(phrases.size()));
    codes += character;
  }
  return platform::utf8(codes);
}

std::optional<std::string> LZW::decompress(std::string_view text) {
  std::vector<std::u32string> phrases;
  std::u32string result, last;
  for (char32_t code : platform::codePoints(text)) {
    std::u32string entry;
    // A code may name the phrase that is only completed in this step: "aaa" becomes `a`, 256, and
    // 256 is read as `last` plus its first character, "aa".
    if (code < kFirstFree)
      entry = code;
    else if (code - kFirstFree < phrases.size())
      entry = phrases[code - kFirstFree];
    else if (code - kFirstFree == phrases.size() && !last.empty())
      entry = last + last.front();
    else
      return std::nullopt;
    if (result.size() + entry.size() > kLongestText) return std::nullopt;
    result += entry;
    if (!last.empty() && kFirstFree + phrases.size() < kLimit) phrases.push_back(last + entry.front());
    last = std::move(entry);
  }
  return platform::utf8(result);
}

}  // namespace core
