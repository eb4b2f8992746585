#pragma once
// Reads configuration files, in which each child element of the root is a setting: its name is the key, its text the
// value. Each configuration class lists its settings in a table, with the field to fill and the rule for reading it.
#include <cstdint>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "platform/data/Xml.h"

namespace config {

enum class Rule {
  IfPresent,        // a missing element leaves the field unchanged; flags are read like `TrueUnlessFalse`
  Always,           // a missing element sets the field to "" or 0
  TrueUnlessFalse,  // for flags: "false", "" and 0 mean false; anything else, or a missing element, means true
  TrueOnly,         // for flags: only "true" means true
};

struct Setting {
  using Field = std::variant<std::string*, std::int32_t*, std::uint32_t*, bool*, std::vector<std::string>*>;
  const char* key;
  Field field;
  Rule rule = Rule::IfPresent;
};

// The settings that the game reads from config.xml, version.xml, ratebox.xml and dynamic.xml.
std::span<const Setting> configSettings();
std::span<const Setting> versionSettings();
std::span<const Setting> rateBoxSettings();
std::span<const Setting> dynamicSettings();

void apply(std::span<const Setting> settings, const platform::Xml& document);
// Whether a text is a usual value of the setting: "true" or "false" for flags, and a whole number for numbers. `apply`
// accepts any text, but may read another value than the author meant.
bool isValue(const Setting& setting, const std::string& text);

}  // namespace config
