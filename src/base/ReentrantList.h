#pragma once
// A list that can be changed during its iteration. The function that `each` calls may add or remove entries, clear the
// list, call `each` again, or even destroy the list.
#include <cstddef>
#include <utility>
#include <vector>

namespace base {

// What happens to entries that are added while `each` runs:
// - `Wait`: the next call of `each` is the first to visit them.
// - `Join`: this call visits them after the old entries. Entries that are added during these last visits wait for the
//   next call. If the list was empty at any time during the call, all new entries wait. Without these two limits, two
//   screens that keep rebuilding each other would keep `each` running forever.
enum class AddedEntries { Wait, Join };
// Whether `each` still visits entries that are removed while it runs.
enum class RemovedEntries { Skipped, StillCalled };

template <class T, AddedEntries added = AddedEntries::Wait, RemovedEntries removed = RemovedEntries::Skipped>
class ReentrantList {
 public:
  ReentrantList() = default;
  ReentrantList(const ReentrantList&) = delete;
  ReentrantList& operator=(const ReentrantList&) = delete;
  ~ReentrantList() {
    clear();
    release(state_);
  }

  // Returns false, and adds nothing, if the list already has an equal entry.
  bool add(T item) {
    if (find(item)) return false;
    if (!state_) state_ = new State;
    state_->slots.push_back({std::move(item), 0});
    ++state_->living;
    return true;
  }

  template <class U>
  bool remove(const U& item) {
    Slot* slot = find(item);
    if (slot) {
      markRemoved(*slot);
      sweep();
    }
    return slot;
  }
  template <class Condition>
  int removeIf(Condition&& condition) {
    int count = 0;
    if (!state_) return 0;
    for (Slot& slot : state_->slots)
      if (!slot.removedIn && condition(std::as_const(slot.item))) {
        markRemoved(slot);
        ++count;
      }
    if (count) sweep();
    return count;
  }
  void clear() {
    removeIf([](const T&) { return true; });
  }

  template <class U>
  bool contains(const U& item) const {
    return const_cast<ReentrantList*>(this)->find(item);
  }
  std::size_t size() const { return state_ ? state_->living : 0; }
  bool empty() const { return size() == 0; }

  // Calls `function` with a copy of each entry, in the order in which they were added.
  template <class Function>
  void each(Function&& function) const {
    if (empty()) return;
    State* state = state_;
    Iteration iteration(state);
    auto call = [&](std::size_t from, std::size_t end) {
      for (std::size_t i = from; i < end; ++i) {
        Slot& slot = state->slots[i];
        if (slot.removedIn && (removed == RemovedEntries::Skipped || slot.removedIn < iteration.number)) continue;
        T item = slot.item;
        function(item);
      }
    };
    std::size_t old = state->slots.size();
    call(0, old);
    if (added == AddedEntries::Join && state->emptiedIn < iteration.number) call(old, state->slots.size());
  }

 private:
  struct Slot {
    T item;
    unsigned removedIn;  // value of `State::iterations` when the entry was removed; 0: not removed
  };
  struct State {
    std::vector<Slot> slots;
    std::size_t living = 0;
    int references = 1, depth = 0;
    // `iterations`: number of iterations so far, plus 1. `emptiedIn`: value of `iterations` when the list last became
    // empty.
    unsigned iterations = 1, emptiedIn = 0;
  };
  struct Iteration {
    explicit Iteration(State* s) : state(s), number(++s->iterations) {
      ++s->references;
      ++s->depth;
    }
    ~Iteration() {
      --state->depth;
      sweep(state);
      release(state);
    }
    State* state;
    unsigned number;
  };

  template <class U>
  Slot* find(const U& item) {
    if (state_)
      for (Slot& slot : state_->slots)
        if (!slot.removedIn && slot.item == item) return &slot;
    return nullptr;
  }
  void markRemoved(Slot& slot) {
    slot.removedIn = state_->iterations;
    if (--state_->living == 0) state_->emptiedIn = state_->iterations;
  }
  void sweep() { sweep(state_); }
  static void sweep(State* state) {
    if (state->depth || state->living == state->slots.size()) return;
    // Destroying an entry can run code that uses this list again. So removed entries are first moved to `dead`, which
    // is destroyed at the end of this function.
    std::vector<Slot> dead;
    std::size_t kept = 0;
    for (std::size_t i = 0; i < state->slots.size(); ++i) {
      if (state->slots[i].removedIn)
        dead.push_back(std::move(state->slots[i]));
      else if (i != kept++)
        state->slots[kept - 1] = std::move(state->slots[i]);
    }
    state->slots.erase(state->slots.begin() + std::ptrdiff_t(kept), state->slots.end());
  }
  static void release(State* state) {
    if (state && --state->references == 0) delete state;
  }

  State* state_ = nullptr;
};

}  // namespace base
