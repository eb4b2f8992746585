/*
 * Stacks login buttons for the offered networks inside the box given to the constructor. A tap
 * starts the login with that network and hands it `loggedIn_`.
 */
#include "game/accounts/NetworkButtons.h"

#include "engine/forms/SimpleTipsManager.h"
#include "engine/media/Bitmap.h"
#include "game/social/NetworkRow.h"
#include "game/social/Networks.h"
#include "game/social/SnsManager.h"

namespace accounts {

void NetworkButtons::onCreate() {
  View::onCreate();
  name = "networks";
  constexpr int kMaxButtons = 3;
  const base::Rect& box = place_.box;
  for (social::Network network : social::offeredNetworks()) {
    if (numChildren() == kMaxButtons) break;
    auto button = base::make<media::Bitmap>(social::getSnsIcon(network));
    button->name = "network-" + std::to_string(network);
    // The button isn't a child yet, so numChildren() is its index. In a box 40 wide and 160 high
    // the step is 60, which puts the buttons 120, 60 and 0 below the top.
    button->setPosition(
        box.x, box.y + (box.height - box.width) / (kMaxButtons - 1) * (kMaxButtons - 1 - numChildren()));
    addChild(button);
    bind(button, [=, this] { social::SnsManager::of(network).loginAccount(loggedIn_); });
    const social::NetworkRow& row = social::networkRow(network);
    forms::SimpleTipsManager::registerDisplayObjTips(button.get(), *row.name, *row.tip, -1, -1, platform::Align::Left);
  }
}

}  // namespace accounts
