#pragma once
// Replaces values with odd ones, such as a hostile player might send.
#include <functional>

#include "base/Value.h"

// Calls `use` with many variants of `value`. In each of them, either the whole or one value inside it is replaced with
// an odd value.
inline void vary(const base::Value& value, const std::function<void(const base::Value&)>& use) {
  static const base::Value oddValues[] = {
      {},
      "",
      "abc",
      "../../x",
      std::string(300, 'x'),
      -1,
      0,
      2147483647,
      -2147483648,
      1e300,
      -1e300,
      "1e9",
      true,
      "7",
      base::Value::list({7}),
      50001,
      131,
      base::Value::record({{"type", 3}})};
  for (const base::Value& other : oddValues) use(other);
  auto with = [&](auto index) {
    return [&, index](const base::Value& other) {
      base::Value copy = value;
      copy.set(index, other);
      use(copy);
    };
  };
  for (std::size_t i = 0; value.isList() && i < value.size(); ++i) vary(value.at(i), with(i));
  for (const auto& [key, field] : value.fields()) vary(field, with(std::string_view(key)));
}
