#include "game/rewards/FormAchievementNotice.h"

#include "engine/texts/Text.h"
#include "game/effects/Confetti.h"
#include "game/rewards/AchievementBox.h"
#include "rules/rewards/AchievementManager.h"

namespace rewards {

// The gifts of a medal must be claimed level by level, but a later level may be completed before an earlier one.
static bool canClaimGifts(const tables::AchievementData& medal) {
  for (int level = 0; level < medal.level; ++level)
    if (!AchievementManager::isComplete(medal.type, level)) return false;
  return medal.awardsGifts > 0;
}

void FormAchievementNotice::build() {
  constexpr int kConfetti = 30;
  constexpr double kConfettiDelayMs = 400;
  drawing_.picture(*this, "BgForm");
  addChild(base::make<effects::Confetti>(drawing_.at("sky").box, kConfetti, kConfettiDelayMs));
  for (const char* picture : {"TitleAchievement", "IconAchievementFrame"}) drawing_.picture(*this, picture);
  auto icon = base::make<media::Bitmap>();
  drawing_.put(*this, icon, "icon");
  showMedalIcon(scope_, icon, medal_.iconType);
  addLevels();
  drawing_.picture(*this, "IconTick");
  drawing_.field(*this, "name", medal_.name);
  drawing_.field(*this, "description", medal_.description);
  if (canClaimGifts(medal_)) drawing_.field(*this, "gift", texts::Text::TEXT_MEDAL_GIFT_WAITS);
  drawing_.picture(*this, "IconDecoration");
  bind(drawing_.picture(*this, "BtnClose"), [this] { close(); });
}

// Adds a small mark for each level of the medal, like those on the page of medals.
void FormAchievementNotice::addLevels() {
  constexpr double kDistance = 30;
  const base::Rect& row = drawing_.at("levels").box;
  int count = 0;
  while (tables::AchievementDataManager::getAchievementData(medal_.type, count)) ++count;
  for (int level = 0; level < count; ++level) {
    bool isLit = level == medal_.level || (level < medal_.level && AchievementManager::isComplete(medal_.type, level));
    double x = row.x + (row.width - count * kDistance) / 2 + level * kDistance;
    auto mark = media::VexelUtil::put(*this, base::make<media::Bitmap>(), {x, row.y});
    showMedalIcon(scope_, mark, medal_.iconType + (isLit ? kLitMark : kGrayMark));
  }
}

}  // namespace rewards
