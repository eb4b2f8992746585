/*
 * Converts between the texts that are sent or stored and the values that the program works with.
 * `readForm` turns a form body into an ordered list of fields, which `field` searches by name and
 * `sign` reads in order. `find` follows a path through nested values with the help of `split`.
 * `xxteaEncode` and `xxteaDecode` apply the same three steps in opposite order.
 */
#include "rules/online/Wire.h"

#include <fmt/format.h>

#include <algorithm>
#include <random>

#include "engine/core/Base64.h"
#include "engine/core/XXTEA.h"
#include "platform/data/Archive.h"
#include "platform/data/Text.h"

namespace online {

// Leaves out empty words, so "a..b" gives "a" and "b". The results point into `text`, which must
// outlive them.
std::vector<std::string_view> split(std::string_view text, char separator) {
  std::vector<std::string_view> all;
  while (!text.empty()) {
    std::string_view word = text.substr(0, text.find(separator));
    if (!word.empty()) all.push_back(word);
    // The last word has no separator after it: for "ab", 3 characters would be removed from 2
    // without the limit.
    text.remove_prefix(std::min(text.size(), word.size() + 1));
  }
  return all;
}

// Takes random numbers from the system. Pseudo-random ones could be the same on two devices.
std::string randomId() {
  std::random_device source;
  return fmt::format("{:08x}{:08x}{:08x}{:08x}", source(), source(), source(), source());
}

// Only the values count, in the order of the list; the names don't change the signature.
std::string sign(const Fields& fields) {
  std::string text;
  for (const auto& [name, value] : fields) text += value;
  return platform::md5(text.append(core::GameKey));
}

// Returns the first match. A missing field can't be told from an empty one.
const std::string& field(const Fields& fields, std::string_view name) {
  static const std::string none;
  auto found = std::ranges::find(fields, name, &Fields::value_type::first);
  return found == fields.end() ? none : found->second;
}

Fields readForm(std::string_view body) {
  constexpr std::size_t kMaxFields = 64;  // more than any request has
  Fields fields;
  while (!body.empty() && fields.size() < kMaxFields) {
    std::string_view pair = body.substr(0, body.find('&'));
    body.remove_prefix(std::min(body.size(), pair.size() + 1));
    if (pair.empty()) continue;
    // Pairs are divided before decoding, so an encoded "&" or "=" stays part of its value. "a=b=c"
    // gives "a" and "b=c"; "a" alone gives an empty value.
    std::size_t end = std::min(pair.find('='), pair.size());
    fields.emplace_back(
        platform::formDecode(pair.substr(0, end)), platform::formDecode(pair.substr(std::min(end + 1, pair.size()))));
  }
  return fields;
}

base::Value find(const base::Value& in, std::string_view path) {
  base::Value found = in;
  for (std::string_view step : split(path, '.')) {
    base::Value next = found.isList() ? found.at(std::size_t(base::Value(step).integer())) : found[step];
    found = next;
  }
  return found;
}

std::string xxteaEncode(std::string_view text, std::string_view key) {
  // Compression comes first, since encrypted data hardly gets smaller.
  return core::Base64::encodeByteArray(core::XXTEA::encrypt(platform::deflateZlib(base::asBytes(text)), key));
}

std::optional<std::string> xxteaDecode(std::string_view text, std::string_view key) {
  constexpr std::size_t kMaxSize = 16u << 20;
  auto packed = core::XXTEA::decrypt(core::Base64::decodeToByteArray(text), key);
  auto plain = packed ? platform::inflateZlib(*packed, kMaxSize) : std::nullopt;
  if (!plain) return std::nullopt;
  return std::string(base::asText(*plain));
}

}  // namespace online
