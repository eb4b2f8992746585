#pragma once
// The keyed cache under every asset table and definition cache. The first request for a key starts one load; those
// that come meanwhile join it; later ones are answered at once. A load that fails answers too, with nothing.
#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "base/Scope.h"
#include "engine/config/ConfigDynamic.h"

namespace loading {

// Every cache of the program, so that all can be emptied at its end.
class Cache {
 public:
  Cache() { all().push_back(this); }
  virtual ~Cache() { std::erase(all(), this); }
  Cache(const Cache&) = delete;
  Cache& operator=(const Cache&) = delete;
  virtual void recycle() = 0;
  virtual void dispose() { recycle(); }  // also what a recycling keeps
  static void disposeAll() {
    for (Cache* cache : all()) cache->dispose();
  }

 private:
  static std::vector<Cache*>& all() {
    static std::vector<Cache*> caches;
    return caches;
  }
};

template <class Payload>
class DataMainBase : public Cache {
 public:
  using Callback = std::function<void(const Payload*)>;  // none when there is no such thing

  // Without a size of its own it keeps as many entries as the configuration says.
  explicit DataMainBase(std::optional<int> size = std::nullopt) : cacheSize_(size) {}

  // Of a stored key the answer comes inside this call.
  void getSingleData(const base::Life& life, std::uint32_t key, Callback callback) {
    if (auto stored = dataDict_.find(key); stored != dataDict_.end()) {
      stored->second.used = ++uses_;
      Payload payload = stored->second.payload;  // the callback may empty the table
      if (callback && !life.over()) callback(&payload);
      return;
    }
    auto [waiting, first] = cacheDict_.try_emplace(key);
    waiting->second.push_back({life, std::move(callback)});
    if (first) _getSingleServerData(key, [this, key] { complete(key); });
  }

  bool hasKey(std::uint32_t key) const { return dataDict_.count(key); }

  // Empties the table. A running load still serves those who wait for it.
  void recycle() override {
    auto dropped = std::exchange(dataDict_, {});
    for (auto& [key, entry] : dropped) disposePayload(entry.payload);
  }

 protected:
  // Loads one payload, hands it to `addData`, then calls `done` once, also when nothing came of it.
  virtual void _getSingleServerData(std::uint32_t key, std::function<void()> done) = 0;
  virtual void disposePayload(Payload&) {}

  void addData(std::uint32_t key, Payload payload) { dataDict_.try_emplace(key, Entry{std::move(payload), ++uses_}); }
  template <class Function>
  void eachStored(Function&& function) {
    for (auto& [key, entry] : dataDict_) function(key, entry.payload);
  }
  void removeStored(std::uint32_t key) { dataDict_.erase(key); }

 private:
  struct Entry {  // the cached object with the moment of its last use
    Payload payload;
    std::uint64_t used;
  };
  struct Waiting {
    base::Life life;
    Callback callback;
  };

  void complete(std::uint32_t key) {
    auto waiting = cacheDict_.extract(key);
    if (!waiting) return;
    auto stored = dataDict_.find(key);
    std::optional<Payload> payload;
    if (stored != dataDict_.end()) payload = stored->second.payload;
    for (Waiting& one : waiting.mapped())
      if (one.callback && !one.life.over()) one.callback(payload ? &*payload : nullptr);
    trim();
  }

  // What goes is not disposed: whoever holds it keeps using it.
  void trim() {
    int most = std::max(0, cacheSize_.value_or(config::ConfigDynamic::CLIENT_DATA_CACHE_SIZE));
    while (int(dataDict_.size()) > most)
      dataDict_.erase(std::min_element(
          dataDict_.begin(), dataDict_.end(), [](auto& a, auto& b) { return a.second.used < b.second.used; }));
  }

  std::map<std::uint32_t, Entry> dataDict_;
  std::map<std::uint32_t, std::vector<Waiting>> cacheDict_;
  std::optional<int> cacheSize_;
  std::uint64_t uses_ = 0;
};

}  // namespace loading
