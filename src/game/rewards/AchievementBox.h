#pragma once
// One kind of medal: the level that the player is at, small signs for all of its levels, and the gifts to fetch.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/AchievementDataManager.h"

namespace rewards {

class AchievementBox : public forms::View {
 public:
  explicit AchievementBox(tables::AchievementDataSet set);
  void onCreate() override;
  bool isGiftWaiting() const;

 private:
  // The first level whose gifts haven't been taken, or the last one.
  const tables::AchievementData& shownLevel() const;
  void refresh();
  void showLevels();
  void setIcon(const base::Ref<media::Bitmap>& icon, int picture);
  void onBtnGetAward();
  void playStamp();

  const tables::AchievementDataSet achievementDataSet_;
  const resources::Drawing drawing_;
  std::vector<base::Ref<media::Bitmap>> levels_;
  base::Ref<media::Bitmap> icon_, tick_, get_, done_;
  base::Ref<platform::TextField> name_, gifts_, description_;
};

}  // namespace rewards
