#pragma once
// Waits for several answers and goes on when each has ended, well or not. The log names the parts that failed.
//
//   Join join(scope_, "battle", [this] { start(); });
//   gems.load(join.part("gems"));
//   lane.load(join.part("lane"));
//   join.go();                      // nothing is reported before all parts are named
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"

namespace base {

class Join {
 public:
  Join(const Life& life, std::string name, std::function<void()> done);
  // Call it once with the outcome. Dropped without a call, the part has failed: nobody waits for ever.
  std::function<void(bool good)> part(std::string name);
  // With no part at all, `done` runs inside this call.
  void go();

 private:
  struct State;
  struct Part;
  Ref<Object> state_;
};

}  // namespace base
