#include "game/menu/PageLevelSelect.h"

#include "engine/resources/ScreenAtlases.h"
#include "game/menu/FormBattleInfo.h"
#include "rules/profile/Progress.h"

namespace menu {

static constexpr int kLevels = 15, kInRow = 5;

static const resources::Drawing& drawing() {
  static const resources::Drawing levels(resources::HudMenuMainResourceManager, "HudMenuMain-levels");
  return levels;
}

static base::Point cornerOf(const char* place) { return {drawing().at(place).box.x, drawing().at(place).box.y}; }

// From the first level's place; the drawing has its neighbours.
static base::Point offsetOf(int level) {
  double column = cornerOf("level-2").x - cornerOf("level-1").x, row = cornerOf("level-6").y - cornerOf("level-1").y;
  return {level % kInRow * column, level / kInRow * row};
}

static void addBottles(platform::Container& card, int stars) {
  int bottle = 0;
  for (const char* name : {"StarBottleBlue", "StarBottleYellow", "StarBottlePurple"}) {
    const char* picture = bottle++ < stars ? name : "StarBottleGray";
    drawing().put(card, base::make<media::Bitmap>(drawing().atlas().picture(picture)), name);
  }
}

static void addLock(platform::Container& card) {
  auto lock = drawing().picture(card, "LevelLock");
  base::Point by = cornerOf("LevelBackOpen") - cornerOf("LevelBackLock");
  lock->setPosition(lock->x() + by.x, lock->y() + by.y);
}

// The drawing has the silver crown at the fifth level, the golden one at the last.
static void addCrown(platform::Container& card, int level) {
  bool last = level == kLevels - 1;
  auto crown = drawing().picture(card, last ? "LevelBossCrown" : "LevelBossCrownSilver");
  base::Point by = offsetOf(last ? level : kInRow - 1);
  crown->setPosition(crown->x() - by.x, crown->y() - by.y);
}

void PageLevelSelect::onCreate() {
  View::onCreate();
  for (int level = 0; level < kLevels; ++level) addCard(level);
}

void PageLevelSelect::addCard(int level) {
  auto record = profile::Progress::getStageLevelInfo(stage_, level);
  auto card = media::VexelUtil::put(*this, base::make<media::Sprite>());
  card->name = "level-" + std::to_string(level);
  const char* back = record ? "LevelBackOpen" : "LevelBackLock";
  drawing().put(*card, base::make<media::Bitmap>(drawing().atlas().picture(back)), "LevelBackOpen");
  if (record) {
    drawing().field(*card, "level-1", std::to_string(level + 1));
    addBottles(*card, record->first);
  } else {
    addLock(*card);
  }
  if ((level + 1) % kInRow == 0) addCrown(*card, level);
  card->setPosition(offsetOf(level).x, offsetOf(level).y);
  if (record) bind(card, [this, level] { FormBattleInfo::showLevel(scope_, stage_, level); });
}

}  // namespace menu
