#pragma once
// How far the player has come in the present difficulty mode: stages and levels, research, and what has been met, read
// and learned.
#include <optional>
#include <vector>

#include "rules/profile/Codes.h"
#include "rules/profile/Player.h"

namespace texts {
struct VsMode;
}
namespace tables {
struct TechInfoDetail;
}

namespace profile {

class Progress {
 public:
  // Stages and levels. A level's pair is its best stars and its wins.
  static constexpr int kPlayableStages = 3;  // others come later
  static constexpr int kLevelsOfPatient = 5;
  using Level = std::pair<int, int>;
  static base::Value levelInfos();
  static bool isStageOpen(int stage);
  static void openStage(int stage);
  static void openStageLevel(int stage, int level);
  static std::optional<Level> getStageLevelInfo(int stage, int level);
  static bool isStageLevelOpen(int stage, int level) { return getStageLevelInfo(stage, level).has_value(); }
  static bool isReachedInAnyMode(int stage, int level);  // opens what both difficulty modes share
  static void setStageLevel(int stage, int level, int stars, int wins);
  // A stage that has been reached opens for any of these; a price in diamonds, or so many fights elsewhere.
  struct StageLimit {
    int versus, challenges, diamonds;
  };
  static const StageLimit& limitOf(int stage);
  static int getStageOpenIndex();
  static void setStageOpenIndex(int index);
  static int getLastStageIndex();
  static int getTotalBottleStar(const base::Value& levelInfos);
  static std::pair<int, int> getNewestStageIndex(const base::Value& levelInfos);

  // The patients of a stage, and the challenges that are fought there.
  static std::string getStageLevelPatientName(int stage, int patient);
  static int getStageLevelPatientIndex(int stage, int level);
  static const texts::VsMode* getStageLevelVSModeInfos(int stage, int level);  // the challenge fought there, or none

  // Not called by the game today.
  static const texts::VsMode* getVSModeInfosByVSMode(int mode);
  static int getVsOpenMode(int stage, int level);  // the challenge that this campaign level opens, or -1

  // Research: the stored level is that shown less one; -1 is none.
  static base::Value techInfos();
  static int getTechLevel(int tech);
  static void setTechLevel(int tech, int level);
  static int maxGemSteps();
  static int maxHp() { return maxHpAt(getTechLevel(TechConst::TECH_INDEX_ADRENALINE)); }
  static int maxMp() { return maxMpAt(getTechLevel(TechConst::TECH_INDEX_PSI_ENERGY)); }
  static int maxHpAt(int level);
  static int maxMpAt(int level);
  // Raises a line of research to its next level, whose price stands in `detail`. Only one line rises at a time. The
  // answer always comes.
  enum Upgrade { UPGRADED = 1, NOTHING = 0, GOLD_LACKING = -1, TOP_LEVEL = -2 };
  static void upgradeTech(
      int tech, const tables::TechInfoDetail& detail, int maxLevel, const std::string& name,
      std::function<void(int result)> done = {});

  // What has been met, read and learned.
  static bool isBattleUnitUnlock(int unit) { return met(Player::STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, unit); }
  static void addFunBookBattleUnitInfo(int unit) { meet(Player::STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, unit); }
  static bool isPatientUnlock(int patient) { return met(Player::STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, patient); }
  static void addFunBookPatientInfo(int patient) { meet(Player::STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, patient); }
  static bool isHelpOpen(int page);
  static void openHelp(int page);
  static std::vector<int> getOpenHelpArr();
  // Whether the player has seen a hint that is shown only once: "hpGuide", "mpGuide", "soldierGuide", "itemGuide", and
  // lessons by their names.
  static bool isStageGuided(const std::string& hint);
  static void setStageGuided(const std::string& hint);
  static bool isKnown(const std::string& lesson);  // what was learned in one difficulty mode is known in both

 private:
  static bool met(int key, int id);
  static void meet(int key, int id);
};

}  // namespace profile
