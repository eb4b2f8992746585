#pragma once
#include <functional>

namespace common {

// Asks a player who keeps coming back whether to rate the game, on the page that the operator names. When, says
// `ConfigRateBox`; "not now" puts it off, "don't ask again" and a rating of this version end it.
class RateBox {
 public:
  static void init();                // counts this start, and each return from the background
  static void increaseEventCount();  // a battle was won; if it is time, the menu's popups ask
  static bool isCurrentVersionRated();
  static bool areRatingConditionsMet();
  static void show(std::function<void()> closed = {});
};

}  // namespace common
