#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace platform {

// Nothing when the text is not JSON; a Value of none when it is `null`. Members keep their order, integers are exact
// in 64 bits, and every call gives fresh values.
std::optional<base::Value> parseJson(std::string_view text);

// The same record gives the same text: insertion order, no blanks, whole numbers without ".0". Nothing when the
// value holds what JSON cannot write (an object, a number that is none).
std::optional<std::string> writeJson(const base::Value& value);

}  // namespace platform
