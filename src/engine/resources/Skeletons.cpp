#include "engine/resources/Skeletons.h"

#include "engine/resources/AssetTables.h"

namespace resources {

base::Ref<platform::SkeletonAnimation> makeFigure(const base::Ref<platform::SkeletonData>& data) {
  constexpr double kTransitionSeconds = 0.1;
  auto movie = base::make<platform::SkeletonAnimation>(data, kTransitionSeconds);
  platform::AnimationClock::add(movie.get());
  return movie;
}

void createSimpleAnimationMovie(
    const base::Life& life, std::uint32_t key, std::function<void(base::Ref<platform::SkeletonAnimation>)> done,
    const std::string& animation, bool loop) {
  DataPatientMovieResource.getSingleData(life, key, [=](const base::Ref<platform::SkeletonData>* data) {
    if (!data) return done(nullptr);
    auto movie = makeFigure(*data);
    movie->setAnimation(animation, loop);
    done(movie);
  });
}

}  // namespace resources
