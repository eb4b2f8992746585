#pragma once
// Whom one fights when nobody is there: somebody's name, random looks, and a record like the player's own.
#include <string>

#include "base/Scope.h"
#include "game/versus/Contestant.h"

namespace versus {

class PVPRobotManager : public base::Object {
 public:
  static constexpr const char* PVP_ROBOT_USER_ID = "{robot}";  // nobody's account

  static PVPRobotManager& getInstance();
  void onCreate() override;

  static bool isPVPRobotFighting();  // or is about to
  int robotDifficultyLevel = 0;      // rises with battles and wins, falls with losses

  void randomRobotNameFromServer();  // somebody else's
  bool createRobotRoomInfo();        // as a room would tell it; false: there is no name
  // The present battle is over, for the player with this.
  void setResult(Verdict verdict);

  static int difficultyLevel(int battles, int winningStreak, int losingStreak);

 private:
  void ask(int times);
  std::string randomRobotName_;
  base::Scope asking_;
};

}  // namespace versus
