#include "game/social/ShareButtons.h"

#include "engine/media/Bitmap.h"
#include "game/social/Friends.h"
#include "game/social/Networks.h"

namespace social {

void ShareButtons::onCreate() {
  constexpr int kMost = 3;
  View::onCreate();
  name = "share";
  const base::Rect& box = place_.box;
  for (const Inviter& inviter : inviters()) {
    if (numChildren() == kMost) break;
    auto button = base::make<media::Bitmap>(getSnsIcon(inviter.network));
    button->name = "share " + std::to_string(inviter.network);
    button->setWidth(box.height);
    button->setHeight(box.height);
    button->setPosition(box.x + (box.width - box.height) / (kMost - 1) * numChildren(), box.y);
    addChild(button);
    bind(button, inviter.post);
  }
}

}  // namespace social
