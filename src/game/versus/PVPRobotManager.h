#pragma once
// The robot: a computer opponent, for when no other player is found. It has a name that the service chooses, random
// costumes, and a level close to the player's own.
#include <string>

#include "base/Scope.h"
#include "game/versus/Contestant.h"

namespace versus {

class PVPRobotManager : public base::Object {
 public:
  static constexpr const char* PVP_ROBOT_USER_ID = "{robot}";  // no account has this id

  static PVPRobotManager& getInstance();
  void onCreate() override;

  void randomRobotNameFromServer();
  bool createRobotRoomInfo();  // creates the info that a real room would send; false: no name yet
  // Stores the result of the battle that has just ended. `verdict` is this player's.
  void setResult(Verdict verdict);

 private:
  void requestName(int attempts);
  std::string randomRobotName_;
  base::Scope scope_;
};

}  // namespace versus
