/*
 * Lays out the notice for one medal, from the background up to the close button, with the confetti
 * behind the title and the icon.
 */
#include "game/rewards/FormAchievementNotice.h"

#include "game/effects/Confetti.h"
#include "game/rewards/AchievementBox.h"

namespace rewards {

void FormAchievementNotice::build() {
  constexpr int kConfetti = 30;
  constexpr double kConfettiDelayMs = 400;
  drawing_.picture(*this, "BgForm");
  addChild(base::make<effects::Confetti>(drawing_.at("sky").box, kConfetti, kConfettiDelayMs));
  for (const char* picture : {"TitleAchievement", "IconAchievementFrame"}) drawing_.picture(*this, picture);
  // The bitmap gets its place first, and showMedalIcon() is then given the medal's icon number for
  // it.
  auto icon = base::make<media::Bitmap>();
  drawing_.put(*this, icon, "icon");
  showMedalIcon(scope_, icon, medal_.iconType);
  drawing_.picture(*this, "IconTick");
  drawing_.field(*this, "name", medal_.name);
  drawing_.field(*this, "description", medal_.description);
  drawing_.picture(*this, "IconDecoration");
  bind(drawing_.picture(*this, "BtnClose"), [this] { close(); });
}

}  // namespace rewards
