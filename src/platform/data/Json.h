#pragma once
// The format of saved profiles, and of most messages between the game and servers.
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace platform {

// Returns nothing if the text isn't valid JSON or is nested too deeply, and an empty `Value` for `null`. Members keep
// their order, and signed 64-bit integers are exact.
std::optional<base::Value> parseJson(std::string_view text);

// Writes members in their order, without blanks, and whole numbers without ".0". Returns nothing if the value contains
// a `base::Object`, or a number that is infinite or NaN.
std::optional<std::string> writeJson(const base::Value& value);

}  // namespace platform
