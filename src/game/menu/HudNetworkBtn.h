#pragma once
// A social network in the menu's upper bar: its sign, or the player's own picture while he is signed in there. It leads
// to the friends' gifts, and opens them by itself when some wait at the first menu.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"

namespace menu {

class HudNetworkBtn : public forms::View {
 public:
  static constexpr base::Point kPicture{4, 3};  // where the player's picture lies within its frame
  explicit HudNetworkBtn(int network) : network_(network) {}
  void onCreate() override;

 private:
  void refresh();
  void showFace(const std::string& photo);
  void preload();
  const int network_;
  base::Ref<media::Bitmap> sign_;
  base::Ref<media::Sprite> face_;
};

}  // namespace menu
