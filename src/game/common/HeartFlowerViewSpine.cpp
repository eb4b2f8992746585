/*
 * Picks the resource and the key for each of the two figures and mirrors them for the other side,
 * building on `SpineFigure`.
 */
#include "game/common/HeartFlowerViewSpine.h"

#include "rules/profile/Versus.h"

namespace common {
namespace {

constexpr double kMixSeconds = 0.01;

// A type of 0 also falls back here, whereas the character below falls back only for negative
// types.
std::uint32_t flower(int type) { return std::uint32_t(type > 0 ? type : profile::Versus::getPVPBaseShowID()); }

}  // namespace

HeartFlowerViewSpine::HeartFlowerViewSpine(int type, bool ownSide)
    : SpineFigure(resources::DataPVPFlowerShowMovieResource, flower(type), kMixSeconds), ownSide_(ownSide) {}

void HeartFlowerViewSpine::onLoaded() {
  // Mirrors `figure_` rather than the view, so an owner can set the view's scale without undoing
  // this.
  if (!ownSide_) figure_->setScaleX(-1);
  toIdle();
}

PVPCharacterShowMovie::PVPCharacterShowMovie(int type, bool ownSide)
    : SpineFigure(
          resources::DataPVPCharacterShowMovieResource, std::uint32_t(type < 0 ? kUsualCharacter : type), kMixSeconds) {
  constexpr double kSize = 0.75;
  setScale(kSize);
  if (!ownSide) setScaleX(-kSize);
}

}  // namespace common
