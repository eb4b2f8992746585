#pragma once
// One gem: what it is, where it stands, how it moves. Views listen to `events` and read the rest here, each frame or
// when something is told; they write nothing back.
#include <optional>

#include "base/Handler.h"
#include "rules/board/GemCoord.h"

namespace board {

class ModelGem : public base::Object {
 public:
  static constexpr int kColors = 6;
  enum Type { Cancelled = -1, /* from 0 on the colours */ Colorful = 9, Mirage = 10 };
  enum SubType { Plain, StripeVertical, StripeHorizontal, LType };

  // What happens to it, for whoever shows it.
  enum class Event {
    Kind,              // it is another gem now: resIndex()
    StretchedUpright,  // a swap begins, up and down
    StretchedSideways,
    Falls,
    Landed,
    Tips,       // the player is shown a move with it
    Marks,      // isLocked or callsHelp has changed
    Cancelled,  // fades within kFade, on its way to gatherCell(), and is gone; nothing more is told
  };
  static constexpr int kFade = 300;  // ms of the battle
  mutable base::Signal<Event> events;

  ModelGem(int type, int subType, Cell cell) : cell(cell), position_(GemCoord::getStandLocFromCoord(cell)) {
    resetGemType(type, subType);
  }

  int type() const { return type_; }
  int subType() const { return subType_; }
  static constexpr int getGemKey(int type, int subType) { return type * 10000 + subType; }
  int resIndex() const { return getGemKey(type_, subType_); }     // names its picture and its counters
  base::Point position() const { return position_; }              // on the stage
  Cell gatherCell() const { return gatherCell_.value_or(cell); }  // its own, as a rule

  bool isValid() const { return type_ > Cancelled; }
  bool isGemGeneral() const { return type_ >= 0 && type_ < kColors; }
  bool isGemGeneralNormal() const { return isGemGeneral() && subType_ == Plain; }
  bool isGemSpecial() const { return isGemColorful() || (isGemGeneral() && subType_ != Plain); }
  bool isGemStripe() const { return isGemGeneral() && (subType_ == StripeVertical || subType_ == StripeHorizontal); }
  bool isGemLType() const { return isGemGeneral() && subType_ == LType; }
  bool isGemColorful() const { return type_ == Colorful; }
  bool isGemMirage() const { return type_ == Mirage; }

  bool isFalling() const { return falling_; }
  bool isViewPosMatched() const { return position_ == GemCoord::getStandLocFromCoord(cell); }  // stands in its cell

  // For hazards.
  bool isAttached = false;  // afflicted
  bool isLocked() const { return isLocked_; }
  bool callsHelp() const { return callsHelp_; }
  void setLocked(bool value) { mark(isLocked_, value); }
  void callHelp() { mark(callsHelp_, true); }
  void pauseHelp() { mark(callsHelp_, false); }

  // --- What only the board does ---
  // Type -1 keeps the type. A sub-type that the type can't have becomes plain. Doesn't stop a fall.
  void resetGemType(int type, int subType);
  void cancel();
  void gatherTo(Cell target) { gatherCell_ = target; }  // where a special one appears; it is cancelled as well
  void place(base::Point position) { position_ = position; }
  void startFreelyFall(double speed);  // to its cell; under way already: to its new cell
  void tick(int milliseconds);
  double speed() const { return speed_; }

  Cell cell;
  bool isRemoving = false;  // picked for removal, or gone
  bool isNewborn = false;   // made by the wave of removals that is still going on, which spares it

  // The direction in which the gem was last swapped. It stays until the next swap, and decides where special gems
  // appear.
  enum class Moved { No, Upright, Sideways } moved = Moved::No;

 private:
  void mark(bool& flag, bool value);

  int type_ = Cancelled, subType_ = Plain;
  base::Point position_;
  double speed_ = 0;
  bool falling_ = false, isLocked_ = false, callsHelp_ = false;
  std::optional<Cell> gatherCell_;
};

using Gem = base::Ref<ModelGem>;
using Gems = std::vector<Gem>;

}  // namespace board
