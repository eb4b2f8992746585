#pragma once
// Two views of a daily task: `DailyAwardsViewBox` is its mark on the progress bar, and `DailyAwardsBox` is its row in
// the list, with the button to claim the award.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/DailyAwardsDataManager.h"

namespace rewards {

class DailyAwardsViewBox : public forms::View {
 public:
  explicit DailyAwardsViewBox(const tables::DailyAwardsData& task);
  void onCreate() override;
  bool refreshBoxView();  // updates the mark; returns whether the task is done

 private:
  const tables::DailyAwardsData dailyAwardsData_;
  base::Ref<media::Bitmap> ball_, tick_;
};

class DailyAwardsBox : public forms::View {
 public:
  // `gained` is called when the award has been claimed and shown, or if it couldn't be claimed.
  DailyAwardsBox(const tables::DailyAwardsData& task, std::function<void()> gained);
  void onCreate() override;
  void refreshBoxView();

 private:
  void onBtnGainAwardHandler();
  const tables::DailyAwardsData dailyAwardsData_;
  const std::function<void()> gained_;
  base::Ref<platform::DisplayObject> claimButton_, disabledButton_, tick_;
};

}  // namespace rewards
