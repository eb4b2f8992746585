/*
 * Draws the big moments of a battle in two places: color flashes, the clock and banners go into
 * the effect layer, while the image of a magic and a new soldier go to the bottom of the form
 * layer. A resource table loads the image first, and its callback then builds the display objects
 * and chains the tweens that remove them at the end. Layers can go away during loading, so the
 * callbacks look them up again instead of keeping a pointer. Cleanup steps mostly run without
 * `life`, and test `life.over()` before they go on to the caller's `done`.
 */
#include "game/effects/BattleSpecialUtil.h"

#include "engine/core/Util.h"
#include "engine/forms/Layers.h"
#include "engine/forms/Sound.h"
#include "engine/input/DisplayUtil.h"
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Skeletons.h"

namespace effects {
namespace {

using base::make, base::Ref;
using input::DisplayUtil::fadeAway;
using platform::Container, platform::Tween, platform::kStageWidth, platform::kStageMiddle, platform::kStageHeight;
namespace ease = platform::ease;
namespace prop = platform::prop;

constexpr std::uint32_t kGoldenLight = 10010;

// The top layer. A change of scenes removes the effects that are still in it.
Container* topLayer() { return forms::Layers::of(forms::Layer::Effect); }

// Adds a picture above the scene, but below all forms, so that the text of a lesson stays legible.
void addOnScene(const Ref<platform::DisplayObject>& picture) {
  forms::Layers::of(forms::Layer::Form)->addChildAt(picture, 0);
}

}  // namespace

void BattleSpecialUtil::playColorMaskOnScene(const base::Life& life, std::uint32_t color, double seconds, Done done) {
  // Without an effect layer there is nothing to fade, so `done` runs at once and a chain of
  // effects doesn't stall.
  if (!topLayer()) return callIfSet(done);
  auto flash = make<platform::Quad>(kStageWidth, kStageHeight, color);
  flash->setTouchable(false);
  topLayer()->addChild(flash);
  fadeAway(life, flash.get(), seconds, std::move(done));
}

// The order is a flash of 0.3 s, the clock's animation, `done`, and 600 ms later the breaking ice
// with a second flash of 1 s. The caller thus goes on while the clock still shows its last frame.
void BattleSpecialUtil::doClockView(const base::Life& life, Done done) {
  if (!topLayer()) return callIfSet(done);
  playColorMaskOnScene(life, 0x66CCFF, 0.3);
  forms::playSound("bgs_clock_view");
  makeLooping(
      life, resources::DataGameEffectResource, resources::Clock, [=](const Ref<media::BitmapMovie_Timer>& clock) {
        if (!clock || !topLayer()) return callIfSet(done);
        media::VexelUtil::put(*topLayer(), clock, kStageMiddle);
        auto breakIce = [=] {
          clock->removeFromParent(true);
          if (life.over()) return;
          playColorMaskOnScene(life);
          forms::playSound("bgs_ice_broke");
        };
        // With `false` the last frame stays visible, so `breakIce` has to remove the clock. The
        // delay belongs to the whole program: if it were bound to `life`, an early end would
        // cancel it and leave the clock on the screen.
        clock->goStartToEndThenStopDo(false, [=] {
          core::Util::callFunctionDelay(base::Scope::program(), 600, breakIce);
          if (!life.over()) callIfSet(done);
        });
      });
}

void BattleSpecialUtil::doSpecialGemMagicView(const base::Life& life, std::uint32_t effect, base::Point at, Done done) {
  makeLooping(life, resources::DataGameEffectResource, effect, [=](const Ref<media::BitmapMovie_Timer>& flash) {
    if (!flash || !topLayer()) return callIfSet(done);
    // `makeLooping` hands over a movie that is already playing, but here it serves as a still
    // picture that the tween enlarges.
    flash->gotoAndStop(1);
    flash->setPosition(at.x, at.y);
    addOnScene(flash);
    // The tween has no `life`, so this also runs after `life` has ended and still removes the
    // picture. `done` is called when the color mask starts, not when it has faded.
    auto gone = [=] {
      flash->removeFromParent(true);
      playColorMaskOnScene(life);
      if (!life.over()) callIfSet(done);
    };
    Tween::to(flash.get(), 1, {{prop::scale, 5}, {prop::alpha, 0.3}}, ease::quadOut, {.completed = gone});
  });
}

namespace {

// Keeps the trail alive for as long as the image that it belongs to.
struct Portrait : Container {
  Ref<media::TweenShadowVexel> trail;
};

// Creates a container with the image in its middle. With `hasRays`, rays of light rotate behind the image.
Ref<Portrait> portrait(const base::Life& life, const Ref<media::BitmapData>& texture, bool hasRays) {
  auto sprite = make<Portrait>();
  auto picture = make<media::Bitmap>(texture);
  picture->setPosition(-picture->width() / 2, -picture->height() / 2);
  sprite->addChild(picture);
  sprite->setTouchable(false);
  if (hasRays)
    resources::createSimpleAnimationMovie(life, kGoldenLight, [sprite](const Ref<platform::SkeletonAnimation>& rays) {
      if (!rays) return;
      rays->setScale(0.25);
      // The rays may arrive long after the image. Index 0 puts them behind it and keeps the image
      // the last child, which `soldierAppearEffect` relies on.
      sprite->addChildAt(rays, 0);
    });
  return sprite;
}

void flyToBase(const base::Life& life, const Ref<Container>& sprite, base::Point to) {
  if (!topLayer()) return sprite->removeFromParent(true);
  // The stars need 0.5 s and the image 0.6 s, so a trail that is already loaded arrives just ahead
  // of the soldier.
  fly(life, Ref<Container>(topLayer()), {.from = {sprite->x(), sprite->y()}, .to = to, .seconds = 0.5});
  Tween::to(
      sprite.get(), BattleSpecialUtil::kToBase,
      {{prop::x, to.x}, {prop::y, to.y}, {prop::scale, 1}, {prop::alpha, 0.7}}, ease::quadOut,
      {.completed = [sprite] { sprite->removeFromParent(true); }});
}

}  // namespace

void BattleSpecialUtil::soldierAppearEffect(
    const base::Life& life, int unit, base::Point from, base::Point to, bool hasTrail, bool hasRays) {
  // Growing takes 0.5 s, the trail 0.4 s and the flight 0.6 s, which makes 1.5 s, or 1.1 s without
  // a trail. The time for loading the image comes on top.
  resources::DataFighterResource.getSingleData(life, std::uint32_t(unit), [=](const Ref<media::BitmapData>* picture) {
    if (!topLayer() || !picture || !*picture) return;
    auto sprite = portrait(life, *picture, hasRays);
    sprite->setPosition(from.x, from.y);
    addOnScene(sprite);
    auto grown = [=] {
      if (!hasTrail) return flyToBase(life, sprite, to);
      // The last child is the image, whether or not the rays have loaded, so the rays cast no
      // shadow.
      sprite->trail = make<media::TweenShadowVexel>(sprite->childAt(sprite->numChildren() - 1), 80, 1000, 2);
      // The sprite owns the trail and the trail owns this callback. A plain pointer avoids a
      // circle of references that would keep all of them alive.
      sprite->trail->start({.duration = kTrail * 1000, .completed = [life, to, sprite = sprite.get()] {
                              flyToBase(life, Ref<Container>(sprite), to);
                            }});
    };
    const double size = hasRays ? 3.1 : 4;  // the rays of light make the image look larger
    Tween::to(sprite.get(), kGrowth, {{prop::scale, size}}, ease::quadOut, {.life = life, .completed = grown});
  });
}

// The banner shrinks from 2.5 times its size to 1 in 0.25 s, as if it fell onto the screen, and
// its landing starts the shaking and the bounce. `done` is called when the final fade of 0.2 s
// begins, not when it ends.
void BattleSpecialUtil::wordDropOntoScreenEffect(const base::Life& life, Banner banner, Done done) {
  resources::DataIconSpecialResource.getSingleData(
      life, banner, [=](const std::vector<Ref<media::BitmapData>>* pictures) {
        if (!topLayer() || !pictures || pictures->empty()) return callIfSet(done);
        auto sprite = portrait(life, pictures->front(), false);
        sprite->setPosition(kStageMiddle.x, kStageMiddle.y);
        sprite->setScale(2.5);
        topLayer()->addChild(sprite);
        forms::playSound("bgs_word_drop_screen");
        auto bounced = [=] {
          fadeAway(sprite.get(), 0.2);
          if (!life.over()) callIfSet(done);
        };
        auto landed = [=] {
          shakeScreen();
          input::DisplayUtil::bounceDisplayObject(base::Scope::program(), sprite.get(), {.from = 0.5}, bounced);
        };
        Tween::to(sprite.get(), 0.25, {{prop::scale, 1}}, ease::quadOut, {.completed = landed});
      });
}

// The white quad copies the picture's position and size. So `parent` must be the container whose
// coordinates the picture uses, and the picture's origin must be its top left corner.
void BattleSpecialUtil::addFlashMask(Container& parent, const platform::DisplayObject& picture) {
  auto flash = make<platform::Quad>(picture.width(), picture.height(), 0xFFFFFF, 0.8);
  flash->setPosition(picture.x(), picture.y());
  flash->setTouchable(false);
  parent.addChild(flash);
  fadeAway(flash.get(), 0.8);
}

// Moves the parent of the base layer, so whatever else that parent contains shakes too.
void BattleSpecialUtil::shakeScreen(const input::DisplayUtil::Shake& shake) {
  if (auto* game = forms::Layers::of(forms::Layer::Base)) input::DisplayUtil::shakeObj(game->parent(), shake);
}

}  // namespace effects
