#pragma once
#include "rules/rewards/Grant.h"

namespace effects {

// Shows what the player was just given: one icon after another flies to where it is kept, the last one with a tip that
// names everything, and then the costumes that were won pop up. The show goes on when the form that gave the prize has
// closed.
struct AwardShow {
  static void show(const rewards::ShownAward& award, std::function<void()> over);
};

}  // namespace effects
