#pragma once
// The initial records of a new profile. Every call returns a new copy.
#include <span>
#include <string>

#include "base/Value.h"

namespace profile {

// Describes one record of the profile. An account has the same records on the game service.
struct RecordDefinition {
  int key;
  base::Value::Type type;               // Integer, Text or Record
  base::Value (*initial)(bool online);  // `online`: for a new account
  const std::string* refusalMessage;    // message to the player if the service refuses it
  // Whether a new local slot stores the record immediately, or only when it first changes.
  bool isStoredAtStart = true;
  // Converts a stored value to the type of this record. Returns none if that is impossible.
  base::Value convert(const base::Value& found) const;
};

struct PlayerInitData {
  static constexpr int DEFAULT_PLAYER_INIT_MAX_GEM_STEPS = 20, DEFAULT_PLAYER_INIT_MAX_HP = 1000,
                       DEFAULT_PLAYER_INIT_MAX_MP = 100;
  static constexpr int ONLINE_USER_REGISTER_BONUS_DIAMOND = 10;

  static std::span<const RecordDefinition> records();
  static const RecordDefinition& record(int key);  // throws an exception if there is no such record
  // The game service keeps records that it doesn't know, for newer versions of the game, but only with keys up to this.
  static constexpr int LAST_KEY = 1999;

  static int initDefaultGold() { return 0; }
  static int initDefaultDiamond(bool online = false);
  static base::Value initDefaultLevelInfos();
  static base::Value initDefaultItems();
  static base::Value initDefaultHelpInfos();
  static base::Value initDefaultTodayShareInfos();
  static base::Value initDefaultPVPInfos();
};

}  // namespace profile
