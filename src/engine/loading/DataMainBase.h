#pragma once
// Base class for caches that load objects by number, such as the asset tables. The first request for a key starts a
// load, and requests made meanwhile wait for the same load. If it fails, all callers receive null.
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

// Keeps a list of all caches, so that they can be emptied when the game ends.
class Cache {
 public:
  Cache() { all().push_back(this); }
  virtual ~Cache() { std::erase(all(), this); }
  Cache(const Cache&) = delete;
  Cache& operator=(const Cache&) = delete;
  virtual void recycle() = 0;
  virtual void dispose() { recycle(); }  // also removes entries that are always needed
  static void disposeAll() {
    for (Cache* cache : all()) cache->dispose();
  }

 protected:
  static int defaultSize();  // largest number of entries, from the configuration

 private:
  static std::vector<Cache*>& all() {
    static std::vector<Cache*> caches;
    return caches;
  }
};

template <class Payload>
class DataMainBase : public Cache {
 public:
  using Callback = std::function<void(const Payload*)>;  // receives null if the load failed

  // `size`: the largest number of entries. By default it comes from the configuration.
  explicit DataMainBase(std::optional<int> size = std::nullopt) : cacheSize_(size) {}

  // If the key is cached, the callback runs before this function returns.
  void getSingleData(const base::Life& life, std::uint32_t key, Callback callback) {
    if (std::optional<Payload> stored = loaded(key)) {
      if (callback && !life.over()) callback(&*stored);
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

  // Returns the object if it is cached, but never loads it.
  std::optional<Payload> loaded(std::uint32_t key) {
    auto stored = entries_.find(key);
    if (stored == entries_.end()) return std::nullopt;
    stored->second.used = ++uses_;
    return stored->second.payload;
  }
  bool hasKey(std::uint32_t key) const { return entries_.count(key); }

  // Empties the cache, except for entries that are always needed. A load that is running still answers its callers, but
  // its result isn't stored, and a new request starts another load.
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
  // Loads one object and calls `done` exactly once, without a payload if it failed.
  using Done = std::function<void(std::optional<Payload>)>;
  virtual void loadSingleData(std::uint32_t key, Done done) = 0;
  virtual bool isAlwaysNeeded(std::uint32_t) const { return false; }

  // As with `recycle`, a running load still answers its callers.
  void removeStored(std::uint32_t key) {
    loads_.erase(key);
    entries_.erase(key);
  }

 private:
  struct Entry {
    Payload payload;
    std::uint64_t used;  // value of `uses_` at the last request
  };
  struct WaitingCaller {
    base::Life life;
    Callback callback;
  };
  using Load = std::vector<WaitingCaller>;

  void complete(std::uint32_t key, const std::shared_ptr<Load>& load, std::optional<Payload> payload) {
    auto running = loads_.find(key);
    if (running != loads_.end() && running->second == load) {  // otherwise the key was removed during the load
      loads_.erase(running);
      if (payload) entries_.try_emplace(key, Entry{*payload, ++uses_});
    }
    for (WaitingCaller& caller : *load)
      if (caller.callback && !caller.life.over()) caller.callback(payload ? &*payload : nullptr);
    trim();
  }

  // Removes the least recently used entries, except for those that are always needed. Objects that are still in use
  // stay alive: the cache only shares them.
  void trim() {
    int maxSize = std::max(0, cacheSize_ ? *cacheSize_ : defaultSize());
    auto rank = [this](const auto& entry) { return std::pair(isAlwaysNeeded(entry.first), entry.second.used); };
    while (int(entries_.size()) > maxSize) {
      auto first = std::ranges::min_element(entries_, {}, rank);
      if (isAlwaysNeeded(first->first)) return;
      entries_.erase(first);
    }
  }

  std::map<std::uint32_t, Entry> entries_;
  std::map<std::uint32_t, std::shared_ptr<Load>> loads_;
  std::optional<int> cacheSize_;
  std::uint64_t uses_ = 0;
};

}  // namespace loading
