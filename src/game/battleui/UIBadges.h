#pragma once
// The player's badges, one kind for each color. While the player has a badge, a match of four in its color can send a
// stronger soldier, which uses up the badge. A tap on a badge offers another one for sale.
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/Battle.h"

namespace battleui {

class UIBadges : public forms::View {
 public:
  UIBadges(battle::Battle& battle, const resources::Drawing& drawing, std::function<void(int item)> offerBadge)
      : battle_(battle), drawing_(drawing), offerBadge_(std::move(offerBadge)) {}
  void onCreate() override;

 private:
  static constexpr int kColors = board::ModelGem::kColors, kFirstBadge = 3;
  struct Box {
    base::Ref<media::Bitmap> picture;
    base::Ref<platform::TextField> count;
    base::Ref<media::TweenShadowVexel> trail;
    int shownCount = -1;
  };
  void handle(int item);
  void updateBadge(int color);

  battle::Battle& battle_;
  resources::Drawing drawing_;
  std::function<void(int item)> offerBadge_;
  Box boxes_[kColors];
};

}  // namespace battleui
