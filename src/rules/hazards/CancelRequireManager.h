#pragma once
// What the patient wishes: so many cells of a colour, none of a colour, a shape, or a number of combos, each in its
// time.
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
  const int color;               // of the first two
  const std::string cancelMode;  // "4", "T" or "5"
  const int requireCount;
  const int timeLimit;  // ms
  const Outcome outcome;

  int curCount = 0, curTime = 0;
  State state = Open;

  int timeLeft() const { return timeLimit - curTime; }
  int icon() const;  // in the patient's cloud
};

class CancelRequireManager : public Hazard {
 public:
  // Each event brings the wish. Views read later changes from the wish itself.
  static constexpr core::Event<CancelRequire&> SYNC_REQUIREMENT_DIALOG_CLOUD_INIT{"syncrequirementdialogcloudinit"},
      SYNC_WISH_MET{"syncmeetneedsview"}, SYNC_WISH_FAILED{"syncnomeetneedsview"};

  using Hazard::Hazard;
  static std::span<const Kind> kinds();  // the kinds of wishes that levels can name; the princess's comes first

  // Refused while the last wish of the kind, or another one that came with it, goes on; shapes and combos are one kind.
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
  void need(const tables::HazardData& data);
  void forbid(const tables::HazardData& data);
  void obsess(const tables::HazardData& data);
  void begin(base::Ref<CancelRequire> wish);
  void end(CancelRequire& wish, bool met);
  template <class Step>
  void each(Step step);

  std::vector<base::Ref<CancelRequire>> wishes_;
  unsigned busy_ = 0;  // a bit for each kind that has begun
};

}  // namespace hazards
