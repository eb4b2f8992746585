#pragma once
// The special of a stage: a rule of its own with points to win and a level that rises, or a joker whom blows on his
// gate make angry. Two tables: who scores by what, and who gets angry at what.
#include "rules/hazards/Hazard.h"

namespace lane {
class LanxManager;
}

namespace hazards {

class GemSceneAIManager;

// What rises over the board when something is worth points there.
struct Award {
  int points;
  arena::Spot at;
};

class ScoreManager {
 public:
  static constexpr core::Event<int> EVENT_SYNC_SPECIAL_SCENE_POINT{"event_sync_special_scene_point"};  // all points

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
  static constexpr core::Event<int> SYNC_CHALLENGE_LEVEL_CHANGED_VIEW{"syncchallengelevelchangedview"};  // the level
  // Points that rise over the lane.
  static constexpr core::Event<int, base::Point> SYNC_RAISE_ICON_SCORE_TXT{"sync_raise_icon_score_txt"};
  // Also of sets, which don't count.
  static constexpr core::Event<const Award&> SYNC_SPECIAL_AWARD{"sync_special_award"};
  static constexpr core::Event<> SYNC_JOKER_ANGRY{"sync_joker_angry"};  // the stage turns red for a moment

  AISpecialManager(int type, arena::Arena& arena, lane::LanxManager& lane, GemSceneAIManager& director);

  void update(int milliseconds);
  int totalTime() const { return totalChallengeTime_; }  // ms
  int curChallengeLevel() const { return curChallengeLevel_; }

  // --- What it hears ---
  void succeeded(Success what, int before, arena::Spot at);  // `before`: how many together with it
  void onMatchCleared(arena::MatchKind matchKind, base::Point at);
  void onUnitDied(int type, int mark, base::Point at);
  void onEnemyBaseHurt();
  void onAllEnemiesHurt();  // called when two special gems hurt all enemies

  ScoreManager score;
  double challengeItemScoreGainRatio = 0;
  bool isChallengeItemGhostDancerUsing = false;  // an angry joker sends everybody twice

 private:
  struct Scoring;
  struct Angry;
  static const Scoring* scoringOf(int type);
  static const Angry* angryOf(int type);
  void setCurChallengeLevel(int level);
  void calculateChallengeLevelByScore();
  void makeAngrier();
  void jokerAngryAction(bool strong);
  void summon(int type, int flag);
  void award(int points, arena::Spot at);

  arena::Arena& arena_;
  lane::LanxManager& lane_;
  GemSceneAIManager& director_;
  const Scoring* scoring_;
  const Angry* angry_;
  int totalChallengeTime_ = 0, curChallengeLevel_ = 0;
  int jokerHurtCount_ = 0, totalJokerAngryCount_ = 0;
};

}  // namespace hazards
