#include "platform/files/Store.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <future>
#include <map>

#include "base/Log.h"
#include "platform/data/Json.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

using base::Value;
constexpr auto kStorage = Files::Place::Storage;
constexpr const char* kDate = "#date";  // A date is saved as an object with this key, since JSON has no dates.

// C++ objects, infinite numbers and NaN can't be written as JSON. They are left out, so that the rest of the store is
// saved.
bool canBeStored(const Value& value) {
  return value.type() != Value::Type::Object && (value.type() != Value::Type::Real || std::isfinite(value.real()));
}

Value convertDates(const Value& value, bool toJson) {
  if (toJson && !canBeStored(value)) {
    base::log("a value can't be written as JSON, and is left out of its store");
    return {};
  }
  if (toJson && value.type() == Value::Type::Date) return Value::record({{kDate, value.date().milliseconds}});
  if (!toJson && value.size() == 1 && value.has(kDate)) return base::Date{value[kDate].integer()};
  if (value.isList()) {
    std::vector<Value> items;
    for (auto& item : value.items()) items.push_back(convertDates(item, toJson));
    return Value::list(std::move(items));
  }
  if (value.isRecord()) {
    Value record = Value::record();
    for (auto& [key, field] : value.fields()) record.set(key, convertDates(field, toJson));
    return record;
  }
  return value;
}

int openBatches = 0;  // number of existing `BatchWrite` objects

class FileStore : public Store {
 public:
  explicit FileStore(std::string file) : file_(std::move(file)) {}
  // Creates a store from `text`, the contents of an unfinished save that still can't be written into the store's file.
  FileStore(std::string file, const std::string& text) : file_(std::move(file)) {
    values_ = convertDates(parseJson(text).value_or(Value::record()), false);
    size_ = values_.size();
    state = Failed;
  }

  void onCreate() override {
    if (state == Failed) return;
    auto bytes = Files::read(kStorage, file_);
    if (bytes ? bytes->empty() : !Files::exists(kStorage, file_)) return;
    auto read = bytes ? parseJson(base::asText(*bytes)) : std::nullopt;
    if (read && read->isRecord()) {
      values_ = convertDates(*read, false);
      size_ = values_.size() ? bytes->size() : 0;
    } else {
      // Keep the damaged file under another name, since it may still contain something useful.
      base::log("store {} is damaged, and starts empty", file_);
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
      BatchWrite batch;
      values_.set(key, value);
      state = Changed;
      if (size_ == 0) size_ = 1;  // the store is no longer new, even if its file doesn't exist yet
    }
    return previous;
  }

  void removeAll() override {
    BatchWrite batch;
    values_ = Value::record();
    size_ = 0;
    state = Changed;
  }

  std::string takeText() {
    std::string text = writeJson(convertDates(values_, true)).value();
    size_ = values_.size() ? text.size() : 0;  // an empty store counts as new
    state = Saved;
    return text;
  }

  // `Saved`: the latest save includes all changes of this store. `Failed`: that save has failed. It isn't repeated
  // immediately, but with the next change, or when the game goes to the background or ends.
  enum { Saved, Changed, Failed } state = Saved;

 private:
  std::string file_;
  Value values_ = Value::record();
  std::size_t size_ = 0;
};

// All stores that were opened, by file name. They stay in memory until the program ends, so opening a name again
// returns the same data.
std::map<std::string, base::Ref<FileStore>>& stores() {
  static std::map<std::string, base::Ref<FileStore>> all;
  return all;
}

bool isAny(auto state) {
  return std::ranges::any_of(stores(), [=](auto& entry) { return entry.second->state == state; });
}

using Texts = std::map<std::string, std::string>;  // contents by file name

// Several changed stores have to be saved atomically, even if the program is killed between two files. So all their
// contents are first written to this one file, then to the stores' own files, and then this file is deleted. If it
// still exists at the next start, the stores are restored from it. It is kept as long as one of them can't be written,
// for example on a full disk.
constexpr const char* kUnfinishedSave = "unfinished.json";

// Returns the files that couldn't be written.
std::vector<std::string> writeFiles(const Texts& texts) {
  std::vector<std::string> failed;
  for (auto& [file, text] : texts)
    if (!Files::write(kStorage, file, base::asBytes(text))) failed.push_back(file);
  if (failed.empty()) Files::remove(kStorage, kUnfinishedSave);
  return failed;
}

std::vector<std::string> writeAtomically(const Texts& texts) {
  Value all = Value::record();
  for (auto& [file, text] : texts) all.set(file, text);
  bool kept = texts.size() > 1 && Files::write(kStorage, kUnfinishedSave, base::asBytes(writeJson(all).value()));
  // A file from an earlier save may be left. The next start would restore its outdated contents.
  if (!kept) Files::remove(kStorage, kUnfinishedSave);
  return writeFiles(texts);
}

void completeLastSave() {
  auto bytes = Files::read(kStorage, kUnfinishedSave);
  auto all = bytes ? parseJson(base::asText(*bytes)) : std::nullopt;
  if (!all) return;
  Texts texts;
  for (auto& [file, text] : all->fields()) texts[file] = text.text();
  for (const std::string& file : writeFiles(texts)) stores()[file] = base::make<FileStore>(file, texts[file]);
}

// Saves run in the background, one at a time, so that no frame waits for the disk. Changes that are made during a save
// are combined in the next one.
std::future<std::vector<std::string>> currentSave;
int savesBegun = 0;

void awaitWrite() {
  if (!currentSave.valid()) return;
  for (const std::string& file : currentSave.get())
    if (auto& state = stores()[file]->state; state == FileStore::Saved) state = FileStore::Failed;
}

bool isWriting() {
  if (currentSave.valid() && currentSave.wait_for(std::chrono::seconds(0)) != std::future_status::timeout) awaitWrite();
  return currentSave.valid();
}

void beginWrite() {
  ++savesBegun;
  Texts texts;
  for (auto& [file, store] : stores())
    if (store->state != FileStore::Saved) texts[file] = store->takeText();
  bool isClockStepped = Clock::steppedByHand();  // tests and scripts save immediately, so that every run is the same
  currentSave =
      std::async(isClockStepped ? std::launch::deferred : std::launch::async, writeAtomically, std::move(texts));
  if (isClockStepped) awaitWrite();
}

bool isSaveFile(const std::filesystem::path& file) { return file.extension() == ".json" || file.stem() == "secret"; }

// Whether this file or folder exists, but the user lacks these permissions for it.
bool isForbidden(const std::filesystem::path& path, int rights) {
  return ::faccessat(AT_FDCWD, path.c_str(), rights, AT_EACCESS) != 0 && errno == EACCES;
}

}  // namespace

Store::BatchWrite::BatchWrite() { ++openBatches; }
Store::BatchWrite::~BatchWrite() {
  if (--openBatches == 0 && !isWriting() && isAny(FileStore::Changed)) beginWrite();
}

base::Ref<Store> Store::open(std::string_view name) {
  if (stores().empty()) completeLastSave();
  base::Ref<FileStore>& store = stores()["stores/" + Files::safeName(name) + ".json"];
  if (!store) store = base::make<FileStore>("stores/" + Files::safeName(name) + ".json");
  return store;
}

std::optional<std::filesystem::path> Store::findForbiddenSave() {
  namespace fs = std::filesystem;
  std::error_code error;
  for (const char* name : {"", "stores"}) {
    fs::path folder = *Files::path(kStorage, name);
    if (isForbidden(folder, R_OK | W_OK | X_OK)) return folder;
    for (auto& file : fs::directory_iterator(folder, error))
      if (isSaveFile(file.path()) && isForbidden(file.path(), R_OK)) return file.path();
  }
  return {};
}

bool Store::canSave() { return !isAny(FileStore::Failed); }
int Store::newestWrite() { return savesBegun + isAny(FileStore::Changed); }
bool Store::isWriteOver(int write) { return write < savesBegun || (write == savesBegun && !isWriting()); }

void Store::writePending() {
  awaitWrite();
  if (isAny(FileStore::Changed) || isAny(FileStore::Failed)) beginWrite();
  awaitWrite();
}

void Store::closeAll() {
  writePending();
  stores().clear();
}

}  // namespace platform
