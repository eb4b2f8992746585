#pragma once
// How requests and their answers travel: a signed form there, an enciphered JSON object back. Both sides of it.
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/Value.h"
#include "engine/core/GameKey.h"

namespace online {

using Fields = std::vector<std::pair<std::string, std::string>>;

// The words between the gaps, without empty ones.
std::vector<std::string_view> words(std::string_view text, char gap = ' ');
// The signature over the values of the fields, in this order.
std::string sign(const Fields& fields);
const std::string& field(const Fields& fields, std::string_view name);  // "" when absent
std::string uniqueNumber();                                             // 32 hexadecimal digits, which nobody can guess
Fields readForm(std::string_view body);
// What stands in an answer at "image.url": level by level, "0" the first of a list, "" the whole.
base::Value find(const base::Value& in, std::string_view path);

// Text → zlib → XXTEA → Base64, and back. Nothing when any step fails.
std::string xxteaEncode(std::string_view text, std::string_view key = core::GameKey);
std::optional<std::string> xxteaDecode(std::string_view text, std::string_view key = core::GameKey);

}  // namespace online
