#pragma once
// A life token: whatever was started under it falls silent when it ends.
#include <type_traits>
#include <utility>

#include "base/Object.h"

namespace base {

class Life {  // what waiting work keeps of a scope
 public:
  bool over() const { return cell_ && cell_->over; }

 private:
  friend class Scope;
  struct Cell {
    bool over = false;
    int references = 1;
    void retain() { ++references; }
    void release() {
      if (--references == 0) delete this;
    }
  };
  Ref<Cell> cell_;  // none: for as long as the program runs
};

// A member of the screen, battle or profile that it stands for.
class Scope {
 public:
  Scope() = default;
  Scope(const Scope&) = delete;
  Scope& operator=(const Scope&) = delete;
  ~Scope() {
    if (life_.cell_) life_.cell_->over = true;
  }

  void end() { token().cell_->over = true; }
  // Ends what runs under it and lets new work begin.
  void restart() {
    end();
    life_.cell_ = nullptr;
  }
  bool over() const { return life_.over(); }
  operator const Life&() const { return token(); }

  // For what must happen whatever becomes of any screen.
  static const Life& program() {
    static const Life life;
    return life;
  }

 private:
  const Life& token() const {
    if (!life_.cell_) life_.cell_ = Ref<Life::Cell>::adopt(new Life::Cell);
    return life_;
  }
  mutable Life life_;  // its cell is made when somebody asks for it
};

// Calls `function` only while `life` lasts. For answers that may come after their screen has gone:
//
//   friends->login(base::alive(scope_, [this] { greet(); }));
template <class Function>
auto alive(const Life& life, Function function) {
  return [life, function = std::move(function)]<class... Args>(Args&&... args)
    requires std::is_invocable_v<const Function&, Args...>
  {
    if (!life.over()) function(std::forward<Args>(args)...);
  };
}

}  // namespace base
