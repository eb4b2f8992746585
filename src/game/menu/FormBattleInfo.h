#pragma once
// Shows what a level asks for and what the player has won there, and leads into the battle. No popup comes meanwhile.
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/tables/DataLanxScene.h"

namespace menu {

class FormBattleInfo : public forms::Window<FormBattleInfo> {
 public:
  static auto& art() { return resources::FormBattleInfoResourceManager; }
  // Loads the level first. When that fails the player is told, and nothing opens.
  static void showLevel(const base::Life& life, int stage, int level);
  FormBattleInfo(base::Ref<tables::XmlLanxSceneData> scene, int stage, int level, core::FuncOrderManager::Hold popups);

 private:
  void build() override;
  void ended() override;
  void setWinRequirementView();
  void setStarBottleView();
  void initVSChallengeUI();
  void addPlayerHelpType() const;
  void onBtnStartBattle();
  void startBattleAction();

  core::FuncOrderManager::Hold popups_;
  const base::Ref<tables::XmlLanxSceneData> scene_;
  const int stage_, level_;
  const bool challenge_;  // the level is a challenge, which is fought for points and costs energy
  base::Ref<platform::DisplayObject> play_;
};

}  // namespace menu
