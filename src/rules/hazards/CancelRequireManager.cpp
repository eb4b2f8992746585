/*
 * Turns a level's data into wishes and ends each one when it is met or has failed. The trigger
 * functions draw a color, number or shape, and `begin` opens the wish unless its kind is blocked.
 * Cleared gems, matches, combos and the clock then reach the open wishes through `each`, and `end`
 * settles them. `wishes_` and `blockedKinds_` belong together: the bits are reset only when the
 * list becomes empty.
 */
#include "rules/hazards/CancelRequireManager.h"

#include <cmath>

#include "engine/core/GuideEvents.h"
#include "engine/core/MathUtil.h"
#include "rules/hazards/Patient.h"

namespace hazards {

// `Need` and `Forbid` share the default case, so a wish for color 0 and one against it both give
// 1.
int CancelRequire::icon() const {
  switch (kind) {
    case Shape:
      return cancelMode == "4" ? 9 : cancelMode == "T" ? 10 : cancelMode == "5" ? 11 : 0;
    case Combos:
      return 8;
    default:
      return color + 1;
  }
}

// The array is static because `GemSceneAIManager` keeps the address of the first entry to
// recognize its schedules.
std::span<const Hazard::Kind> CancelRequireManager::kinds() {
  static constexpr Kind kinds[] = {
      {.keyword = "want",
       .element = "PrincessObj",
       .clock = Kind::Time,
       .attributes = "upperLimit=least lowerLimit=most+ time=for damage=hurt backHP=pay",
       .trigger = triggerWith<CancelRequireManager, &CancelRequireManager::wishForColor>},
      {.keyword = "spare",
       .element = "LovesicknessObj",
       .clock = Kind::Time,
       .attributes = "upperLimit=least lowerLimit=most time=for damage=hurt backHP=pay",
       .trigger = triggerWith<CancelRequireManager, &CancelRequireManager::wishAgainstColor>},
      {.keyword = "shape",
       .element = "ObsessionObj",
       .clock = Kind::Time,
       .attributes = "count=least damage=hurt time=for backHP=pay",
       .trigger = triggerWith<CancelRequireManager, &CancelRequireManager::wishForShapeOrCombos>,
       .choices = "4 T 5 combos",
       .list = "compleTypeList",
       .entry = "compelType"}};
  return kinds;
}

// The number of gems is a random one from `rangeBegin` to `rangeEnd` - 1. If both are equal, it is that number.
void CancelRequireManager::wishForColor(const tables::HazardData& data) {
  // The factor is negative, so `floor` rounds away from `rangeEnd`: with 2 and 5, a random number
  // of 0.5 gives 5 + floor(-1.5) = 3.
  int count = data.rangeEnd + int(std::floor(arena_.random.next() * (data.rangeBegin - data.rangeEnd)));
  needCancelGemByType(arena_.random.below(board::ModelGem::kColors), data.time, count, Outcome(data));
}

void CancelRequireManager::wishAgainstColor(const tables::HazardData& data) {
  // This kind's attributes use `most` instead of `most+`, so the 1 that includes the upper limit
  // is added here.
  int count = core::MathUtil::getRandomIntByRange(data.rangeBegin, data.rangeEnd + 1, arena_.random);
  forbiddenCancelGemByType(arena_.random.below(board::ModelGem::kColors), data.time, count, Outcome(data));
}

void CancelRequireManager::wishForShapeOrCombos(const tables::HazardData& data) {
  if (data.compelTypes.empty()) return;
  const std::string& kind = data.compelTypes[std::size_t(arena_.random.below(int(data.compelTypes.size())))];
  if (kind == "combos")
    needCombos(data.count, data.time, Outcome(data));
  else
    needCancelMode(kind, data.time, Outcome(data));
}

void CancelRequireManager::needCancelGemByType(int color, int timeLimit, int count, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Need, color, "", count, timeLimit, std::move(outcome)));
}
void CancelRequireManager::forbiddenCancelGemByType(int color, int timeLimit, int count, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Forbid, color, "", count, timeLimit, std::move(outcome)));
}
void CancelRequireManager::needCancelMode(const std::string& shape, int timeLimit, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Shape, -1, shape, 1, timeLimit, std::move(outcome)));
}
void CancelRequireManager::needCombos(int count, int timeLimit, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Combos, -1, "", count, timeLimit, std::move(outcome)));
}

void CancelRequireManager::begin(base::Ref<CancelRequire> wish) {
  // The bits are 1 for `Need`, 2 for `Forbid`, and 4 for both `Shape` and `Combos`. A blocked wish
  // is dropped without an event.
  unsigned kind = 1u << std::min<int>(wish->kind, CancelRequire::Shape);
  if (blockedKinds_ & kind) return;
  blockedKinds_ |= kind;
  wishes_.push_back(wish);
  arena_.send(SYNC_REQUIREMENT_DIALOG_CLOUD_INIT, *wish);
}

// Calls `step` with each wish, the newest first. `step` can end this wish, but no other one. It can also begin new
// wishes, for which it isn't called.
template <class Step>
void CancelRequireManager::each(Step step) {
  // Uses indexes, since a new wish can reallocate the vector. New ones are appended behind the
  // current index, so the loop doesn't reach them. The `Ref` keeps the wish alive after `end` has
  // erased it.
  for (std::size_t i = wishes_.size(); i > 0; i = std::min(i - 1, wishes_.size()))
    step(*base::Ref<CancelRequire>(wishes_[i - 1]));
}

// The wish leaves the list before anyone is told, so a callback can already begin a new one if no
// other is open. `self` keeps the wish alive until its outcome is applied. If `Need` ends while
// `Forbid` is open, both kinds stay blocked until `Forbid` ends too.
void CancelRequireManager::end(CancelRequire& wish, bool isMet) {
  base::Ref<CancelRequire> self(&wish);
  wish.state = isMet ? CancelRequire::Met : CancelRequire::Failed;
  std::erase(wishes_, self);
  if (wishes_.empty()) blockedKinds_ = 0;
  if (isMet && onMastered) onMastered(Success::Wish, 0, arena::Spot::Patient);
  arena_.send(isMet ? SYNC_WISH_MET : SYNC_WISH_FAILED, wish);
  arena_.send(SYNC_GEM_AI_TO_PATIENT_AMAZING, isMet ? WishMet : WishFailed);
  if (isMet) return wish.outcome.reward(arena_, arena::Spot::Patient);
  if (arena_.mode.hasWishPenalty) wish.outcome.punish(arena_, arena::Spot::Patient);
  arena_.send(core::kGuideActionDone, core::GuideEvent::SYNC_WISH_FAILED);
}

void CancelRequireManager::setCancelGem(int color) {
  each([&](CancelRequire& wish) {
    if (wish.kind > CancelRequire::Forbid || wish.color != color) return;
    // Reaching the number grants a `Need` but fails a `Forbid`: with 3, the third gem ends either.
    if (++wish.curCount >= wish.requireCount) end(wish, wish.kind == CancelRequire::Need);
  });
}

void CancelRequireManager::onMatchCleared(arena::MatchKind matchKind) {
  if (matchKind == arena::Four) setCancelMode("4");
  if (matchKind == arena::Crossing) setCancelMode("T");
  if (matchKind == arena::Five) setCancelMode("5");
}

void CancelRequireManager::setCancelMode(const std::string& shape) {
  each([&](CancelRequire& wish) {
    if (wish.kind == CancelRequire::Shape && wish.cancelMode == shape) end(wish, true);
  });
}

void CancelRequireManager::onCombosChanged(int count) {
  each([&](CancelRequire& wish) {
    // Compares with the current count and adds nothing up, so `curCount` stays 0 for these wishes.
    if (wish.kind == CancelRequire::Combos && wish.requireCount <= count) end(wish, true);
  });
}

void CancelRequireManager::tick(int milliseconds) {
  each([&](CancelRequire& wish) {
    wish.curTime += milliseconds;
    // Running out of time is a success for `Forbid`, and a failure for the other kinds.
    if (wish.timeLeft() <= 0) end(wish, wish.kind == CancelRequire::Forbid);
  });
}

}  // namespace hazards
