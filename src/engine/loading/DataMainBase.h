#pragma once
// The keyed cache under every asset table and definition cache. The first request for a key starts one load; those
// that come meanwhile join it; later ones are answered at once. A load that fails answers too, with nothing.
#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "base/Scope.h"
#include "engine/core/GameEnds.h"

namespace loading {

// Every cache of the program, so that all can be emptied at its end.
class Cache {
 public:
  Cache() { all().push_back(this); }
  virtual ~Cache() { std::erase(all(), this); }
  Cache(const Cache&) = delete;
  Cache& operator=(const Cache&) = delete;
  virtual void recycle() = 0;
  virtual void dispose() { recycle(); }  // empties the cache completely, with the entries that `recycle` keeps
  static void disposeAll() {
    for (Cache* cache : all()) cache->dispose();
  }

 protected:
  static int usualSize();  // entries, as the configuration says

 private:
  static std::vector<Cache*>& all() {
    static std::vector<Cache*> caches;
    return caches;
  }
};

template <class Payload>
class DataMainBase : public Cache {
 public:
  using Callback = std::function<void(const Payload*)>;  // the payload is null when there is no such thing

  // Without a size of its own it keeps as many entries as the configuration says.
  explicit DataMainBase(std::optional<int> size = std::nullopt) : cacheSize_(size) {}

  // If the key is in the cache, the answer comes inside this call.
  void getSingleData(const base::Life& life, std::uint32_t key, Callback callback) {
    if (auto stored = entries_.find(key); stored != entries_.end()) {
      stored->second.used = ++uses_;
      Payload payload = stored->second.payload;  // the callback may empty the table
      if (callback && !life.over()) callback(&payload);
      return;
    }
    auto& running = loads_[key];
    bool first = !running;
    if (first) {
      running = std::make_shared<Load>();
      core::atGameEnd(&Cache::disposeAll);
    }
    running->push_back({life, std::move(callback)});
    if (first)
      loadSingleData(key, [this, key, load = running](std::optional<Payload> payload) {
        complete(key, load, std::move(payload));
      });
  }

  bool hasKey(std::uint32_t key) const { return entries_.count(key); }

  // Empties the table. A running load still serves those who wait for it; a new request starts a new load.
  void recycle() override {
    loads_.clear();
    for (auto& [key, entry] : std::exchange(entries_, {}))
      if (isAlwaysNeeded(key)) entries_.try_emplace(key, std::move(entry));
  }
  void dispose() override {
    loads_.clear();
    entries_.clear();
  }

 protected:
  // Loads one payload and calls `done` once, with none when nothing came of it.
  using Done = std::function<void(std::optional<Payload>)>;
  virtual void loadSingleData(std::uint32_t key, Done done) = 0;
  virtual bool isAlwaysNeeded(std::uint32_t) const { return false; }

  // A load of this key that still runs serves those who wait for it, as with `recycle`.
  void removeStored(std::uint32_t key) {
    loads_.erase(key);
    entries_.erase(key);
  }

 private:
  struct Entry {  // the cached object with the moment of its last use
    Payload payload;
    std::uint64_t used;
  };
  struct Waiting {
    base::Life life;
    Callback callback;
  };
  using Load = std::vector<Waiting>;

  void complete(std::uint32_t key, const std::shared_ptr<Load>& load, std::optional<Payload> payload) {
    auto running = loads_.find(key);
    if (running != loads_.end() && running->second == load) {  // else the table has been emptied meanwhile
      loads_.erase(running);
      if (payload) entries_.try_emplace(key, Entry{*payload, ++uses_});
    }
    for (Waiting& one : *load)
      if (one.callback && !one.life.over()) one.callback(payload ? &*payload : nullptr);
    trim();
  }

  // Whoever holds what goes keeps using it.
  void trim() {
    int most = std::max(0, cacheSize_ ? *cacheSize_ : usualSize());
    while (int(entries_.size()) > most)
      entries_.erase(std::min_element(
          entries_.begin(), entries_.end(), [](auto& a, auto& b) { return a.second.used < b.second.used; }));
  }

  std::map<std::uint32_t, Entry> entries_;
  std::map<std::uint32_t, std::shared_ptr<Load>> loads_;
  std::optional<int> cacheSize_;
  std::uint64_t uses_ = 0;
};

}  // namespace loading
