#pragma once
// The player's profile. It consists of numbered records, and `Items`, `Progress`, `Statistics`, `Versus` and
// `Challenge` read and change their contents. Unknown fields, which other versions of the game have written, are kept.
// While no profile is open, functions that read return a neutral value, and functions that write do nothing.
#include <algorithm>
#include <deque>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <string>

#include "base/Scope.h"
#include "base/Value.h"
#include "engine/core/GlobalEventManager.h"
#include "platform/files/Store.h"
#include "rules/profile/PlayerDataOnline.h"

namespace profile {

// Reads an int. Numbers out of its range, as in a damaged record, become the nearest limit.
inline int toInt(const base::Value& value, int fallback = 0) {
  using Limits = std::numeric_limits<int>;
  return int(std::clamp<std::int64_t>(value.integer(fallback), Limits::min(), Limits::max()));
}

// Changes the record under `key` inside another record. If there is none, adds one.
template <class Alter>
void changeSubrecord(base::Value& record, const std::string& key, const Alter& alter) {
  base::Value inner = record[key].isRecord() ? record[key] : base::Value::record();
  alter(inner);
  record.set(key, std::move(inner));
}

class Player : public base::Object {
 public:
  static constexpr int PLAYER_DIFFICULTY_MODE_BABY = 0, PLAYER_DIFFICULTY_MODE_MUSTACHE = 1;
  static constexpr const char *DEFAULT_PLAYER_ACCOUNT_NAME = "default_player_name_velbrook",
                              *DEFAULT_SYSTEM_CACHE_NAME = "default_system_cache_name";

  // Numbers of the records. Gold, levels and research exist once for each difficulty mode: in Mustache Mode, 100 is
  // added to their numbers.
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
    // Settings of the device, not of a player. They are in the store `DEFAULT_SYSTEM_CACHE_NAME`, except for the
    // password, which is in `platform::CredentialStore`.
    STORAGE_KEY_TYPE_SOUND = 1006,
    STORAGE_KEY_TYPE_LANGUAGE = 2000,
    STORAGE_KEY_TYPE_LAST_ONLINE_USER_NAME = 2001,
    STORAGE_KEY_TYPE_IS_DIFFICULTY_SELECTOR_BOUGHT = 2002,
    STORAGE_KEY_TYPE_LAST_ONLINE_USER_PASSWORD = 2003,
    STORAGE_KEY_TYPE_LAST_LOGIN_TYPE = 2004,
    STORAGE_KEY_TYPE_LAST_NICKNAME = 2005,
    // Rankings of the game service.
    STORAGE_KEY_VS_CHALLENGE_RANK = 10000,
    STORAGE_KEY_PVP_RANK_TOTAL_SCORE = 20000,
    STORAGE_KEY_PVP_RANK_WEEKLY_SCORE = 20001,
    STORAGE_KEY_VS_CHALLENGE_RANK_NEW = 30000,
  };

  static constexpr core::Event<> EVENT_PLAYER_GOLD_CHANGED{"event_player_gold_changed"},
      EVENT_PLAYER_DIAMOND_CHANGED{"event_player_diamond_changed"},
      EVENT_PLAYER_GIFTS_CHANGED{"event_player_gifts_changed"};
  static constexpr core::Event<int> EVENT_ITEM_COUNT_CHANGED{"EVENT_ITEM_COUNT_CHANGED"};  // item id
  static constexpr core::Event<int> EVENT_TECH_UPGRADE{"event_tech_upgrade"};              // research line
  static constexpr core::Event<double> EVENT_BG_SOUND_VOLUME{"event_bg_sound_volume"};     // 0 to 1
  static constexpr core::Event<double> EVENT_EFFECT_SOUND_VOLUME{"event_effect_sound_volume"};
  static constexpr core::Event<> EVENT_PLAYER_DIFFICULTY_SELECTED{"event_player_difficulty_selected"};

  // Opening and closing. An empty `accountName` opens the local slot, which has the profile of players without an
  // account. Otherwise, it is the name of the account in `onlineUserData`. Only one profile can be open: `open` does
  // nothing until `destroy` has closed the previous one.
  static void open(int difficultyMode = -1, const std::string& accountName = "");
  static Player* getInstance();  // null if no profile is open
  static bool exists();
  static void destroy();
  static int curDifficultyMode();
  static bool isOnlineUser();  // whether the open profile belongs to an account
  inline static base::Ref<PlayerDataOnline> onlineUserData;
  // The account to which the open profile belongs. Null for a guest's profile, even if an account is still logged in.
  static PlayerDataOnline* account() { return isOnlineUser() ? onlineUserData.get() : nullptr; }
  static bool isGuest() { return exists() && !isOnlineUser(); }
  // The store in which this device keeps an account's data. It is never that of the local slot or of the device's
  // settings. Accounts with the same name on different services have separate stores. `logsIn`: the account is logging
  // in, so the store belongs to the current service from now on. `revisions`: those that the service then sends.
  static base::Ref<platform::Store> accountStore(
      const std::string& account, bool logsIn = false, const base::Value& revisions = {});
  static constexpr const char* ACCOUNT_STORE_REVISION = "word";  // key of the last revision in this store
  static std::string getOnlineUserID() { return onlineUserData ? onlineUserData->userID() : ""; }
  static std::string getOnlineNickName() { return onlineUserData ? onlineUserData->nickName() : ""; }
  // Turns the user id of a social network into an account name of the game.
  static std::string transformSocialPlatformUserID(const std::string& userId, Network network);
  // Not called by the game today.
  static std::string splitSocialPlatformUserID(const std::string& accountName, Network network);

  // Settings of the device. `deviceSound`: whether the device's own sound switch is on, if it has one.
  static void initCommonSystemInfo(std::optional<bool> deviceSound = {});
  static double bgMusicVolume() { return sounds_.bgVolume; }
  static double effectMusicVolume() { return sounds_.effectVolume; }
  static void setBgMusicVolume(double value) { setVolume(&Sounds::bgVolume, value, EVENT_BG_SOUND_VOLUME); }
  static void setEffectMusicVolume(double value) { setVolume(&Sounds::effectVolume, value, EVENT_EFFECT_SOUND_VOLUME); }
  static std::string localLanguageInfo();
  static void setLocalLanguageInfo(const std::string& code);
  static Network localLastLoginType();  // the network of the last account
  static void setLocalLastLoginType(Network network);
  static std::string localLastOnlineUserInfo();
  static void setLocalLastOnlineUserInfo(const std::string& name);
  static std::string localLastNickname();  // the title screen shows it before the login
  static void setLocalLastNickname(const std::string& name);
  static std::string localLastOnlineUserPassword();
  static void setLocalLastOnlineUserPassword(const std::string& password);
  static bool localIsDifficultySelectorBought();
  static void setLocalIsDifficultySelectorBought(bool bought);
  static bool canChooseDifficulty();  // on the title screen

  // The local slot. These functions need no open profile.
  static bool localIsNew();
  static int localCurDifficultyMode();  // -1: not chosen yet
  static void setLocalCurDifficultyMode(int mode);
  static int localGold();
  static base::Value localLevelInfos();
  static void clearLocal();

  // Currencies. Their amounts can't overflow.
  static int gold();  // in the current difficulty mode
  static void setGold(int value);
  static void addGold(int value);
  static int curDifficultyModeGoldKey();  // not called by the game today
  static int diamond();
  static void setDiamond(int value);
  static void addDiamond(int value);
  static int gifts();
  static void setGifts(int value);
  static void addGifts(int value);

  static int playerGuide();                // 65535: all lessons are over
  static void setPlayerGuide(int status);  // not called by the game today
  static std::string storeInfo();
  static void setStoreInfo(const std::string& orders);

  // Makes several changes as one transaction, such as paying a price and getting the goods: either all of them happen
  // or none. `change` may only modify records, and can't begin another deal. It runs twice, first on a copy of the
  // records, so anything random must be decided before. The deal fails if the player can't pay, if `change` calls
  // `refuse`, or if the game service doesn't accept an account's new records. `answer` is called immediately or later,
  // unless `life` is over. Show messages and play sounds only there.
  static void deal(const base::Life& life, std::function<void()> change, std::function<void(bool made)> answer);
  // The same for changes that cost neither money nor items. They don't wait for the game service: an account's records
  // change immediately and are uploaded later.
  static void dealLocally(const base::Life& life, std::function<void()> change, std::function<void(bool made)> answer);
  // Makes the current deal fail, for example because the player already has the award. Call it within `change`.
  static void refuse();

  // Access to records, for `Items` and the other classes named at the top. `record` returns a copy, which later changes
  // don't affect.
  static base::Value record(int key);
  static int modeKey(int key, int mode = curDifficultyMode()) {
    return mode == PLAYER_DIFFICULTY_MODE_BABY ? key : key + 100;
  }
  // The only way to change a record. The changed record is also saved. Throws an exception if `PlayerInitData` doesn't
  // define the record.
  static void change(int key, const std::function<void(base::Value& record)>& alter);
  // While an object of this type exists, changes don't count as playing. Normally, once a player has played on one
  // device, changes that are still waiting for their upload on another device are discarded. Minor changes don't cause
  // that. Use this for changes that the game makes by itself, such as a recovered heart, and for mere choices, such as
  // a costume. Minor changes may get lost. So each device must be able to repeat them, or the loss must be harmless.
  struct MinorChange {
    MinorChange() { ++alive; }
    ~MinorChange() { --alive; }
    MinorChange(const MinorChange&) = delete;
    inline static int alive = 0;
  };
  // Sends an event about a change, except during the trial of a deal.
  template <class... Args>
  static void send(core::Event<Args...> event, std::type_identity_t<Args>... args) {
    if (canSend()) core::GlobalEventManager::dispatchEvent(event, args...);
  }

 private:
  friend class base::Object;
  static bool canSend();
  void load(int difficultyMode, const std::string& accountName);
  void setMode(int requested, bool isNew);
  void updateAfterLoading();
  void put(int key, base::Value value);
  void save(int key);
  static void setMoney(int key, int value, core::Event<> event);

  using Records = std::map<int, base::Value>;
  struct Deal {
    base::Life life;
    std::function<void()> change;
    std::function<void(bool)> answer;
    bool isLocal = false;
    void notify(bool made) const;
  };
  static void add(Deal deal);
  void startNextDeal();
  // Tries a deal on a copy of the records. Returns the changed records, or nothing if the deal fails.
  std::optional<Records> tryDeal(const Deal& deal, std::int64_t time);
  Records applyDeal(const Deal& deal, std::int64_t time);  // returns the changed records

  struct Sounds {
    bool isLoaded = false;
    double bgVolume = 1, effectVolume = 1;
    base::Value record() const { return base::Value::record({{"bgVolume", bgVolume}, {"effectVolume", effectVolume}}); }
  };
  static Sounds sounds_;
  static void setVolume(double Sounds::* which, double value, core::Event<double> event);

  bool isOnlineUser_ = false;
  base::Ref<platform::Store> store_;
  Records records_;
  std::deque<Deal> deals_;  // waiting until the current deal is over
  bool isDealRunning_ = false;
  bool isChangingRecords_ = false;  // a deal is changing records, which are saved at its end
  bool isTrial_ = false;            // a deal is being tried on a copy of the records, so no events are sent
  bool isRefused_ = false;
};

}  // namespace profile
