#pragma once
// Wins ratings for the game, at a moment when players like it: after a victory.
#include <functional>

namespace common {

// Asks regular players to rate the game on a web page. `ConfigRateBox` names the page, and says when to ask. "Not now"
// postpones the question, and "Don't ask again" ends it forever. Players who have rated a version are asked again only
// in a later version.
class RateBox {
 public:
  static void init();                // counts this launch, and from now on each return from the background
  static void increaseEventCount();  // called after a win; adds the question to the menu's popups if it is due
  static bool isCurrentVersionRated();
  static bool areRatingConditionsMet();
  static void show(std::function<void()> closed = {});
};

}  // namespace common
