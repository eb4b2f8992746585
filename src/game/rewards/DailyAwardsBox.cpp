/*
 * Draws a daily task in two forms that share statusOf(), so the mark and the row agree on whether
 * the task is unfinished, claimable or claimed. Both views build their pictures once in onCreate()
 * and afterwards change only through refreshBoxView(), which works out the status anew instead of
 * storing it. A press on the claim button goes to the manager together with the row's callback.
 */
#include "game/rewards/DailyAwardsBox.h"

#include "engine/resources/ScreenAtlases.h"
#include "rules/profile/Statistics.h"
#include "rules/rewards/DailyAwardsManager.h"

namespace rewards {

using media::VexelUtil::put;
using tables::DailyAwardsData;

namespace {

resources::Drawing drawing() {
  return resources::Drawing(resources::FormDailyAwardResourceManager, "FormDailyTaskAward").of("row");
}

// The values index kBalls in DailyAwardsViewBox::refreshBoxView(), so both must keep the same
// order.
enum Status { Unfinished, Claimable, Claimed };
Status statusOf(const DailyAwardsData& task) {
  if (!DailyAwardsManager::checkDailyAwardsComplete(task)) return Unfinished;
  return profile::Statistics::isSpecifiedDailyAwardGained(task.ID) ? Claimed : Claimable;
}

base::Ref<media::Bitmap> makeIcon(const DailyAwardsData& task) {
  auto icons = resources::FormDailyAwardResourceManager.series("icon_head_");
  if (icons.empty()) return base::make<media::Bitmap>();
  // Clamps the icon number to the pictures at hand: with five of them, -1 gives the first and 9
  // the last. The empty series is handled before, as size() - 1 would wrap around.
  return base::make<media::Bitmap>(icons[std::min(std::size_t(std::max(task.icon, 0)), icons.size() - 1)]);
}

}  // namespace

DailyAwardsViewBox::DailyAwardsViewBox(const DailyAwardsData& task) : dailyAwardsData_(task) {}

// The origin of this view is the center of its ball.
void DailyAwardsViewBox::onCreate() {
  constexpr double kDistance = 10;
  View::onCreate();
  setTouchable(false);
  ball_ = put(*this, base::make<media::Bitmap>());
  // The first call gives the ball its picture, whose size places it and, through its y, the icon
  // above. tick_ doesn't exist yet, so the second call at the end sets its visibility.
  refreshBoxView();
  auto icon = put(*this, makeIcon(dailyAwardsData_));
  icon->setPosition(-icon->width() / 2, ball_->y() - kDistance - icon->height());
  tick_ = put(*this, base::make<media::Bitmap>(resources::FormDailyAwardResourceManager.picture("icon_tick")));
  tick_->setPosition(0, icon->y() + icon->height() - tick_->height());
  refreshBoxView();
}

bool DailyAwardsViewBox::refreshBoxView() {
  constexpr const char* kBalls[] = {"white_ball", "green_ball", "red_ball"};
  Status status = statusOf(dailyAwardsData_);
  ball_->setBitmapData(resources::FormDailyAwardResourceManager.picture(kBalls[status]));
  ball_->setPosition(-ball_->width() / 2, -ball_->height() / 2);
  if (tick_) tick_->setVisible(status == Claimed);
  return status != Unfinished;
}

DailyAwardsBox::DailyAwardsBox(const DailyAwardsData& task, std::function<void()> gained)
    : dailyAwardsData_(task), gained_(std::move(gained)) {}

void DailyAwardsBox::onCreate() {
  View::onCreate();
  name = "task-" + std::to_string(dailyAwardsData_.ID);
  resources::Drawing row = drawing();
  row.picture(*this, "bg_task");
  row.put(*this, makeIcon(dailyAwardsData_), "icon");
  row.in("versus").field(*this, "need", dailyAwardsData_.descriptionNeed);
  row.in("versus").field(*this, "awards", dailyAwardsData_.descriptionAwards);
  disabledButton_ = row.picture(*this, "btn_get_gray");
  claimButton_ = row.picture(*this, "btn_get_light");
  tick_ = row.picture(*this, "icon_tick");
  bind(claimButton_, [this] { onBtnGainAwardHandler(); });
  refreshBoxView();
}

void DailyAwardsBox::refreshBoxView() {
  Status status = statusOf(dailyAwardsData_);
  claimButton_->setVisible(status == Claimable);
  // A claimed task has the gray button too, so the tick is what tells it from an unfinished one.
  disabledButton_->setVisible(status != Claimable);
  tick_->setVisible(status == Claimed);
}

void DailyAwardsBox::onBtnGainAwardHandler() { DailyAwardsManager::takeAward(dailyAwardsData_, scope_, gained_); }

}  // namespace rewards
