/*
 * Reads a request's text fields, cutting excessive numbers and lists down instead of refusing
 * them.
 */
#include "service/Call.h"

#include <algorithm>

namespace service {

using base::Value;

bool Call::has(std::string_view name) const {
  // Only names are compared, so a field with empty text counts too.
  return std::ranges::find(fields, name, &online::Fields::value_type::first) != fields.end();
}

int Call::number(std::string_view name, int min, int max) const {
  // Clamps before narrowing to `int`, so huge numbers can't wrap. With `min` 1, "abc" gives 1, not
  // 0.
  return int(std::clamp<std::int64_t>(Value(text(name)).integer(), min, max));
}

std::vector<std::int64_t> Call::numbers(std::string_view name) const {
  constexpr std::size_t kMaxNumbers = 100;
  std::vector<std::int64_t> all;
  for (std::string_view part : online::split(text(name), ','))
    if (all.size() < kMaxNumbers) all.push_back(Value(part).integer());
  return all;
}

}  // namespace service
