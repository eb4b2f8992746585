#pragma once
// Configuration files: one child element of the root for each key, its text the value. Each class keeps its keys as a
// table of rows: name, field, and the rule by which the field is read.
#include <cstdint>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "platform/data/Xml.h"

namespace config {

enum class Rule {
  Present,   // set only when the element exists
  Always,    // an absent element gives the empty text, or 0
  Truth,     // flags: false for "false", "" and what reads as 0, else true; absent too
  TrueOnly,  // flags: true for "true" alone
};

struct Setting {
  using Field = std::variant<std::string*, std::int32_t*, std::uint32_t*, bool*, std::vector<std::string>*>;
  const char* key;
  Field field;
  Rule rule = Rule::Present;
  bool ifPresent = false;  // a flag that keeps its default when the element is absent
};

void apply(std::span<const Setting> settings, const platform::Xml& document);

}  // namespace config
