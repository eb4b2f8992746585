#pragma once
// What a level asks for, what was won there, and the way in.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/tables/DataLanxScene.h"

namespace menu {

class FormBattleInfo : public forms::Window<FormBattleInfo> {
 public:
  static auto& art() { return resources::FormBattleInfoResourceManager; }
  // Reads the level first; one that can't be read is told, and nothing opens.
  static void showLevel(const base::Life& life, int stage, int level);
  FormBattleInfo(base::Ref<tables::XmlLanxSceneData> scene, int stage, int level);

 private:
  void build() override;
  void setWinRequirementView();
  void setStarBottleView();
  void initVSChallengeUI();
  void addPlayerHelpType() const;
  void onBtnStartBattle();
  void startBattleAction();

  const base::Ref<tables::XmlLanxSceneData> scene_;
  const int stage_, level_;
  const bool challenge_;  // fought for points, and for energy
  base::Ref<platform::DisplayObject> play_;
};

}  // namespace menu
