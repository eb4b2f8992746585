/*
 * Puts a character and a flower in front of a scene, cut off at 238 x 155 pixels. `setShows` swaps
 * whichever of the three parts has a new key, and a negative key leaves that part empty. The timer
 * from `onCreate` calls `maybeQuWei`, which holds back while `isPlayingWinOrLoseAction_` is set:
 * `toQingZhu` and `toShiBai` set it, and `toDaiJi` clears it.
 */
#include "game/common/BoxCellerShow.h"

#include "engine/core/MathUtil.h"
#include "engine/core/TickManager.h"

namespace common {
namespace {

constexpr base::Rect kWindow{0, 0, 238, 155};
constexpr base::Point kCharacter{119, 131}, kFlower{145, 131};
constexpr double kBetweenFun = 5000;  // ms
// This is 30%, tried every 5 seconds, so the timer leads to `toQuWei` about every 17 seconds on
// average.
constexpr int kFun = 3000;            // chances in 10,000

}  // namespace

void BoxCellerShow::onCreate() {
  View::onCreate();
  setClip(kWindow);
  scene_ = media::VexelUtil::put(*this, base::make<media::Bitmap>());
  core::TickTimerManager::add(base::handler(this, &BoxCellerShow::maybeQuWei), kBetweenFun);
}

void BoxCellerShow::setShows(const Shows& shows) {
  Shows before = std::exchange(shows_, shows);
  if (before.scene != shows.scene) showScene();
  if (before.character != shows.character) replace(character_, shows.character, kCharacter);
  if (before.flower != shows.flower) replace(flower_, shows.flower, kFlower);
}

void BoxCellerShow::showScene() {
  // Empties the scene at once, so the old picture doesn't stay while the new one loads, or if it
  // can't be loaded.
  scene_->setBitmapData(nullptr);
  if (shows_.scene < 0) return;
  resources::DataPVPSceneShowResource.getSingleData(
      scope_, std::uint32_t(shows_.scene), [this, asked = shows_.scene](const base::Ref<media::BitmapData>* picture) {
        // Skips a picture whose key is no longer the current one.
        if (picture && asked == shows_.scene) scene_->setBitmapData(*picture);
      });
}

template <class Figure>
void BoxCellerShow::replace(base::Ref<Figure>& figure, int id, base::Point place) {
  if (figure) figure->dispose();
  figure = id < 0 ? nullptr : media::VexelUtil::put(*this, base::make<Figure>(id), place);
  if (!figure) return;
  figure->setScale(1);
  if (mirrored_) figure->setScaleX(-1);
}

void BoxCellerShow::maybeQuWei() {
  if (!isPlayingWinOrLoseAction_ && core::MathUtil::tenThousandsRandomProbability(kFun)) toQuWei();
}

void BoxCellerShow::toDaiJi() {
  isPlayingWinOrLoseAction_ = false;
  if (character_) character_->toDaiJi();
  if (flower_) flower_->toDaiJi();
}
void BoxCellerShow::toQuWei() {
  if (character_) character_->toQuWei();
  if (flower_) flower_->toQuWei();
}
void BoxCellerShow::toQingZhu() {
  isPlayingWinOrLoseAction_ = true;
  if (character_) character_->toQingZhu();
}
void BoxCellerShow::toShiBai() {
  isPlayingWinOrLoseAction_ = true;
  if (character_) character_->toShiBai();
}

}  // namespace common
