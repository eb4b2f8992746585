/*
 * Exchanges an advertiser's points for gold. `openOfferWall` first asks for points that the player
 * already has, then opens the offers or an advertisement; all of these pass their points to
 * `exchange`.
 */
#include "rules/shop/OfferWall.h"

#include "base/Log.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/Player.h"

namespace shop {

static void exchange(int points) {
  if (points <= 0) return;
  profile::externalServices().advert->spendPoints(
      points, [points](int left, const std::string& name, const std::string& error) {
        base::log("offer wall: spent {} points, {} {} left, error: \"{}\"", points, left, name, error);
        // Gold is added only once the points are spent without an error.
        if (error.empty()) profile::Player::addGold(points);
      });
}

void openOfferWall() {
  auto& advert = *profile::externalServices().advert;
  if (advert.isPointsSupported())
    advert.getPoints([](int points, const std::string&, const std::string&) { exchange(points); });
  if (advert.isOfferWallSupported())
    advert.showOfferWall(exchange);
  else
    advert.showFullscreenAd(exchange);
}

}  // namespace shop
