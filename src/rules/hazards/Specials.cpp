/*
 * Turns battle events into points, attacks of an angry joker and a rising difficulty. The type of
 * the level picks at most one row, from `scoringOf` or from `jokerRulesOf`, and the event handlers
 * do nothing when the row they need is null. The difficulty level climbs one step at a time
 * through `setCurChallengeLevel`, driven by the clock in `update` or by the score after a death,
 * and indexes the tables at the top. `makeHarder` hands a new level's settings to the scheduler or
 * the lane, while awards and angry jokers read the current level when they happen.
 */
#include "rules/hazards/Specials.h"

#include "engine/core/MathUtil.h"
#include "rules/hazards/GemSceneAIManager.h"
#include "rules/lane/LanxManager.h"
#include "rules/profile/Codes.h"

namespace hazards {
namespace {

using Kinds = std::vector<int>;
// Levels run from 0 to 10, so there are 11 rows per table. A table with fewer rows still compiles,
// and its last levels are then empty or zero.
constexpr int kLevels = AISpecialManager::CHALLENGE_MAX_LEVEL + 1;

// A difficulty level begins when the battle's time in ms, or the score, exceeds its value here.
constexpr int CHALLENGE_LEVEL_TO_TIME[kLevels] = {0,      60000,  150000, 240000,  360000, 480000,
                                                  600000, 720000, 840000, 1020000, 1200000};
// The comparison is strict: a score of 10000 is still level 0, and 10001 reaches level 1.
constexpr int CHALLENGE_LEVEL_TO_SCORE[kLevels] = {0,      10000,  40000,   80000,   150000, 250000,
                                                   400000, 750000, 1200000, 1800000, 2500000};

// Types of the enemies that an angry joker sends, for each difficulty level.
const Kinds kDefenders[kLevels] = {
    {10014},
    {10014},
    {10014, 11014},
    {10014, 11014, 10016},
    {10014, 11014, 10016, 11016},
    {10014, 11014, 11015, 10016, 11016},
    {10014, 11014, 11015, 10016, 11016, 11017},
    {10014, 11014, 10015, 11015, 10016, 11016, 11017},
    {10014, 11014, 10015, 11015, 10016, 11016, 10017, 11017},
    {10014, 11014, 10015, 11015, 10016, 11016, 10017, 11017},
    {10014, 11014, 10015, 11015, 10016, 11016, 10017, 11017}};
// A type that is listed twice is sent twice, such as 13014 from level 9 on.
const Kinds kMarked[kLevels] = {
    {13014},
    {13014},
    {13014, 13016},
    {13014, 13016},
    {13014, 13015, 13016},
    {13014, 13015, 13016},
    {13014, 13015, 13016, 13017},
    {13014, 13015, 13016, 13017},
    {13014, 13015, 13016, 13017},
    {13014, 13014, 13015, 13016, 13017},
    {13014, 13014, 13015, 13016, 13016, 13017}};
// Only level 0 has a row, which is enough because the rules that use this table never raise the
// level.
const Kinds kHeavySleepwalker[kLevels] = {{11017}};

// Research of the enemies at each difficulty level: which one, and its level.
using Techs = std::vector<tables::EnemyTechInfo>;
// Row 0 is never applied, since `makeHarder` first runs when level 1 begins.
const Techs kDefenseTechs[kLevels] = {
    {},
    {{20001, 1}},
    {{20001, 2}, {20002, 0}},
    {{20001, 3}, {20002, 1}},
    {{20001, 4}, {20002, 2}, {20003, 0}},
    {{20001, 5}, {20002, 3}, {20003, 1}},
    {{20001, 6}, {20002, 4}, {20003, 2}, {20004, 0}},
    {{20001, 7}, {20002, 5}, {20003, 3}, {20004, 1}},
    {{20001, 8}, {20002, 6}, {20003, 4}, {20004, 2}},
    {{20001, 9}, {20002, 8}, {20003, 6}, {20004, 5}},
    {{20001, 9}, {20002, 9}, {20003, 9}, {20004, 9}}};

// Weights of the enemies 10001 to 10013 in the random draw, for each difficulty level.
constexpr int kEnemyWeights[kLevels][13] = {
    {},
    {1000, 300},
    {1000, 300, 50},
    {1000, 300, 50, 100, 50},
    {1000, 300, 100, 100, 50, 30},
    {1000, 300, 100, 150, 50, 30, 30, 15},
    {1000, 300, 150, 150, 100, 30, 30, 15, 15, 15},
    {1000, 300, 150, 200, 100, 50, 30, 15, 15, 15, 10},
    {1000, 300, 200, 200, 150, 50, 50, 30, 15, 15, 10, 10},
    {1000, 300, 200, 200, 150, 50, 50, 30, 15, 15, 10, 10, 5},
    {1000, 300, 200, 200, 150, 50, 50, 30, 15, 15, 10, 10, 5}};

// For each difficulty level, the number of gems in a wish, and its time limit in ms. The number is random, from
// `rangeBegin` to `rangeEnd` - 1. If both are equal, it is that number.
struct WishRules {
  int rangeBegin, rangeEnd, time;
};
constexpr int kWishInterval = 15000;
constexpr WishRules kWishRules[kLevels] = {
    {},
    {3, 3, 11000},
    {3, 3, 10000},
    {4, 4, 10000},
    {5, 5, 10000},
    {6, 6, 10000},
    {6, 7, 10000},
    {6, 8, 10000},
    {6, 9, 10000},
    {6, 9, 9000},
    {6, 9, 8000}};

// Points for the death of a unit of this type.
int ENEMY_DEAD_TYPE_POINT(int type) {
  struct Range {
    int first, last, points;
  };
  using enum profile::Soldier::Kind;
  // The first row that fits wins. A row that spans several kinds relies on the numeric order of
  // the enumerators in `Kind`, so inserting or moving one there can change the points here.
  static constexpr Range kSoldiers[] = {
      {Baby, Baby, 100},
      {Uncle, Uncle, 350},
      {SuperCell, SuperCell, 1000},
      {MittBoxer, BubbleHealer, 500},
      {BigEater, BigEater, 5000},
      {GrandMittBoxer, GrandBubbleHealer, 1500},
      {QueenBee, QueenBee, 3000},
      {BirthdayBomb, BirthdayBomb, 5000},
      {Champion, BathQueen, 1000},
      {GrandChampion, GrandBathQueen, 3000},
      {GiantEater, GiantEater, 10000},
      {50001, 50002, 300},
      {99999, 99999, 300}};
  static constexpr int kEnemies[] = {150, 250, 400, 400, 500, 750, 750, 1000, 1500, 1250, 1800, 2500, 2500};
  static constexpr int kEliteEnemies[] = {10000, 15000, 12000, 18000};  // for types ending in 014 to 017
  for (const Range& range : kSoldiers)
    if (type >= range.first && type <= range.last) return range.points;
  // For example, 11014 splits into family 11 and member 14.
  int family = type / 1000, member = type % 1000;
  if (family < 10 || family > 13) return 0;
  // The elite members score alike in all four families: 10016, 11016, 12016 and 13016 each give
  // 12000.
  if (member >= 14 && member <= 17) return kEliteEnemies[member - 14];
  // Ordinary members score only in the even families: 12003 gives 400, but 11003 gives 0.
  return family % 2 == 0 && member >= 1 && member <= 13 ? kEnemies[member - 1] : 0;
}

// For each `MatchKind`, the points that are shown when such a match is cleared. They aren't added to the score.
constexpr int CANCEL_TYPE_AWARD_POINT[] = {100, 300, 500, 800, 1000, 1000, 1200, 1200, 1200, 1500};

}  // namespace

struct AISpecialManager::Scoring {
  int type;
  Success by;
  int points;
};
// The rows are static, so the pointer stays valid for the whole program. Null means that mastering
// hazards gives no points in this type of level.
const AISpecialManager::Scoring* AISpecialManager::scoringOf(int type) {
  static constexpr Scoring rows[] = {{2, Success::Influenza, 400}, {3, Success::BackBoard, 500},
                                     {4, Success::Wish, 800},      {5, Success::BackBoard, 1000},
                                     {6, Success::Mirage, 1200},   {7, Success::Wish, 1500}};
  for (const Scoring& row : rows)
    if (row.type == type) return &row;
  return nullptr;
}

struct AISpecialManager::JokerRules {
  int type;
  int patience;          // number of times that the joker can be hurt before he gets angry
  bool byPairs;          // true: he is hurt by swapped pairs of special gems; false: by hits on the enemy's base
  const Kinds* enemies;  // those that an angry joker sends, for each difficulty level
  enum Deaths { None, Unmarked, Marked } scoringDeaths;
  enum Level { Never, ByTime, ByScore } levelRises;
  // Called after each rise of the level; null if nothing changes with it.
  void (*makeHarder)(AISpecialManager&, int level);
};
const AISpecialManager::JokerRules* AISpecialManager::jokerRulesOf(int type) {
  static const JokerRules rows[] = {
      {0, 20, false, kDefenders, JokerRules::Unmarked, JokerRules::ByTime,
       [](AISpecialManager& self, int level) { self.scheduler_.setEnemyTech(kDefenseTechs[level]); }},
      {1, 3, true, kMarked, JokerRules::Marked, JokerRules::ByTime,
       [](AISpecialManager& self, int level) {
         if (auto* princess = self.scheduler_.princess()) {
           // The names follow the order of the fields, so `upper` holds `rangeBegin` and `lower`
           // holds `rangeEnd`. Level 7 gives 6 and 8, hence wishes of 6 or 7 gems.
           auto [upper, lower, time] = kWishRules[level];
           princess->interval = kWishInterval;
           princess->rangeBegin = upper;
           princess->rangeEnd = lower;
           princess->time = time;
         }
       }},
      {100, 20, false, kDefenders, JokerRules::Unmarked, JokerRules::ByScore,
       [](AISpecialManager& self, int level) {
         // The first call comes with level 1, so this research starts at 0 and reaches 9.
         self.scheduler_.setEnemyTech({{21000, level - 1}});
         Enemies enemies;
         // Enemies without a weight are left out: at level 1 only 10001 and 10002 can be drawn.
         for (int member = 0; member < 13; ++member)
           if (int ratio = kEnemyWeights[level][member])
             enemies.push_back({.type = 10001 + member, .level = 1, .ratio = ratio});
         // Replaces the whole list, so weights of earlier levels don't pile up.
         self.lane_.schedules.randomEnemyTypes = std::move(enemies);
       }},
      {999, 10, false, kHeavySleepwalker, JokerRules::None, JokerRules::Never, nullptr}};
  for (const JokerRules& row : rows)
    if (row.type == type) return &row;
  return nullptr;
}

void ScoreManager::addScore(int points) {
  // Without points there is no event either, so views aren't told of an unchanged score.
  if (points <= 0) return;
  currentScore_ = base::addSaturating(currentScore_, points);
  arena_.send(EVENT_SYNC_SPECIAL_SCENE_POINT, currentScore_);
}

AISpecialManager::AISpecialManager(int type, arena::Arena& arena, lane::LanxManager& lane, GemSceneAIManager& scheduler)
    : score(arena),
      arena_(arena),
      lane_(lane),
      scheduler_(scheduler),
      scoring_(scoringOf(type)),
      jokerRules_(jokerRulesOf(type)) {}

// --- Difficulty level ---

void AISpecialManager::update(int milliseconds) {
  // The time is counted even if the level doesn't depend on it, because `totalTime` reports it.
  totalChallengeTime_ += milliseconds;
  // Levels with `Scoring` have no joker rules, so they pass this check and get harder with time
  // too.
  if (jokerRules_ && jokerRules_->levelRises != JokerRules::ByTime) return;
  // At most one step per call, so that `makeHarder` runs for each level in turn. If the first call
  // brings 200000 ms, level 1 begins now and level 2 in the next call.
  int next = curChallengeLevel_ + 1;
  if (next < kLevels && totalChallengeTime_ > CHALLENGE_LEVEL_TO_TIME[next]) setCurChallengeLevel(next);
}

void AISpecialManager::calculateChallengeLevelByScore() {
  int next = curChallengeLevel_ + 1;
  // The bound is tested first, since at level 10 there is no next threshold to read.
  if (next < kLevels && score.score() > CHALLENGE_LEVEL_TO_SCORE[next]) setCurChallengeLevel(next);
}

void AISpecialManager::setCurChallengeLevel(int level) {
  // Must be set before the event and `makeHarder`, so that whatever reads the level during them
  // sees the new one.
  curChallengeLevel_ = level;
  arena_.send(SYNC_CHALLENGE_LEVEL_CHANGED_VIEW, level);
  if (jokerRules_ && jokerRules_->makeHarder) jokerRules_->makeHarder(*this, level);
}

// --- Points ---

void AISpecialManager::award(int points, arena::Spot at) { arena_.send(SYNC_SPECIAL_AWARD, {points, at}); }

void AISpecialManager::onMastered(Success what, int before, arena::Spot at) {
  if (!scoring_ || scoring_->by != what) return;
  // Each earlier success counted in `before` adds half of the base points, and the level
  // multiplies the result. With 800 points, `before` 2 and level 3, this gives 800 * 2 * 4 = 6400.
  int points = base::truncate(scoring_->points * (1 + .5 * before) * (curChallengeLevel_ + 1));
  score.addScore(points);
  award(points, at);
}

void AISpecialManager::onMatchCleared(arena::MatchKind matchKind, base::Point at) {
  // The kind is used directly as an index, so a new `MatchKind` needs an entry in the table.
  if (scoring_) award(CANCEL_TYPE_AWARD_POINT[matchKind], at);
}

void AISpecialManager::onUnitDied(int type, int mark, base::Point at) {
  bool isMarked = mark >= 0 && mark <= 5;
  // `None` equals neither value, so with such rules no death scores.
  if (!jokerRules_ || jokerRules_->scoringDeaths != (isMarked ? JokerRules::Marked : JokerRules::Unmarked)) return;
  int base = ENEMY_DEAD_TYPE_POINT(type);
  bool byScore = jokerRules_->levelRises == JokerRules::ByScore;
  // Where the score drives the level, a worthless death shows nothing. In the other levels the
  // view still gets a 0.
  if (byScore && base == 0) return;
  // Each level adds a fifth of the base. At level 5, 350 points become 700, and with a gain ratio
  // of 0.5 they become 1050 where the score drives the level.
  double points = base * (curChallengeLevel_ * .2 + 1);
  if (byScore) points *= 1 + challengeItemScoreGainRatio;
  score.addScore(base::truncate(points));
  // Comes after `addScore`, whose new total it compares. The points of this death still use the
  // old level.
  if (byScore) calculateChallengeLevelByScore();
  arena_.send(SYNC_RAISE_ICON_SCORE_TXT, base::truncate(points), at);
}

// --- The joker ---

void AISpecialManager::onEnemyBaseHurt() {
  if (jokerRules_ && !jokerRules_->byPairs) makeAngrier();
}
void AISpecialManager::onAllEnemiesHurt() {
  if (jokerRules_ && jokerRules_->byPairs) makeAngrier();
}

void AISpecialManager::makeAngrier() {
  const int patience = jokerRules_->patience;
  // The count is never reset, so he gets angry at every multiple of his patience. With a patience
  // of 3 that is at 3, 6, 9 and so on, and where time raises the level, every fifth outburst (15,
  // 30) is strong.
  if (++jokerHurtCount_ % patience == 0)
    jokerAngryAction(jokerRules_->levelRises == JokerRules::ByTime && jokerHurtCount_ % (5 * patience) == 0);
}

void AISpecialManager::jokerAngryAction(bool strong) {
  using profile::MagicConst;
  constexpr int kFreeze = MagicConst::MAGIC_ID_TIME_FREEZE_INFINITE_LOW,
                kStrongestByLevel = MagicConst::MAGIC_ID_TIME_FREEZE_INFINITE_HIGH,
                kStrongFreeze = MagicConst::MAGIC_ID_TIME_FREEZE_BOMB, kCompanion = 13012;
  bool marked = jokerRules_->byPairs;
  if (!marked) arena_.send(SYNC_JOKER_ANGRY);
  arena_.send(lane::SYNC_HELL_DOOR_JOKER_ACTION, lane::Joker::Casts);
  // Every two levels move on to the next id, up to the strongest: level 5 casts `kFreeze` + 2.
  // This needs the ids between the two constants to be consecutive.
  int magic = strong ? kStrongFreeze : std::min(kFreeze + curChallengeLevel_ / 2, kStrongestByLevel);
  // The joker who is hurt by pairs casts magic only in a strong outburst; the others do so each
  // time.
  if (!marked || strong) arena_.cast({.magic = magic, .side = arena::Side::Left, .target = Cell{}});
  // Marked enemies get a random gem color. Otherwise odd families such as 11014 get the
  // fixed-location flag, and even ones such as 10014 get -1.
  auto flag = [&](int type) {
    if (marked) return arena_.random.below(board::ModelGem::kColors);
    if (type / 1000 % 2) return lane::ModelLanx::MODEL_LANX_LOCATION_FIXED_FLAG;
    return -1;
  };
  for (int type : jokerRules_->enemies[curChallengeLevel_]) {
    summon(type, flag(type));
    // `flag` is called again, so a marked double draws its own color and may differ from the
    // first.
    if (isChallengeItemGhostDancerUsing) summon(type, flag(type));
  }
  // The companion comes once, even while the item doubles the other enemies.
  if (marked && strong) summon(kCompanion, flag(kCompanion));
}

void AISpecialManager::summon(int type, int flag) {
  // Drawn anew for each enemy, so those of one outburst are spread over the lane.
  int column = core::MathUtil::getRandomIntByRange(20, 50, arena_.random);
  lane_.summonEnemySoldier(type, {.appearType = lane::Arrival::Bursts, .specialFlag = flag, .column = column});
}

}  // namespace hazards
