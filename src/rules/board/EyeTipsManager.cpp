#include "rules/board/EyeTipsManager.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GuideEvents.h"
#include "rules/board/GemMapData.h"

namespace board {

bool EyeTipsManager::isReady() const { return board_.arena.boardTime.now() >= nextHintTime_; }

bool EyeTipsManager::doEyeTips() {
  arena::Arena& arena = board_.arena;
  if (!isReady()) return false;
  int price = config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT;
  if (price > 0 && !arena.useMagic(price)) return false;
  nextHintTime_ = arena.boardTime.now() + EYE_CHECK_INTERVAL_TIME;
  arena.send(core::kGuideActionDone, core::GuideEvent::SYNC_GEM_EYE_CLICKED);

  const std::vector<CancelGemGroup> found = bestMoves();
  if (found.empty()) {
    lastHint_.clear();
    return false;
  }
  if (!std::ranges::count(found, lastHint_)) lastHint_ = found[std::size_t(arena.random.below(int(found.size())))];
  for (const Gem& gem : lastHint_) gem->events.send(ModelGem::Event::Hinted);
  return true;
}

std::vector<EyeTipsManager::CancelGemGroup> EyeTipsManager::bestMoves() const {
  for (auto moves : {&EyeTipsManager::specialPairs, &EyeTipsManager::colorfulPairs})
    if (auto found = (this->*moves)(); !found.empty()) return found;
  return matchesOfThree();
}

std::vector<EyeTipsManager::CancelGemGroup> EyeTipsManager::specialPairs() const {
  std::vector<CancelGemGroup> pairs;
  for (const Gem& gem : board_.getMapData())
    for (Cell next : {Cell{gem->cell.row + 1, gem->cell.col}, Cell{gem->cell.row, gem->cell.col + 1}})
      if (GemCoord::isCellValid(next) && gem->isGemSpecial() && board_.gem(next)->isGemSpecial() &&
          board_.isMovable(*gem) && board_.isMovable(*board_.gem(next)))
        pairs.push_back({gem, board_.gem(next)});
  return pairs;
}

std::vector<EyeTipsManager::CancelGemGroup> EyeTipsManager::colorfulPairs() const {
  std::vector<CancelGemGroup> pairs;
  for (const Gem& gem : board_.getMapData())
    for (Cell next : GemCoord::getSquareGrids(gem->cell))
      if (gem->isGemColorful() && std::abs(next.row - gem->cell.row) + std::abs(next.col - gem->cell.col) == 1 &&
          board_.isMovable(*gem) && board_.isMovable(*board_.gem(next)))
        pairs.push_back({gem, board_.gem(next)});
  return pairs;
}

// A swap that `Patterns::moves` lists several times is more likely to be chosen.
std::vector<EyeTipsManager::CancelGemGroup> EyeTipsManager::matchesOfThree() const {
  std::vector<CancelGemGroup> groups;
  for (const Move& move : Patterns::moves(board_.types(), board_.locks()))
    groups.push_back({board_.gem(move.anchor), board_.gem(move.partner), board_.gem(move.third)});
  return groups;
}

}  // namespace board
