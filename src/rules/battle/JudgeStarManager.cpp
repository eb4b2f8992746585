/*
 * Leads one star at a time through its life: `placeStar` puts it on a gem, `onMatchesFound`
 * notices that the gem is being cleared, and `update` counts the win or the miss when the turn
 * ends.
 */
#include "rules/battle/JudgeStarManager.h"

namespace battle {

void JudgeStarManager::onMatchesFound() {
  if (!star_ || star_->isCollected || !star_->gem->isRemoving) return;
  star_->isCollected = true;
  arena_.send(EVENT_JUDGE_STAR_ADD, *star_);
  board_.steps.makeGemStepsChange(kMovesPerStar, star_->gem->position());
}

void JudgeStarManager::onTurnEnded() {
  ++currentRound_;
  if (star_) update();
  // `update` sets the interval to 2, and the same turn already takes one off, so a star that ends
  // in turn 5 is followed by the next in turn 7.
  if (roundInterval_ > 0)
    --roundInterval_;
  else if (!star_)
    placeStar();
}

void JudgeStarManager::update() {
  ++star_->curRound;
  bool isWon = star_->gem->isRemoving;
  if (!isWon && star_->roundsLeft() > 0) return;
  won_ += isWon;
  roundInterval_ = STAR_ROUND_INTERVAL;
  arena_.send(EVENT_JUDGE_STAR_OVER, *star_);
  star_ = nullptr;
}

void JudgeStarManager::placeStar() {
  if (won_ >= 3 || currentRound_ < arena_.scene().StarStartRound) return;
  for (const auto& gem : board_.getRandomGeneralNormalGemArr(1, {.isGemGeneralNormal = false})) place(*gem);
}

void JudgeStarManager::placeStarOn(board::Cell cell) {
  board::ModelGem* gem = board::GemCoord::isCellValid(cell) ? board_.gem(cell) : nullptr;
  if (gem && !gem->isRemoving && !star_ && won_ < 3) place(*gem);
}

void JudgeStarManager::place(board::ModelGem& gem) {
  const auto& scene = arena_.scene();
  const int rounds[] = {scene.Star1ContinueRound, scene.Star2ContinueRound, scene.Star3ContinueRound};
  // `won_` must be below 3 here, which both callers check, since it is the index into `rounds`.
  star_ = base::make<StarModel>(gem, rounds[won_], won_ + 1);
  arena_.send(EVENT_JUDGE_STAR_PLACED, *star_);
  board_.show({.what = board::GemEffect::SpecialBorn, .cell = gem.cell});
}

}  // namespace battle
