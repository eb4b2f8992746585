#include "game/social/ShareButtons.h"

#include "engine/media/Bitmap.h"
#include "game/social/Friends.h"
#include "game/social/Networks.h"

namespace social {

void ShareButtons::onCreate() {
  constexpr int kMaxButtons = 3;
  View::onCreate();
  name = "share";
  const base::Rect& box = place_.box;
  for (const InvitationNetwork& invitation : invitationNetworks()) {
    if (numChildren() == kMaxButtons) break;
    auto button = base::make<media::Bitmap>(getSnsIcon(invitation.network));
    button->name = "share " + std::to_string(invitation.network);
    button->setWidth(box.height);
    button->setHeight(box.height);
    button->setPosition(box.x + (box.width - box.height) / (kMaxButtons - 1) * numChildren(), box.y);
    addChild(button);
    bind(button, invitation.post);
  }
}

}  // namespace social
