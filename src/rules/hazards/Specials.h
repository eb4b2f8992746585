#pragma once
// The special rules of some levels. In some, the player scores points by mastering one kind of hazard (`Scoring`). In
// others, the joker gets angry and sends enemies when he has been hurt often, and the deaths of units can score points
// (`JokerRules`). The difficulty level rises with time or points, or never.
#include "rules/hazards/Hazard.h"

namespace lane {
class LanxManager;
}

namespace hazards {

class GemSceneAIManager;

// Points that a view shows rising from `at`.
struct Award {
  int points;
  arena::Spot at;
};

class ScoreManager {
 public:
  static constexpr core::Event<int> EVENT_SYNC_SPECIAL_SCENE_POINT{"event_sync_special_scene_point"};  // the new score

  explicit ScoreManager(arena::Arena& arena) : arena_(arena) {}
  int score() const { return currentScore_; }
  void addScore(int points);

 private:
  arena::Arena& arena_;
  int currentScore_ = 0;
};

class AISpecialManager {
 public:
  static constexpr int CHALLENGE_MAX_LEVEL = 10;
  // The new difficulty level.
  static constexpr core::Event<int> SYNC_CHALLENGE_LEVEL_CHANGED_VIEW{"syncchallengelevelchangedview"};
  // Points for a dead unit, and where the view shows them.
  static constexpr core::Event<int, base::Point> SYNC_RAISE_ICON_SCORE_TXT{"sync_raise_icon_score_txt"};
  // Points for a mastered hazard. Also sent for cleared matches, but their points are only shown, and not added to the
  // score.
  static constexpr core::Event<const Award&> SYNC_SPECIAL_AWARD{"sync_special_award"};
  static constexpr core::Event<> SYNC_JOKER_ANGRY{"sync_joker_angry"};  // the screen flashes red

  AISpecialManager(int type, arena::Arena& arena, lane::LanxManager& lane, GemSceneAIManager& scheduler);
  static bool isType(int type) { return scoringOf(type) || jokerRulesOf(type); }

  void update(int milliseconds);
  int totalTime() const { return totalChallengeTime_; }  // ms that the battle has lasted
  int curChallengeLevel() const { return curChallengeLevel_; }

  // --- Events of the battle ---
  // `before`: see `Hazard::onMastered`.
  void onMastered(Success what, int before, arena::Spot at);
  void onMatchCleared(arena::MatchKind matchKind, base::Point at);
  void onUnitDied(int type, int mark, base::Point at);
  void onEnemyBaseHurt();
  void onAllEnemiesHurt();  // a swapped pair of special gems has hurt all enemies

  ScoreManager score;
  double challengeItemScoreGainRatio = 0;        // bonus on points from the items of a challenge; 0.2 means 20 % more
  bool isChallengeItemGhostDancerUsing = false;  // an item of the challenge: an angry joker sends each enemy twice

 private:
  struct Scoring;
  struct JokerRules;
  static const Scoring* scoringOf(int type);
  static const JokerRules* jokerRulesOf(int type);
  void setCurChallengeLevel(int level);
  void calculateChallengeLevelByScore();
  void makeAngrier();
  void jokerAngryAction(bool strong);
  void summon(int type, int flag);
  void award(int points, arena::Spot at);

  arena::Arena& arena_;
  lane::LanxManager& lane_;
  GemSceneAIManager& scheduler_;
  const Scoring* scoring_;
  const JokerRules* jokerRules_;
  int totalChallengeTime_ = 0, curChallengeLevel_ = 0;
  int jokerHurtCount_ = 0;
};

}  // namespace hazards
