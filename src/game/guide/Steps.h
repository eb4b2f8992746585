#pragma once
// What guide scripts can ask for, a row for each call. A script only queues its steps; the guide plays them.
#include <deque>
#include <string>
#include <vector>

#include "base/Value.h"

namespace battle {
class Battle;
}

namespace guide {

class GuideManager;
struct Call;

struct Arguments {
  std::vector<base::Value> values;

  const base::Value& at(std::size_t index) const {
    static const base::Value none;
    return index < values.size() ? values[index] : none;
  }
  std::string text(std::size_t index) const { return at(index).text(); }
  bool flag(std::size_t index, bool otherwise = false) const { return at(index).boolean(otherwise); }
  int whole(std::size_t index, int otherwise = 0) const { return int(at(index).integer(otherwise)); }
  double real(std::size_t index, double otherwise = 0) const { return at(index).real(otherwise); }
};

struct Step {
  enum Trait : unsigned {
    Waits = 1,       // the guide goes on with the next touch, or with what a mask waits for
    MayWait = 2,     // the guide waits if the first argument says so
    WhenSkipped = 4  // a skipped guide still does this step, at once, as it gives something back to the player
  };

  const char* name;
  // One letter an argument: n number, d delay in ms before it acts, b true or false, s text, e event of `GuideEvent`,
  // p a point [x, y], l a list, which is always null. Behind the ? all may be left out; * takes anything.
  const char* kinds;
  // Each step has one of these two functions. The second one isn't called where there is no battle.
  void (*act)(GuideManager&, const Arguments&);
  void (*inBattle)(battle::Battle&, const Arguments&);
  unsigned traits = 0;
};

struct QueuedStep {
  const Step* step;
  Arguments arguments;
  bool waits() const { return step->traits & Step::Waits || (step->traits & Step::MayWait && arguments.flag(0)); }
  int delay() const;
};
using Queue = std::deque<QueuedStep>;

// The steps that a script asks for. When a call or an argument is wrong there are none, and `fault` says why.
Queue queueSteps(const std::vector<Call>& calls, std::string& fault);

}  // namespace guide
