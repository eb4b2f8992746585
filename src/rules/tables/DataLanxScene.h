#pragma once
// The rules of each level: what wins it, who comes and when, and what the board does to the player.
#include <map>

#include "rules/tables/XmlLanxWaveData.h"

namespace tables {

struct EnemyTechInfo {
  int type = -1, level = 0;
};

struct EnemyRandomType {
  int type = 0, level = 0;
  int ratio = 0;                       // weight in the draw
  int flagUpper = -1, flagLower = -1;  // special flags from the one to the other
};

// Sends a unit every `interval` ms. Of each range "upper" is where it begins.
struct EnemyRandomSchedule {
  int id = 0;
  std::vector<EnemyRandomType> types;
  int upperTime = 0, lowerTime = 0, upperRow = 0, lowerRow = 0, upperCol = 0, lowerCol = 0;
  int appearCol = 0, interval = 0;
  int flagUpper = 0, flagFloor = 0;  // -1: no flag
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
  int type = 0;  // 0 break the gate, 1 hold out, 2 cancel cells, 3 break boards
  int time = 0;  // s; 0: no limit
  std::vector<CancelGemWinData> appointCellTypes;
  std::vector<CancelBackBoardWinData> appointBackBoards;
};

// What befalls the board: first at `start`, then every `interval`, each time with a chance of `ratio` in 10,000. One
// record for all kinds; each fills what it knows.
struct HazardData {
  int start = 0, interval = 0, ratio = 0;  // turns or ms, as its kind counts
  int failureDamage = 0;                   // to the player's base
  int successSoldier = 0;                  // the reward
  std::vector<EnemyRandomType> failureEnemies;

  int type = 0, hp = 0;  // of back boards
  int count = 0, numMin = 0, numMax = 0;
  int rangeBegin = 0, rangeEnd = 0;
  int round = 0, time = 0;               // how long it lasts: turns, ms
  std::vector<std::string> compelTypes;  // "combos", or a way to cancel cells
};

// A cell that the opening board must have.
struct OpeningCell {
  int row = 0, col = 0;
  int type = 0, subType = 0;  // as those of gems
};

class XmlLanxSceneData : public base::Object {
 public:
  static constexpr const char* kFile = "LanxSceneXML/LanxScene_{}.xml";

  int ID = 0;  // stage x 10000 + level + 1
  std::string Name;
  int enemyBaseHP = 0, awardCP = 0;
  int StarStartRound = 0, Star1ContinueRound = 0, Star2ContinueRound = 0, Star3ContinueRound = 0;
  bool isOpenSun = false;
  int openSunStartTime = 0, openSunIntervalTime = 0;
  int canHandleStep = 0;                                     // most moves; 0: no limit
  int battleType = 0;                                        // 1: cancelled cells hurt marked units themselves
  int startScriptID = 0, winScriptID = 0, loseScriptID = 0;  // guides; -1: none
  bool noTroops = false;                                     // the board sends no troops
  std::string sceneHelpType, sceneDescription;
  int bgMusicID = 0, winMusicID = 0, loseMusicID = 0;
  int sceneAIType = 0;  // the stage's special; -1: none

  std::vector<EnemyTechInfo> enemyTechs;
  std::vector<base::Ref<XmlLanxWaveData>> waveArr;
  std::vector<EnemyRandomSchedule> randomTimeArr;
  WinRequirementData winRequirementData;

  std::vector<OpeningCell> opening;  // the other cells are dealt

  std::map<std::string, HazardData> hazards;  // by the name of their element, such as "PrincessObj"

  int id() const { return ID; }
  int firstHelpPage() const { return std::atoi(sceneHelpType.c_str()); }
  void read(const platform::Xml& root);
  void resolve(std::function<void(bool whole)> done);  // fetches the waves

 private:
  struct WaveEntry {
    int id;
    double time;
  };
  std::vector<WaveEntry> waves_;
};

using DataLanxScene = Definitions<XmlLanxSceneData>;

}  // namespace tables
