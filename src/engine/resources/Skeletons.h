#pragma once
// Creates figures with animated parts: patients, mascots, loading animations.
#include <functional>

#include "base/Scope.h"
#include "platform/display/Skeleton.h"

namespace resources {

// Creates a figure that can play its animations, with smooth transitions from one to the next.
base::Ref<platform::SkeletonAnimation> makeFigure(const base::Ref<platform::SkeletonData>& data);

// Loads the figure with this number and starts one of its animations. `done` receives null if there is no such figure.
void createSimpleAnimationMovie(
    const base::Life& life, std::uint32_t key, std::function<void(base::Ref<platform::SkeletonAnimation>)> done,
    const std::string& animation = "animation", bool loop = true);

}  // namespace resources
