#pragma once
// Waits until several asynchronous operations have ended, successfully or not, and then calls a function. The log names
// those that failed.
//
//   Join join(scope_, "battle", [this] { start(); });
//   gems.load(join.part("gems"));
//   lane.load(join.part("lane"));
//   join.go();                      // `start` can't be called before this, even if both parts have already ended
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"

namespace base {

class Join {
 public:
  Join(const Life& life, std::string name, std::function<void()> done);
  // Adds an operation. Once it has ended, call the returned function, with true if it has succeeded. If the function is
  // destroyed without a call, the operation counts as failed, so `done` doesn't wait for it forever.
  std::function<void(bool good)> part(std::string name);
  // Call it after the last `part`. If there are no unfinished parts, `done` runs inside this call.
  void go();

 private:
  struct State;
  struct Part;
  Ref<Object> state_;
};

}  // namespace base
