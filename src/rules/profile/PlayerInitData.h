#pragma once
// What a new profile starts with. Every call gives a record of its own.
#include "base/Value.h"

namespace profile {

struct PlayerInitData {
  static constexpr int DEFAULT_PLAYER_INIT_MAX_GEM_STEPS = 20, DEFAULT_PLAYER_INIT_MAX_HP = 1000,
                       DEFAULT_PLAYER_INIT_MAX_MP = 100;
  static constexpr int ONLINE_USER_REGISTER_BONUS_DIAMOND = 10;

  static int initDefaultGold() { return 0; }
  static int initDefaultDiamond(bool online = false);
  static base::Value initDefaultLevelInfos();
  static base::Value initDefaultItems();
  static base::Value initDefaultHelpInfos();
  static base::Value initDefaultTodayShareInfos();
  static base::Value initDefaultPVPInfos();
  static base::Value emptyRecord() {
    return base::Value::record();
  }  // techs, bestiary, challenge, achievements, statistics
};

}  // namespace profile
