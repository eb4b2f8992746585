#pragma once
// The page with the fifteen levels of a stage, in three rows with a patient each. If the player has reached a new
// level, this page shows how it is unlocked.
#include <vector>

#include "engine/core/FuncOrderManager.h"
#include "game/common/MenuPage.h"
#include "game/menu/LevelBox.h"
#include "game/menu/PatientBox.h"

namespace menu {

class PageLevelSelect : public common::MenuPage {
 public:
  // `levelToRetry`: the level that the player has lost, whose information opens by itself; -1: none.
  // `isAfterBattle`: the menu was opened after a battle, so even new players know the way there.
  PageLevelSelect(int stage, int levelToRetry, bool isAfterBattle)
      : stage_(stage), isAfterBattle_(isAfterBattle), levelToRetry_(levelToRetry) {}
  void onCreate() override;

 private:
  void initEvent();
  void initFirstStageEffect();
  void checkVSOpenFrom(const core::FuncOrderManager::Next& next);
  void openLevel(const core::FuncOrderManager::Next& next);
  void stageUnlockEffect(int levelToShow, const core::FuncOrderManager::Next& next);
  void showInformation(int level);
  void patientRandomAction();

  const int stage_;
  const bool isAfterBattle_;
  std::vector<base::Ref<LevelBox>> levels_;
  std::vector<base::Ref<PatientBox>> patients_;
  int levelToRetry_;   // the lost level whose information still has to open; -1: none
  int newLevel_ = -1;  // the new level that still has to be unlocked; -1: none
  int nextPatient_ = 0;
};

}  // namespace menu
