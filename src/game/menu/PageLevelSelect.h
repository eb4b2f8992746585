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
  // `isAfterBattle`: the menu was opened after a battle, so even new players know the way there.
  PageLevelSelect(int stage, bool isAfterBattle) : stage_(stage), isAfterBattle_(isAfterBattle) {}
  void onCreate() override;

 private:
  void initEvent();
  void initFirstStageEffect();
  void checkVSOpenFrom(const core::FuncOrderManager::Next& next);
  void stageUnlockEffect(const core::FuncOrderManager::Next& next);
  void showInformation(LevelBox& box);
  void patientRandomAction();

  const int stage_;
  const bool isAfterBattle_;
  std::vector<base::Ref<LevelBox>> levels_;
  std::vector<base::Ref<PatientBox>> patients_;
  int newLevel_ = -1;  // the new level that still has to be unlocked; -1: none
  int nextPatient_ = 0;
};

}  // namespace menu
