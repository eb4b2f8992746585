#pragma once
// A player as described by a versus room. The description comes from another device, so impossible values are
// corrected.
#include <optional>
#include <string>

#include "base/Value.h"

namespace versus {

enum class Verdict { Won, Lost, Drawn };

struct Contestant {
  std::string userID, nickName;
  int characterShow = 0, sceneShow = 0, baseShow = 0;
  int level = 0, rank = 0;  // `level` counts from 0; `rank` is 0 if unknown
  bool isHost = false;
  Verdict verdict = Verdict::Won;  // only valid after the battle
  int reward = 0;                  // points
};

std::optional<Contestant> findContestant(const base::Value& roomInfo, bool isSelf);
Contestant thisPlayer();

base::Value newPVPPlayerData();  // describes this player to the others in a room
base::Value newPVPRoomData();    // describes a room that this player opens

}  // namespace versus
