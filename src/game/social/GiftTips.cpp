#include "game/social/GiftTips.h"

#include "engine/core/Util.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/effects/FlyItem.h"

namespace social {

void showGifts(int count, const std::vector<std::string>& messages) {
  constexpr std::size_t kMaxMessages = 3;
  constexpr double kInterval = 1000;  // ms
  if (count <= 0) return;
  effects::flyGain(effects::FlyItem::Gift, count);
  if (messages.size() > kMaxMessages)
    return forms::toast(texts::fill(texts::Text::TEXT_GIFTS_RECIEVED_SUCCESS, {{"[%count%]", count}}));
  for (std::size_t i = 0; i < messages.size(); ++i)
    core::Util::callFunctionDelay(
        base::Scope::program(), kInterval * double(i), [text = messages[i]] { forms::toast(text); });
}

}  // namespace social
