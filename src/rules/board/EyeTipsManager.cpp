/*
 * Answers a request for a hint: checks the waiting time, takes the mana, gathers the best kind of
 * move and sends `Hinted` to the gems of one. `lastHint_` survives between calls, so repeated
 * requests show the same move.
 */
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
  // Set before the search, so a request that finds no move starts the wait too.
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

// A swap that `Patterns::moves` lists several times is more likely to be chosen.
std::vector<EyeTipsManager::CancelGemGroup> EyeTipsManager::bestMoves() const {
  std::vector<CancelGemGroup> found = board_.pairs();
  auto hasPlainGem = [](const CancelGemGroup& pair) { return !pair[0]->isGemSpecial() || !pair[1]->isGemSpecial(); };
  // Runs only if some pair has two special gems. Without the check, a list of mixed pairs would be
  // emptied.
  if (!std::ranges::all_of(found, hasPlainGem)) std::erase_if(found, hasPlainGem);
  if (found.empty())
    for (const Move& move : Patterns::moves(board_.types(), board_.locks()))
      found.push_back({board_.gem(move.anchor), board_.gem(move.partner), board_.gem(move.third)});
  return found;
}

}  // namespace board
