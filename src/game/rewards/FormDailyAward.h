#pragma once
// The daily tasks, with one page for versus play and one for the challenge. A button opens the part of the menu where
// the player can do the tasks of the page.
#include "engine/forms/DragStrip.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/rewards/DailyAwardsBox.h"
#include "game/scenes/Scenes.h"
#include "platform/time/Timers.h"

namespace rewards {

class FormDailyAward : public forms::Window<FormDailyAward> {
 public:
  static auto& art() { return resources::FormDailyAwardResourceManager; }
  explicit FormDailyAward(std::function<void()> closed)
      : Window("FormDailyTaskAward", {.onClosed = std::move(closed)}) {}

 private:
  enum Page { Versus, Challenge };
  struct Tab {
    base::Ref<media::Bitmap> back, word;
  };
  void build() override;
  void addTabs();
  void addBattleButton();
  void showPage(Page page);
  void addMarks(const std::vector<tables::DailyAwardsData>& tasks);
  void addRows(const std::vector<tables::DailyAwardsData>& tasks);
  int firstWaitingRow() const;
  void showWaitingAward();
  std::string progress() const;
  void refresh();
  void refreshBoxesStatusView();
  void guidePlayer();
  scenes::Page menuPage() const;  // where the player can do the tasks that are shown
  void onBtnGoToBattle();

  platform::RepeatingTimer refreshTimer_{1000};  // updates the tasks, since a new day may begin while the form is open
  Page dailyQuestType_ = Versus;
  Tab tabs_[2];
  base::Ref<media::Sprite> battleButton_, marks_;
  base::Ref<platform::DisplayObject> battleButtonLabels_[2], fill_, hand_;
  base::Ref<platform::TextField> progress_;
  base::Ref<forms::DragStrip> list_;
  std::vector<base::Ref<DailyAwardsViewBox>> dailyAwardsViewArr_;
  std::vector<base::Ref<DailyAwardsBox>> dailyAwardsBoxArr_;
};

}  // namespace rewards
