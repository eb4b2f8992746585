/*
 * Converts JSON text to a `Value` and back. For reading, the parser reports each element to
 * `Builder`, which keeps the open lists and records on a stack and ends the parse by returning
 * false. For writing, `write`, `writeList` and `writeRecord` call each other and append to one
 * string. A false result travels up through them, and `writeJson` then drops the partial text.
 */
#include "platform/data/Json.h"

#include <fmt/format.h>

#include <cmath>
#include <nlohmann/json.hpp>

#include "platform/data/Text.h"

namespace platform {
namespace {

using base::Value;

// Builds a `Value` while the text is parsed. A list or record is added to its parent once it is complete.
class Builder : public nlohmann::json_sax<nlohmann::json> {
 public:
  bool null() override { return add({}); }
  bool boolean(bool value) override { return add(value); }
  bool number_integer(number_integer_t value) override { return add(value); }
  bool number_unsigned(number_unsigned_t value) override {
    // Integers above the signed 64-bit range become doubles and can lose digits:
    // 18446744073709551615 turns into 18446744073709551616.
    return add(value > std::uint64_t(INT64_MAX) ? Value(double(value)) : Value(value));
  }
  bool number_float(number_float_t value, const string_t&) override { return add(value); }
  bool string(string_t& value) override { return add(std::move(value)); }
  bool binary(binary_t&) override { return false; }
  bool start_object(std::size_t) override { return open(Value::record()); }
  bool start_array(std::size_t) override { return open(Value::list()); }
  bool end_object() override { return close(); }
  bool end_array() override { return close(); }
  bool key(string_t& name) override {
    // The name waits in its own level until the value is complete. A nested record has another
    // level, so its keys don't overwrite this one.
    levels_.back().key = std::move(name);
    return true;
  }
  bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception&) override { return false; }

  Value result;

 private:
  static constexpr std::size_t kMaxDepth = 200;  // limits nesting, since the input is untrusted
  struct Level {
    Value value;
    std::string key;
  };

  // Without an open level, the value is the whole document. Otherwise it goes to the innermost
  // list, or to the innermost record under the key that was read last.
  bool add(Value value) {
    if (levels_.empty())
      result = std::move(value);
    else if (levels_.back().value.isList())
      levels_.back().value.push(std::move(value));
    else
      levels_.back().value.set(levels_.back().key, std::move(value));
    return true;
  }
  bool open(Value value) {
    levels_.push_back({std::move(value), {}});
    // The new level is already counted here, so 199 nested levels pass and the 200th ends the
    // parse.
    return levels_.size() < kMaxDepth;
  }
  bool close() {
    // The level must be gone before `add` runs, since `add` puts the value into the last level,
    // which is then the parent.
    Value complete = std::move(levels_.back().value);
    levels_.pop_back();
    return add(std::move(complete));
  }
  std::vector<Level> levels_;
};

void writeText(std::string& out, const std::string& text) {
  out += '"';
  for (char c : utf8(codePoints(text))) {  // replaces invalid UTF-8, since parsers would reject the whole document
    switch (c) {
      case '"':
        out += "\\\"";
        break;
      case '\\':
        out += "\\\\";
        break;
      case '\n':
        out += "\\n";
        break;
      case '\r':
        out += "\\r";
        break;
      case '\t':
        out += "\\t";
        break;
      default:
        if (static_cast<unsigned char>(c) < 0x20)
          out += fmt::format("\\u{:04x}", c);
        else
          out += c;
    }
  }
  out += '"';
}

bool write(std::string& out, const Value& value);

bool writeList(std::string& out, const Value& list) {
  out += '[';
  for (auto& item : list.items()) {
    // The last character tells whether this is the first item. No complete value ends in an
    // opening bracket, so after an item the comma is always added.
    if (out.back() != '[') out += ',';
    if (!write(out, item)) return false;
  }
  out += ']';
  return true;
}

bool writeRecord(std::string& out, const Value& record) {
  out += '{';
  for (auto& [key, field] : record.fields()) {
    if (out.back() != '{') out += ',';
    writeText(out, key);
    out += ':';
    if (!write(out, field)) return false;
  }
  out += '}';
  return true;
}

bool write(std::string& out, const Value& value) {
  switch (value.type()) {
    case Value::Type::None:
      out += "null";
      return true;
    case Value::Type::Boolean:
    case Value::Type::Integer:
      out += value.text();
      return true;
    case Value::Type::Real:
      out += value.text();
      // JSON has no form for infinity and NaN. The text that was just added doesn't matter, since
      // the caller drops it.
      return std::isfinite(value.real());
    case Value::Type::Text:
      writeText(out, value.text());
      return true;
    case Value::Type::Date:
      // A date becomes a plain number, so `parseJson` gives back an integer and not a date.
      out += std::to_string(value.date().milliseconds);
      return true;
    case Value::Type::List:
      return writeList(out, value);
    case Value::Type::Record:
      return writeRecord(out, value);
    case Value::Type::Object:
      return false;
  }
  return false;
}

}  // namespace

std::optional<Value> parseJson(std::string_view text) {
  Builder builder;
  // The parser returns false as soon as a callback does, so invalid text and too deep nesting both
  // end here.
  if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return std::nullopt;
  return builder.result;
}

std::optional<std::string> writeJson(const Value& value) {
  std::string text;
  if (!write(text, value)) return std::nullopt;
  return text;
}

}  // namespace platform
