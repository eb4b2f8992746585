#pragma once
// What guide scripts can ask for. A script only queues its steps; the guide plays them.
#include <deque>
#include <functional>
#include <string>
#include <vector>

namespace guide {

class GuideManager;
struct Call;

struct QueuedStep {
  std::function<void(GuideManager&)> act;
  int delay = 0;             // ms before it acts
  bool waits = false;        // the guide goes on with the next touch, or with what a mask waits for
  bool whenSkipped = false;  // a skipped guide still does it, at once, as it gives something back to the player
};
using Queue = std::deque<QueuedStep>;

// The steps that a script asks for. When a call or an argument is wrong there are none, and `error` says why.
Queue queueSteps(const std::vector<Call>& calls, std::string& error);

}  // namespace guide
