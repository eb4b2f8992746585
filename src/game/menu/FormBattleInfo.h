#pragma once
// Shows the goals of a level and the player's best result, and starts the battle. Popups wait while it is open.
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/tables/DataLanxScene.h"

namespace menu {

class FormBattleInfo : public forms::Window<FormBattleInfo> {
 public:
  static auto& art() { return resources::FormBattleInfoResourceManager; }
  // Loads the level, then opens the form. If loading fails, the player sees a message instead.
  static void showLevel(const base::Life& life, int stage, int level);
  FormBattleInfo(
      base::Ref<tables::XmlLanxSceneData> scene, int stage, int level, core::FuncOrderManager::Hold popupHold);

 private:
  void build() override;
  void onDisposed() override;
  void setWinRequirementView();
  void setStarBottleView();
  void initVSChallengeUI();
  void addPlayerHelpType() const;
  void onBtnStartBattle();
  void startBattleAction();

  core::FuncOrderManager::Hold popupHold_;
  const base::Ref<tables::XmlLanxSceneData> scene_;
  const int stage_, level_;
  const bool challenge_;  // the level is a challenge: it is played for points, and costs a heart
  base::Ref<platform::DisplayObject> play_;
};

}  // namespace menu
