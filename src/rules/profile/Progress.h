#pragma once
// The player's progress: stages and levels, research, the Fun Book, help pages and lessons. Levels and research are
// separate for each difficulty mode, and the functions use those of the current mode.
#include <optional>
#include <vector>

#include "rules/profile/Codes.h"
#include "rules/profile/Player.h"

namespace texts {
struct VsMode;
}

namespace profile {

class Progress {
 public:
  // Stages and levels. `Level` has the highest number of stars and the number of wins.
  static constexpr int kStages = 5;          // stages of the campaign
  static constexpr int kPlayableStages = 3;  // the next ones are locked for now
  static constexpr int kLevelsPerStage = 15, kLevelsPerPatient = 5, kStarsPerLevel = 3;
  static constexpr int kPatientsPerStage = kLevelsPerStage / kLevelsPerPatient,
                       kPlayableLevels = kPlayableStages * kLevelsPerStage,
                       kPlayablePatients = kPlayableStages * kPatientsPerStage;
  using Level = std::pair<int, int>;
  static base::Value levelInfos();
  static bool isStageOpen(int stage);
  static void openStage(int stage);
  static void openStageLevel(int stage, int level);
  static std::optional<Level> getStageLevelInfo(int stage, int level);
  static bool isStageLevelOpen(int stage, int level) { return getStageLevelInfo(stage, level).has_value(); }
  static bool isReachedInAnyMode(int stage, int level);  // for unlocking features that both difficulty modes share
  static void setStageLevel(int stage, int level, int stars, int wins);
  // The conditions for opening a stage that the player has reached. One of them is enough: a number of versus matches,
  // a number of challenge runs, or a price in diamonds.
  struct StageLimit {
    int versus, challenges, diamonds;
  };
  static const StageLimit& limitOf(int stage);
  static int getStageOpenIndex();  // the last stage that the player has opened by meeting such a condition
  static void setStageOpenIndex(int index);
  static int getLastStageIndex();  // the last stage that the player has reached
  static int getTotalBottleStar(const base::Value& levelInfos);
  static std::pair<int, int> getNewestStageIndex(const base::Value& levelInfos);

  // Patients and challenges of the levels.
  static std::string getStageLevelPatientName(int stage, int patient);
  static int getStageLevelPatientIndex(int stage, int level);
  static const texts::VsMode* getStageLevelVSModeInfos(int stage, int level);  // this level's challenge, or null

  // Not called by the game today.
  static const texts::VsMode* getVSModeInfosByVSMode(int mode);
  static int getVsOpenMode(int stage, int level);  // the challenge that a win in this level opens, or -1

  // Research. Levels count from 0 here, and from 1 on the screen. -1: not researched.
  static base::Value techInfos();
  static int getTechLevel(int tech);
  static void setTechLevel(int tech, int level);
  static int maxGemSteps();
  static int maxHp() { return maxHpAt(getTechLevel(TechConst::TECH_INDEX_ADRENALINE)); }
  static int maxMp() { return maxMpAt(getTechLevel(TechConst::TECH_INDEX_PSI_ENERGY)); }
  static int maxHpAt(int level);
  static int maxMpAt(int level);
  // Buys the next level of a research line. `price` is in gold; -1: there is no further level.
  enum Upgrade { UPGRADED = 1, GOLD_LACKING = -1, TOP_LEVEL = -2 };
  static Upgrade upgradeTech(int tech, int price);

  // Fun Book, help pages and lessons.
  static bool isBattleUnitUnlock(int unit) { return isUnlocked(Player::STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, unit); }
  static void addFunBookBattleUnitInfo(int unit) { unlock(Player::STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, unit); }
  static bool isPatientUnlock(int patient) { return isUnlocked(Player::STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, patient); }
  static void addFunBookPatientInfo(int patient) { unlock(Player::STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, patient); }
  static bool isHelpOpen(int page);
  static void openHelp(int page);
  static std::vector<int> getOpenHelpArr();
  // Flags that stay set, for example "hpGuide" once the player has seen that hint. Callers choose the names.
  static bool hasFlag(const std::string& flag);
  static void setFlag(const std::string& flag);
  static bool isKnown(const std::string& flag);  // whether the flag is set in either difficulty mode

 private:
  static bool isUnlocked(int key, int id);
  static void unlock(int key, int id);
};

}  // namespace profile
