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
  constexpr int kPressed = 2001;
  View::onCreate();
  name = "network-" + std::to_string(network_);
  auto button = media::VexelUtil::put(*this, base::make<media::Sprite>());
  sign_ = media::VexelUtil::put(*button, base::make<media::Bitmap>(social::getSnsFramedIcon(network_)));
  face_ = media::VexelUtil::put(*button, base::make<media::Sprite>());
  auto events = SnsManager::of(network_).events();
  for (core::Event<> event : {events.loggedIn, events.loggedOut})
    core::GlobalEventManager::add(this, event, base::handler(this, &HudNetworkBtn::refresh));
  bind(button, [this] {
    refresh();
    FormGifts::getInstance({.network = network_});
    logButton(kPressed + network_);
  });
  refresh();
}

void HudNetworkBtn::refresh() {
  SnsManager& manager = SnsManager::of(network_);
  bool in = manager.isLoggedIn();
  sign_->setVisible(!in);
  face_->setVisible(in);
  if (!in) return face_->removeChildren(true);
  if (!face_->numChildren()) showFace("");
  manager.getPhoto(base::alive(scope_, [this](const std::string& photo) {
    if (!photo.empty()) showFace(photo);
  }));
  manager.getFriendsList([](const auto*) {});  // load them now, since some logins expire after an hour
  preload();
}

void HudNetworkBtn::showFace(const std::string& photo) {
  constexpr double kSize = 56;
  if (face_->name == photo && face_->numChildren()) return;
  face_->name = photo;
  face_->removeChildren(true);
  media::VexelUtil::put(*face_, base::make<social::HeadPicture>(photo, kSize), kPicture)->load();
  media::VexelUtil::put(*face_, base::make<media::Bitmap>(social::getSnsIconFrame(network_)));
}

// Loads the gifts that friends have sent, and opens them as a popup if there are any. While the program runs, this
// happens only once for each network and player.
void HudNetworkBtn::preload() {
  static std::set<std::pair<int, std::uint32_t>> preloaded;
  if (!preloaded.emplace(network_, Player::isGuest() ? 0 : online::Client::getInstance().accountID()).second) return;
  auto answered = [network = network_, asker = base::Weak(Player::getInstance())](bool, const auto& requests) {
    if (requests.empty() || asker != Player::getInstance()) return;
    FuncOrderManager::push([=](auto next) {
      FormGifts::getInstance({.network = network, .page = 1, .requests = requests, .closed = next});
    });
  };
  social::GiftPost(network_).load(answered, false);
}

}  // namespace menu
