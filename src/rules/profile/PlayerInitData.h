#pragma once
// What a new profile starts with. Every call gives a record of its own.
#include <span>
#include <string>

#include "base/Value.h"

namespace profile {

// A record of the profile: its form, and how it begins. The game service keeps the same ones.
struct FirstRecord {
  int key;
  base::Value::Type type;               // Integer, Text or Record
  base::Value (*initial)(bool online);  // `online`: of a new account
  const std::string* unsaved;           // what the player hears when it cannot be uploaded
  // True: the record is written to the device at once; false: with its first change.
  bool written = true;
  // Brings a stored value into the record's form; none when that is impossible.
  base::Value fitting(const base::Value& found) const;
};

struct PlayerInitData {
  static constexpr int DEFAULT_PLAYER_INIT_MAX_GEM_STEPS = 20, DEFAULT_PLAYER_INIT_MAX_HP = 1000,
                       DEFAULT_PLAYER_INIT_MAX_MP = 100;
  static constexpr int ONLINE_USER_REGISTER_BONUS_DIAMOND = 10;

  static std::span<const FirstRecord> records();
  static const FirstRecord& record(int key);

  static int initDefaultGold() { return 0; }
  static int initDefaultDiamond(bool online = false);
  static base::Value initDefaultLevelInfos();
  static base::Value initDefaultItems();
  static base::Value initDefaultHelpInfos();
  static base::Value initDefaultTodayShareInfos();
  static base::Value initDefaultPVPInfos();
};

}  // namespace profile
