#pragma once
// The clouds over the patient's head, one for each wish.
#include "engine/forms/View.h"
#include "game/battleui/DialogCloud.h"

namespace battleui {

class WishView : public forms::View {
 public:
  WishView(const resources::Drawing& drawing, bool belowScore) : drawing_(drawing), belowScore_(belowScore) {}
  void onCreate() override;
  void end();  // nobody wishes anything any more

 private:
  void hearWish(hazards::CancelRequire& wish);
  void hearWishOver(hazards::CancelRequire& wish);
  void arrangeClouds();

  const resources::Drawing drawing_;
  const bool belowScore_;  // the score stands in the upper part of the wishes' room
  std::vector<base::Ref<DialogCloud>> clouds_;
};

}  // namespace battleui
