#include "game/accounts/NetworkButtons.h"

#include "engine/forms/SimpleTipsManager.h"
#include "engine/media/Bitmap.h"
#include "engine/texts/Text.h"
#include "game/scenes/Services.h"
#include "game/social/Networks.h"

namespace accounts {

using texts::Text;

void NetworkButtons::onCreate() {
  View::onCreate();
  name = "networks";
  const auto& signIn = scenes::services().login;
  if (!signIn) return;
  constexpr int kMost = 3;
  const std::pair<std::string, std::string> tips[] = {
      {Text::TEXT_FACEBOOK_NAME, Text::TEXT_FACEBOOK_LOGIN_TIPS},
      {Text::TEXT_TWITTER_NAME, Text::TEXT_TWITTER_LOGIN_TIPS},
      {Text::TEXT_GOOGLE_NAME, Text::TEXT_GOOGLE_LOGIN_TIPS}};
  const base::Rect& box = place_.box;
  for (social::Network network : social::offered()) {
    if (network > social::SNS_GOOGLE || numChildren() == kMost) continue;  // the others have no sign-in
    auto button = base::make<media::Bitmap>(social::getSnsIcon(network));
    button->name = "network-" + std::to_string(network);
    button->setPosition(box.x, box.y + (box.height - box.width) / (kMost - 1) * (kMost - 1 - numChildren()));
    addChild(button);
    bind(button, [=, this] { signIn(network, signedIn_); });
    const auto& [title, text] = tips[network];
    forms::SimpleTipsManager::registerDisplayObjTips(button.get(), title, text, -1, -1, platform::Align::Left);
  }
}

}  // namespace accounts
