#pragma once
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace menu {

// A button that leads to the gifts for invitations. It appears when some are waiting, and stays as long as the menu.
class HudInviteFriendsHandler : public forms::View {
 public:
  explicit HudInviteFriendsHandler(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void tweenToAppear();  // called once the menu can be seen

 private:
  const resources::Drawing drawing_;
  base::Ref<media::Sprite> button_;
  bool seen_ = false;
};

}  // namespace menu
