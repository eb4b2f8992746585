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
  showMarks();
  update();
}

void ModelGemView::update() {
  if (!isLeaving_) setPosition(gem_->position().x, gem_->position().y);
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
    case Event::MarksChanged:
      return showMarks();
    case Event::Falls:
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
        if (!actions || kind != gem_->resIndex()) return;
        movie_->setActionResAllArr(*actions);
        if (isCallingHelp_) {
          toHelp();
        } else {
          toStand();
        }
      });
}

void ModelGemView::toStand() {
  movie_->gotoAction(isSelected_ && !isAlwaysMoving() ? Shake : Stand, !isSelected_ && !isAlwaysMoving());
}

void ModelGemView::setSelected(bool selected) {
  isSelected_ = selected;
  if (!isCallingHelp_) toStand();
}

void ModelGemView::refuse() {
  input::DisplayUtil::shakeObj(movie_.get(), {.times = 10, .amp = 9, .alternates = true, .y = false});
}

// Plays the gem's call for help again and again. The help sign is visible in the second half of each repetition.
void ModelGemView::toHelp() {
  if (isAlwaysMoving()) return toStand();
  movie_->gotoAction(Help, true);
  movie_->goStartToEndThenDo(
      [this] {
        if (help_) help_->setVisible(false);
        if (isCallingHelp_) toHelp();
      },
      [this] {
        if (help_) help_->setVisible(isCallingHelp_);
      });
}

void ModelGemView::showMarks() {
  auto icon = [this](base::Ref<platform::DisplayObject>& icon, std::uint32_t key, double offsetY, bool shown) {
    if (icon) return icon->setVisible(shown);
    if (!shown) return;
    effects::makeLooping(
        scope_, resources::DataGemCellBitmapMovieResource, key,
        [&, offsetY](const base::Ref<media::BitmapMovie_Timer>& made) {
          if (!made || icon) return;
          made->gotoAndStop(1);
          made->setY(offsetY);
          icon = made;
          overlay_->addChildAt(made, 0);  // below the number of turns that are left
        });
  };
  icon(lock_, kIconLock, 20, gem_->isLocked());
  icon(help_, kIconHelp, 0, gem_->callsHelp() && !isAlwaysMoving());
  if (help_) help_->setVisible(false);  // `toHelp` shows the sign at the right moment
  if (isCallingHelp_ == gem_->callsHelp()) return;
  isCallingHelp_ = gem_->callsHelp();
  movie_->clearFrameFunc();
  if (isCallingHelp_) {
    toHelp();
  } else {
    toStand();
  }
}

void ModelGemView::recoverDeformation() {
  Tween::completeAll(this);
  setScale(1);
}

void ModelGemView::deform(const platform::Member& member, double from) {
  recoverDeformation();
  Tween::to(this, 0.5, {{member, from}}, ease::bounceOut, {.life = scope_, .from = true});
}

void ModelGemView::addTips() {
  if (tips_) return;
  effects::makeLooping(
      scope_, resources::DataGameEffectResource, resources::Hint,
      [this](const base::Ref<media::BitmapMovie_Timer>& sparkle) {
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
  Tween::to(
      this, kFade, {{prop::x, to.x}, {prop::y, to.y}, {prop::scale, 0.2}, {prop::alpha, 0.2}}, ease::quadOut,
      {.life = scope_, .replaceAll = true, .completed = [this] { removeFromParent(true); }});
}

}  // namespace battle
