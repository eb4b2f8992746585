#pragma once
// Checks whether the player has earned medals. New medals are recorded in the profile and announced by popups. The
// player collects their gifts later.
#include <functional>

#include "base/Object.h"
#include "engine/core/Event.h"
#include "rules/tables/AchievementDataManager.h"

namespace rewards {

inline constexpr core::Event<int> kDiamondsBought{"event_diamonds_bought"};  // sent by the shop, with their number

class AchievementManager {
 public:
  // The numbers are in the column `condition` of `achievements.tsv`. `kConditions` in the source file has the tests.
  enum Condition {
    ACHIEVEMENT_CONDITION_TYPE_STAGE_CLEAR = 1,
    ACHIEVEMENT_CONDITION_TYPE_MEDICAL_BOTTLE = 2,
    ACHIEVEMENT_CONDITION_TYPE_TECH_RESEARCH = 3,
    ACHIEVEMENT_CONDITION_TYPE_COMBOS = 4,
    ACHIEVEMENT_CONDITION_TYPE_CELLS_CANCEL = 5,
    ACHIEVEMENT_CONDITION_TYPE_CELLS_GENERATION = 6,
    ACHIEVEMENT_CONDITION_TYPE_INVITE_FRIENDS = 7,
    ACHIEVEMENT_CONDITION_TYPE_ACHIEVEMENT_COMPLETE = 8,
    ACHIEVEMENT_CONDITION_TYPE_VS_SCORE = 9,
    ACHIEVEMENT_CONDITION_TYPE_RECHARGE = 10,
    ACHIEVEMENT_CONDITION_TYPE_ITEM_BUY = 11,  // can't be met
    ACHIEVEMENT_CONDITION_TYPE_PVP_LEVEL = 12,
  };
  using Medals = std::vector<tables::AchievementData>;

  // Call these functions after the events in their names. They award the new medals that the event can bring, and
  // return them. Most medals can only be earned in Mustache Mode.
  static Medals checkAchievementAfterStageClear();  // call it after every battle, however it ended
  static Medals checkAchievementAfterTechUpgrade();
  static Medals checkAchievementAfterElixirRecharge();
  static Medals checkAchievementAfterFriendsInvite();
  static Medals checkAchievementAfterPVPLevelUp();
  // Checks for new medals after research, purchases of diamonds, and new versus ranks, for as long as the caller keeps
  // the returned object.
  static base::Ref<base::Object> listen();

  static bool canBeMet(int condition);
  static int getAchievementStorageKey(int type, int level) { return type * 10000 + level; }
  static bool isComplete(int type, int level);
};

}  // namespace rewards
