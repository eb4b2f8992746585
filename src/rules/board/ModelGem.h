#pragma once
// One gem on the board: its type, cell, position and movement. Views listen to `events` and read the gem's state; they
// never change it.
#include <optional>

#include "base/Handler.h"
#include "rules/board/GemCoord.h"

namespace board {

class ModelGem : public base::Object {
 public:
  static constexpr int kColors = 6;
  enum Type { Cancelled = -1, /* 0 to 5: colors */ Colorful = 9, Mirage = 10 };
  enum SubType { Plain, StripeVertical, StripeHorizontal, LType };

  // Changes that views of the gem react to.
  enum class Event {
    TypeChanged,            // type or sub-type has changed: see resIndex()
    StretchedVertically,    // a vertical swap begins
    StretchedHorizontally,  // a horizontal swap begins
    Falls,
    Landed,
    Hinted,  // the gem is part of the move that a hint shows
    // The gem has been removed from the board. It moves to gatherCell() and fades out within `kFade`. This is its last
    // event.
    Cancelled,
  };
  static constexpr int kFade = 300;  // ms on the battle's clock
  mutable base::Signal<Event> events;

  ModelGem(int type, int subType, Cell cell) : cell(cell), position_(GemCoord::getStandLocFromCoord(cell)) {
    resetGemType(type, subType);
  }

  int type() const { return type_; }
  int subType() const { return subType_; }
  static constexpr int getGemKey(int type, int subType) { return type * 10000 + subType; }
  int resIndex() const { return getGemKey(type_, subType_); }  // key of its image and of its statistics
  base::Point position() const { return position_; }           // on the stage, in px
  // Where the gem moves while it fades: its own cell, or that of the special gem which its match creates.
  Cell gatherCell() const { return gatherCell_.value_or(cell); }

  bool isValid() const { return type_ > Cancelled; }
  bool isGemGeneral() const { return type_ >= 0 && type_ < kColors; }
  bool isGemGeneralNormal() const { return isGemGeneral() && subType_ == Plain; }
  bool isGemSpecial() const { return isGemColorful() || (isGemGeneral() && subType_ != Plain); }
  bool isGemStripe() const { return isGemGeneral() && (subType_ == StripeVertical || subType_ == StripeHorizontal); }
  bool isGemLType() const { return isGemGeneral() && subType_ == LType; }
  bool isGemColorful() const { return type_ == Colorful; }
  bool isGemMirage() const { return type_ == Mirage; }

  bool isFalling() const { return falling_; }
  // Whether the gem is at rest in its cell.
  bool isViewPosMatched() const { return position_ == GemCoord::getStandLocFromCoord(cell); }
  bool canMatch() const { return isGemGeneral() && !isRemoving && !isNewborn && isViewPosMatched(); }

  bool isAttached = false;  // has an affliction, or had one that the player didn't cure in time

  // --- Only for the board's own classes ---
  // Type -1 keeps the current type. A sub-type that doesn't exist for the type becomes `Plain`. A falling gem keeps
  // falling.
  void resetGemType(int type, int subType);
  void cancel();
  void gatherTo(Cell target) { gatherCell_ = target; }  // sets gatherCell()
  void setPosition(base::Point position) { position_ = position; }
  // Starts to fall toward the gem's cell, with this initial speed in px/s. Does nothing if the gem is already falling.
  void startFreelyFall(double speed);
  void tick(int milliseconds);
  double speed() const { return speed_; }

  Cell cell;
  bool isRemoving = false;  // chosen for removal, or already removed
  // This special gem was just created by a match. Until the next gems fall, no match or blast can remove it.
  bool isNewborn = false;

  // Direction in which the gem was last swapped; `None` if it was swapped back. A match puts its special gem in the
  // place of a gem that was swapped, and a striped one gets the direction of that swap.
  enum class SwapDirection { None, Vertical, Horizontal } lastSwap = SwapDirection::None;

 private:
  int type_ = Cancelled, subType_ = Plain;
  base::Point position_;
  double speed_ = 0;
  bool falling_ = false;
  std::optional<Cell> gatherCell_;
};

using Gem = base::Ref<ModelGem>;
using Gems = std::vector<Gem>;

}  // namespace board
