#pragma once
// One mechanism under every registry of the game: listeners under a key, each with an owner. An owner takes all its
// registrations along when it is cleared; one that is gone is silent by itself.
#include <map>

#include "base/Handler.h"
#include "base/Log.h"

namespace core {

// Every registry, so that an owner can be cleared from all of them at once.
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

template <class Key, class... Offered>
class Registry : public OwnerRegistry {
 public:
  using Handler = base::Handler<Offered...>;

  // False when this owner has a handler there already (`oneEach`), or this very handler.
  bool add(const Key& key, const base::Object* owner, Handler handler, bool oneEach = false) {
    auto& list = lists_[key];
    bool taken = false;
    list.removeIf([](const Entry& entry) { return !entry.owner || !entry.handler; });
    list.each(
        [&](const Entry& entry) { taken |= entry.owner.get() == owner && (oneEach || entry.handler == handler); });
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

  // Listeners that are added during the call are called in it, too; removed ones are not. One that fails does not
  // silence the others.
  void send(const Key& key, Offered... offered) {
    auto list = lists_.find(key);
    if (list == lists_.end()) return;
    list->second.each([&](const Entry& entry) {
      if (entry.owner) base::guarded("listener", [&] { entry.handler(offered...); });
    });
  }
  // The newest registration alone; false when there is none.
  bool sendNewest(const Key& key, Offered... offered) {
    auto list = lists_.find(key);
    Handler newest;
    if (list != lists_.end())
      list->second.each([&](const Entry& entry) {
        if (entry.owner && entry.handler) newest = entry.handler;
      });
    if (!newest) return false;
    newest(offered...);
    return true;
  }

 private:
  struct Entry {
    base::Weak<base::Object> owner;
    Handler handler;
    friend bool operator==(const Entry& a, const Entry& b) { return a.owner == b.owner && a.handler == b.handler; }
  };
  std::map<Key, base::Walk<Entry, base::Newcomers::Join>, std::less<>> lists_;
};

}  // namespace core
