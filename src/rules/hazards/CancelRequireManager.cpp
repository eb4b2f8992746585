#include "rules/hazards/CancelRequireManager.h"

#include "engine/core/GuideLink.h"
#include "rules/hazards/Patient.h"

namespace hazards {

int CancelRequire::icon() const {
  switch (kind) {
    case Shape:
      return cancelMode == "4" ? 9 : cancelMode == "T" ? 10 : cancelMode == "5" ? 11 : 0;
    case Combos:
      return 8;
    default:
      return colour + 1;
  }
}

void CancelRequireManager::needCanelGemByType(int colour, int timeLimit, int count, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Need, colour, "", count, timeLimit, std::move(outcome)));
}
void CancelRequireManager::forbiddenCancelGemByType(int colour, int timeLimit, int count, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Forbid, colour, "", count, timeLimit, std::move(outcome)));
}
void CancelRequireManager::needCancelMode(const std::string& shape, int timeLimit, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Shape, -1, shape, 1, timeLimit, std::move(outcome)));
}
void CancelRequireManager::needCombos(int count, int timeLimit, Outcome outcome) {
  begin(base::make<CancelRequire>(CancelRequire::Combos, -1, "", count, timeLimit, std::move(outcome)));
}

void CancelRequireManager::begin(base::Ref<CancelRequire> wish) {
  unsigned kind = 1u << std::min<int>(wish->kind, CancelRequire::Shape);
  if (busy_ & kind) return;
  busy_ |= kind;
  wishes_.push_back(wish);
  arena_.tell(SYNC_REQUIREMENT_DIALOG_CLOUD_INIT, *wish);
}

// The newest first. What a wish leads to can bring a new one, which waits for the next step.
template <class Step>
void CancelRequireManager::each(Step step) {
  for (std::size_t i = wishes_.size(); i > 0; i = std::min(i - 1, wishes_.size()))
    step(*base::Ref<CancelRequire>(wishes_[i - 1]));
}

void CancelRequireManager::end(CancelRequire& wish, bool isMet) {
  base::Ref<CancelRequire> self(&wish);
  wish.state = isMet ? CancelRequire::Met : CancelRequire::Failed;
  std::erase(wishes_, self);
  if (wishes_.empty()) busy_ = 0;
  if (isMet && met) met();
  arena_.tell(isMet ? SYNC_MEET_NEEDS_VIEW : SYNC_NO_MEET_NEEDS_VIEW, wish);
  arena_.tell(SYNC_GEM_AI_TO_PATIENT_AMAZING, int(isMet ? WishMet : WishFailed));
  if (isMet) return wish.outcome.excuteMeetNeeds(arena_, arena::Spot::Patient);
  if (arena_.mode.wishesPunish) wish.outcome.excuteNoMeetNeeds(arena_, arena::Spot::Patient);
  arena_.tell(core::kLinkInGuide, "sync_excute_no_meet_needs");
}

void CancelRequireManager::setCancelGem(int colour) {
  each([&](CancelRequire& wish) {
    if (wish.kind > CancelRequire::Forbid || wish.colour != colour) return;
    if (++wish.curCount >= wish.requireCount) end(wish, wish.kind == CancelRequire::Need);
  });
}

void CancelRequireManager::setCancelMode(const std::string& shape) {
  each([&](CancelRequire& wish) {
    if (wish.kind == CancelRequire::Shape && wish.cancelMode == shape) end(wish, true);
  });
}

void CancelRequireManager::combosChanged(int count) {
  each([&](CancelRequire& wish) {
    if (wish.kind == CancelRequire::Combos && wish.requireCount <= count) end(wish, true);
  });
}

void CancelRequireManager::tick(int milliseconds) {
  each([&](CancelRequire& wish) {
    wish.curTime += milliseconds;
    if (wish.timeLeft() <= 0) end(wish, wish.kind == CancelRequire::Forbid);
  });
}

}  // namespace hazards
