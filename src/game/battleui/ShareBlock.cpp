/*
 * Puts share buttons on a form and rewards the player once a post has gone through. Tapping a
 * button hands the result to that network's SnsManager, which calls back into posted(). There the
 * day's statistics decide whether a gift is due, and then the post is recorded.
 */
#include "game/battleui/ShareBlock.h"

#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/effects/FlyItem.h"
#include "game/social/Networks.h"
#include "rules/profile/Statistics.h"

namespace battleui {

using profile::Player, profile::Statistics, social::SnsManager, texts::Text;

void ShareBlock::addTo(
    platform::Container& form, const resources::Drawing& drawing, const social::SharedResult& result) {
  if (social::canSeeFriends() && !SnsManager::sharers().empty()) form.addChild(base::make<ShareBlock>(drawing, result));
}

void ShareBlock::onCreate() {
  constexpr std::size_t kMaxButtons = 3;
  View::onCreate();
  drawing_.picture(*this, "flag")->setTouchable(false);
  drawing_.picture(*this, "flag_Zi")->setTouchable(false);
  const base::Rect& column = drawing_.at("networks").box;
  const std::vector<social::Network> networks = SnsManager::sharers();
  // Networks beyond the third get no button.
  for (std::size_t i = 0; i < std::min(networks.size(), kMaxButtons); ++i) {
    const social::Network network = networks[i];
    auto icon = base::make<media::Bitmap>(social::getSnsShareIcon(network));
    icon->name = "share-" + std::to_string(network);
    // The column is always cut into three equal parts: at a height of 300 the middles are 50, 150
    // and 250 below its top. A single button therefore sits in the top part.
    double middle = column.y + column.height * (double(i) + 0.5) / kMaxButtons;
    media::VexelUtil::put(*this, icon, {column.x + (column.width - icon->width()) / 2, middle - icon->height() / 2});
    bind(icon, [this, network] {
      // The answer may arrive after the form has closed, so ifAlive ties the callback to this
      // view's scope.
      SnsManager::of(network).share(result_, base::ifAlive(scope_, [this, network] { posted(network); }));
    });
  }
}

void ShareBlock::posted(profile::Network network) {
  // Asked before this post is recorded below; in the other order, the post would count against its
  // own gift.
  if (Statistics::isTodayShareable(network)) {
    Player::addGifts(1);
    effects::flyGain(effects::FlyItem::Gift, 1);
    forms::toast(Text::TEXT_GET_SHARE_GIFT_SUCCESS);
  } else {
    forms::toast(
        texts::fill(Text::TEXT_GET_SHARE_GIFT_FAILED, {{"[%count%]", Statistics::SOCIAL_PLATFORM_SHARE_COUNT_MAX}}));
  }
  // Posts without a gift are recorded too.
  Statistics::addTodayShareInfo(network);
}

}  // namespace battleui
