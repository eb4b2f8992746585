#pragma once
// Energy: a point comes back every half hour while there are fewer than six. Points and the start of the running period
// lie in the versus record.
#include <functional>

#include "engine/core/Event.h"
#include "platform/time/Timers.h"

namespace profile {

class EnergyManager {
 public:
  static constexpr int PVP_ACTION_POINTS_CHANGE_INTERVAL = 1800;  // s for each point
  static constexpr int PVP_ACTION_POINTS_MAX_CHANGE = 6;          // recovery stops here
  static constexpr int PVP_ACTION_POINTS_MAX = 10;                // ordinary additions stop here
  // Told each second, with those that are left.
  static constexpr core::Event<int> SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN{"SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN"};
  static constexpr core::Event<int> SYNC_ENERGY_COUNT_CHANGED{"SYNC_ENERGY_COUNT_ADDED"};  // points
  static constexpr core::Event<> SYNC_ENERGY_COUNT_DOWN_OVER{"SYNC_ENERGY_COUNT_DOWN_OVER"};

  static EnergyManager& getInstance();

  void init();  // at a profile's start, and when the program comes back
  int getEnergyPoints() const;
  bool isTiming() const;
  int timeRemain() const;  // s to the next point
  bool addEnergyPoints(int count = 1, bool ignoreLimit = false);
  bool reduceEnergyPoints(int count = 1);

  // A versus match costs a heart, but one without a verdict costs none. So the profile notes it, in case the game ends.
  bool payMatch();  // once for each; false: the player has none
  void giveMatchBack();

  // A battle cannot start for lack of energy, or the player asks for more: with a bottle, or by buying one.
  void useEnergyBottleWithConfirmBottleCount();
  void insufficientEnergyHandler(std::function<void()> confirmed = {}, std::function<void()> cancelled = {});
  void recycle();  // the profile ends

 private:
  void tick();
  void catchUp();
  void store(int points);
  void useBottle();
  void buyBottle(std::function<void()> confirmed, std::function<void()> cancelled);

  platform::RepeatingTimer timer_{1000};  // only tells the time: points follow the calendar
};

}  // namespace profile
