#pragma once
// What a level does to the player beside its soldiers: suns, wishes, back boards, flu and mirages, each at its due
// points, and the stage's special. It owns the rooms that carry these out.
#include <deque>

#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/CancelRequireManager.h"
#include "rules/hazards/DuePoint.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"
#include "rules/hazards/Specials.h"

namespace hazards {

class GemSceneAIManager {
 public:
  GemSceneAIManager(arena::Arena& arena, board::GemMapData& board, lane::LanxManager& lane);

  void tick(int milliseconds);  // suns, wishes, special
  void turnEnded();             // the others; what comes now counts from the next turn on
  void setEnemyTech(std::vector<tables::EnemyTechInfo> techs);

  void addPrincess(const tables::PrincessAIData& data);  // wishes beside the level's own
  tables::PrincessAIData* princess() { return princesses_.empty() ? nullptr : &princesses_.front(); }

  // What kind of battle a stage has.
  static bool judgeStageBattleInfiniteChallengeByStageIndex(int stage) { return stage > 4; }  // not of the campaign
  static bool judgeStagePVPModeByStageIndex(int stage) { return stage >= 80 && stage < 90; }
  static bool judgeStageChallengeModeByStageIndex(int stage) { return stage >= 90 && stage < 100; }
  static bool judgeStageChallengeModeNewByStageIndex(int stage) { return stage >= 100; }

  BackBoardManager backBoards;
  InfluenzaAndMirageManager afflictions;
  CancelRequireManager wishes;
  std::optional<AISpecialmanager> special;  // none in most levels

 private:
  struct SceneAI {
    const tables::HazardData* data;
    std::function<void()> befall;
    bool isAnnounced = true;  // the joker casts, the patient starts
    DuePoint due;
  };
  void update(std::vector<SceneAI>& all, int passed);
  void need(const tables::PrincessAIData& data);
  void forbid(const tables::LovesicknessAIData& data);
  void obsess(const tables::ObsessionAIData& data);

  arena::Arena& arena_;
  const tables::XmlLanxSceneData& scene_;
  tables::HazardData suns_;
  std::deque<tables::PrincessAIData> princesses_;  // own copies: the special changes the first
  std::vector<SceneAI> aiTickVec_, aiRoundVec_;
};

}  // namespace hazards
