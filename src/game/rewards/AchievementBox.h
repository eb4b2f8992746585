#pragma once
// The box of a medal. A medal has several levels. The box shows the current one, a small icon for each level, and the
// button to claim the gifts.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/AchievementDataManager.h"

namespace rewards {

// Shows the icon of a medal, or a small mark for one of its levels.
void showMedalIcon(const base::Life& life, const base::Ref<media::Bitmap>& icon, int picture);
inline constexpr int kLitMark = 100, kGrayMark = 200;  // the number of a mark is that of the medal's icon plus this

class AchievementBox : public forms::View {
 public:
  explicit AchievementBox(tables::AchievementDataSet set);
  void onCreate() override;
  bool isGiftWaiting() const;

 private:
  // The first level whose gifts haven't been claimed, or else the last one.
  const tables::AchievementData& shownLevel() const;
  void refresh();
  void showLevels();
  void onBtnGetAward();
  void playStamp();
  void showNextLevel();

  const tables::AchievementDataSet achievementDataSet_;
  const resources::Drawing drawing_;
  std::vector<base::Ref<media::Bitmap>> levels_;
  base::Ref<media::Bitmap> icon_, tick_, claimButton_, stamp_;
  base::Ref<platform::TextField> name_, gifts_, description_;
};

}  // namespace rewards
