#include "game/menu/LevelBox.h"

#include "engine/resources/Drawing.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/menu/FormBattleInfo.h"
#include "rules/profile/Progress.h"

namespace menu {
namespace {

constexpr int kColumns = 5, BOSS_LEVEL_INDEX = 14;

const resources::Drawing& drawing() {
  static const resources::Drawing levels(resources::HudMenuMainResourceManager, "HudMenuMain-levels");
  return levels;
}

base::Point cornerOf(const char* place) { return {drawing().at(place).box.x, drawing().at(place).box.y}; }

// The distance of a level's card from the first one. The drawing only has the cards of levels 1, 2 and 6.
base::Point offsetOf(int level) {
  double column = cornerOf("level-2").x - cornerOf("level-1").x, row = cornerOf("level-6").y - cornerOf("level-1").y;
  return {level % kColumns * column, level / kColumns * row};
}

void moveBy(platform::DisplayObject& object, base::Point by) {
  object.setPosition(object.x() + by.x, object.y() + by.y);
}

}  // namespace

void LevelBox::onCreate() {
  View::onCreate();
  name = "level-" + std::to_string(level_);
  build();
}

void LevelBox::build() {
  setPosition(0, 0);  // the card is built where the drawing has level 1, and moved to its own position below
  const char* back = locked_ ? "LevelBackLock" : "LevelBackOpen";
  drawing().put(*this, base::make<media::Bitmap>(drawing().atlas().picture(back)), "LevelBackOpen");
  if (locked_) {
    addLock();
  } else {
    // Renames the field, because the card of the second level is called "level-1", too.
    drawing().field(*this, "level-1", std::to_string(level_ + 1))->name = "number";
    addStars();
  }
  if ((level_ + 1) % kColumns == 0) addCrown();
  moveBy(*this, offsetOf(level_));
  // This must come last, because a button remembers its position.
  if (!locked_) bind(this, [this] { mouseClickHandler(); });
}

// Shows a bottle for each star of the level. If the star hasn't been won yet, its bottle is gray and asleep.
void LevelBox::addStars() {
  auto record = profile::Progress::getStageLevelInfo(stage_, level_);
  int stars = record ? record->first : 0;
  for (const char* bottle : {"StarBottleBlue", "StarBottleYellow", "StarBottlePurple"})
    drawing().put(
        *this, base::make<media::Bitmap>(drawing().atlas().picture(stars-- > 0 ? bottle : "StarBottleGray")), bottle);
}

void LevelBox::addLock() {
  auto lock = drawing().picture(*this, "LevelLock");
  moveBy(*lock, cornerOf("LevelBackOpen") - cornerOf("LevelBackLock"));
}

// The drawing has the other parts of the card at level 1, but the silver crown at level 5 and the golden one at the
// last level. So subtract the distance between these levels.
void LevelBox::addCrown() {
  bool last = level_ == BOSS_LEVEL_INDEX;
  auto crown = drawing().picture(*this, last ? "LevelBossCrown" : "LevelBossCrownSilver");
  moveBy(*crown, base::Point{0, 0} - offsetOf(last ? level_ : kColumns - 1));
}

void LevelBox::unlock() {
  removeChildren(true);
  locked_ = false;
  build();
}

void LevelBox::mouseClickHandler() { FormBattleInfo::showLevel(scope_, stage_, level_); }

}  // namespace menu
