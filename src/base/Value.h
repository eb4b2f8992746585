#pragma once
// One tree of values for stores, JSON, event payloads and handler arguments. "None" is only the absence of a value:
// 0, false and the empty text are values. Lists and records are shared by their copies; `copy` parts them.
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
  static Value record(std::initializer_list<Field> fields = {});  // in this order, also when written

  Type type() const { return Type(data_.index()); }
  bool isNone() const { return type() == Type::None; }
  bool isNumber() const { return type() == Type::Integer || type() == Type::Real; }
  bool isText() const { return type() == Type::Text; }
  bool isList() const { return type() == Type::List; }
  bool isRecord() const { return type() == Type::Record; }
  explicit operator bool() const { return !isNone(); }

  // Tolerant readers: a wrong type gives the neutral value. Numbers and texts serve as each other.
  bool boolean(bool neutral = false) const;              // numbers: other than 0
  std::int64_t integer(std::int64_t neutral = 0) const;  // cut toward zero
  double real(double neutral = 0) const;
  std::string text(std::string_view neutral = "") const;
  Date date() const;
  template <class T = Object>
  T* object() const {
    auto* ref = std::get_if<Ref<Object>>(&data_);
    return ref ? dynamic_cast<T*>(ref->get()) : nullptr;
  }

  // Lists and records; anything else has size 0 and holds nothing. What a temporary value holds comes as a copy, so
  // that `for (auto& item : load()["items"].items())` walks living memory.
  std::size_t size() const;
  const Value& at(std::size_t index) const&;             // none beyond the end
  const Value& operator[](std::string_view key) const&;  // none when absent
  Value at(std::size_t index) && { return std::as_const(*this).at(index); }
  Value operator[](std::string_view key) && { return std::as_const(*this)[key]; }
  bool has(std::string_view key) const;
  const std::vector<Value>& items() const&;
  const std::vector<Field>& fields() const&;
  std::vector<Value> items() && { return std::as_const(*this).items(); }
  std::vector<Field> fields() && { return std::as_const(*this).fields(); }

  // A value that is no list or record yet becomes one.
  void push(Value value);
  void set(std::size_t index, Value value);  // fills up with none
  void set(std::string_view key, Value value);
  bool remove(std::string_view key);
  void remove(std::size_t index);

  Value copy() const;                                      // down to the last leaf; objects stay the same objects
  friend bool operator==(const Value& a, const Value& b);  // by content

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
  const List& theList() const;
  const Record& theRecord() const;
  List& ownList();
  Record& ownRecord();

  std::variant<std::monostate, bool, std::int64_t, double, std::string, Date, ListRef, RecordRef, Ref<Object>> data_;
};

std::string numberText(double value);  // shortest decimal that reads back the same, whole numbers without ".0"

}  // namespace base
