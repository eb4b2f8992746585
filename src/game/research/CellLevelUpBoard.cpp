/*
 * Builds a column of level slots from a few pictures in a drawing and lights it up to a given
 * level. Levels count from 0 at the bottom. setCurrentLevelView redraws the whole board at once,
 * while doLevelUpHandle first lets a large copy of one slot shrink into place and then hands over
 * to setCurrentLevelView. Both need the pictures that onCreate makes.
 */
#include "game/research/CellLevelUpBoard.h"

#include "game/effects/BattleSpecialUtil.h"
#include "platform/time/Tween.h"

namespace research {
namespace {

constexpr double kSlotDistance = 36;

const char* tier(int level) { return level < 4 ? "green" : level < 7 ? "yellow" : "red"; }

}  // namespace

void CellLevelUpBoard::onCreate() {
  View::onCreate();
  // The lamps are added before the background, so they lie behind it. Their lists begin with level
  // 3, which is why they are indexed by level - kFirstLamp.
  for (int level = kFirstLamp; level < kLevels; ++level) {
    leftLights_.push_back(addLamp(level, true));
    rightLights_.push_back(addLamp(level, false));
  }
  drawing_.picture(*this, "bg");
  for (int level = 0; level < kLevels; ++level) {
    levelBoards_.push_back(drawing_.picture(*this, "dark"));  // the drawing has only the slot of the highest level
    // The highest level keeps the drawn place and each lower one sits 36 further down, so level 9
    // moves by 0 and level 0 by 324.
    levelBoards_.back()->setY(levelBoards_.back()->y() + kSlotDistance * (kLevels - 1 - level));
  }
  drawing_.picture(*this, "Lv");
  number_ = drawing_.picture(*this, "level5");
}

base::Ref<media::Bitmap> CellLevelUpBoard::addLamp(int level, bool left) {
  auto lamp = drawing_.picture(*this, "dengDark");
  lamp->setY(lamp->y() + kSlotDistance * (kLevels - 1 - level));
  if (!left) return lamp;
  const base::Rect& board = drawing_.at("bg").box;
  // Mirrors the lamp about the middle of the board: on a board at x 100 that is 200 wide, a lamp
  // at 290 goes to 110.
  lamp->setX(2 * board.x + board.width - lamp->x());
  lamp->setScaleX(-1);
  return lamp;
}

// Each slot takes the colour of its own level, not of the current one. With 4, slots 0 to 3 are
// green, slot 4 is yellow, the lamps of levels 3 and 4 are lit, and the number is "level5".
void CellLevelUpBoard::setCurrentLevelView(int current) {
  for (int level = 0; level < kLevels; ++level)
    levelBoards_[std::size_t(level)]->setBitmapData(picture(level <= current ? tier(level) : "dark"));
  for (int level = kFirstLamp; level < kLevels; ++level)
    for (const auto& lamps : {leftLights_, rightLights_})
      lamps[std::size_t(level - kFirstLamp)]->setBitmapData(picture(level <= current ? "dengLight" : "dengDark"));
  number_->setBitmapData(picture("level" + std::to_string(current + 1)));
}

// The new level's slot flies onto the board, and the screen shakes when it lands.
void CellLevelUpBoard::doLevelUpHandle(int level, std::function<void()> done) {
  // A level without a slot changes nothing, but `done` still runs, so that a caller who waits for
  // it can go on.
  if (level < 0 || level >= kLevels) return done();
  const auto& slot = levelBoards_[std::size_t(level)];
  auto flying = media::VexelUtil::put(*this, base::make<media::Bitmap>(picture(tier(level))), {slot->x(), slot->y()});
  media::VexelUtil::pivotInMiddle(*flying);
  auto landed = [this, flying, level, done = std::move(done)] {
    effects::BattleSpecialUtil::shakeScreen();
    flying->removeFromParent(true);
    setCurrentLevelView(level);
    done();
  };
  platform::Tween::to(
      flying.get(), 0.5, {{platform::prop::scale, 3}}, platform::ease::quadOut,
      {.life = scope_, .from = true, .completed = landed});
}

}  // namespace research
