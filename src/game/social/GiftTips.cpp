#include "game/social/GiftTips.h"

#include "engine/core/Util.h"
#include "engine/forms/Layers.h"
#include "engine/forms/Toast.h"
#include "engine/forms/View.h"
#include "game/effects/FlyItem.h"

namespace social {
namespace {

// Stays on the effect layer until the last gift flies, so that the thanks end with their scene.
struct Thanks : forms::View {
  void show(int count, const std::vector<std::string>& messages) {
    constexpr double kIntervalMs = 1000;
    forms::Layers::add(forms::Layer::Effect, this);
    for (std::size_t i = 0; i < messages.size(); ++i)
      core::Util::callFunctionDelay(scope_, kIntervalMs * double(i), [count, text = messages[i]] {
        effects::flyGain(effects::FlyItem::Gift, count);
        forms::toast(text);
      });
    core::Util::callFunctionDelay(scope_, kIntervalMs * double(messages.size()), [this] { dispose(); });
  }
};

}  // namespace

void showGifts(int count, const std::vector<std::string>& messages) { base::make<Thanks>()->show(count, messages); }

}  // namespace social
