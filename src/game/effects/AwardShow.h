#pragma once
#include "rules/rewards/Grant.h"

namespace effects {

// Shows what the player has just received. One icon after another flies to the place where such things are kept. With
// the last icon comes a message that names everything, followed by the costumes that were won. All of this continues
// when the form that gave the award has closed.
struct AwardShow {
  static void show(const rewards::ShownAward& award, std::function<void()> over);
};

}  // namespace effects
