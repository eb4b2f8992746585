#pragma once
// Definitions of the levels: how the player wins, which enemies come and when, and which hazards there are.
#include <map>

#include "rules/tables/XmlLanxWaveData.h"

namespace tables {

struct EnemyTechInfo {
  int type = -1, level = 0;
};

struct EnemyRandomType {
  int type = 0, level = 0;
  int ratio = 0;  // weight in the random choice
  // Range of the enemy's flag (see `arena::Summons`), without `flagLower` itself. If the range is empty, the flag is
  // `flagUpper`.
  int flagUpper = -1, flagLower = -1;
};

// Sends a random enemy every `interval` ms. In the names of the ranges, "upper" is the beginning and "lower" the end.
struct EnemyRandomSchedule {
  int id = 0;
  std::vector<EnemyRandomType> types;
  int upperTime = 0, lowerTime = 0, upperRow = 0, lowerRow = 0, upperCol = 0, lowerCol = 0;
  int appearCol = 0, interval = 0;
  // Range of the enemy's flag (see `arena::Summons`), including both ends. If `flagFloor` is -1, it has no flag.
  int flagUpper = 0, flagFloor = 0;
  int appearType = 0;
};

struct CancelGemWinData {
  int type = 0, subType = 0, countRequire = 0;
  std::string description;
};
struct CancelBackBoardWinData {
  int type = 0, countRequire = 0;
};
struct WinRequirementData {
  int type = 0;  // 0: destroy the enemy's base, 1: survive until time is up, 2: clear gems, 3: clear back boards
  int time = 0;  // time limit in seconds; 0: none
  std::vector<CancelGemWinData> appointCellTypes;
  std::vector<CancelBackBoardWinData> appointBackBoards;
};

// Settings of a hazard. It can strike at `start` and then after every `interval`, each time with the probability
// `ratio`, in 1/10,000. All kinds of hazards share this record, and each kind uses only some of the members.
struct HazardData {
  int start = 0, interval = 0, ratio = 0;       // `start` and `interval`: in turns or ms, depending on the kind
  int failureDamage = 0;                        // damage to the player's base if the player fails
  int successSoldier = 0;                       // kind of the soldier that the player gets for mastering the hazard
  std::vector<EnemyRandomType> failureEnemies;  // one of them comes if the player fails

  int type = 0, hp = 0;  // only for back boards
  int count = 0, numMin = 0, numMax = 0;
  int rangeBegin = 0, rangeEnd = 0;
  int round = 0, time = 0;               // how long it lasts: `round` in turns, `time` in ms
  std::vector<std::string> compelTypes;  // possible wishes of a patient: "combos", or a shape of match such as "4"
};

// A gem that the board must have at the start.
struct OpeningCell {
  int row = 0, col = 0;
  int type = 0, subType = 0;  // as in `board::ModelGem`
};

class XmlLanxSceneData : public base::Object {
 public:
  static constexpr const char* kFile = "LanxSceneXML/LanxScene_{}.xml";

  int ID = 0;  // stage x 10000 + level + 1, both counted from 0
  std::string Name;
  int enemyBaseHP = 0, awardCP = 0;
  int StarStartRound = 0, Star1ContinueRound = 0, Star2ContinueRound = 0, Star3ContinueRound = 0;
  bool isOpenSun = false;
  int openSunStartTime = 0, openSunIntervalTime = 0;
  int canHandleStep = 0;  // maximum number of moves; 0: no limit
  int battleType = 0;     // 1: each match damages the foremost enemy with a mark of its color
  int startScriptID = 0, winScriptID = 0, loseScriptID = 0;  // guide scripts; -1: none
  bool noTroops = false;                                     // matches send no soldiers
  std::string sceneHelpType, sceneDescription;
  int bgMusicID = 0, winMusicID = 0, loseMusicID = 0;
  int sceneAIType = 0;  // number of the level's special rules, see `hazards::AISpecialManager`; -1: none

  std::vector<EnemyTechInfo> enemyTechs;
  std::vector<base::Ref<XmlLanxWaveData>> waveArr;
  std::vector<EnemyRandomSchedule> randomTimeArr;
  WinRequirementData winRequirementData;

  std::vector<OpeningCell> opening;  // all other gems are random

  std::map<std::string, HazardData> hazards;  // by the name of the XML element, such as "PrincessObj"

  int id() const { return ID; }
  int firstHelpPage() const { return std::atoi(sceneHelpType.c_str()); }
  void read(const platform::Xml& root);
  void resolve(std::function<void(bool isComplete)> done);  // loads the waves

 private:
  struct WaveEntry {
    int id;
    double time;
  };
  std::vector<WaveEntry> waves_;
};

using DataLanxScene = Definitions<XmlLanxSceneData>;

}  // namespace tables
