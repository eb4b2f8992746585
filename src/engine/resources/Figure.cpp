#include "engine/resources/Figure.h"

#include "engine/resources/Skeletons.h"

namespace resources {

void Figure::onCreate() {
  Container::onCreate();
  table_.getSingleData(scope_, key_, [this](const base::Ref<platform::SkeletonData>* data) {
    if (!data || disposed()) return;
    movie_ = makeFigure(*data);
    addChild(movie_);
    movie_->setAnimation(animation_, loop_);
    applyWidth();
  });
}

void Figure::play(const std::string& animation, bool loop) {
  animation_ = animation;
  loop_ = loop;
  if (movie_) movie_->setAnimation(animation, loop);
}

void Figure::fit(double width) {
  width_ = width;
  applyWidth();
}

void Figure::applyWidth() {
  if (!movie_ || !width_) return;
  base::Rect box = movie_->ownBounds();
  double scale = box.width > 0 ? *width_ / box.width : 1;
  movie_->setScale(scale);
  movie_->setPosition(-scale * box.x, -scale * box.y);
}

}  // namespace resources
