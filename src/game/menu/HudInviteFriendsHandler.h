#pragma once
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace menu {

// Leads to the gifts for invitations. It comes when some are waiting, and stays while the menu does.
class HudInviteFriendsHandler : public forms::View {
 public:
  explicit HudInviteFriendsHandler(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void tweenToAppear();  // once the menu is seen

 private:
  const resources::Drawing drawing_;
  base::Ref<media::Sprite> button_;
  bool seen_ = false;
};

}  // namespace menu
