/*
 * Shows either a network's icon or the player's photo, depending on whether they are logged in.
 * Everything goes through `refresh`: it runs at the end of `onCreate`, on login and logout, and on
 * a tap. While the player is logged in, it also asks for the photo, the friends and any waiting
 * gifts.
 */
#include "game/menu/HudNetworkBtn.h"

#include <set>

#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "game/menu/HudMenuMain.h"
#include "game/social/FormGifts.h"
#include "game/social/Networks.h"
#include "game/social/OtherPlayers.h"
#include "game/social/SnsManager.h"
#include "rules/online/Client.h"
#include "rules/profile/Player.h"

namespace menu {

using core::FuncOrderManager;
using profile::Player;
using social::FormGifts, social::SnsManager;

void HudNetworkBtn::onCreate() {
  constexpr int kFirstLogNumber = 2001;
  View::onCreate();
  name = "network-" + std::to_string(network_);
  auto button = media::VexelUtil::put(*this, base::make<media::Sprite>());
  icon_ = media::VexelUtil::put(*button, base::make<media::Bitmap>(social::getSnsFramedIcon(network_)));
  photo_ = media::VexelUtil::put(*button, base::make<media::Sprite>());
  auto events = SnsManager::of(network_).events();
  for (core::Event<> event : {events.loggedIn, events.loggedOut})
    core::GlobalEventManager::add(this, event, base::handler(this, &HudNetworkBtn::refresh));
  bind(button, [this] {
    refresh();
    FormGifts::getInstance({.network = network_});
    // The network's number is added, so that each one is logged apart: network 2 gives 2003.
    logButton(kFirstLogNumber + network_);
  });
  refresh();
}

void HudNetworkBtn::refresh() {
  SnsManager& manager = SnsManager::of(network_);
  bool isLoggedIn = manager.isLoggedIn();
  icon_->setVisible(!isLoggedIn);
  photo_->setVisible(isLoggedIn);
  if (!isLoggedIn) return photo_->removeChildren(true);
  // Fills the frame until `getPhoto` answers. A photo that is already there stays during later
  // refreshes.
  if (!photo_->numChildren()) showPhoto("");
  manager.getPhoto(base::ifAlive(scope_, [this](const std::string& photo) {
    if (!photo.empty()) showPhoto(photo);
  }));
  manager.getFriendsList([](const auto*) {});  // load them now, since some logins expire after an hour
  offerWaitingGifts();
}

void HudNetworkBtn::showPhoto(const std::string& photo) {
  constexpr double kSize = 56;
  // `name` remembers which photo is shown, so that a refresh doesn't load the same one again. The
  // name alone isn't enough, because `refresh` removes the children at a logout but leaves the
  // name.
  if (photo_->name == photo && photo_->numChildren()) return;
  photo_->name = photo;
  photo_->removeChildren(true);
  media::VexelUtil::put(*photo_, base::make<social::HeadPicture>(photo, kSize), kPhotoPosition)->load();
  media::VexelUtil::put(*photo_, base::make<media::Bitmap>(social::getSnsIconFrame(network_)));
}

// Loads the gifts that friends have sent, and opens them as a popup if there are any. While the program runs, this
// happens only once for each network and player.
void HudNetworkBtn::offerWaitingGifts() {
  static std::set<std::pair<int, std::uint32_t>> preloaded;
  // The pair is stored before the loading starts, so further refreshes don't start a second one,
  // even if the first fails. All guests count as account 0.
  if (!preloaded.emplace(network_, Player::isGuest() ? 0 : online::Client::getInstance().accountID()).second) return;
  // Copies the network instead of capturing `this`, so the answer doesn't depend on the button
  // still being there. If the player has changed by then, the gifts are dropped.
  auto handleRequests = [network = network_, player = base::Weak(Player::getInstance())](bool, const auto& requests) {
    if (requests.empty() || player != Player::getInstance()) return;
    FuncOrderManager::push([=](auto next) {
      FormGifts::getInstance({.network = network, .page = 1, .requests = requests, .closed = next});
    });
  };
  social::GiftInbox(network_).load(handleRequests, false);
}

}  // namespace menu
