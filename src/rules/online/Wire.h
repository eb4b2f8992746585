#pragma once
// The format of requests and replies, for both the game and its service. Requests are forms with a signature, and
// replies are encrypted JSON objects, except for those with the flag `Plain`.
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/Value.h"
#include "engine/core/GameKey.h"

namespace online {

using Fields = std::vector<std::pair<std::string, std::string>>;

// Splits a text wherever `separator` occurs. Leaves out empty parts.
std::vector<std::string_view> split(std::string_view text, char separator = ' ');
// Returns the signature for the values of these fields, in this order.
std::string sign(const Fields& fields);
const std::string& field(const Fields& fields, std::string_view name);  // "" when absent
std::string randomId();  // 32 random hexadecimal digits, which nobody can guess
Fields readForm(std::string_view body);
// Returns the value at a path such as "image.url" or "friends.0.name", where 0 is the first item of a list. "" returns
// the whole value.
base::Value find(const base::Value& in, std::string_view path);

// Compresses a text with zlib, encrypts it with XXTEA, and encodes it as Base64. `xxteaDecode` does the reverse, and
// returns nothing if a step fails.
std::string xxteaEncode(std::string_view text, std::string_view key = core::GameKey);
std::optional<std::string> xxteaDecode(std::string_view text, std::string_view key = core::GameKey);

}  // namespace online
