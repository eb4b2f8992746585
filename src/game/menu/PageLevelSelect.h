#pragma once
// The fifteen levels of a stage, in three rows, each with its patient. What the last win has opened is unlocked in
// sight of the player, and its information opens.
#include <vector>

#include "engine/core/FuncOrderManager.h"
#include "game/common/MenuPage.h"
#include "game/menu/LevelBox.h"
#include "game/menu/PatientBox.h"

namespace menu {

class PageLevelSelect : public common::MenuPage {
 public:
  static constexpr int LEVEL_BOX_NUM_PER_STAGE = 15, LEVEL_BOX_NUM_PER_ROW = 5;
  // The information of the level `again` opens by itself; -1: of none.
  PageLevelSelect(int stage, int again) : stage_(stage), again_(again) {}
  void onCreate() override;

 private:
  void initEvent();
  void initFirstStageEffect();
  void checkVSOpenFrom(const core::FuncOrderManager::Next& next);
  void openLevel(const core::FuncOrderManager::Next& next);
  void stageUnlockEffect(int shown, const core::FuncOrderManager::Next& next);
  void patientRandomAction();

  const int stage_;
  std::vector<base::Ref<LevelBox>> levels_;
  std::vector<base::Ref<PatientBox>> patients_;
  int again_;        // the level whose information is still to open
  int opened_ = -1;  // the level that is still to be unlocked
  int nextPatient_ = 0;
};

}  // namespace menu
