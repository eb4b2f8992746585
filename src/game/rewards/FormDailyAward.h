#pragma once
// The daily tasks, with one page for versus play and one for the challenge. A button opens the part of the menu where
// the player can do the tasks of the page.
#include "engine/forms/DragStrip.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/rewards/DailyAwardsBox.h"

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
  std::string progress() const;
  void refresh();
  void refreshBoxesStatusView();
  void guidePlayer();
  void onBtnGoToBattle();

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
