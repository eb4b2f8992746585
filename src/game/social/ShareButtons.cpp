/*
 * Shows a centered row of square icon buttons, each of which runs the `post` function of its
 * invitation network.
 */
#include "game/social/ShareButtons.h"

#include "engine/media/Bitmap.h"
#include "game/social/Friends.h"
#include "game/social/Networks.h"

namespace social {

void ShareButtons::onCreate() {
  constexpr std::size_t kMaxButtons = 3;
  View::onCreate();
  name = "share";
  const base::Rect& box = place_.box;
  const auto& invitations = invitationNetworks();
  const std::size_t count = std::min(invitations.size(), kMaxButtons);
  // Spaced so that three buttons fill the box. At 300 x 60 the distance is (300 - 60) / 2 = 120.
  // Two buttons then start at 120 * 1 / 2 = 60 and at 180, which leaves 60 free on both sides.
  const double distance = (box.width - box.height) / (kMaxButtons - 1);
  double x = box.x + distance * (kMaxButtons - count) / 2;
  for (std::size_t i = 0; i < count; ++i, x += distance) {
    auto button = base::make<media::Bitmap>(getSnsIcon(invitations[i].network));
    button->name = "share " + std::to_string(invitations[i].network);
    button->setWidth(box.height);
    button->setHeight(box.height);
    button->setPosition(x, box.y);
    addChild(button);
    bind(button, invitations[i].post);
  }
}

}  // namespace social
