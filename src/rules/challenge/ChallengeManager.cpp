/*
 * Choices for the next run are read from and written to the profile, while `ofPlayer` copies its
 * items and the level's bonuses into a separate object, so a later choice doesn't alter a prepared
 * run.
 */
#include "rules/challenge/ChallengeManager.h"

#include "rules/profile/Challenge.h"
#include "rules/profile/Codes.h"
#include "rules/tables/ChallengeLevelDataManager.h"

namespace challenge {

using profile::Challenge;

double ChallengeManager::challengeItemScoreGainRatio() const {
  return has(profile::ItemConst::CHALLENGE_ITEM_ID_SCORE_UP_1) ? 0.1 : 0;
}

ChallengeManager ChallengeManager::ofPlayer(std::vector<int> items) {
  ChallengeManager run{.items = std::move(items)};
  // Without data for this level, the run keeps the default of 150 seconds and no strengthening.
  if (auto* level = tables::ChallengeLevelDataManager::getLevelData(Challenge::getVSChallengeLevel())) {
    run.seconds += level->timeGain;
    run.strengthening = level->soldierStrengthenRatio;
  }
  return run;
}

bool ChallengeManager::isChallengeItemSelected(int item) {
  return std::ranges::count(Challenge::getVSChallengeItemSelected(), item) > 0;
}

void ChallengeManager::setChallengeItemSelected(int item, bool selected) {
  profile::Player::MinorChange choice;
  auto items = Challenge::getVSChallengeItemSelected();
  // Erased even when selecting, so that an item chosen again isn't listed twice.
  std::erase(items, item);
  if (selected) items.push_back(item);
  Challenge::setVSChallengeItemSelected(items);
}

}  // namespace challenge
