#pragma once
// The patient's wishes: to clear a number of gems of one color, to clear few or none of a color, to make a match of a
// certain shape, or to reach a number of combos. Each has a time limit.
#include <string>

#include "rules/hazards/Hazard.h"

namespace hazards {

struct CancelRequire : base::Object {
  enum Kind { Need, Forbid, Shape, Combos };
  enum State { Open, Met, Failed };

  CancelRequire(Kind k, int color, std::string shape, int count, int limit, Outcome o)
      : kind(k),
        color(color),
        cancelMode(std::move(shape)),
        requireCount(count),
        timeLimit(limit),
        outcome(std::move(o)) {}

  const Kind kind;
  const int color;               // for `Need` and `Forbid`
  const std::string cancelMode;  // for `Shape`: "4", "T" or "5"
  const int requireCount;        // gems or combos; for `Forbid`, the number at which the wish fails
  const int timeLimit;           // ms
  const Outcome outcome;

  int curCount = 0, curTime = 0;
  State state = Open;

  int timeLeft() const { return timeLimit - curTime; }
  int icon() const;  // number of the image in the patient's speech bubble
};

class CancelRequireManager : public Hazard {
 public:
  // Sent when a wish begins, when it is granted, and when it fails. Views read its progress from the wish itself.
  static constexpr core::Event<CancelRequire&> SYNC_REQUIREMENT_DIALOG_CLOUD_INIT{"syncrequirementdialogcloudinit"},
      SYNC_WISH_MET{"syncmeetneedsview"}, SYNC_WISH_FAILED{"syncnomeetneedsview"};

  using Hazard::Hazard;
  // The first one is `Need`, on which `GemSceneAIManager::princess` relies.
  static std::span<const Kind> kinds();

  // Each function starts a wish. After that, calls for the same kind do nothing until no wish of any kind is open.
  // Shapes and combos count as one kind.
  void needCancelGemByType(int color, int timeLimit, int count, Outcome outcome);
  void forbiddenCancelGemByType(int color, int timeLimit, int count, Outcome outcome);
  void needCancelMode(const std::string& shape, int timeLimit, Outcome outcome);
  void needCombos(int count, int timeLimit, Outcome outcome);

  void setCancelGem(int color);
  void setCancelMode(const std::string& shape);

  void onGemCleared(int color) override { setCancelGem(color); }
  void onMatchCleared(arena::MatchKind matchKind) override;
  void onCombosChanged(int count) override;
  void tick(int milliseconds) override;

  const std::vector<base::Ref<CancelRequire>>& wishes() const { return wishes_; }

 private:
  void wishForColor(const tables::HazardData& data);
  void wishAgainstColor(const tables::HazardData& data);
  void wishForShapeOrCombos(const tables::HazardData& data);
  void begin(base::Ref<CancelRequire> wish);
  void end(CancelRequire& wish, bool met);
  template <class Step>
  void each(Step step);

  std::vector<base::Ref<CancelRequire>> wishes_;
  unsigned blockedKinds_ = 0;  // one bit per kind that can't begin again until no wish is open
};

}  // namespace hazards
