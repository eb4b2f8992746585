#pragma once
// The clouds over the patient's head, one for each wish.
#include "engine/forms/View.h"
#include "game/battleui/DialogCloud.h"

namespace battleui {

class WishView : public forms::View {
 public:
  explicit WishView(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void removeClouds();  // removes all clouds; called when the battle is decided

 private:
  void handleWish(hazards::CancelRequire& wish);
  void handleWishOver(hazards::CancelRequire& wish);
  void arrangeClouds();

  const resources::Drawing drawing_;
  std::vector<base::Ref<DialogCloud>> clouds_;
};

}  // namespace battleui
