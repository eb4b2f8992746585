#pragma once
// The button of a social network in the menu's upper bar. It shows the network's icon, or the player's photo while they
// are logged in there. It opens `FormGifts`. If friends have sent something, that form also opens by itself, but only
// once for each player.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "rules/profile/Networks.h"

namespace menu {

class HudNetworkBtn : public forms::View {
 public:
  static constexpr base::Point kPhotoPosition{4, 3};  // position of the player's photo within its frame
  explicit HudNetworkBtn(profile::Network network) : network_(network) {}
  void onCreate() override;

 private:
  void refresh();
  void showPhoto(const std::string& photo);
  void offerWaitingGifts();
  const profile::Network network_;
  base::Ref<media::Bitmap> icon_;
  base::Ref<media::Sprite> photo_;
};

}  // namespace menu
