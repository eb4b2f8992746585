#pragma once
// Decides when a medal is earned. It is tested after what can earn one, written down with its gifts untaken, and told
// by a notice, when its turn comes.
#include <functional>

#include "base/Object.h"
#include "engine/core/Event.h"
#include "rules/tables/AchievementDataManager.h"

namespace rewards {

inline constexpr core::Event<int> kDiamondsBought{"event_diamonds_bought"};  // sent by the shop

class AchievementManager {
 public:
  enum Condition {
    ACHIEVEMENT_CONDITION_TYPE_STAGE_CLEAR = 1,
    ACHIEVEMENT_CONDITION_TYPE_MEDICAL_BOTTLE,
    ACHIEVEMENT_CONDITION_TYPE_TECH_RESEARCH,
    ACHIEVEMENT_CONDITION_TYPE_COMBOS,
    ACHIEVEMENT_CONDITION_TYPE_CELLS_CANCEL,
    ACHIEVEMENT_CONDITION_TYPE_CELLS_GENERATION,
    ACHIEVEMENT_CONDITION_TYPE_INVITE_FRIENDS,
    ACHIEVEMENT_CONDITION_TYPE_ACHIEVEMENT_COMPLETE,
    ACHIEVEMENT_CONDITION_TYPE_VS_SCORE,
    ACHIEVEMENT_CONDITION_TYPE_RECHARGE,
    ACHIEVEMENT_CONDITION_TYPE_ITEM_BUY,  // never met
    ACHIEVEMENT_CONDITION_TYPE_PVP_LEVEL,
  };
  using Medals = std::vector<tables::AchievementData>;

  // Each gives what is new. Most medals count in the harder mode alone.
  static Medals checkAchievementAfterStageClear();  // call it after every battle, however it ended
  static Medals checkAchievementAfterTechUpgrade();
  static Medals checkAchievementAfterElixirRecharge();
  static Medals checkAchievementAfterFriendsInvite();
  static Medals checkAchievementAfterPVPLevelUp();
  // Tests medals after research, bought diamonds and new versus ranks, for as long as the caller keeps the returned
  // object.
  static base::Ref<base::Object> listen();

  static bool canBeMet(int condition);
  static int getAchievementStorageKey(int type, int level) { return type * 10000 + level; }
  static bool isComplete(int type, int level);
  static bool isAnyAwardWaiting();  // not called by the game today
};

}  // namespace rewards
