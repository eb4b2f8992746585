/*
 * Turns the star events of a battle into a bottle's flight from the gem to the shelf. The moving
 * bottle lives in the layer above_; on landing it is removed, and shelve() puts the drawing's own
 * picture in its place, with a check mark, sparkle and sound. The steps are chained through the
 * completion callbacks of the tweens, and scope_ bounds their life.
 */
#include "game/battleui/StarShelf.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/Sound.h"
#include "game/battleui/GoalView.h"
#include "game/effects/Effects.h"
#include "rules/battle/JudgeStarManager.h"

namespace battleui {

using base::make;
using platform::Tween;
namespace prop = platform::prop;

void StarShelf::onCreate() {
  using Bus = core::GlobalEventManager;
  View::onCreate();
  Bus::add(this, battle::JudgeStarManager::EVENT_JUDGE_STAR_ADD, base::handler(this, &StarShelf::addStar));
  Bus::add(this, battle::JudgeStarManager::EVENT_JUDGE_STAR_OVER, base::handler(this, &StarShelf::loseStar));
}

void StarShelf::addStar(battle::StarModel& star) {
  static constexpr const char* kBottles[] = {"Blue", "Yellow", "Purple"};
  constexpr double kLiftSeconds = 0.25, kLargeScale = 1.7, kFlightSeconds = 0.6;
  // The number is used as an index into kBottles, so only 1 to 3 may pass.
  if (star.starNum < 1 || star.starNum > int(std::size(kBottles))) return;
  auto bottle = make<media::Bitmap>(starBottle(star.starNum));
  // With the pivot in the middle, the bottle grows and shrinks around its centre, and its position
  // means that centre too.
  bottle->setPivot(bottle->width() / 2, bottle->height() / 2);
  bottle->setTouchable(false);
  base::Point from = star.gem->position() + kStarOffset;
  bottle->setPosition(from.x, from.y);
  above_->addChild(bottle);
  const base::Rect& place = drawing_.at(kBottles[star.starNum - 1]).box;
  base::Point to{place.x + place.width / 2, place.y + place.height / 2};
  // Measured before the lift changes the scale: a place 30 wide and a bottle 60 wide give 0.5.
  const double scaleOnShelf = place.width / bottle->width();
  // Copies the number and the name, because the callback runs long after the event's reference to
  // the star was passed in.
  auto landed = [this, bottle, number = star.starNum, name = kBottles[star.starNum - 1]] {
    bottle->removeFromParent(true);
    shelve(name, number);
  };
  auto flyToShelf = [=, this] {
    // Draws an effect along the same path and for the same time as the bottle's own tween below.
    effects::fly(scope_, above_, {.from = from, .to = to, .seconds = kFlightSeconds});
    Tween::to(
        bottle.get(), kFlightSeconds, {{prop::x, to.x}, {prop::y, to.y}, {prop::scale, scaleOnShelf}},
        platform::ease::quadOut, {.life = scope_, .completed = landed});
  };
  // The flight starts only when the lift has ended, so the bottle lands after 0.25 + 0.6 = 0.85
  // seconds.
  Tween::to(
      bottle.get(), kLiftSeconds, {{prop::scale, kLargeScale}}, platform::ease::backOut,
      {.life = scope_, .completed = flyToShelf});
}

void StarShelf::shelve(const char* bottle, int star) {
  constexpr int kCheckMark = 20;
  const base::Rect& place = drawing_.at(bottle).box;
  drawing_.picture(*this, bottle)->setTouchable(false);
  auto mark = make<media::Bitmap>(goalIcon(kCheckMark));
  mark->setTouchable(false);
  // Centred on its bottle, but the height comes from "starMarks", so all marks stand in one row.
  media::VexelUtil::put(*this, mark, {place.x + (place.width - mark->width()) / 2, drawing_.at("starMarks").box.y});
  effects::playEffect(scope_, resources::Sparkle, above_, {place.x + place.width / 2, place.y + place.height / 2});
  forms::playSound("bgs_star_" + std::to_string(star));
}

void StarShelf::loseStar(battle::StarModel& star) {
  // The event can also concern a star that has been collected, which is no loss and stays silent.
  if (!star.isCollected) forms::playSound("bgs_star_lost");
}

}  // namespace battleui
