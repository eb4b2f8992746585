#pragma once
// The badges in stock, one for each colour: a four of it then sends the stronger soldier. A tap buys one more.
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/Battle.h"

namespace battleui {

class UIBadges : public forms::View {
 public:
  UIBadges(battle::Battle& battle, const resources::Drawing& drawing, std::function<void(int item)> buy)
      : battle_(battle), drawing_(drawing), buy_(std::move(buy)) {}
  void onCreate() override;

 private:
  static constexpr int kColors = board::ModelGem::kColors, kFirstItem = 3;
  struct Box {
    base::Ref<media::Bitmap> picture;
    base::Ref<platform::TextField> count;
    base::Ref<media::TweenShadowVexel> trail;
    int shown = -1;
  };
  void handle(int item);
  void show(int color);

  battle::Battle& battle_;
  resources::Drawing drawing_;
  std::function<void(int item)> buy_;
  Box boxes_[kColors];
};

}  // namespace battleui
