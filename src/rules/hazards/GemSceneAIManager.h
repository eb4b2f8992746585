#pragma once
// Schedules everything that a level brings besides its enemies: suns, hazards, wishes and special rules. Owns the
// hazards.
#include <memory>

#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/CancelRequireManager.h"
#include "rules/hazards/HazardTimer.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"
#include "rules/hazards/Specials.h"
#include "rules/profile/Progress.h"

namespace hazards {

class GemSceneAIManager {
 public:
  GemSceneAIManager(arena::Arena& arena, board::GemMapData& board, lane::LanxManager& lane);

  void tick(int milliseconds);  // advances the hazards, the special rules, and all that is scheduled by time
  // Starts the hazards that are scheduled by turns; their own countdown begins with the next turn.
  void onTurnEnded();
  void setEnemyTech(std::vector<tables::EnemyTechInfo> techs);  // research that makes the enemies stronger

  void addPrincess(const tables::HazardData& data);  // schedules more wishes of the kind `Need`
  // The first schedule for wishes of the kind `Need`, or null. The special rules can change it to make the wishes
  // harder.
  tables::HazardData* princess();

  // These functions tell the kind of battle from the number of the stage. The first one is true for all battles outside
  // the campaign.
  static bool judgeStageBattleInfiniteChallengeByStageIndex(int stage) { return stage >= profile::Progress::kStages; }
  static bool judgeStagePVPModeByStageIndex(int stage) { return stage >= 80 && stage < 90; }
  static bool judgeStageChallengeModeByStageIndex(int stage) { return stage >= 90 && stage < 100; }
  static bool judgeStageChallengeModeNewByStageIndex(int stage) { return stage >= 100; }

  const std::vector<std::unique_ptr<Hazard>> all;  // all hazards, in the order of `entries()`
  // The same hazards by type.
  CancelRequireManager& wishes;
  BackBoardManager& backBoards;
  InfluenzaAndMirageManager& afflictions;
  std::optional<AISpecialManager> special;  // most levels have none

 private:
  struct ScheduledHazard {
    tables::HazardData data;  // a copy of the level's data, since the special rules can change it
    std::function<void(const tables::HazardData&)> trigger;
    const Hazard::Kind* kind = nullptr;  // null for suns, to which joker and patient don't react
    HazardTimer timer;
  };
  void add(const Hazard::Kind& kind, Hazard& hazard, const tables::HazardData& data);
  void update(std::vector<ScheduledHazard>& all, int passed);

  arena::Arena& arena_;
  const tables::XmlLanxSceneData& scene_;
  std::vector<ScheduledHazard> aiTickVec_, aiRoundVec_;
};

}  // namespace hazards
