#pragma once
#include <functional>
#include <string>

namespace common {

// For a player without hearts: a bottle of his own, or one for elixir, if he has that or can buy it; else when the next
// heart comes. `refilled` is called once he has some.
void offerHearts(std::function<void()> refilled);
bool canOfferHearts();
std::string nextHeart();  // a sentence for one to whom none can be offered

}  // namespace common
