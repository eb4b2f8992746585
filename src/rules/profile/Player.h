#pragma once
// The player's profile: records by number, kept as they were read, so that fields of other versions survive. What they
// say is told by `Items`, `Progress`, `Statistics`, `Versus` and `Challenge`. Without a profile readers give the
// neutral value, and writers do nothing.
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

// Damaged counts end at the limits.
inline int whole(const base::Value& value, int neutral = 0) {
  using Limits = std::numeric_limits<int>;
  return int(std::clamp<std::int64_t>(value.integer(neutral), Limits::min(), Limits::max()));
}

// The record within another, made when there is none.
inline base::Value within(base::Value& record, const std::string& key) {
  if (!record[key].isRecord()) record.set(key, base::Value::record());
  return record[key];
}

class Player : public base::Object {
 public:
  static constexpr int PLAYER_DIFFICULTY_MODE_BABY = 0, PLAYER_DIFFICULTY_MODE_MUSTACHE = 1;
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
    // These belong to the device, not to a player, and lie in the system store.
    STORAGE_KEY_TYPE_SOUND = 1006,
    STORAGE_KEY_TYPE_LANGUAGE = 2000,
    STORAGE_KEY_TYPE_LAST_ONLINE_USER_NAME = 2001,
    STORAGE_KEY_TYPE_IS_DIFFICULTY_SELECTOR_BOUGHT = 2002,
    STORAGE_KEY_TYPE_LAST_ONLINE_USER_PASSWORD = 2003,
    STORAGE_KEY_TYPE_LAST_LOGIN_TYPE = 2004,
    STORAGE_KEY_TYPE_LAST_NICKNAME = 2005,
    // Score boards of the game service.
    STORAGE_KEY_VS_CHALLENGE_RANK = 10000,
    STORAGE_KEY_PVP_RANK_TOTAL_SCORE = 20000,
    STORAGE_KEY_PVP_RANK_WEEKLY_SCORE = 20001,
    STORAGE_KEY_VS_CHALLENGE_RANK_NEW = 30000,
  };

  static constexpr core::Event<> EVENT_PLAYER_GOLD_CHANGED{"event_player_gold_changed"},
      EVENT_PLAYER_DIAMOND_CHANGED{"event_player_diamond_changed"},
      EVENT_PLAYER_GIFTS_CHANGED{"event_player_gifts_changed"};
  static constexpr core::Event<int> EVENT_ITEM_COUNT_CHANGED{"EVENT_ITEM_COUNT_CHANGED"};  // item id
  static constexpr core::Event<int> EVENT_TECH_UPGRADE{"event_tech_upgrade"};              // type of the line
  static constexpr core::Event<double> EVENT_BG_SOUND_VOLUME{"event_bg_sound_volume"};     // 0 to 1
  static constexpr core::Event<double> EVENT_EFFECT_SOUND_VOLUME{"event_effect_sound_volume"};
  static constexpr core::Event<> EVENT_PLAYER_DIFFICULTY_SELECTED{"event_player_difficulty_selected"};

  // Life. There is one profile at most: while it is open, `open` does nothing.
  static void open(int difficultyMode = -1, const std::string& accountName = "");
  static Player* getInstance();  // none: nobody plays
  static bool exists();
  static void destroy();
  static int curDifficultyMode();
  inline static bool isOnlineUser = false;
  inline static base::Ref<PlayerDataOnline> onlineUserData;
  // The account whose profile is played. A guest plays without one, even if he is signed in.
  static PlayerDataOnline* account() { return isOnlineUser ? onlineUserData.get() : nullptr; }
  static bool isGuest() { return exists() && !isOnlineUser; }  // also while somebody else is still signed in
  // An account may be called anything, but never gets the place of the local slot, of the device's settings or of
  // another service's account. `signsIn`: the store is this service's from now on.
  static base::Ref<platform::Store> accountStore(const std::string& account, bool signsIn = false);
  static std::string getOnlineUserID() { return onlineUserData ? onlineUserData->userID() : ""; }
  static std::string getOnlineNickName() { return onlineUserData ? onlineUserData->nickName() : ""; }
  // Names of social users as accounts of the game.
  static std::string transformSocialPlatformUserID(const std::string& userId, int platform);
  // Not called by the game today.
  static std::string splitSocialPlatformUserID(const std::string& accountName, int platform);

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
  static std::string localLastNickname();  // by which the title knows that account before it has signed in
  static void setLocalLastNickname(const std::string& name);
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

  // Currencies. Sums stop at the limit.
  static int gold();  // of the current mode
  static void setGold(int value);
  static void addGold(int value);
  static int curDifficultyModeGoldKey();  // not called by the game today
  static int diamond();
  static void setDiamond(int value);
  static void addDiamond(int value);
  static int gifts();
  static void setGifts(int value);
  static void addGifts(int value);

  static int playerGuide();                // 65535: finished
  static void setPlayerGuide(int status);  // not called by the game today
  static std::string storeInfo();
  static void setStoreInfo(const std::string& orders);

  // Price, goods, statistics and claim in one step: all of it happens, or none. `change` alters records and does
  // nothing else; it may run twice, so lots are drawn before it. An account's service takes the new records first. What
  // would cost more than there is fails. The answer always comes, here or later; what is seen and heard belongs there.
  static void deal(const base::Life& life, std::function<void()> change, std::function<void(bool made)> answer);
  // The same for what costs neither money nor stock. It needs nobody's answer: an account has it at once, too, and its
  // records go up with the next line.
  static void dealHere(const base::Life& life, std::function<void()> change, std::function<void(bool made)> answer);
  // Called within the change of a deal: the deal fails, because the player has already had what it gives.
  static void refuse();

  // Records, for the subjects of the profile. They are never altered in place, so code that has read one keeps it as it
  // was.
  static const base::Value& record(int key);
  static int modeKey(int key, int mode = curDifficultyMode()) {
    return mode == PLAYER_DIFFICULTY_MODE_BABY ? key : key + 100;
  }
  // The only way to change a record; it also saves it.
  static void change(int key, const std::function<void(base::Value& record)>& alter);
  // While one lives, nothing is won or spent: the game changes something by itself, as a heart that has grown back, or
  // the player only chooses, as a costume. Each device finds it again by itself, or nobody misses it. So it makes
  // nothing void that waits on another one for its upload.
  struct MinorChange {
    MinorChange() { ++alive; }
    ~MinorChange() { --alive; }
    MinorChange(const MinorChange&) = delete;
    inline static int alive = 0;
  };
  // What has changed. Nobody hears of a deal that is only being tried.
  template <class... Args>
  static void tell(core::Event<Args...> event, std::type_identity_t<Args>... args) {
    if (isHeard()) core::GlobalEventManager::dispatchEvent(event, args...);
  }

 private:
  friend class base::Object;
  static bool isHeard();
  void load(int difficultyMode, const std::string& accountName);
  void setMode(int requested, bool fresh);
  void startDay();
  void put(int key, base::Value value);
  void save(int key);
  static void setMoney(int key, int value, core::Event<> event);

  using Records = std::map<int, base::Value>;
  struct Deal {
    base::Life life;
    std::function<void()> change;
    std::function<void(bool)> answer;
    bool isHere = false;
    void tell(bool made) const;
  };
  static void add(Deal deal);
  void nextDeal();
  // The records as the deal would leave them; none when it fails.
  std::optional<Records> tried(const Deal& deal, std::int64_t second);
  void apply(const Deal& deal, std::int64_t second);

  struct Sounds {
    bool known = false;
    double bgVolume = 1, effectVolume = 1;
    base::Value record() const { return base::Value::record({{"bgVolume", bgVolume}, {"effectVolume", effectVolume}}); }
  };
  static Sounds sounds_;
  static void setVolume(double Sounds::* which, double value, core::Event<double> event);

  base::Ref<platform::Store> store_;
  Records records_;
  std::deque<Deal> deals_;  // deals that wait until the present one is over
  bool dealing_ = false;
  bool dealt_ = false;   // while a deal alters records: they are saved at its end
  bool trying_ = false;  // a deal is being tried on a copy of the records, so no events are sent
  bool refused_ = false;
};

}  // namespace profile
