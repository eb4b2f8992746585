#pragma once
// Clocks on some of the new gems, one at a time. Whoever removes the gem gets some seconds of the run back.
#include "rules/arena/Arena.h"
#include "rules/board/ModelGem.h"

namespace challenge {

class TimeFragmentManager {
 public:
  static constexpr int TIME_FRAGMENT_CANCEL_GET_TIME = 2000, kFlight = 600;  // ms
  static constexpr int TIME_FRAGMENT_MAX_CREATE_NUM = 15,                    // in a run
      TIME_FRAGMENT_CREATE_RATE = 200;                                       // of 10,000
  // Each with the ModelGem.
  static constexpr core::Event<board::ModelGem&> EVENT_TIME_FRAGMENT_PLACED{"event_time_fragment_placed"},
      EVENT_TIME_FRAGMENT_CANCEL{"event_time_fragment_cancel"};

  explicit TimeFragmentManager(arena::Arena& arena) : arena_(arena) {}
  void onGemAdded(board::ModelGem& gem);  // each that comes after the first board
  bool onMatchesFound();                  // true: a clock goes with its gem

 private:
  arena::Arena& arena_;
  board::Gem gem_;  // that has one now
  int placed_ = 0;
};

}  // namespace challenge
