/*
 * Keeps a cloud for each open wish, in order of arrival. Events add a wish or end it, and after
 * both, the remaining clouds are spread out again.
 */
#include "game/battleui/WishView.h"

#include "engine/core/GlobalEventManager.h"

namespace battleui {

using base::make, base::Ref;

void WishView::onCreate() {
  using Bus = core::GlobalEventManager;
  using Wishes = hazards::CancelRequireManager;
  View::onCreate();
  Bus::add(this, Wishes::SYNC_REQUIREMENT_DIALOG_CLOUD_INIT, base::handler(this, &WishView::handleWish));
  Bus::add(this, Wishes::SYNC_WISH_MET, base::handler(this, &WishView::handleWishOver));
  Bus::add(this, Wishes::SYNC_WISH_FAILED, base::handler(this, &WishView::handleWishOver));
}

void WishView::handleWish(hazards::CancelRequire& wish) {
  auto cloud = make<DialogCloud>(&wish, drawing_.in("campaign"));
  addChild(cloud);
  clouds_.push_back(cloud);
  arrangeClouds();
}

void WishView::arrangeClouds() {
  // The place depends on the position and on the number of clouds: the second of three goes to
  // "cloud2of3".
  for (std::size_t i = 0; i < clouds_.size(); ++i)
    clouds_[i]->moveTo(drawing_.at(fmt::format("cloud{}of{}", i + 1, clouds_.size())));
}

void WishView::handleWishOver(hazards::CancelRequire& wish) {
  std::erase_if(clouds_, [&](const Ref<DialogCloud>& cloud) {
    // Wishes are compared by address, so the event has to pass the same object that created the
    // cloud.
    if (&cloud->wish() != &wish) return false;
    cloud->leave(wish.state == hazards::CancelRequire::Met);
    return true;
  });
  arrangeClouds();
}

void WishView::removeClouds() {
  // The list is emptied before the clouds leave, so later events no longer find them.
  for (const Ref<DialogCloud>& cloud : std::exchange(clouds_, {})) cloud->leave(true);
}

}  // namespace battleui
