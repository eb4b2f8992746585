#pragma once
// During a challenge run with the right item, a clock appears on some of the new gems, one at a time. Clearing that gem
// gives the player two more seconds.
#include "rules/arena/Arena.h"
#include "rules/board/ModelGem.h"

namespace challenge {

class TimeFragmentManager {
 public:
  // In ms: the time that a clock gives, and how long it flies to the time display.
  static constexpr int TIME_FRAGMENT_CANCEL_GET_TIME = 2000, kFlightMs = 600;
  static constexpr int TIME_FRAGMENT_MAX_CREATE_NUM = 15,  // in one run
      TIME_FRAGMENT_CREATE_RATE = 200;                     // chance for each new gem, in 1/10,000
  // Sent with the gem: when it gets a clock, and when it is cleared.
  static constexpr core::Event<board::ModelGem&> EVENT_TIME_FRAGMENT_PLACED{"event_time_fragment_placed"},
      EVENT_TIME_FRAGMENT_CANCEL{"event_time_fragment_cancel"};

  explicit TimeFragmentManager(arena::Arena& arena) : arena_(arena) {}
  void onGemAdded(board::ModelGem& gem);  // call it for each gem that is added during the run
  bool onMatchesFound();                  // true: the gem with the clock has been cleared since the last call

 private:
  arena::Arena& arena_;
  board::Gem gem_;  // the gem with the clock; null: none
  int placed_ = 0;
};

}  // namespace challenge
