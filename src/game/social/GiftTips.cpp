#include "game/social/GiftTips.h"

#include "engine/core/Util.h"
#include "engine/texts/Text.h"
#include "rules/profile/Shown.h"

namespace social {

void showGifts(int count, const std::vector<std::string>& words) {
  constexpr std::size_t kMany = 3;
  constexpr double kApart = 1000;  // ms
  if (count <= 0) return;
  const profile::Shown& shown = profile::shown();
  shown.flyItem(profile::Shown::Gift, count, false);
  if (words.size() > kMany)
    return shown.toast(texts::fill(texts::Text::TEXT_GIFTS_RECIEVED_SUCCESS, {{"[%count%]", count}}));
  for (std::size_t i = 0; i < words.size(); ++i)
    core::Util::callFunctionDelay(
        base::Scope::program(), kApart * double(i), [text = words[i]] { profile::shown().toast(text); });
}

}  // namespace social
