#pragma once
// A `Scope` ties callbacks to an object such as a screen, a battle or a profile. They aren't called any more once the
// scope has ended.
#include <type_traits>
#include <utility>

#include "base/Object.h"

namespace base {

// Tells a callback whether its scope has ended. The callback keeps a copy of this.
class Life {
 public:
  bool over() const { return state_ && state_->over; }

 private:
  friend class Scope;
  struct State {
    bool over = false;
    int references = 1;
    void retain() { ++references; }
    void release() {
      if (--references == 0) delete this;
    }
  };
  Ref<State> state_;  // null: this life never ends
};

// Make it a member of the object to which the callbacks belong. It ends with that object.
class Scope {
 public:
  Scope() = default;
  Scope(const Scope&) = delete;
  Scope& operator=(const Scope&) = delete;
  ~Scope() {
    if (life_.state_) life_.state_->over = true;
  }

  void end() { token().state_->over = true; }
  // Cancels all callbacks that are tied to this scope. New ones can be tied to it afterwards.
  void restart() {
    end();
    life_.state_ = nullptr;
  }
  bool over() const { return life_.over(); }
  operator const Life&() const { return token(); }

  // For callbacks that don't depend on any screen or profile. It is never over.
  static const Life& program() {
    static const Life life;
    return life;
  }

 private:
  const Life& token() const {
    if (!life_.state_) life_.state_ = Ref<Life::State>::adopt(new Life::State);
    return life_;
  }
  mutable Life life_;  // empty until the first use
};

// Wraps a callback so that it does nothing once `life` is over. Use it for results that may arrive after their screen
// was closed:
//
//   friends->login(base::ifAlive(scope_, [this] { greet(); }));
template <class Function>
auto ifAlive(const Life& life, Function function) {
  return [life, function = std::move(function)]<class... Args>(Args&&... args)
    requires std::is_invocable_v<const Function&, Args...>
  {
    if (!life.over()) function(std::forward<Args>(args)...);
  };
}

}  // namespace base
