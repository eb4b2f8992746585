#pragma once
// A task of the day: as a mark on the way through the day, and as a row with its award to fetch.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/DailyAwardsDataManager.h"

namespace rewards {

class DailyAwardsViewBox : public forms::View {
 public:
  explicit DailyAwardsViewBox(const tables::DailyAwardsData& task);
  void onCreate() override;
  bool refreshBoxView();  // shows how far the player has come; true when the task is done

 private:
  const tables::DailyAwardsData dailyAwardsData_;
  base::Ref<media::Bitmap> ball_, tick_;
};

class DailyAwardsBox : public forms::View {
 public:
  // `gained` is called once the player has seen the award.
  DailyAwardsBox(const tables::DailyAwardsData& task, std::function<void()> gained);
  void onCreate() override;
  void refreshBoxView();

 private:
  void onBtnGainAwardHandler();
  const tables::DailyAwardsData dailyAwardsData_;
  const std::function<void()> gained_;
  base::Ref<platform::DisplayObject> get_, grey_, tick_;
};

}  // namespace rewards
