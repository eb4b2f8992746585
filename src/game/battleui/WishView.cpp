#include "game/battleui/WishView.h"

#include "engine/core/GlobalEventManager.h"

namespace battleui {

using base::make, base::Ref;

void WishView::onCreate() {
  using Bus = core::GlobalEventManager;
  using Wishes = hazards::CancelRequireManager;
  View::onCreate();
  Bus::add(this, Wishes::SYNC_REQUIREMENT_DIALOG_CLOUD_INIT, base::handler(this, &WishView::hearWish));
  Bus::add(this, Wishes::SYNC_WISH_MET, base::handler(this, &WishView::hearWishOver));
  Bus::add(this, Wishes::SYNC_WISH_FAILED, base::handler(this, &WishView::hearWishOver));
}

void WishView::hearWish(hazards::CancelRequire& wish) {
  auto cloud = make<DialogCloud>(&wish, drawing_.in("campaign"));
  addChild(cloud);
  clouds_.push_back(cloud);
  arrangeClouds();
}

// Over the patient's head, and below the score. Several wishes share the room there, the highest beside the nurse's
// hand.
void WishView::arrangeClouds() {
  constexpr double kBelowScore = 52;
  struct Place {
    double scale;
    base::Point first, second;  // the third stands below the first
  };
  static constexpr Place kPlaces[] = {
      {1, {790, 195}, {}}, {0.72, {816, 145}, {760, 208}}, {0.6, {825, 121}, {748, 173}}};
  if (clouds_.empty()) return;
  const Place& place = kPlaces[std::min(clouds_.size(), std::size(kPlaces)) - 1];
  for (std::size_t i = 0; i < clouds_.size(); ++i) {
    base::Point foot = i % 2 ? place.second : place.first;
    if (i > 1) foot.y += 2 * (place.second.y - place.first.y);
    if (belowScore_) foot.y += kBelowScore;
    clouds_[i]->stand(foot, place.scale);
  }
}

void WishView::hearWishOver(hazards::CancelRequire& wish) {
  std::erase_if(clouds_, [&](const Ref<DialogCloud>& cloud) {
    if (&cloud->wish() != &wish) return false;
    cloud->leave(wish.state == hazards::CancelRequire::Met);
    return true;
  });
  arrangeClouds();
}

void WishView::end() {
  for (const Ref<DialogCloud>& cloud : std::exchange(clouds_, {})) cloud->leave(true);
}

}  // namespace battleui
