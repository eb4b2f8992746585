#pragma once
// Turns the calls of a guide script into steps, which the guide plays later.
#include <deque>
#include <functional>
#include <string>
#include <vector>

namespace guide {

class GuideManager;
struct Call;

struct QueuedStep {
  std::function<void(GuideManager&)> act;
  int delay = 0;       // ms before the step acts
  bool waits = false;  // after this step, the guide waits for a touch, or for the use of a mask's target
  // The step runs even if the player skips it, and then without a delay, since its effect outlasts the guide. What else
  // a guide has changed is undone when it ends.
  bool whenSkipped = false;
};
using Queue = std::deque<QueuedStep>;

// If a call or an argument is wrong, the queue is empty, and `error` says why.
Queue queueSteps(const std::vector<Call>& calls, std::string& error);

}  // namespace guide
