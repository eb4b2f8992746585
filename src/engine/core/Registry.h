#pragma once
// Stores handlers by key, together with the object that owns them. Events, frame callbacks and keyboard handlers are
// kept this way. All handlers of an owner can be removed in one call, and those of a deleted owner are never called.
#include <map>

#include "base/Handler.h"
#include "base/Log.h"

namespace core {

// Keeps a list of all registries, so that an owner's handlers can be removed from all of them.
class OwnerRegistry {
 public:
  OwnerRegistry() { all().push_back(this); }
  virtual ~OwnerRegistry() = default;
  virtual void clearHeap(const base::Object* owner) = 0;
  virtual void clearAll() = 0;
  static std::vector<OwnerRegistry*>& all() {
    static std::vector<OwnerRegistry*> registries;
    return registries;
  }
};

template <class Key, class... Args>
class Registry : public OwnerRegistry {
 public:
  using Handler = base::Handler<Args...>;

  // Returns false if this owner already has the same handler for the key or, with `onePerOwner`, any handler.
  bool add(const Key& key, const base::Object* owner, Handler handler, bool onePerOwner = false) {
    auto& list = lists_[key];
    bool taken = false;
    list.removeIf([](const Entry& entry) { return !entry.owner || !entry.handler; });
    list.each(
        [&](const Entry& entry) { taken |= entry.owner.get() == owner && (onePerOwner || entry.handler == handler); });
    return !taken && owner && list.add({const_cast<base::Object*>(owner), std::move(handler)});
  }
  void remove(const Key& key, const base::Object* owner) {
    auto list = lists_.find(key);
    if (list != lists_.end()) list->second.removeIf([&](const Entry& entry) { return entry.owner.get() == owner; });
  }
  void removeHandler(const Key& key, const Handler& handler) {
    auto list = lists_.find(key);
    if (list != lists_.end()) list->second.removeIf([&](const Entry& entry) { return entry.handler == handler; });
  }
  void clearHeap(const base::Object* owner) override {
    for (auto& [key, list] : lists_) list.removeIf([&](const Entry& entry) { return entry.owner.get() == owner; });
  }
  void clearAll() override {
    for (auto& [key, list] : lists_) list.clear();
  }

  // Calls all handlers of the key. Handlers that are added meanwhile are called as well, with the exceptions that
  // `AddedEntries::Join` has. Removed ones are skipped. If a handler throws an exception, the others are still called.
  void send(const Key& key, Args... args) {
    auto list = lists_.find(key);
    if (list == lists_.end()) return;
    list->second.each([&](const Entry& entry) {
      if (entry.owner) base::guarded("listener", [&] { entry.handler(args...); });
    });
  }
  // Calls only the handler that was added last. Returns false if there is none.
  bool sendNewest(const Key& key, Args... args) {
    auto list = lists_.find(key);
    Handler newest;
    if (list != lists_.end())
      list->second.each([&](const Entry& entry) {
        if (entry.owner && entry.handler) newest = entry.handler;
      });
    if (!newest) return false;
    newest(args...);
    return true;
  }

 private:
  struct Entry {
    base::Weak<base::Object> owner;
    Handler handler;
    friend bool operator==(const Entry& a, const Entry& b) { return a.owner == b.owner && a.handler == b.handler; }
  };
  std::map<Key, base::ReentrantList<Entry, base::AddedEntries::Join>, std::less<>> lists_;
};

}  // namespace core
