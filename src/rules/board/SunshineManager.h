#pragma once
// Suns, which the player taps to get mana. Special gems and matches of five can release them, and in some levels they
// fall from the sky.
#include <vector>

#include "rules/arena/Arena.h"
#include "rules/board/GemCoord.h"

namespace board {

class ModelSunshine : public base::Object {
 public:
  enum Type { Big, Small };
  static constexpr int kFlight = 750;  // ms that a tapped sun takes to fly to the mana display

  ModelSunshine(Type type, base::Point at, base::Point velocity, bool isFromGem)
      : type(type), position_(at), velocity_(velocity), startY_(at.y), isFromGem_(isFromGem) {}

  const Type type;
  // Once the sun is tapped, its position doesn't change any more. Only the view shows the flight to the mana display.
  base::Point position() const { return position_; }
  double alpha() const;
  bool isTaken() const { return taken_; }
  bool isGone() const { return gone_; }  // its mana was added, it expired, or `end` removed it

 private:
  friend class SunshineManager;
  void tick(int milliseconds);

  base::Point position_, velocity_;
  double startY_;
  int age_ = 0;  // ms since it began to sink slowly, or since it was tapped
  bool isFromGem_, taken_ = false, gone_ = false;
};

class SunshineManager {
 public:
  static constexpr core::Event<ModelSunshine&> SYNC_MODEL_SUNSHINE_VIEW_ADDED{"sync_model_sunshine_view_added"};
  // A tapped sun has arrived and added its mana.
  static constexpr core::Event<> SYNC_SUNSHINE_ADD_MP{"syncsunshineaddmp"};
  enum Source { Stripe, LType, Colorful, Five };

  explicit SunshineManager(arena::Arena& arena) : arena_(arena) {}

  // `Battle` calls it, since a lesson can run the board while the suns are paused. The board calls it after
  // `GemMapData::end`.
  void tick(int milliseconds);
  void makeSlowFallSunshine();
  void hangSun(base::Point at);  // for lessons: a sun that sinks slowly from this point
  // Releases suns in this cell, with a probability that depends on the source: a special gem that fires, or a match of
  // five.
  void makeBombOutSunshine(Cell cell, Source source);
  void take(ModelSunshine& sun);  // the player has tapped this sun: it adds its mana when it arrives
  void end();                     // removes all suns except tapped ones
  const std::vector<base::Ref<ModelSunshine>>& suns() const { return suns_; }

 private:
  void add(ModelSunshine::Type type, base::Point at, base::Point velocity, bool isFromGem);

  arena::Arena& arena_;
  std::vector<base::Ref<ModelSunshine>> suns_;
};

}  // namespace board
