#pragma once
// What a level does to the player beside its soldiers: suns and hazards, each at its due points, and the stage's
// special. It owns the hazards.
#include <memory>

#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/CancelRequireManager.h"
#include "rules/hazards/DuePoint.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"
#include "rules/hazards/Specials.h"

namespace hazards {

class GemSceneAIManager {
 public:
  GemSceneAIManager(arena::Arena& arena, board::GemMapData& board, lane::LanxManager& lane);

  void tick(int milliseconds);  // hazards, what comes by time, special
  void onTurnEnded();           // what comes by turns; it counts from the next turn on
  void setEnemyTech(std::vector<tables::EnemyTechInfo> techs);

  void addPrincess(const tables::HazardData& data);  // adds wishes to the level's own
  tables::HazardData* princess();                    // the level's first wish; the stage's special changes it

  // What kind of battle a stage has.
  static bool judgeStageBattleInfiniteChallengeByStageIndex(int stage) { return stage > 4; }  // not of the campaign
  static bool judgeStagePVPModeByStageIndex(int stage) { return stage >= 80 && stage < 90; }
  static bool judgeStageChallengeModeByStageIndex(int stage) { return stage >= 90 && stage < 100; }
  static bool judgeStageChallengeModeNewByStageIndex(int stage) { return stage >= 100; }

  const std::vector<std::unique_ptr<Hazard>> all;  // in the order of `entries()`
  // For guide, simulation and tests.
  CancelRequireManager& wishes;
  BackBoardManager& backBoards;
  InfluenzaAndMirageManager& afflictions;
  std::optional<AISpecialManager> special;  // none in most levels

 private:
  struct SceneAI {
    tables::HazardData data;  // a copy: the special changes the first wish
    std::function<void(const tables::HazardData&)> befall;
    const Hazard::Kind* kind = nullptr;  // none: suns, at which nobody stirs
    DuePoint due;
  };
  void add(const Hazard::Kind& kind, Hazard& hazard, const tables::HazardData& data);
  void update(std::vector<SceneAI>& all, int passed);

  arena::Arena& arena_;
  const tables::XmlLanxSceneData& scene_;
  std::vector<SceneAI> aiTickVec_, aiRoundVec_;
};

}  // namespace hazards
