#pragma once

namespace shop {

// Opens what an advertiser offers. The points that the player has earned there become gold, one for one.
void openOfferWall();

}  // namespace shop
