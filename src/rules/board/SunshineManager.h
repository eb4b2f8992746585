#pragma once
// Sunshines: the player taps them for mana. Special gems burst them out, some levels let them fall from above.
#include <vector>

#include "rules/arena/Arena.h"
#include "rules/board/GemCoord.h"

namespace board {

class ModelSunshine : public base::Object {
 public:
  enum Type { Big, Small };
  static constexpr int kFlight = 750;  // of a tapped one to the mana; ms of the battle

  ModelSunshine(Type type, base::Point at, base::Point velocity, bool burst)
      : type(type), position_(at), velocity_(velocity), birthY_(at.y), burst_(burst) {}

  const Type type;
  base::Point position() const { return position_; }  // stays where it was tapped: the flight is the view's
  double alpha() const;
  bool isTaken() const { return taken_; }
  bool isGone() const { return gone_; }  // paid or expired

 private:
  friend class SunshineManager;
  void tick(int milliseconds);

  base::Point position_, velocity_;
  double birthY_;
  int age_ = 0;  // ms of slow descent, then of the flight
  bool burst_, taken_ = false, gone_ = false;
};

class SunshineManager {
 public:
  static constexpr core::Event<ModelSunshine&> SYNC_MODEL_SUNSHINE_VIEW_ADDED{"sync_model_sunshine_view_added"};
  static constexpr core::Event<> SYNC_SUNSHINE_ADD_MP{"syncsunshineaddmp"};  // one has arrived
  enum Source { Stripe, LType, Colorful, Five };

  explicit SunshineManager(arena::Arena& arena) : arena_(arena) {}

  void tick(int milliseconds);  // by the battle: a lesson can wake the board alone
  void makeSlowFallSunshine();
  // A special gem in this cell may burst out sunshines, by chance.
  void makeBombOutSunshine(Cell cell, Source source);
  void take(ModelSunshine& sun);  // tapped: pays once, when it has arrived
  void end();                     // all expire but those that have been tapped
  const std::vector<base::Ref<ModelSunshine>>& suns() const { return suns_; }

 private:
  void add(ModelSunshine::Type type, base::Point at, base::Point velocity, bool burst);

  arena::Arena& arena_;
  std::vector<base::Ref<ModelSunshine>> suns_;
};

}  // namespace board
