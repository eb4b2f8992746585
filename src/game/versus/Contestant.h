#pragma once
// What a room tells of its players. As it comes from outside, impossible values are replaced by usual ones.
#include <optional>
#include <string>

#include "base/Value.h"

namespace versus {

enum class Verdict { Won, Lost, Drawn };

struct Contestant {
  std::string userID, nickName;
  int characterShow = 0, sceneShow = 0, baseShow = 0;
  int level = 0, rank = 0;  // the level counts from 0; rank 0: none
  bool isHost = false;
  Verdict verdict = Verdict::Won;  // once the battle is over
  int reward = 0;                  // points
};

std::optional<Contestant> contestant(const base::Value& roomInfo, bool isSelf);
Contestant thisPlayer();

base::Value newPVPPlayerData();  // what the others read of this player
base::Value newPVPRoomData();    // of a room that he opens

}  // namespace versus
