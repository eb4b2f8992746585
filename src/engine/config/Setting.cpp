/*
 * Fills the fields of a settings table from an XML document. `apply` looks up each key, lets the
 * rule decide about missing elements, and then converts the text according to the pointer type in
 * the field. `isValue` is a stricter check that changes nothing.
 */
#include "engine/config/Setting.h"

#include <charconv>
#include <cmath>

#include "base/Numbers.h"

namespace config {
namespace {

using platform::realNumber;

bool readFlag(Rule rule, const std::optional<std::string>& text) {
  if (rule == Rule::TrueOnly) return text == "true";
  return !text || (*text != "false" && !text->empty() && realNumber(*text) != 0);
}

// Keeps empty parts and spaces: "a,,b" gives "a", "" and "b". An empty text would give a list with
// one empty entry.
std::vector<std::string> splitAtCommas(std::string_view text) {
  std::vector<std::string> list;
  while (true) {
    std::size_t comma = text.find(',');
    list.emplace_back(text.substr(0, comma));
    if (comma == text.npos) return list;
    text.remove_prefix(comma + 1);
  }
}

}  // namespace

bool isValue(const Setting& setting, const std::string& text) {
  if (std::holds_alternative<bool*>(setting.field)) return text == "true" || text == "false";
  // The type of the argument sets the accepted range, so "-1" passes for signed fields but not for
  // unsigned ones. The whole text must be used up: "12.5" fails at the point.
  auto isWhole = [&](auto number) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
  };
  if (std::holds_alternative<std::int32_t*>(setting.field)) return isWhole(std::int32_t());
  if (std::holds_alternative<std::uint32_t*>(setting.field)) return isWhole(std::uint32_t());
  return true;
}

void apply(std::span<const Setting> settings, const platform::Xml& document) {
  for (const Setting& setting : settings) {
    platform::Xml element = document.child(setting.key);
    std::optional<std::string> text;
    if (element) text = element.text();
    if (!text && setting.rule == Rule::IfPresent) continue;
    if (auto* flag = std::get_if<bool*>(&setting.field)) {
      **flag = readFlag(setting.rule, text);
    } else if (auto* textField = std::get_if<std::string*>(&setting.field)) {
      **textField = text.value_or("");
    } else if (auto* list = std::get_if<std::vector<std::string>*>(&setting.field)) {
      if (!text->empty()) **list = splitAtCommas(*text);
    } else {
      // Negative numbers wrap around in unsigned fields: -1 becomes 4294967295.
      double number = realNumber(text.value_or(""));
      // The number goes through 64 bits first, because converting a negative `double` directly to
      // an unsigned type is undefined. A text of "-1" becomes -1 here and wraps only in the last
      // cast.
      auto whole = std::isnan(number) ? 0 : base::truncate<std::int64_t>(number);
      if (auto* signedField = std::get_if<std::int32_t*>(&setting.field))
        **signedField = base::truncate<std::int32_t>(double(whole));
      else
        **std::get_if<std::uint32_t*>(&setting.field) = std::uint32_t(whole);
    }
  }
}

}  // namespace config
