#pragma once
// The player's profile: records by number, kept as they were read, so that fields of other versions survive. Every
// change is written at once. Without a profile readers give the neutral value, and writers do nothing.
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"
#include "engine/core/Event.h"
#include "platform/files/Store.h"
#include "rules/profile/PlayerDataOnline.h"

namespace texts {
struct VsMode;
}
namespace tables {
struct AchievementData;
struct Awards;
struct ItemPack;
struct TechlInfoDetail;
}  // namespace tables

namespace profile {

class Player : public base::Object {
 public:
  static constexpr int PLAYER_DIFFICULTY_MODE_MONS_BABY = 0, PLAYER_DIFFICULTY_MODE_BIG_MAN = 1;
  static constexpr const char *DEFAULT_PLAYER_ACCOUNT_NAME = "default_player_name_velbrook",
                              *DEFAULT_SYSTEM_CACHE_NAME = "default_system_cache_name";

  // Three records exist for each difficulty mode: that of mode 1 has the number plus 100.
  enum Key {
    STORAGE_KEY_TYPE_GOLD = 0,
    STORAGE_KEY_TYPE_DIAMOND = 1,
    STORAGE_KEY_TYPE_LEVELINFOS = 2,
    STORAGE_KEY_TYPE_ITEMINFOS = 3,
    STORAGE_KEY_TYPE_TECHINFOS = 4,
    STORAGE_KEY_TYPE_VS_OPEN = 5,
    STORAGE_KEY_TYPE_ACHIEVEMENT = 6,
    STORAGE_KEY_TYPE_PVPINFOS = 7,
    STORAGE_KEY_TYPE_RECHARGE_STORE = 998,
    STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE = 999,
    STORAGE_KEY_TYPE_PLAYERGUIDE = 1000,
    STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS = 1001,
    STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS = 1002,
    STORAGE_KEY_TYPE_SCENE_HELP = 1003,
    STORAGE_KEY_TYPE_TODAY_AWARD_GET = 1004,
    STORAGE_KEY_TYPE_GIFTS = 1005,
    STORAGE_KEY_TYPE_TODAY_SHARE = 1007,
    STORAGE_KEY_TYPE_STATIS_INFOS = 1008,
    // What belongs to the device lies in the system store.
    STORAGE_KEY_TYPE_SOUND = 1006,
    STORAGE_KEY_TYPE_LANGUAGE = 2000,
    STORAGE_KEY_TYPE_LAST_ONLINE_USER_NAME = 2001,
    STORAGE_KEY_TYPE_IS_DIFFICULTY_SELECTOR_BOUGHT = 2002,
    STORAGE_KEY_TYPE_LAST_ONLINE_USER_PASSWORD = 2003,
    STORAGE_KEY_TYPE_LAST_LOGIN_TYPE = 2004,
    // Score boards of the game service.
    STORAGE_KEY_VS_CHALLENG_RANK = 10000,
    STORAGE_KEY_PVP_RANK_TOTAL_SCORE = 20000,
    STORAGE_KEY_PVP_RANK_WEEKLY_SCORE = 20001,
    STORAGE_KEY_VS_CHALLENG_RANK_NEW = 30000,
  };

  static constexpr core::Event EVENT_PLAYER_GOLD_CHANGED{"event_player_gold_changed"},
      EVENT_PLAYER_DIAMOND_CHANGED{"event_player_diamond_changed"},
      EVENT_PLAYER_GIFTS_CHANGED{"event_player_gifts_changed"},
      EVENT_ITEM_COUNT_CHANGED{"EVENT_ITEM_COUNT_CHANGED"},  // item id
      EVENT_TECH_UPGRADE{"event_tech_upgrade"},              // type of the line
      EVENT_BG_SOUND_VOLUME{"event_bg_sound_volume"},        // 0 to 1
      EVENT_EFFECT_SOUND_VOLUME{"event_effect_sound_volume"},
      EVENT_PLAYER_DIFFICULTY_SELECTED{"event_player_difficulty_selected"};

  // Life. There is one profile at most: asked for again, the arguments are ignored.
  static Player* getInstance(int difficultyMode = -1, const std::string& accountName = "");
  static bool exists();
  static void destroy();
  static int curDifficultyMode();
  inline static bool isOnlineUser = false;
  inline static base::Ref<PlayerDataOnline> onlineUserData;
  static std::string getOnlineUserID() { return onlineUserData ? onlineUserData->userID() : ""; }
  static std::string getOnlineNickName() { return onlineUserData ? onlineUserData->nickName() : ""; }

  // The device's own settings. A device that has a sound switch of its own says where it stands.
  static void initCommonSystemInfo(std::optional<bool> deviceSound = {});
  static double bgMusicVolume() { return sounds_.bgVolume; }
  static double effectMusicVolume() { return sounds_.effectVolume; }
  static void setBgMusicVolume(double value) { setVolume(&Sounds::bgVolume, value, EVENT_BG_SOUND_VOLUME); }
  static void setEffectMusicVolume(double value) { setVolume(&Sounds::effectVolume, value, EVENT_EFFECT_SOUND_VOLUME); }
  static std::string localLanguageInfo();
  static void setLocalLanguageInfo(const std::string& code);
  static int localLastLoginType();  // -1 an own account or the device, else the social network
  static void setLocalLastLoginType(int type);
  static std::string localLastOnlineUserInfo();
  static void setLocalLastOnlineUserInfo(const std::string& name);
  static std::string localLastOnlineUserPassword();
  static void setLocalLastOnlineUserPassword(const std::string& password);
  static bool localIsDifficultySelectorBought();
  static void setLocalIsDifficultySelectorBought(bool bought);

  // The local slot, read without a profile.
  static bool localIsNew();
  static int localCurDifficultyMode();  // -1: none yet
  static void setLocalCurDifficultyMode(int mode);
  static int localGold();
  static base::Value localLevelInfos();
  static void clearLocal();

  // Currencies. `online` false: the game service has the change already.
  static int gold();  // of the current mode
  static void setGold(int value, bool online = true);
  static int curDifficultyModeGoldKey();
  static int diamond();
  static void setDiamond(int value, bool online = true);
  static void payDiamonds(
      int price, int reason,
      int item);  // for one item, with all that is counted; `reason`: StatisConst
  static int gifts();
  static void setGifts(int value, bool online = true);

  // A friend's gift: one of these, or a point of energy.
  struct GiftInfo {
    int award;  // -2 gold, -1 diamonds, else an item
    int count, weight;
  };
  static constexpr GiftInfo SOCIAL_PLATFORM_GIFT_INFOS[] = {
      {-2, 300, 15000}, {-1, 1, 15000}, {0, 1, 1000},  {1, 1, 100},   {2, 1, 50},   {3, 2, 10000},
      {4, 2, 10000},    {5, 2, 10000},  {6, 2, 10000}, {7, 2, 10000}, {8, 2, 10000}};
  static void openGift(bool forEnergy = false);
  static void getAchievementGift(const tables::AchievementData* achievement);

  // A hammer wins looks. Who has none may pay in diamonds; the answer is what to pay with, or none at all.
  enum Hammer { IRON_HAMMER, SILVER_HAMMER, GOLDEN_HAMMER };
  enum Payment { PAY_HAMMER, PAY_DIAMONDS };
  static void isSatisfyTheHammerMeets(
      int hammer, std::function<void(int payment)> confirmed, std::function<void()> diamondsLacking = {});
  static std::vector<tables::ItemPack> hammerTheKabiThenGetShow(int hammer, int payment);
  static void comsumeHammerWhenConfirmed(int hammer, int payment);

  // A friend gives one gift a day.
  static bool isTodayAwardGeted(const std::string& friendId);
  static void setTodayAwardGetedInfo(const std::string& friendId);

  // Names of social users as accounts of the game.
  static std::string transformSocialPlatformUserID(const std::string& userId, int platform);
  static std::string spliteSocialPlatformUserID(const std::string& accountName, int platform);

  // Stages and levels, of the current mode. A level's pair is its best stars and its wins.
  using Level = std::pair<int, int>;
  static base::Value levelInfos();
  static bool isStageOpen(int stage);
  static void openStage(int stage, bool toSave = true);
  static void openStageLevel(int stage, int level, bool toSave = true);
  static std::optional<Level> getStageLevelInfo(int stage, int level);
  static bool isStageLevelOpen(int stage, int level) { return getStageLevelInfo(stage, level).has_value(); }
  static void setStageLevel(int stage, int level, int stars, int wins, bool toSave = true);
  static int getStageOpenIndex();
  static void setStageOpenIndex(int index, bool toSave = true);
  static int getLastStageIndex();
  static int getTotalBottleStar(const base::Value& levelInfos);
  static std::pair<int, int> getNewestStageIndex(const base::Value& levelInfos);
  // Hints that are shown once: "hpGuide", "mpGuide", "soldierGuide", "itemGuide".
  static bool isStageGuided(const char* hint);
  static void setStageGuided(const char* hint, bool toSave = true);

  // Who is ill in a stage, and which challenge belongs to it.
  static std::string getStageLevelPatientName(int stage, int patient);
  static int getStageLevelPatientIndex(int stage, int level);
  static const texts::VsMode* getStageLevelVSModeInfos(int stage, int level);  // the challenge fought there, or none
  static const texts::VsMode* getVSModeInfosByVSMode(int mode);
  static int getVsOpenMode(int stage, int level);  // the challenge that this campaign level opens, or -1
  static int getStorageVSChallengeRankKey(int mode, bool secondSeries = false);

  // Achievements, by type x 10000 + level.
  static bool isAchievementCompleted(int key);
  static bool isAchievementAwardGotten(int key);
  static void addAchievementInfo(int key, bool awardTaken);

  // Statistics. Dates are server seconds; ranges include both ends.
  enum class Statis {
    ELIXIR_RECHARGE,
    CELLS_CANCEL,
    CELLS_GENERATION,
    HIGHEST_COMBOS,
    INVITE_FRIEDNS,
    ITEM_PURCHASE,
    DIFFICULTY_SELECTOR_BOUGHT,
    DAILY_AWARDS_RECORDS,
    ITEM_USED,
    CP_RECHARGE,
    DAILY_AWARDS,
    SIGN_IN_GET_AWARDS_INFO,
    ELIXIR_CONSUME,
    PLAYED_COUNT,
    ELIXIR_RECHARGE_DATE,
    ELIXIR_CONSUME_DATE,
    FIRST_RECHARGE_AWARDS_DATE,
    RECHARGE_ACTIVITY_AWARDS_DATE,
    CONSUME_ACTIVITY_AWARDS_DATE,
    PROMOTION_ACTIVITY_AWARDS_DATE,
    PUSH_NOTIFICATION_DATA,
    DAILY_AWARDS_DAY,  // the day to which the daily awards taken belong
    DEBUG_PRIVILEGE = 999,
  };
#define TOTAL(field, name)                                \
  static int get##name() { return total(Statis::field); } \
  static void add##name(int value, bool online = true) { addTotal(Statis::field, value, online); }
  TOTAL(ELIXIR_RECHARGE, ElixirRechargeStatis)
  TOTAL(ELIXIR_CONSUME, ElixirConsumeStatis)
  TOTAL(CP_RECHARGE, CPRechargeStatis)
#undef TOTAL
#define COUNTER(field, name)                                                               \
  static int get##name(int id) { return statisRecord(Statis::field)[text(id)].integer(); } \
  static void add##name(int id, int count = 1, bool online = true) { addCount(Statis::field, id, count, online); }
  COUNTER(ITEM_PURCHASE, ItemPurchasedStatis)
  COUNTER(ITEM_USED, ItemUsedStatis)
  COUNTER(DAILY_AWARDS, DailyAwardsGetStatis)
#undef COUNTER
  static int getGamePlayedCount() { return total(Statis::PLAYED_COUNT); }
  static void addGamePlayedCount() { addTotal(Statis::PLAYED_COUNT, 1, true); }
  using Counts = std::map<int, int>;  // by gem key
  static void statisCellsCancelAfterBattle(const Counts& cells) { addCounts(Statis::CELLS_CANCEL, cells); }
  static void statisCellsGenerationAfterBattle(const Counts& cells) { addCounts(Statis::CELLS_GENERATION, cells); }
  static int getCellsCancelTotalCount() { return sum(Statis::CELLS_CANCEL); }
  static int getCellsGenerationTotalCount() { return sum(Statis::CELLS_GENERATION); }
  static int getHighestCombos() { return total(Statis::HIGHEST_COMBOS); }
  static void setHighestCombos(int combos);
  static void addElixirRechargeDateStatis(int diamonds, bool online = true);
  static void addElixirConsumeDateStatis(int diamonds, int reason, bool online = true);
  static int getElixirRechargeDateRangeStatis(std::int64_t lower, std::int64_t upper);
  static int getElixirConsumeDateRangeStatis(std::int64_t lower, std::int64_t upper);
  static int getElixirRechargeTotalTimes() { return int(statisRecord(Statis::ELIXIR_RECHARGE_DATE).size()); }
  static int getFirstRechargeCountsStatis() { return int(statisRecord(Statis::FIRST_RECHARGE_AWARDS_DATE).size()); }
  // Promotion awards taken, by the second in which they were.
  using Awards = std::map<std::int64_t, int>;
#define DATED(field, name)                                                                                             \
  static void add##name##DateStatis(int promotion, bool online = true) { addDated(Statis::field, promotion, online); } \
  static Awards get##name##DateRangeStatis(std::int64_t lower, std::int64_t upper) {                                   \
    return awardsBetween(Statis::field, lower, upper);                                                                 \
  }
  DATED(FIRST_RECHARGE_AWARDS_DATE, FirstRecharge)
  DATED(RECHARGE_ACTIVITY_AWARDS_DATE, RechargeActivityRewards)
  DATED(CONSUME_ACTIVITY_AWARDS_DATE, ConsumeActivityRewards)
  DATED(PROMOTION_ACTIVITY_AWARDS_DATE, PromotionActivityRewards)
#undef DATED
  static int getSpecifiedPromotionActivityRewardsIDCountStatis(int promotion, std::int64_t lower, std::int64_t upper);
  static bool hasFriendInvited(int friendId);
  static int getFriendsInviteTotalCount();
  static void addInvitedFriend(int friendId);
  static bool getIsDifficultySelectorBought();
  static void setIsDifficultySelectorBought(bool bought);
  static bool getSignInAwardGetStatis(int year, int month, int index);
  static void setSignInAwardGetStatis(int year, int month, int index, bool online = true);
  static bool isSpecifiedDailyAwardGained(int award);
  static void setSpecifiedDailyAwardGained(int award, bool online = true);
  static bool isDailyPushNotificationCanView(int message);  // marked not to be shown again today
  static void setDailyPushNotificationCanView(int message, bool online = true);
  static bool getPlayerDebugPrivilege();

  // The versus record: getPVPScoreTotal(), setPVPScoreTotal(n) and so on.
  static constexpr int PVP_DEFAULT_SCENE_SHOW_ID = 10000, PVP_DEFAULT_CHARACTER_SHOW_MALE_ID = 11000,
                       PVP_DEFAULT_CHARACTER_SHOW_FEMALE_ID = 11100, PVP_DEFAULT_FLOWER_SHOW_ID = 12000;
#define FIELD(number, name)                                                                \
  static std::int64_t getPVP##name() { return field(STORAGE_KEY_TYPE_PVPINFOS, #number); } \
  static void setPVP##name(std::int64_t value) { setField(STORAGE_KEY_TYPE_PVPINFOS, #number, value); }
  FIELD(0, CharacterShowID)
  FIELD(1, SceneShowID)
  FIELD(2, BaseShowID)
  FIELD(3, ScoreTotal)
  FIELD(4, ScoreTotalRank)
  FIELD(5, ScoreWeek)
  FIELD(6, ScoreLastWeek)
  FIELD(7, ScoreLastWeekRank)
  FIELD(8, WeekChampionCount)
  FIELD(9, WinCountTotal)
  FIELD(10, LoseCountTotal)
  FIELD(11, DrawCountTotal)
  FIELD(12, WinningStreakHighest)
  FIELD(13, LosingStreakHighest)
  FIELD(14, WinningStreakCurrent)
  FIELD(15, LosingStreakCurrent)
  FIELD(16, BattleCountTotal)
  FIELD(17, ActionPoints)
  FIELD(18, ActionPointsChangeTime)  // s
  FIELD(19, CurrentWeekBattleCount)
  FIELD(20, LastRestoreTime)  // ms
  FIELD(21, ScoreLevel)
  FIELD(22, TodayBattleCount)
  FIELD(23, ScoreToday)
#undef FIELD
  static constexpr const char *PVP_BATTLE_RESULT_ROOM_INFO_RECORDED = "PVP_BATTLE_RESULT_ROOM_INFO_RECORDED",
                              *PVP_BATTLE_FINISHED = "PVP_BATTLE_FINISHED";
  // Books a finished online battle, once. What is still being fought does not count.
  static void setPVPBattleResultInfos(base::Value roomInfo);
  static void calculatePlayerPVPLevel();  // the rank that the total score has earned, with its awards

  // The challenge record; the modes' own entries run from 0 to 7.
  static int getVSChallengeLevel();
  static void setVSChallengeLevel(int level);
  static int getVSChallengeExp();
  static void setVSChallengeExp(int exp);
  static std::vector<int> getVSChallengeItemSelected();
  static void setVSChallengeItemSelected(const std::vector<int>& items, bool toSave = true);
  static void restoreVSOpenInfos() { save(STORAGE_KEY_TYPE_VS_OPEN); }
#define FIELD(number, name)                                                                         \
  static std::int64_t getVSChallenge##name(int mode) { return challenge(mode)[#number].integer(); } \
  static void setVSChallenge##name(int mode, std::int64_t value) { setChallenge(mode, #number, value); }
  FIELD(1, ScoreWeek)
  FIELD(2, ScoreLastWeek)
  FIELD(3, ScoreLastWeekRank)
  FIELD(4, ScoreWeekChampionCount)
  FIELD(5, ScoreHighest)
  FIELD(6, CountTotal)
  FIELD(7, CountToday)
  FIELD(8, CountCurWeek)
  FIELD(9, LastRestoreTime)
#undef FIELD
  static bool getVSChallengeIsOpen(int mode) { return challenge(mode).has("10"); }
  static void setVSChallengeIsOpen(int mode) { setChallenge(mode, "10", 1); }
  static bool getVSChallengeIsWeekRestroe(int mode) { return challenge(mode)["11"].integer(1) == 1; }
  static void setVSChallengeIsWeekRestroe(int mode, int flag) { setChallenge(mode, "11", flag); }
  static void setVSChallengeResultInfos(int mode, int score);
  static int getVSChallengeExpObtainedAfterBattle(int level);
  static void calculatePlayerChallengeLevel();  // the level that the experience has earned, with its awards
  // The best entries of the first challenge screens.
  struct VsInfo {
    int ranking, points, continueTime, time;
  };
  static std::optional<VsInfo> getVsInfo(int mode);
  static int getVsScore(int mode);
  static bool setVsOpen(int mode, const VsInfo& result);  // whether it is a new best

  // Three shares a day on each network earn a gift.
  static constexpr int SOCIAL_PLATFORM_SHARE_COUNT_MAX = 3;
  static bool isTodayShareable(int platform);
  static void addTodayShareInfo(int platform);

  // Research, of the current mode: the stored level is that shown less one; -1 is none.
  static base::Value techInfos() { return record(modeKey(STORAGE_KEY_TYPE_TECHINFOS)); }
  static int getTechLevel(int tech);
  static void setTechLevel(int tech, int level, bool toSave = true);
  // To the next level, which `detail` has the price of. One at a time: while a line rises, others wait for another tap.
  enum Upgrade { UPGRADED = 1, GOLD_LACKING = -1, TOP_LEVEL = -2 };
  static void upgradeTech(
      int tech, const tables::TechlInfoDetail& detail, int maxLevel, const std::string& name,
      std::function<void(int result)> done = {});
  static int maxGemSteps();
  static int maxHp();
  static int maxMp();

  // Items
  static base::Value itemInfos();
  static int getItemCount(int item);
  static void addItem(int item, int count, bool online = true);
  static void useItem(int item, int count = 1, bool counted = true);

  // What has been met, read and learned.
  static bool isBattleUnitUnlock(int unit) { return has(STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, unit); }
  static void addFunBookBattleUnitInfo(int unit) { meet(STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, unit); }
  static bool isPatientUnlock(int patient) { return has(STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, patient); }
  static void addFunBookPatientInfo(int patient) { meet(STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, patient); }
  static bool isHelpOpen(int page);
  static void openHelp(int page);
  static std::vector<int> getOpenHelpArr();
  static int playerGuide();  // 65535: finished
  static void setPlayerGuide(int status);
  static std::string storeInfo();
  static void setStoreInfo(const std::string& orders);

  static void save(int key, bool online = true);  // a record as it stands

 private:
  friend class base::Object;
  void load(int difficultyMode, const std::string& accountName);
  void startDay();

  // Without a profile: none. Lists and records within share their data with the profile's.
  static base::Value record(int key);
  static void put(int key, base::Value value, bool online = true);
  static int modeKey(int key) { return curDifficultyMode() == PLAYER_DIFFICULTY_MODE_MONS_BABY ? key : key + 100; }
  static std::int64_t field(int key, const char* field) { return record(key)[field].integer(); }
  static void setField(int key, const char* field, base::Value value);
  static bool has(int key, int id);
  static void meet(int key, int id);
  static base::Value challenge(int mode);
  static void setChallenge(int mode, const char* field, base::Value value);
  static std::string text(std::int64_t number) { return std::to_string(number); }
  static base::Value statisRecord(Statis field);  // made on first use
  static int total(Statis field) { return int(record(STORAGE_KEY_TYPE_STATIS_INFOS)[text(int(field))].integer()); }
  static void addTotal(Statis field, int value, bool online);
  static void addCount(Statis field, int id, int count, bool online);
  static void addCounts(Statis field, const Counts& counts);
  static int sum(Statis field);
  static void addDated(Statis dates, base::Value value, bool online);
  static Awards awardsBetween(Statis dates, std::int64_t lower, std::int64_t upper);
  static void resetDailyAwards();
  static void resetVersus();
  static void resetChallenge();
  static void receive(const tables::Awards& awards);

  struct Sounds {
    bool known = false;
    double bgVolume = 1, effectVolume = 1;
    base::Value record() const { return base::Value::record({{"bgVolume", bgVolume}, {"effectVolume", effectVolume}}); }
  };
  static Sounds sounds_;
  static void setVolume(double Sounds::*which, double value, core::Event event);

  base::Ref<platform::Store> store_;
  std::map<int, base::Value> records_;
  int difficultyMode_ = -1;
  bool upgrading_ = false;
};

}  // namespace profile
