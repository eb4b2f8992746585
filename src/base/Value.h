#pragma once
// A value of any type, or a tree of values, as in JSON. Saves and requests consist of them. "None" means that there is
// no value, while 0, false and the empty text are values.
// Copies are cheap and independent: the content of a list or record is copied only before a change, and only if another
// value shares it. This also applies to inner values. After `Value inner = record[key]`, a change to `inner` must be
// stored with `record.set(key, inner)`.
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "base/Object.h"

namespace base {

struct Date {  // ms since the epoch
  std::int64_t milliseconds = 0;
  friend bool operator==(const Date&, const Date&) = default;
};

class Value {
 public:
  using Field = std::pair<std::string, Value>;
  enum class Type { None, Boolean, Integer, Real, Text, Date, List, Record, Object };

  Value() = default;
  Value(bool value) : data_(value) {}
  template <class Whole, std::enable_if_t<std::is_integral_v<Whole> && !std::is_same_v<Whole, bool>, int> = 0>
  Value(Whole value) : data_(std::int64_t(value)) {}
  Value(double value) : data_(value) {}
  Value(const char* value) : data_(std::string(value)) {}
  Value(std::string value) : data_(std::move(value)) {}
  Value(std::string_view value) : data_(std::string(value)) {}
  Value(Date value) : data_(value) {}
  template <class T, std::enable_if_t<std::is_base_of_v<Object, T>, int> = 0>
  Value(T* object) {
    if (object) data_ = Ref<Object>(object);
  }
  template <class T>
  Value(const Ref<T>& object) : Value(object.get()) {}

  static Value list(std::initializer_list<Value> items = {});
  static Value list(std::vector<Value> items);
  static Value record(std::initializer_list<Field> fields = {});  // keeps the order of the fields

  Type type() const { return Type(data_.index()); }
  bool isNone() const { return type() == Type::None; }
  bool isNumber() const { return type() == Type::Integer || type() == Type::Real; }
  bool isText() const { return type() == Type::Text; }
  bool isList() const { return type() == Type::List; }
  bool isRecord() const { return type() == Type::Record; }
  explicit operator bool() const { return !isNone(); }

  // These functions also convert numbers to texts and texts to numbers. If a value can't be converted, they return
  // `fallback`, and `date` returns 0 ms.
  bool boolean(bool fallback = false) const;              // a number is true unless it is 0; texts aren't converted
  std::int64_t integer(std::int64_t fallback = 0) const;  // fractions are cut off
  double real(double fallback = 0) const;
  std::string text(std::string_view fallback = "") const;
  Date date() const;
  template <class T = Object>
  T* object() const {
    auto* ref = std::get_if<Ref<Object>>(&data_);
    return ref ? dynamic_cast<T*>(ref->get()) : nullptr;
  }

  // Read access to lists and records. Values of other types behave like an empty list or record. On a temporary value,
  // these functions return copies instead of references, so that `for (auto& item : load()["items"].items())` is safe.
  std::size_t size() const;
  const Value& at(std::size_t index) const&;             // none if `index` is beyond the end
  const Value& operator[](std::string_view key) const&;  // none if there is no such field
  Value at(std::size_t index) && { return std::as_const(*this).at(index); }
  Value operator[](std::string_view key) && { return std::as_const(*this)[key]; }
  bool has(std::string_view key) const;
  const std::vector<Value>& items() const&;
  const std::vector<Field>& fields() const&;
  std::vector<Value> items() && { return std::as_const(*this).items(); }
  std::vector<Field> fields() && { return std::as_const(*this).fields(); }

  // Changes to lists and records. `push` and `set` first turn a value of another type into an empty list or record.
  void push(Value value);
  void set(std::size_t index, Value value);  // makes the list longer if necessary
  void set(std::string_view key, Value value);
  bool remove(std::string_view key);
  void remove(std::size_t index);

  friend bool operator==(const Value& a, const Value& b);  // compares the contents

 private:
  struct List;
  struct Record;
  template <Type type>
  struct Shared {
    Ref<Object> data;
    friend bool operator==(const Shared&, const Shared&) = default;
  };
  using ListRef = Shared<Type::List>;
  using RecordRef = Shared<Type::Record>;
  const List& listData() const;
  const Record& recordData() const;
  List& ownList();  // these two prepare a change: no other value shares the content that they return
  Record& ownRecord();

  std::variant<std::monostate, bool, std::int64_t, double, std::string, Date, ListRef, RecordRef, Ref<Object>> data_;
};

// Returns a text that converts back to exactly the same number. Whole numbers have no ".0".
std::string numberText(double value);

}  // namespace base
