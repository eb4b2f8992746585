#include "base/Numbers.h"
#include "engine/texts/Text.h"
#include "rules/battle/Career.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/tables/ChallengeLevelDataManager.h"

namespace battle {

using profile::Challenge, profile::Items, profile::Player, profile::Progress, profile::Statistics;

constexpr int kLastLevel = 14;

int PlayerCareer::itemCount(int item) const { return Items::getItemCount(item); }
void PlayerCareer::useItem(int item) { Items::useItem(item); }
void PlayerCareer::onEnemyMet(int kind) { Progress::addFunBookBattleUnitInfo(kind); }

// The first win of a level brings the full award, the second 70 %, the third 40 %, and later ones 10 %.
int PlayerCareer::goldAward(int awardCP, int wins) {
  int tenths = wins > 3 ? 1 : 10 - 3 * (std::max(wins, 1) - 1);
  return int(std::int64_t(awardCP) * tenths / 10);
}

// Winning the last playable stage unlocks one more stage in the profile, which the game doesn't offer yet. That one
// must not be announced, so the result is empty for it.
static std::optional<std::pair<int, int>> playable(std::pair<int, int> level) {
  if (level.first >= Progress::kPlayableStages) return {};
  return level;
}

static std::optional<std::pair<int, int>> openNext(int stage, int level) {
  if (level < kLastLevel) {
    if (Progress::isStageLevelOpen(stage, level + 1)) return {};
    Progress::openStageLevel(stage, level + 1);
    return {{stage, level + 1}};
  }
  if (stage + 1 >= Progress::kStages || Progress::isStageOpen(stage + 1)) return {};
  Progress::openStage(stage + 1);
  return playable({stage + 1, 0});
}

WinAward PlayerCareer::saveWin(int stage, int level, int stars, int awardCP) {
  constexpr int kOpensChallenge = 9;  // winning this level of the first stage unlocks the challenge
  WinAward winAward;
  auto before = Progress::getStageLevelInfo(stage, level);
  if (!before) return winAward;
  platform::Store::BatchWrite batch;
  int wins = base::addSaturating(before->second, 1);
  Progress::setStageLevel(stage, level, stars, wins);
  winAward.gold = goldAward(awardCP, wins);
  Player::addGold(winAward.gold);
  winAward.opened = lastOpened = openNext(stage, level);
  if (stage == 0 && level == kOpensChallenge && !Challenge::getVSChallengeIsOpen(0)) {
    Challenge::setVSChallengeIsOpen(0);
    winAward.challengeOpened = true;
  }
  return winAward;
}

void PlayerCareer::recallOpened() {
  auto [stage, level] = Progress::getNewestStageIndex(Progress::levelInfos());
  lastOpened.reset();
  if (stage > 0 && level == 0) lastOpened = playable({stage, 0});
}

void PlayerCareer::logLoss(int stage, int level) { profile::logUsage(profile::Usage::Lost, stage, level); }

// The experience depends on the player's challenge level before the run, and not on the score.
RunResult PlayerCareer::saveRun(int stage, int level, int points, int milliseconds) {
  constexpr int kNewSeries = 30000;  // number of the first of the newer challenges; the profile counts these from 0
  platform::Store::BatchWrite batch;
  RunResult run{
      .stage = stage,
      .level = level,
      .score = points,
      .levelBefore = Challenge::getVSChallengeLevel(),
      .expBefore = Challenge::getVSChallengeExp(),
      .points = points};
  const auto* rank = tables::ChallengeLevelDataManager::getLevelData(run.levelBefore);
  if (rank) run.score = base::truncate(points * (1 + rank->scoreGainRatio));
  const auto* mode = Progress::getStageLevelVSModeInfos(stage, level);
  Challenge::setVSChallengeResultInfos(mode ? mode->mode % kNewSeries : 0, run.score, milliseconds);
  run.expGained = Challenge::getVSChallengeExpObtainedAfterBattle(run.levelBefore);
  Challenge::setVSChallengeExp(base::addSaturating(run.expBefore, run.expGained));
  Challenge::calculatePlayerChallengeLevel();
  return run;
}

void PlayerCareer::onBattleLeft(const StatisticsManager& statistics) {
  platform::Store::BatchWrite batch;
  Player::MinorChange change;  // a minor one, since the result itself has already been saved
  if (Player::curDifficultyMode() != Player::PLAYER_DIFFICULTY_MODE_BABY) {
    Statistics::setHighestCombos(statistics.highestCombos);
    Statistics::statisCellsCancelAfterBattle(statistics.cancelled);
    Statistics::statisCellsGenerationAfterBattle(statistics.created);
  }
  rewards::AchievementManager::checkAchievementAfterStageClear();
}

bool PlayerCareer::pay(int diamonds, int item) {
  if (Player::diamond() < diamonds) return false;
  std::optional<int> reason;  // there is none for the nurse
  if (item == profile::ItemConst::ITEM_ID_PLAYER_REVIVE) reason = profile::StatisConst::ELIXIR_CONSUME_TYPE_REBORN;
  Items::payDiamonds(diamonds, reason, item);
  if (diamonds > 0) {
    profile::ui().flyCost(profile::Ui::DiamondPrice, diamonds);
    profile::ui().sound("bgs_purchase_success");
  }
  return true;
}

}  // namespace battle
