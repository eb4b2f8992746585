#pragma once
// Lets players earn gold without paying, if an advertiser is set up.

namespace shop {

// Opens the advertiser's list of offers, or an advertisement if there is none. Each point that the player earns there
// is exchanged for one gold.
void openOfferWall();

}  // namespace shop
