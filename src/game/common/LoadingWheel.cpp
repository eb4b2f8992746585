/*
 * Waits 400 ms after creation before it even requests the animation, then adds it as a child if it
 * could be loaded; both steps are bound to `scope_`.
 */
#include "game/common/LoadingWheel.h"

#include "engine/core/Util.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/Skeletons.h"

namespace common {

void LoadingWheel::onCreate() {
  constexpr double kDelayMs = 400;
  View::onCreate();
  name = "wheel";
  setTouchable(false);
  core::Util::callFunctionDelay(scope_, kDelayMs, [this] {
    resources::createSimpleAnimationMovie(
        scope_, resources::LOADING_HEAD_IMAGE_RESOURCE_ID, [this](const base::Ref<platform::SkeletonAnimation>& wheel) {
          if (wheel) addChild(wheel);
        });
  });
}

}  // namespace common
