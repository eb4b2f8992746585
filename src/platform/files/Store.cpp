#include "platform/files/Store.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <functional>
#include <future>
#include <map>
#include <random>

#include "base/Log.h"
#include "platform/data/Json.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

using base::Value;
constexpr auto kStorage = Files::Place::Storage;
constexpr const char* kDate = "#date";  // JSON has no dates

// One value that JSON cannot hold must not cost the whole store.
bool canBeStored(const Value& value) {
  return value.type() != Value::Type::Object && (value.type() != Value::Type::Real || std::isfinite(value.real()));
}

Value withDates(const Value& value, bool writing) {
  if (writing && !canBeStored(value)) {
    base::log("a store leaves out what cannot be written");
    return {};
  }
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

int waiting = 0;  // how many `BatchWrite` live

class FileStore : public Store {
 public:
  explicit FileStore(std::string file) : file_(std::move(file)) {}
  // With the text that the last run couldn't write any more.
  FileStore(std::string file, const std::string& text) : file_(std::move(file)) {
    values_ = withDates(parseJson(text).value_or(Value::record()), false);
    size_ = values_.size();
    state = Failed;
  }

  void onCreate() override {
    if (state == Failed) return;
    auto bytes = Files::read(kStorage, file_);
    if (bytes ? bytes->empty() : !Files::exists(kStorage, file_)) return;
    auto read = bytes ? parseJson(base::asText(*bytes)) : std::nullopt;
    if (read && read->isRecord()) {
      values_ = withDates(*read, false);
      size_ = values_.size() ? bytes->size() : 0;
    } else {
      // Kept aside, also the second time: what a damaged save still holds may be worth a look.
      base::log("store {} is unreadable and begins anew", file_);
      std::filesystem::path file = *Files::path(kStorage, file_), aside = file;
      std::error_code error;
      do aside += ".damaged";
      while (std::filesystem::exists(aside, error));
      std::filesystem::rename(file, aside, error);
    }
  }

  const Value& get(std::string_view key) const override { return values_[key]; }
  const Value& all() const override { return values_; }
  std::size_t storedSize() const override { return size_; }

  Value set(std::string_view key, const Value& value) override {
    Value previous = values_[key];
    if (value.isNone()) {
      if (values_.remove(key)) state = Changed;
    } else {
      BatchWrite turn;
      values_.set(key, value);
      state = Changed;
      if (size_ == 0) size_ = 1;  // no longer new, though not written yet
    }
    return previous;
  }

  void empty() override {
    BatchWrite turn;
    values_ = Value::record();
    size_ = 0;
    state = Changed;
  }

  std::string takeText() {
    std::string text = writeJson(withDates(values_, true)).value();
    size_ = values_.size() ? text.size() : 0;  // an emptied store is new again
    state = Taken;
    return text;
  }

  // Taken: the last write has all of it. A full disk is not tried again in each turn, but with the next change, and
  // when the program pauses or ends.
  enum { Taken, Changed, Failed } state = Taken;

 private:
  std::string file_;
  Value values_ = Value::record();
  std::size_t size_ = 0;
};

// By file. Kept for the run, so that every handle of a name sees the same data, also after one is dropped.
std::map<std::string, base::Ref<FileStore>>& stores() {
  static std::map<std::string, base::Ref<FileStore>> all;
  return all;
}

bool isAny(auto state) {
  return std::ranges::any_of(stores(), [=](auto& entry) { return entry.second->state == state; });
}

using Texts = std::map<std::string, std::string>;  // by file

// A kill between two stores must not leave one a turn ahead of the other: their new texts first go into one file, which
// the next start finishes. It stays as long as the disk has no room for one of them.
constexpr const char* kUnfinished = "unfinished.json";

// Answers the files for which the disk has no room.
std::vector<std::string> finish(const Texts& texts) {
  std::vector<std::string> failed;
  for (auto& [file, text] : texts)
    if (!Files::write(kStorage, file, base::asBytes(text))) failed.push_back(file);
  if (failed.empty()) Files::remove(kStorage, kUnfinished);
  return failed;
}

std::vector<std::string> writeTogether(const Texts& texts) {
  Value all = Value::record();
  for (auto& [file, text] : texts) all.set(file, text);
  bool kept = texts.size() > 1 && Files::write(kStorage, kUnfinished, base::asBytes(writeJson(all).value()));
  if (!kept) Files::remove(kStorage, kUnfinished);  // an older one would bring back what has changed since
  return finish(texts);
}

void finishStores() {
  auto bytes = Files::read(kStorage, kUnfinished);
  auto all = bytes ? parseJson(base::asText(*bytes)) : std::nullopt;
  if (!all) return;
  Texts texts;
  for (auto& [file, text] : all->fields()) texts[file] = text.text();
  for (const std::string& file : finish(texts)) stores()[file] = base::make<FileStore>(file, texts[file]);
}

// One write at a time runs beside the main thread, so that no picture waits for the disk. What changes meanwhile goes
// into the next one together.
std::future<std::vector<std::string>> running;
int begun = 0;

void awaitWrite() {
  if (!running.valid()) return;
  for (const std::string& file : running.get())
    if (auto& state = stores()[file]->state; state == FileStore::Taken) state = FileStore::Failed;
}

bool isWriting() {
  if (running.valid() && running.wait_for(std::chrono::seconds(0)) != std::future_status::timeout) awaitWrite();
  return running.valid();
}

void beginWrite() {
  ++begun;
  Texts texts;
  for (auto& [file, store] : stores())
    if (store->state != FileStore::Taken) texts[file] = store->takeText();
  bool isStepped = Clock::steppedByHand();  // every play repeats exactly
  running = std::async(isStepped ? std::launch::deferred : std::launch::async, writeTogether, std::move(texts));
  if (isStepped) awaitWrite();
}

// The secret, and the random bytes that make it readable. Earlier versions kept it in the clear.
constexpr const char *kSecret = "secret.sealed", *kPad = "secret.pad", *kClear = "secret";

// Bytes that are as random as the secret is long. They are drawn once, so that a kill never parts the two files.
base::Bytes padFor(std::size_t size) {
  constexpr std::size_t kShortest = 256;
  auto pad = Files::read(kStorage, kPad).value_or(base::Bytes());
  if (pad.size() >= size && !pad.empty()) return pad;
  std::random_device source;
  pad.resize(std::max(size, kShortest));
  for (auto& byte : pad) byte = std::uint8_t(source());
  Files::write(kStorage, kPad, pad);
  return pad;
}

base::Bytes mixed(base::Bytes text) {
  base::Bytes pad = padFor(text.size());
  std::ranges::transform(text, pad, text.begin(), std::bit_xor());
  return text;
}

bool isSave(const std::filesystem::path& file) {
  return file.extension() == ".json" || file.filename() == kSecret || file.filename() == kPad;
}

// Also false when it isn't there.
bool isClosed(const std::filesystem::path& path, int rights) {
  return ::faccessat(AT_FDCWD, path.c_str(), rights, AT_EACCESS) != 0 && errno == EACCES;
}

}  // namespace

Store::BatchWrite::BatchWrite() { ++waiting; }
Store::BatchWrite::~BatchWrite() {
  if (--waiting == 0 && !isWriting() && isAny(FileStore::Changed)) beginWrite();
}

base::Ref<Store> Store::open(std::string_view name) {
  if (stores().empty()) finishStores();
  base::Ref<FileStore>& store = stores()["stores/" + Files::safeName(name) + ".json"];
  if (!store) store = base::make<FileStore>("stores/" + Files::safeName(name) + ".json");
  return store;
}

std::optional<std::filesystem::path> Store::locked() {
  namespace fs = std::filesystem;
  std::error_code error;
  for (const char* name : {"", "stores"}) {
    fs::path folder = *Files::path(kStorage, name);
    if (isClosed(folder, R_OK | W_OK | X_OK)) return folder;
    for (auto& file : fs::directory_iterator(folder, error))
      if (isSave(file.path()) && isClosed(file.path(), R_OK)) return file.path();
  }
  return {};
}

bool Store::isKept() { return !isAny(FileStore::Failed); }
int Store::newestWrite() { return begun + isAny(FileStore::Changed); }
bool Store::isWritten(int write) { return write < begun || (write == begun && !isWriting()); }

void Store::writePending() {
  awaitWrite();
  if (isAny(FileStore::Changed) || isAny(FileStore::Failed)) beginWrite();
  awaitWrite();
}

void Store::forgetAll() {
  writePending();
  stores().clear();
}

std::string CredentialStore::read() {
  if (auto clear = Files::read(kStorage, kClear)) write(base::asText(*clear));
  auto bytes = Files::read(kStorage, kSecret);
  return bytes ? std::string(base::asText(mixed(*bytes))) : "";
}

void CredentialStore::write(std::string_view text) {
  if (text.empty())
    Files::remove(kStorage, kSecret);
  else if (!Files::write(kStorage, kSecret, mixed(base::asBytes(text))))
    return;
  Files::remove(kStorage, kClear);
}

}  // namespace platform
