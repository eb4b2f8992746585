#pragma once
// The robot: a computer opponent, for when no other player is found. It has a name that the service chooses, random
// costumes, and a level close to the player's own.
#include <string>
#include <vector>

#include "base/Scope.h"
#include "game/versus/Contestant.h"

namespace versus {

class PVPRobotManager : public base::Object {
 public:
  static constexpr const char* PVP_ROBOT_USER_ID = "{robot}";  // no account has this id

  static PVPRobotManager& getInstance();
  void onCreate() override;

  int robotDifficultyLevel = 0;  // see `PVPRobotAIManager::difficultyLevel`

  // Asks the service for a name, if possible for another one than those of the last opponents. If they came back with
  // other costumes and levels, players would notice the robot.
  void randomRobotNameFromServer();
  static void rememberOpponent(const std::string& name);
  bool createRobotRoomInfo();  // creates the info that a real room would send; false: no name yet
  // Stores the result of the battle that has just ended. `verdict` is this player's.
  void setResult(Verdict verdict);

 private:
  void requestName(int attempts);
  std::string randomRobotName_;
  inline static std::vector<std::string> lastOpponents_;  // the newest is the first
  base::Scope scope_;
};

}  // namespace versus
