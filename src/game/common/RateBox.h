#pragma once
#include <functional>

namespace common {

// Asks a player who keeps coming back to rate the game, on the page that the operator names. `ConfigRateBox` says when.
// "Not now" puts the question off; "don't ask again" ends it, and so does a rating of this version.
class RateBox {
 public:
  static void init();                // counts this start, and each return from the background
  static void increaseEventCount();  // a battle was won; if it is time, the menu's popups ask
  static bool isCurrentVersionRated();
  static bool areRatingConditionsMet();
  static void show(std::function<void()> closed = {});
};

}  // namespace common
