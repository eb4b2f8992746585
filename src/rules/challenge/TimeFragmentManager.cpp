/*
 * Follows one gem from getting a clock until it is removed or invalid; only then can another gem
 * get one.
 */
#include "rules/challenge/TimeFragmentManager.h"

namespace challenge {

void TimeFragmentManager::onGemAdded(board::ModelGem& gem) {
  if (gem_ || !gem.isGemGeneral() || placed_ >= TIME_FRAGMENT_MAX_CREATE_NUM) return;
  if (arena_.random.below(10000) >= TIME_FRAGMENT_CREATE_RATE) return;
  ++placed_;
  gem_ = &gem;
  arena_.send(EVENT_TIME_FRAGMENT_PLACED, gem);
}

bool TimeFragmentManager::onMatchesFound() {
  if (!gem_ || (gem_->isValid() && !gem_->isRemoving)) return false;
  // `gem_` is already null while the event is handled.
  arena_.send(EVENT_TIME_FRAGMENT_CANCEL, *std::exchange(gem_, nullptr));
  return true;
}

}  // namespace challenge
