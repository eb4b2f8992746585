#pragma once
// Makes all awards look the same, wherever they come from. The rules start it through `profile::ui()`.
#include "rules/rewards/Grant.h"

namespace effects {

// Shows what the player has just received. One icon after another flies to its counter or button in the menu. With the
// last icon comes a message that names everything, followed by the costumes that were won. All of this continues even
// if the form that gave the award is closed.
struct AwardShow {
  static void show(const rewards::ShownAward& award, std::function<void()> over);
};

}  // namespace effects
