#pragma once
// The opponent whom the game plays itself when no other player is found. He has the name of some other player, random
// looks, and a record like the player's own.
#include <string>

#include "base/Scope.h"
#include "game/versus/Contestant.h"

namespace versus {

class PVPRobotManager : public base::Object {
 public:
  static constexpr const char* PVP_ROBOT_USER_ID = "{robot}";  // nobody's account

  static PVPRobotManager& getInstance();
  void onCreate() override;

  int robotDifficultyLevel = 0;  // rises with battles and wins, falls with losses

  void randomRobotNameFromServer();  // asks the service for the name of some other player
  bool createRobotRoomInfo();        // what a room would tell of both; false: the name is missing
  // Ends the present battle; `verdict` is the player's.
  void setResult(Verdict verdict);

  static int difficultyLevel(int battles, int winningStreak, int losingStreak);

 private:
  void ask(int times);
  std::string randomRobotName_;
  base::Scope asking_;
};

}  // namespace versus
