/*
 * Keeps lists and records behind shared references and copies them only before a change. Reads go
 * through `items`, `fields`, `at` and `[]`, which return a static empty object when nothing fits.
 * Changes to a list or record first pass through `ownList` or `ownRecord`, which give this value
 * content of its own. Larger records also have an index, which must be kept in step with their
 * fields.
 */
#include "base/Value.h"

#include <charconv>
#include <map>

#include "base/Numbers.h"

namespace base {
namespace {
constexpr std::size_t kMinIndexedFields = 16;  // smaller records are searched just as fast without an index
const Value kNone;
}  // namespace

struct Value::List : Object {
  std::vector<Value> items;
};

struct Value::Record : Object {
  std::vector<Field> fields;
  // The index of each field by its key, only for large records. Not a hash table, since keys come from outside: an
  // attacker could choose keys that all have the same hash.
  std::map<std::string, std::size_t, std::less<>> fieldIndices;

  // Returns the position of the field, or `fields.size()` if the key is missing.
  std::size_t find(std::string_view key) const {
    if (!fieldIndices.empty()) {
      auto fieldIndex = fieldIndices.find(key);
      return fieldIndex == fieldIndices.end() ? fields.size() : fieldIndex->second;
    }
    std::size_t i = 0;
    while (i < fields.size() && fields[i].first != key) ++i;
    return i;
  }
  void index() {
    fieldIndices.clear();
    if (fields.size() >= kMinIndexedFields)
      for (std::size_t i = 0; i < fields.size(); ++i) fieldIndices.emplace(fields[i].first, i);
  }
  // For a missing key, `find` returns `fields.size()`, which is the position that the appended
  // field takes. With 15 fields, a new key gets position 15 and `index` builds the whole map; the
  // next new key only adds its own entry with 16.
  void set(std::string_view key, Value value) {
    std::size_t fieldIndex = find(key);
    if (fieldIndex < fields.size()) {
      fields[fieldIndex].second = std::move(value);
      return;
    }
    fields.emplace_back(key, std::move(value));
    if (!fieldIndices.empty())
      fieldIndices.emplace(key, fieldIndex);
    else if (fields.size() == kMinIndexedFields)
      index();
  }
};

const Value::List& Value::listData() const { return static_cast<List&>(*std::get<ListRef>(data_).data); }
const Value::Record& Value::recordData() const { return static_cast<Record&>(*std::get<RecordRef>(data_).data); }

Value Value::list(std::initializer_list<Value> items) { return list(std::vector<Value>(items)); }

Value Value::list(std::vector<Value> items) {
  Value value;
  value.ownList().items = std::move(items);
  return value;
}

Value Value::record(std::initializer_list<Field> fields) {
  Value value;
  Record& record = value.ownRecord();
  for (auto& [key, field] : fields) record.set(key, field);
  return value;
}

bool Value::boolean(bool fallback) const {
  if (auto* flag = std::get_if<bool>(&data_)) return *flag;
  if (isNumber()) return real() != 0;
  return fallback;
}

std::int64_t Value::integer(std::int64_t fallback) const {
  switch (type()) {
    case Type::Boolean:
      return std::get<bool>(data_);
    case Type::Integer:
      return std::get<std::int64_t>(data_);
    case Type::Real:
      return truncate<std::int64_t>(std::get<double>(data_));
    case Type::Text: {
      auto& text = std::get<std::string>(data_);
      std::int64_t whole = 0;
      // Whole numbers are parsed directly because `double` would change large ones:
      // 9007199254740993 would become 9007199254740992. For "12.7" this parse stops at the point,
      // so `real` reads 12.7 and the result is 12. NaN marks a text that is no number.
      auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), whole);
      if (error == std::errc() && end == text.data() + text.size()) return whole;
      double number = real(std::nan(""));
      return std::isnan(number) ? fallback : truncate<std::int64_t>(number);
    }
    default:
      return fallback;
  }
}

double Value::real(double fallback) const {
  switch (type()) {
    case Type::Boolean:
      return std::get<bool>(data_);
    case Type::Integer:
      return double(std::get<std::int64_t>(data_));
    case Type::Real:
      return std::get<double>(data_);
    case Type::Text: {
      auto& text = std::get<std::string>(data_);
      double number = 0;
      auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
      return error == std::errc() && end == text.data() + text.size() ? number : fallback;
    }
    default:
      return fallback;
  }
}

std::string Value::text(std::string_view fallback) const {
  switch (type()) {
    case Type::Boolean:
      return std::get<bool>(data_) ? "true" : "false";
    case Type::Integer:
      return std::to_string(std::get<std::int64_t>(data_));
    case Type::Real:
      return numberText(std::get<double>(data_));
    case Type::Text:
      return std::get<std::string>(data_);
    default:
      return std::string(fallback);
  }
}

Date Value::date() const {
  if (auto* date = std::get_if<Date>(&data_)) return *date;
  return {integer()};
}

const std::vector<Value>& Value::items() const& {
  static const std::vector<Value> none;
  return isList() ? listData().items : none;
}

const std::vector<Value::Field>& Value::fields() const& {
  static const std::vector<Field> none;
  return isRecord() ? recordData().fields : none;
}

std::size_t Value::size() const { return isList() ? items().size() : fields().size(); }

const Value& Value::at(std::size_t index) const& { return index < items().size() ? items()[index] : kNone; }

const Value& Value::operator[](std::string_view key) const& {
  if (!isRecord()) return kNone;
  const Record& record = recordData();
  std::size_t fieldIndex = record.find(key);
  return fieldIndex < record.fields.size() ? record.fields[fieldIndex].second : kNone;
}

bool Value::has(std::string_view key) const { return isRecord() && recordData().find(key) < fields().size(); }

// The old items are copied before `data_` is replaced, since that may free them. Inner lists stay
// shared until they are changed themselves. A value of another type yields no items here and so
// becomes an empty list.
Value::List& Value::ownList() {
  auto* ref = std::get_if<ListRef>(&data_);
  if (!ref || ref->data->isShared()) {
    auto own = make<List>();
    own->items = items();
    data_ = ListRef{own};
  }
  return const_cast<List&>(listData());
}

Value::Record& Value::ownRecord() {
  auto* ref = std::get_if<RecordRef>(&data_);
  if (!ref || ref->data->isShared()) {
    auto own = make<Record>();
    own->fields = fields();
    // The index isn't copied with the fields, so it has to be rebuilt.
    own->index();
    data_ = RecordRef{own};
  }
  return const_cast<Record&>(recordData());
}

void Value::push(Value value) { ownList().items.push_back(std::move(value)); }

void Value::set(std::size_t index, Value value) {
  auto& items = ownList().items;
  // Setting index 4 in a list of 2 items makes it 5 long; items 2 and 3 are none.
  if (index >= items.size()) items.resize(index + 1);
  items[index] = std::move(value);
}

void Value::set(std::string_view key, Value value) { ownRecord().set(key, std::move(value)); }

bool Value::remove(std::string_view key) {
  // Checked first, so that a failed removal neither copies shared content nor turns another type
  // into a record.
  if (!has(key)) return false;
  Record& record = ownRecord();
  record.fields.erase(record.fields.begin() + std::ptrdiff_t(record.find(key)));
  // The fields behind the erased one have moved down by one, so their indexed positions are out of
  // date.
  record.index();
  return true;
}

void Value::remove(std::size_t index) {
  if (index >= items().size()) return;
  auto& own = ownList().items;
  own.erase(own.begin() + std::ptrdiff_t(index));
}

bool operator==(const Value& a, const Value& b) {
  if (a.isList() && b.isList()) return a.items() == b.items();
  if (a.isRecord() && b.isRecord()) {
    if (a.size() != b.size()) return false;
    // The order of the fields doesn't matter. Sizes are equal and keys are unique within a record,
    // so finding each key of `a` in `b` is enough.
    for (auto& [key, value] : a.fields())
      if (!b.has(key) || !(b[key] == value)) return false;
    return true;
  }
  // Only a mixed pair is compared as `double`: 1 equals 1.0, while two integers are compared
  // exactly. `true` and 1 differ, as their types do.
  if (a.isNumber() && b.isNumber() && a.type() != b.type()) return a.real() == b.real();
  return a.data_ == b.data_;
}

std::string numberText(double value) {
  // The limit keeps the cast within the range of `std::int64_t`; larger numbers and infinity take
  // the other path. So 3.0 becomes "3", and 0.1 becomes "0.1".
  if (value == std::trunc(value) && std::abs(value) < 1e15) return std::to_string(std::int64_t(value));
  char digits[64];
  auto [end, error] = std::to_chars(digits, digits + sizeof digits, value);
  return {digits, end};
}

}  // namespace base
