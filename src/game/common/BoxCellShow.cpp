/*
 * Shows a costume in a clipped window and animates its figures. `setCostume` compares the new keys
 * with the old ones and rebuilds just the parts that differ; the scene's picture arrives through a
 * callback. A timer started in `onCreate` plays the funny animation at random, unless `toCheer` or
 * `toDefeat` has set `isPlayingWinOrLoseAction_`, which `toIdle` clears.
 */
#include "game/common/BoxCellShow.h"

#include "base/Random.h"
#include "engine/core/TickManager.h"

namespace common {
namespace {

constexpr base::Rect kWindow{0, 0, 300, 200};
constexpr base::Point kCharacter{119, 131}, kFlower{145, 131};
constexpr double kFunIntervalMs = 5000;
constexpr int kFunPercent = 30;

}  // namespace

void BoxCellShow::onCreate() {
  View::onCreate();
  setClip(kWindow);
  scene_ = media::VexelUtil::put(*this, base::make<media::Bitmap>());
  core::TickTimerManager::add(base::handler(this, &BoxCellShow::maybeFun), kFunIntervalMs);
}

void BoxCellShow::setCostume(const Costume& costume) {
  // The new costume is stored first, since `showScene` and its callback read `costume_`.
  Costume before = std::exchange(costume_, costume);
  if (before.scene != costume.scene) showScene();
  if (before.character != costume.character) replace(character_, costume.character, kCharacter);
  if (before.flower != costume.flower) replace(flower_, costume.flower, kFlower);
}

void BoxCellShow::showScene() {
  scene_->setBitmapData(nullptr);
  if (costume_.scene < 0) return;
  resources::DataPVPSceneShowResource.getSingleData(
      scope_, std::uint32_t(costume_.scene),
      [this, requested = costume_.scene](const base::Ref<media::BitmapData>* picture) {
        // A reply may come after the costume has changed again: if scene 5 is requested and then
        // scene 7, a late picture of 5 is dropped.
        if (picture && requested == costume_.scene) scene_->setBitmapData(*picture);
      });
}

template <class Figure>
void BoxCellShow::replace(base::Ref<Figure>& figure, int id, base::Point position) {
  if (figure) figure->dispose();
  figure = id < 0 ? nullptr : media::VexelUtil::put(*this, base::make<Figure>(id), position);
  if (!figure) return;
  // Overrides the scale that a figure's constructor may have set, such as 0.75 for the character.
  figure->setScale(1);
  if (mirrored_) figure->setScaleX(-1);
}

void BoxCellShow::maybeFun() {
  if (!isPlayingWinOrLoseAction_ && base::Random::views().below(100) < kFunPercent) toFun();
}

void BoxCellShow::toIdle() {
  isPlayingWinOrLoseAction_ = false;
  if (character_) character_->toIdle();
  if (flower_) flower_->toIdle();
}
void BoxCellShow::toFun() {
  if (character_) character_->toFun();
  if (flower_) flower_->toFun();
}
void BoxCellShow::toCheer() {
  isPlayingWinOrLoseAction_ = true;
  if (character_) character_->toCheer();
}
void BoxCellShow::toDefeat() {
  isPlayingWinOrLoseAction_ = true;
  if (character_) character_->toDefeat();
}

}  // namespace common
