/*
 * Provides the building blocks for other effects: animations that play once or loop, flying star
 * trails and rising numbers. Images come from resource tables that answer through a callback, so
 * everything visible is created there. If loading fails, the callbacks still run, so that a game
 * step waiting for an effect can go on.
 */
#include "game/effects/Effects.h"

#include "engine/core/Util.h"
#include "engine/input/DisplayUtil.h"
#include "engine/media/FontManager.h"
#include "platform/display/Particles.h"
#include "platform/display/TextField.h"

namespace effects {
namespace {

using platform::Tween;
namespace prop = platform::prop;

constexpr double kFade = 500;  // ms until a trail has faded

// Returns null if the table is missing, empty or too short for `action`, which must not be
// negative.
media::AnimationRes actionOf(const media::ActionTable* actions, int action) {
  return actions && *actions && action < int((*actions)->size()) ? (**actions)[std::size_t(action)] : nullptr;
}

}  // namespace

void playOnce(
    const base::Life& life, resources::MovieTable& table, std::uint32_t key, int action,
    const base::Ref<platform::Container>& into, base::Point at, Style style, Done ended, Done middle) {
  table.getSingleData(life, key, [=](const media::ActionTable* actions) {
    auto frames = actionOf(actions, action);
    // The container may have been disposed while the images were loading. Both callbacks then run
    // at once, in their usual order.
    if (!frames || !into || into->disposed()) {
      callIfSet(middle);
      return callIfSet(ended);
    }
    auto movie = base::make<media::BitmapMovie_Timer>(40, frames);
    movie->setPosition(at.x, at.y);
    movie->setScaleX(style.scaleX);
    movie->setScaleY(style.scaleY);
    movie->setRotation(style.rotation);
    movie->setAlpha(style.alpha);
    if (style.tint != 0xFFFFFF) media::VexelUtil::tint(*movie, style.tint);
    movie->setTouchable(false);
    into->addChild(movie);
    // The movie plays on after `life` has ended, but the caller, whose objects may be gone by
    // then, is no longer called.
    auto finish = [life](const Done& done) {
      if (!life.over()) callIfSet(done);
    };
    movie->goStartToEndThenStopDo(!style.stays, [=] { finish(ended); }, [=] { finish(middle); });
  });
}

void makeLooping(
    const base::Life& life, resources::MovieTable& table, std::uint32_t key,
    std::function<void(const base::Ref<media::BitmapMovie_Timer>&)> made) {
  table.getSingleData(life, key, [=](const media::ActionTable* actions) {
    auto frames = actionOf(actions, 0);
    if (!frames) return made(nullptr);
    auto movie = base::make<media::BitmapMovie_Timer>(40, frames);
    movie->setTouchable(false);
    movie->play();
    made(movie);
  });
}

// `landed` depends on the trail, not on `carried`. The carried object starts at once, whereas the
// trail starts when its images are loaded, so `landed` can come later than the object's arrival.
void fly(const base::Life& life, const base::Ref<platform::Container>& into, const Flight& flight, Done landed) {
  base::Point end = flight.to;
  if (flight.carried) {
    auto carried = flight.carried;
    // `flight.to` is where the corner of the carried object ends, but the trail aims at its
    // middle. An object of 40 x 20 that flies to (100, 50) gets a trail that ends at (120, 60).
    end = end + base::Point{carried->width() / 2, carried->height() / 2};
    carried->setPosition(flight.from.x, flight.from.y);
    carried->setTouchable(false);
    into->addChild(carried);
    Tween::to(
        carried.get(), flight.seconds, {{prop::x, flight.to.x}, {prop::y, flight.to.y}}, platform::ease::quadOut,
        {.life = life, .completed = [carried] { carried->removeFromParent(true); }});
  }
  resources::DataParticleEffectResource.getSingleData(life, flight.trail, [=](const resources::ParticleEffect* effect) {
    if (!effect || into->disposed()) {
      // Without a trail, `landed` still waits for the duration of the flight, so the timing of the
      // game stays the same.
      core::Util::callFunctionDelay(life, flight.seconds * 1000, landed);
      return;
    }
    auto trail = base::make<platform::ParticleSystem>(effect->texture, effect->definition);
    trail->setEmitterX(flight.from.x);
    trail->setEmitterY(flight.from.y);
    into->addChildAt(trail, 0);  // below everything else, so that all trails are drawn in one batch
    trail->start();
    platform::AnimationClock::add(trail.get());
    auto arrive = [=] {
      // Stops making new stars but leaves those in flight 500 ms to fade. `landed` doesn't wait
      // for that.
      trail->stop();
      core::Util::callFunctionDelay(life, kFade, [trail] { trail->removeFromParent(true); });
      callIfSet(landed);
    };
    Tween::to(
        trail.get(), flight.seconds, {{prop::emitterX, end.x}, {prop::emitterY, end.y}}, platform::ease::quadOut,
        {.life = life, .completed = arrive});
  });
}

void raiseNumber(const base::Ref<platform::Container>& into, int number, base::Point at, std::uint32_t color) {
  constexpr double kWidth = 100, kHeight = 30;
  auto field = base::make<platform::TextField>(
      kWidth, kHeight, std::to_string(number), media::FontManager::BITMAP_FONT_STAGE_TXT, 30, color);
  // The pivot puts the middle of the field at `at`: for (200, 100) it covers 150 to 250 across and
  // 85 to 115 down.
  field->setPivot(kWidth / 2, kHeight / 2);
  field->setPosition(at.x, at.y);
  field->setTouchable(false);
  into->addChild(field);
  input::DisplayUtil::raiseThenDisappearObj(field.get(), {.seconds = 1});
}

}  // namespace effects
