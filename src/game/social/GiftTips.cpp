#include "game/social/GiftTips.h"

#include "engine/core/Util.h"
#include "engine/forms/Toast.h"
#include "game/effects/FlyItem.h"

namespace social {

void showGifts(int count, const std::vector<std::string>& messages) {
  constexpr double kIntervalMs = 1000;
  for (std::size_t i = 0; i < messages.size(); ++i)
    core::Util::callFunctionDelay(base::Scope::program(), kIntervalMs * double(i), [=, text = messages[i]] {
      effects::flyGain(effects::FlyItem::Gift, count);
      forms::toast(text);
    });
}

}  // namespace social
