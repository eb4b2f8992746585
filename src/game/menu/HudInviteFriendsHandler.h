#pragma once
// Reminds players in the menu to collect their awards for invitations.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace menu {

// The button that opens the gifts for inviting friends. It appears when some are waiting, and stays until the menu
// closes.
class HudInviteFriendsHandler : public forms::View {
 public:
  explicit HudInviteFriendsHandler(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void tweenToAppear();  // called when the menu becomes visible

 private:
  const resources::Drawing drawing_;
  base::Ref<media::Sprite> button_;
  bool isMenuVisible_ = false;
};

}  // namespace menu
