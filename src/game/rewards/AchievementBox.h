#pragma once
// The box of a medal. A medal has several levels. The box shows the current one, a small icon for each level, and the
// button to claim the gifts.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/AchievementDataManager.h"

namespace rewards {

void showMedalIcon(const base::Life& life, const base::Ref<media::Bitmap>& icon, int picture);

class AchievementBox : public forms::View {
 public:
  explicit AchievementBox(tables::AchievementDataSet set);
  void onCreate() override;

 private:
  // The first level whose gifts haven't been claimed, or else the last one.
  const tables::AchievementData& shownLevel() const;
  void refresh();
  void showLevels();
  void onBtnGetAward();
  void playStamp();

  const tables::AchievementDataSet achievementDataSet_;
  const resources::Drawing drawing_;
  std::vector<base::Ref<media::Bitmap>> levels_;
  base::Ref<media::Bitmap> icon_, tick_, claimButton_, stamp_;
  base::Ref<platform::TextField> name_, gifts_, description_;
};

}  // namespace rewards
