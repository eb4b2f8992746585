#pragma once
// Figures in parts by their number: patients, mascots, spinners.
#include <functional>

#include "base/Scope.h"
#include "platform/display/Skeleton.h"

namespace resources {

// Moving, with soft changes between its animations.
base::Ref<platform::SkeletonAnimation> makeFigure(const base::Ref<platform::SkeletonData>& data);

// A figure that plays one animation on and on as soon as it is there. None when there is no such figure.
void createSimpleAnimationMovie(
    const base::Life& life, std::uint32_t key, std::function<void(base::Ref<platform::SkeletonAnimation>)> done,
    const std::string& animation = "animation", bool loop = true);

}  // namespace resources
