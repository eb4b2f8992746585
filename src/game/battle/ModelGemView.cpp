/*
 * Keeps the picture of a gem in step with its model. Position, lock and call for help are read
 * from the model and the arena in `update`, while short effects start from the model's events.
 * Tweens change only the view, and `update` then copies its place, scale and alpha to the overlay.
 * After `Cancelled`, the view stops following the model, fades and removes itself.
 */
#include "game/battle/ModelGemView.h"

#include "engine/core/Util.h"
#include "game/effects/Effects.h"

namespace battle {
namespace {

using board::ModelGem;
using platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

enum Action { Stand, Shake, Help };
constexpr std::uint32_t kIconHelp = 999998, kIconLock = 999999;
constexpr double kFade = ModelGem::kFade / 1000.;

}  // namespace

void ModelGemView::onCreate() {
  View::onCreate();
  setTouchable(false);
  movie_ = base::make<media::Character_Animation>();
  addChild(movie_);
  gem_->events.add(base::handler(this, &ModelGemView::handle));
  showType();
  update();
}

void ModelGemView::update() {
  // From `leave` on, the tween owns the position. Copying the model's position would undo its
  // movement on each frame.
  if (!isLeaving_) {
    setPosition(gem_->position().x, gem_->position().y);
    showMarks();
  }
  if (!overlay_->numChildren()) return;
  overlay_->setPosition(x(), y());
  overlay_->setScaleX(scaleX());
  overlay_->setScaleY(scaleY());
  overlay_->setAlpha(alpha());
}

void ModelGemView::handle(ModelGem::Event event) {
  using Event = ModelGem::Event;
  switch (event) {
    case Event::TypeChanged:
      return showType();
    case Event::StretchedVertically:
      return deform(prop::scaleY, 1.8);
    case Event::StretchedHorizontally:
      return deform(prop::scaleX, 1.6);
    case Event::Landed:
      return deform(prop::scaleY, 0.6);
    case Event::Hinted:
      return addTips();
    case Event::Falls:
      // The stretch of 1.3 has no tween and lasts during the fall, until an event such as `Landed`
      // resets the scale.
      recoverDeformation();
      return setScaleY(1.3);
    case Event::Cancelled:
      return leave();
  }
}

void ModelGemView::showType() {
  color_ = gem_->type();
  resources::DataGemCellBitmapMovieResource.getSingleData(
      scope_, std::uint32_t(gem_->resIndex()), [this, kind = gem_->resIndex()](const media::ActionTable* actions) {
        // The type may have changed again while the images were loading. The result for the older
        // type is then dropped.
        if (!actions || kind != gem_->resIndex()) return;
        movie_->setActionResAllArr(*actions);
        pauseHelp();  // `showMarks` starts it again
      });
}

void ModelGemView::toStand() {
  // An ordinary gem shakes while selected and rests otherwise. One that is always moving gets
  // `Stand` either way, and the second argument is true only for an ordinary gem at rest.
  movie_->gotoAction(isSelected_ && !isAlwaysMoving() ? Shake : Stand, !isSelected_ && !isAlwaysMoving());
}

void ModelGemView::setSelected(bool selected) {
  isSelected_ = selected;
  // A call for help isn't interrupted. The stored flag takes effect when `pauseHelp` calls
  // `toStand`.
  if (movie_->currentAction() != Help) toStand();
}

void ModelGemView::refuse() {
  // Shakes the movie and not the view, whose position `update` overwrites on each frame.
  input::DisplayUtil::shakeObj(movie_.get(), {.times = 10, .amp = 9, .alternates = true, .y = false});
}

// Asks the battle each time, since most marks belong to a cell, and don't fall with the gem.
void ModelGemView::showMarks() {
  showIcon(lock_, kIconLock, 20, isLocked());
  const bool callsHelp = !isAlwaysMoving() && arena_.callsHelp(*gem_);
  if (callsHelp != (movie_->currentAction() == Help)) callsHelp ? callHelp() : pauseHelp();
}

void ModelGemView::showIcon(base::Ref<platform::Container>& icon, std::uint32_t key, double offsetY, bool shown) {
  if (!icon && shown) {
    icon = base::make<platform::Container>();
    icon->setY(offsetY);
    overlay_->addChildAt(icon, 0);  // below the number of turns that are left
    // The container already exists while the images load, so later calls don't load them again and
    // can already show or hide it. The callback keeps its own reference to it.
    effects::makeLooping(
        scope_, resources::DataGemCellBitmapMovieResource, key,
        [icon](const base::Ref<media::BitmapMovie_Timer>& made) {
          if (!made) return;
          made->gotoAndStop(1);
          icon->addChild(made);
        });
  }
  if (icon) icon->setVisible(shown);
}

// Plays the gem's call for help again and again. The help sign is visible in the second half of each repetition.
void ModelGemView::callHelp() {
  showIcon(help_, kIconHelp, 0, false);
  movie_->gotoAction(Help, true);
  movie_->goStartToEndThenDo([this] { callHelp(); }, [this] { showIcon(help_, kIconHelp, 0, true); });
}

void ModelGemView::pauseHelp() {
  showIcon(help_, kIconHelp, 0, false);
  toStand();
}

void ModelGemView::recoverDeformation() {
  // Running tweens are completed first, so that they can't change the scale after it has been
  // reset.
  Tween::completeAll(this);
  setScale(1);
}

void ModelGemView::deform(const platform::Member& member, double from) {
  recoverDeformation();
  // With `.from`, the tween starts at the given value and ends at the current one, which the reset
  // has made 1. After `Landed`, the height goes from 0.6 back to 1.
  Tween::to(this, 0.5, {{member, from}}, ease::bounceOut, {.life = scope_, .from = true});
}

void ModelGemView::addTips() {
  if (tips_) return;
  effects::makeLooping(
      scope_, resources::DataGameEffectResource, resources::Hint,
      [this](const base::Ref<media::BitmapMovie_Timer>& sparkle) {
        // Checked again because two hints may have been waiting for the same images.
        if (!sparkle || tips_) return;
        tips_ = sparkle;
        addChild(sparkle);
        core::Util::callFunctionDelay(scope_, 2000, [this] {
          tips_->removeFromParent(true);
          tips_ = nullptr;
        });
      });
}

// Shrinks the gem where it is, or on its way to the cell in which its match creates a special gem.
void ModelGemView::leave() {
  isLeaving_ = true;
  base::Point to = board::GemCoord::getStandLocFromCoord(gem_->gatherCell());
  // `update` must still be called during the fade, or the overlay would stay behind at full size.
  Tween::to(
      this, kFade, {{prop::x, to.x}, {prop::y, to.y}, {prop::scale, 0.2}, {prop::alpha, 0.2}}, ease::quadOut,
      {.life = scope_, .replaceAll = true, .completed = [this] { removeFromParent(true); }});
}

}  // namespace battle
