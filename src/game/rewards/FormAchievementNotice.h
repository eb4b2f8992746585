#pragma once
// Tells of a medal that has just been earned.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "rules/tables/AchievementDataManager.h"

namespace rewards {

inline resources::ScreenAtlas FormAchievementNoticeResourceManager{"gemui_vexel/formachievement/FormAchievementNotice"};

class FormAchievementNotice : public forms::Window<FormAchievementNotice> {
 public:
  static auto& art() { return FormAchievementNoticeResourceManager; }
  FormAchievementNotice(const tables::AchievementData& medal, std::function<void()> closed)
      : Window("FormAchievementNotice", {.slide = 500, .seconds = 0.6, .home = base::Point{270, 533}}),
        medal_(medal),
        closed_(std::move(closed)) {}

 private:
  void build() override;
  void ended() override;
  const tables::AchievementData medal_;
  std::function<void()> closed_;  // called when the form has closed, for whatever reason
};

}  // namespace rewards
