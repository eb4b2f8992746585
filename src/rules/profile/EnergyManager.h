#pragma once
// Hearts, which the code also calls energy or action points. A versus match or a challenge costs one, and so does a
// lost level of the campaign. While there are fewer than six, one recovers every half hour. The versus record has their
// number and the start of that half hour.
#include "engine/core/Event.h"
#include "platform/time/Timers.h"

namespace profile {

class EnergyManager {
 public:
  static constexpr int PVP_ACTION_POINTS_CHANGE_INTERVAL = 1800;  // seconds until a heart recovers
  static constexpr int PVP_ACTION_POINTS_MAX_CHANGE = 6;          // hearts recover up to this number
  static constexpr int PVP_ACTION_POINTS_MAX = 10;                // additions stop here, unless `ignoreLimit` is set
  // Sent each second while a heart recovers, with the remaining seconds.
  static constexpr core::Event<int> SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN{"SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN"};
  static constexpr core::Event<int> SYNC_ENERGY_COUNT_CHANGED{"SYNC_ENERGY_COUNT_ADDED"};  // the new number of hearts
  static constexpr core::Event<> SYNC_ENERGY_COUNT_DOWN_OVER{"SYNC_ENERGY_COUNT_DOWN_OVER"};

  static EnergyManager& getInstance();

  void init();  // call it when a profile is opened, and when the game returns from the background
  int getEnergyPoints() const;
  bool isTiming() const;   // whether a heart is recovering
  int timeRemain() const;  // seconds until the next heart; 0 if none is recovering
  bool addEnergyPoints(int count = 1, bool ignoreLimit = false);
  bool reduceEnergyPoints(int count = 1);

  bool useBottle();  // returns false if the player has no heart bottle, or already has all hearts
  bool buyBottle();  // returns false if the player has too few diamonds
  static int getBottlePrice();
  void recycle();  // call it when the profile is closed

 private:
  void tick();
  void addRecoveredHearts();
  void addOwedHeart();
  void setPoints(int points);

  // Calls `tick` every second. How many hearts have recovered is calculated from the time of `Calendar`.
  platform::RepeatingTimer timer_{1000};
};

}  // namespace profile
