/*
 * Defines a window that keeps its own copy of the medal and takes a callback for when it has
 * closed.
 */
#pragma once
// Announces a medal that the player has just earned.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "rules/tables/AchievementDataManager.h"

namespace rewards {

// As an inline variable, this is one atlas shared by all files that include the header.
inline resources::ScreenAtlas FormAchievementNoticeResourceManager{"gemui_vexel/formachievement/FormAchievementNotice"};

class FormAchievementNotice : public forms::Window<FormAchievementNotice> {
 public:
  static auto& art() { return FormAchievementNoticeResourceManager; }
  FormAchievementNotice(const tables::AchievementData& medal, std::function<void()> closed)
      : Window(
            "FormAchievementNotice",
            {.slide = 500, .seconds = 0.6, .shrinkTo = base::Point{270, 533}, .onClosed = std::move(closed)}),
        medal_(medal) {}

 private:
  void build() override;
  const tables::AchievementData medal_;
};

}  // namespace rewards
