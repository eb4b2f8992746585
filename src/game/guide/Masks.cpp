/*
 * Keeps the masks of a guide by name and answers questions about their tasks. Adding a mask fades
 * out the one that had its name. Removing a mask takes it out of the map at once, so a mask that
 * is still fading no longer counts. The questions about tasks go through `anyTask`, which leaves
 * out masks with `maskOnly`.
 */
#include "game/guide/Masks.h"

#include <algorithm>

#include "engine/core/GuideEvents.h"
#include "rules/battle/Battle.h"

namespace guide {
namespace {

using battle::Battle;

// Whether an object at this point reacts to touches.
bool takesTouches(base::Point position) {
  // Goes from the object that was hit up through its parents, since the listener may sit on a
  // container around it. The stage itself doesn't count.
  for (auto* at = platform::Stage::current()->hit(position); at && !at->asStage(); at = at->parent())
    if (!at->touched().empty()) return true;
  return false;
}

// Whether the player can make a move, now or as soon as the board rests.
bool allowsMove(const Battle& battle) {
  // While the board isn't clickable, the swaps aren't checked, so a task isn't given up in the
  // middle of a chain of matches.
  return battle.runs(battle::Board) && (!battle.board->clickEnable() || !battle.board->swaps().empty());
}

bool canUseTarget(const ScreenBlock& mask) {
  const Battle* running = Battle::current();
  // A swap depends on the board and not on what lies under the holes, so this target is checked
  // first.
  if (mask.hasTarget(core::GuideEvent::SYNC_GUIDE_GEM_MOVED)) return running && allowsMove(*running);
  const auto holes = mask.holes();
  return holes.empty() ? running && running->runs(battle::Rest) : std::ranges::any_of(holes, takesTouches);
}

}  // namespace

ScreenBlock& Masks::add(
    const std::string& name, ScreenBlock::Callback targetCallBack, const ScreenBlock::Options& options) {
  remove(name);
  auto mask = base::make<ScreenBlock>(std::move(targetCallBack), options);
  addChild(mask);
  mask->fadeIn();
  masks_[name] = mask;
  return *mask;
}

ScreenBlock* Masks::find(const std::string& name) const {
  auto found = masks_.find(name);
  return found == masks_.end() ? nullptr : found->second.get();
}

void Masks::remove(const std::string& name) {
  if (auto mask = masks_.extract(name)) mask.mapped()->fadeOut();
}

void Masks::removeAll() {
  for (const auto& [name, mask] : std::exchange(masks_, {})) mask->fadeOut();
}

bool Masks::anyTask(const std::function<bool(const ScreenBlock&)>& condition) const {
  return std::ranges::any_of(
      masks_, [&](const auto& entry) { return !entry.second->maskOnly() && condition(*entry.second); });
}

bool Masks::isBlocking() const { return anyTask(&ScreenBlock::visible); }

bool Masks::isInHole(base::Point position) const {
  return anyTask([position](const ScreenBlock& mask) { return mask.isOpen(position); });
}

bool Masks::isTaskPossible() const { return anyTask(canUseTarget); }

}  // namespace guide
