#include "platform/files/Store.h"

#include <map>

#include "base/Log.h"
#include "platform/data/Json.h"
#include "platform/files/Files.h"

namespace platform {
namespace {

using base::Value;
constexpr auto kStorage = Files::Place::Storage;
constexpr const char* kDate = "#date";  // JSON has no dates

Value withDates(const Value& value, bool writing) {
  if (writing && value.type() == Value::Type::Date) return Value::record({{kDate, value.date().milliseconds}});
  if (!writing && value.size() == 1 && value.has(kDate)) return base::Date{value[kDate].integer()};
  if (value.isList()) {
    std::vector<Value> items;
    for (auto& item : value.items()) items.push_back(withDates(item, writing));
    return Value::list(std::move(items));
  }
  if (value.isRecord()) {
    Value record = Value::record();
    for (auto& [key, field] : value.fields()) record.set(key, withDates(field, writing));
    return record;
  }
  return value;
}

int waiting = 0;  // how many `Together` live

class FileStore : public Store {
 public:
  explicit FileStore(std::string file) : file_(std::move(file)) {}

  void onCreate() override {
    auto bytes = Files::read(kStorage, file_);
    if (!bytes || bytes->empty()) return;
    auto read = parseJson(base::asText(*bytes));
    if (read && read->isRecord()) {
      values_ = withDates(*read, false);
      size_ = values_.size() ? bytes->size() : 0;  // an emptied store is new again
    } else {
      // Kept aside: what a damaged save still holds may be worth a look.
      base::log("store {} is unreadable and begins anew", file_);
      Files::write(kStorage, file_ + ".damaged", *bytes);
    }
  }

  const Value& get(std::string_view key) const override { return values_[key]; }
  const Value& all() const override { return values_; }
  std::size_t storedSize() const override { return size_; }

  Value set(std::string_view key, const Value& value) override {
    Value previous = values_[key];
    if (value.isNone()) {
      pending = values_.remove(key) || pending;
    } else {
      values_.set(key, value);
      pending = true;
      if (!waiting)
        write();
      else if (size_ == 0)
        size_ = 1;  // no longer new, though not written yet
    }
    return previous;
  }

  void empty() override {
    values_ = Value::record();
    write();
    size_ = 0;
  }

  void write() {
    auto text = writeJson(withDates(values_, true));
    pending = !text || !Files::write(kStorage, file_, base::asBytes(*text));  // the values stay in memory
    if (!pending) size_ = text->size();
    if (!text) base::log("store {} holds what cannot be written", file_);
  }

  bool pending = false;

 private:
  std::string file_;
  Value values_ = Value::record();
  std::size_t size_ = 0;
};

// Kept for the run, so that every handle of a name sees the same data, also after one is dropped.
std::map<std::string, base::Ref<FileStore>, std::less<>>& stores() {
  static std::map<std::string, base::Ref<FileStore>, std::less<>> all;
  return all;
}

constexpr const char* kSecret = "secret";

}  // namespace

Store::Together::Together() { ++waiting; }
Store::Together::~Together() {
  if (--waiting == 0) writePending();
}

base::Ref<Store> Store::open(std::string_view name) {
  auto found = stores().find(name);
  if (found == stores().end())
    found = stores().emplace(name, base::make<FileStore>("stores/" + Files::safeName(name) + ".json")).first;
  return found->second;
}

void Store::writePending() {
  for (auto& [name, store] : stores())
    if (store->pending) store->write();
}

void Store::forgetAll() {
  writePending();
  stores().clear();
}

std::string CredentialStore::read() {
  auto bytes = Files::read(kStorage, kSecret);
  return bytes ? std::string(base::asText(*bytes)) : "";
}

void CredentialStore::write(std::string_view text) {
  if (text.empty())
    Files::remove(kStorage, kSecret);
  else
    Files::write(kStorage, kSecret, base::asBytes(text));
}

}  // namespace platform
