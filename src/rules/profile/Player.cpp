#include "rules/profile/Player.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/core/GlobalEventManager.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/PlayerDifficultyMode.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Shown.h"

namespace profile {
namespace {

using base::Value;
using core::GlobalEventManager;
using platform::Store;
using Type = Value::Type;

base::Ref<Player> player;

// How each record begins, and whether that is written at once. What is stored in another form counts as missing.
struct Row {
  int key;
  Type type;
  Value (*initial)();
  bool written = true;
};
using Init = PlayerInitData;
constexpr Row kRecords[] = {
    {Player::STORAGE_KEY_TYPE_GOLD, Type::Integer, [] { return Value(Init::initDefaultGold()); }},
    {Player::STORAGE_KEY_TYPE_GOLD + 100, Type::Integer, [] { return Value(Init::initDefaultGold()); }},
    {Player::STORAGE_KEY_TYPE_DIAMOND, Type::Integer, [] { return Value(Init::initDefaultDiamond()); }},
    {Player::STORAGE_KEY_TYPE_PLAYERGUIDE, Type::Integer, [] { return Value(-1); }, false},
    {Player::STORAGE_KEY_TYPE_LEVELINFOS, Type::Record, Init::initDefaultLevelInfos},
    {Player::STORAGE_KEY_TYPE_LEVELINFOS + 100, Type::Record, Init::initDefaultLevelInfos},
    {Player::STORAGE_KEY_TYPE_ITEMINFOS, Type::Record, Init::initDefaultItems},
    {Player::STORAGE_KEY_TYPE_TECHINFOS, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_TECHINFOS + 100, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_SCENE_HELP, Type::Record, Init::initDefaultHelpInfos},
    {Player::STORAGE_KEY_TYPE_VS_OPEN, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_TODAY_AWARD_GET, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_TODAY_SHARE, Type::Record, Init::initDefaultTodayShareInfos},
    {Player::STORAGE_KEY_TYPE_ACHIEVEMENT, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_STATIS_INFOS, Type::Record, Init::emptyRecord},
    {Player::STORAGE_KEY_TYPE_PVPINFOS, Type::Record, Init::initDefaultPVPInfos},
    {Player::STORAGE_KEY_TYPE_GIFTS, Type::Integer, [] { return Value(0); }, false},
    {Player::STORAGE_KEY_TYPE_RECHARGE_STORE, Type::Text, [] { return Value(""); }, false},
};

std::string name(int key) { return std::to_string(key); }
Value sealed(const Value& value) { return Value::list({value.copy(), Calendar::getServerTime()}); }

// The record in its envelope; none, and the entry gone, when it is something else.
Value opened(Store& store, int key, Type type) {
  const Value& stored = store.get(name(key));
  const Value& inner = stored.at(0);
  if (stored.isList() && (inner.type() == type || (type == Type::Integer && inner.isNumber()))) return inner.copy();
  if (stored) store.set(name(key), {});
  return {};
}

// An account may be called anything, but never gets the place of the local slot or of the device's settings.
std::string storeName(const std::string& account) {
  if (account.empty()) return Player::DEFAULT_PLAYER_ACCOUNT_NAME;
  for (std::string_view reserved : {Player::DEFAULT_PLAYER_ACCOUNT_NAME, Player::DEFAULT_SYSTEM_CACHE_NAME})
    if (Player::isOnlineUser && account.starts_with(reserved)) return account + "+";
  return account;
}

Value localRecord(int key, Type type) { return opened(*Store::open(Player::DEFAULT_PLAYER_ACCOUNT_NAME), key, type); }

}  // namespace

// --- life ---

Player* Player::getInstance(int difficultyMode, const std::string& accountName) {
  if (!player) {
    player = base::make<Player>();  // before its records: loading them asks for the profile
    player->load(difficultyMode, accountName);
    EnergyManager::getInstance().init();
  }
  return player.get();
}

bool Player::exists() { return bool(player); }

void Player::destroy() {
  if (!player) return;
  player = nullptr;
  isOnlineUser = false;
  EnergyManager::getInstance().recycle();
}

int Player::curDifficultyMode() { return player ? std::max(player->difficultyMode_, 0) : 0; }

void Player::load(int difficultyMode, const std::string& accountName) {
  Store::Together together;
  store_ = Store::open(storeName(accountName));
  difficultyMode_ = std::max(difficultyMode, 0);
  if (isOnlineUser && onlineUserData) {
    if (onlineUserData->curDifficultyMode() >= 0)
      difficultyMode_ = onlineUserData->curDifficultyMode();
    else  // the account's own saves need a mode
      onlineUserData->save(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, difficultyMode_, true);
    for (const Row& row : kRecords) {
      Value record = onlineUserData->record(row.key);
      records_[row.key] = record.type() == row.type ? record : row.initial();
    }
  } else {
    bool fresh = store_->storedSize() == 0;
    Value mode = opened(*store_, STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, Type::Integer);
    if (mode)
      difficultyMode_ = int(mode.integer());
    else if (!fresh)
      store_->set(name(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE), sealed(difficultyMode_));
    for (const Row& row : kRecords) {
      Value& record = records_[row.key] = opened(*store_, row.key, row.type);
      if (record) continue;
      record = row.initial();
      if (row.written) store_->set(name(row.key), sealed(record));
    }
  }
  PlayerDifficultyMode::resetGameDifficulty();
  startDay();
}

// --- records ---

Value Player::record(int key) { return player ? player->records_[key] : Value(); }

void Player::save(int key, bool online) {
  if (!player) return;
  const Value& record = player->records_[key];
  player->store_->set(name(key), sealed(record));
  if (isOnlineUser && onlineUserData) onlineUserData->save(key, record, online);
}

void Player::put(int key, Value value, bool online) {
  if (!player) return;
  player->records_[key] = std::move(value);
  save(key, online);
}

void Player::setField(int key, const char* field, Value value) {
  if (!player) return;
  player->records_[key].set(field, std::move(value));
  save(key);
}

bool Player::has(int key, int id) { return record(key).has(name(id)); }

void Player::meet(int key, int id) {
  if (player && !has(key, id)) setField(key, name(id).c_str(), id);
}

// --- the device's own settings ---

static base::Ref<Store> systemStore() { return Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME); }
static const Value& setting(int key) { return systemStore()->get(name(key)); }
static void setSetting(int key, const Value& value) { systemStore()->set(name(key), value); }

Player::Sounds Player::sounds_;

void Player::initCommonSystemInfo(std::optional<bool> deviceSound) {
  const Value& stored = setting(STORAGE_KEY_TYPE_SOUND);
  sounds_ = {true, stored["bgVolume"].real(1), stored["effectVolume"].real(1)};
  if (!stored.isRecord()) setSetting(STORAGE_KEY_TYPE_SOUND, sounds_.record());
  if (!deviceSound) return;
  setBgMusicVolume(*deviceSound);
  setEffectMusicVolume(*deviceSound);
}

void Player::setVolume(double Sounds::*which, double value, core::Event event) {
  if (!sounds_.known) return;
  sounds_.*which = value;
  setSetting(STORAGE_KEY_TYPE_SOUND, sounds_.record());
  base::log("volume : {}", value);
  GlobalEventManager::dispatchEvent(event, value);
}

std::string Player::localLanguageInfo() { return setting(STORAGE_KEY_TYPE_LANGUAGE).text(); }
void Player::setLocalLanguageInfo(const std::string& code) { setSetting(STORAGE_KEY_TYPE_LANGUAGE, code); }
int Player::localLastLoginType() { return int(setting(STORAGE_KEY_TYPE_LAST_LOGIN_TYPE).integer(-1)); }
void Player::setLocalLastLoginType(int type) { setSetting(STORAGE_KEY_TYPE_LAST_LOGIN_TYPE, type); }
std::string Player::localLastOnlineUserInfo() { return setting(STORAGE_KEY_TYPE_LAST_ONLINE_USER_NAME).text(); }
void Player::setLocalLastOnlineUserInfo(const std::string& user) {
  setSetting(STORAGE_KEY_TYPE_LAST_ONLINE_USER_NAME, user);
}
bool Player::localIsDifficultySelectorBought() {
  return setting(STORAGE_KEY_TYPE_IS_DIFFICULTY_SELECTOR_BOUGHT).boolean();
}
void Player::setLocalIsDifficultySelectorBought(bool bought) {
  setSetting(STORAGE_KEY_TYPE_IS_DIFFICULTY_SELECTOR_BOUGHT, bought);
}

std::string Player::localLastOnlineUserPassword() {
  // Older installations kept it in the clear.
  if (std::string old = setting(STORAGE_KEY_TYPE_LAST_ONLINE_USER_PASSWORD).text(); !old.empty())
    setLocalLastOnlineUserPassword(old);
  return platform::CredentialStore::read();
}
void Player::setLocalLastOnlineUserPassword(const std::string& password) {
  platform::CredentialStore::write(password);
  if (!setting(STORAGE_KEY_TYPE_LAST_ONLINE_USER_PASSWORD)) return;
  setSetting(STORAGE_KEY_TYPE_LAST_ONLINE_USER_PASSWORD, {});
  Store::writePending();
}

// --- the local slot ---

bool Player::localIsNew() { return Store::open(DEFAULT_PLAYER_ACCOUNT_NAME)->storedSize() == 0; }
void Player::clearLocal() { Store::open(DEFAULT_PLAYER_ACCOUNT_NAME)->empty(); }

int Player::localCurDifficultyMode() {
  return int(localRecord(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, Type::Integer).integer(-1));
}
void Player::setLocalCurDifficultyMode(int mode) {
  Store::open(DEFAULT_PLAYER_ACCOUNT_NAME)->set(name(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE), sealed(mode));
}

static Value localOfMode(int key, Type type) {
  Value record;
  if (Player::localCurDifficultyMode() == Player::PLAYER_DIFFICULTY_MODE_BIG_MAN) record = localRecord(key + 100, type);
  return record ? record : localRecord(key, type);
}
int Player::localGold() {
  return int(localOfMode(STORAGE_KEY_TYPE_GOLD, Type::Integer).integer(PlayerInitData::initDefaultGold()));
}
Value Player::localLevelInfos() {
  Value levels = localOfMode(STORAGE_KEY_TYPE_LEVELINFOS, Type::Record);
  return levels ? levels : PlayerInitData::initDefaultLevelInfos();
}

// --- currencies ---

static void changed(core::Event event) {
  if (Player::exists()) GlobalEventManager::dispatchEvent(event);
}

int Player::curDifficultyModeGoldKey() { return player ? modeKey(STORAGE_KEY_TYPE_GOLD) : STORAGE_KEY_TYPE_GOLD + 100; }
int Player::gold() { return int(record(modeKey(STORAGE_KEY_TYPE_GOLD)).integer()); }
int Player::diamond() { return int(record(STORAGE_KEY_TYPE_DIAMOND).integer()); }
int Player::gifts() { return int(record(STORAGE_KEY_TYPE_GIFTS).integer()); }

void Player::setGold(int value, bool online) {
  put(modeKey(STORAGE_KEY_TYPE_GOLD), value, online);
  changed(EVENT_PLAYER_GOLD_CHANGED);
}
void Player::setDiamond(int value, bool online) {
  put(STORAGE_KEY_TYPE_DIAMOND, value, online);
  changed(EVENT_PLAYER_DIAMOND_CHANGED);
}
void Player::setGifts(int value, bool online) {
  put(STORAGE_KEY_TYPE_GIFTS, value, online);
  changed(EVENT_PLAYER_GIFTS_CHANGED);
}

void Player::payDiamonds(int price, int reason, int item) {
  Store::Together together;
  setDiamond(diamond() - price);
  shown().flyCost(12, price);
  addElixirConsumeStatis(price);
  addElixirConsumeDateStatis(price, reason);
  addItemPurchasedStatis(item);
}

// --- friends ---

static std::string_view suffix(int platform) {
  constexpr std::string_view kSuffixes[] = {"_facebook", "_twitter", "_google", "_tango", "_naver", "_1mobile"};
  if (platform == 100) return "_device";
  return platform >= 0 && platform < int(std::size(kSuffixes)) ? kSuffixes[platform] : "";
}

std::string Player::transformSocialPlatformUserID(const std::string& userId, int platform) {
  std::string_view end = suffix(platform);
  return userId.find(end) == userId.npos ? userId + std::string(end) : userId;
}

std::string Player::spliteSocialPlatformUserID(const std::string& accountName, int platform) {
  std::string_view end = platform == 100 ? "" : suffix(platform);
  return end.empty() ? "" : accountName.substr(0, accountName.find(end));
}

bool Player::isTodayAwardGeted(const std::string& friendId) {
  Value taken = record(STORAGE_KEY_TYPE_TODAY_AWARD_GET);
  if (!taken.has(friendId)) return false;
  if (taken[friendId].text() == Calendar::dateText()) return true;
  taken.remove(friendId);
  save(STORAGE_KEY_TYPE_TODAY_AWARD_GET);
  return false;
}
void Player::setTodayAwardGetedInfo(const std::string& friendId) {
  setField(STORAGE_KEY_TYPE_TODAY_AWARD_GET, friendId.c_str(), Calendar::dateText());
}

// --- items ---

Value Player::itemInfos() { return record(STORAGE_KEY_TYPE_ITEMINFOS); }
int Player::getItemCount(int item) { return int(itemInfos()[name(item)].integer()); }

void Player::addItem(int item, int count, bool online) {
  if (!player) return;
  itemInfos().set(name(item), base::addSaturating(getItemCount(item), count));
  save(STORAGE_KEY_TYPE_ITEMINFOS, online);
  GlobalEventManager::dispatchEvent(EVENT_ITEM_COUNT_CHANGED, item);
}

void Player::useItem(int item, int count, bool counted) {
  int held = getItemCount(item);
  if (held <= 0) return;
  Value items = itemInfos();
  int used = std::min(held, count);
  Store::Together together;
  if (used < held)
    items.set(name(item), held - used);
  else
    items.remove(name(item));
  if (counted) addItemUsedStatis(item, used);
  GlobalEventManager::dispatchEvent(EVENT_ITEM_COUNT_CHANGED, item);
  save(STORAGE_KEY_TYPE_ITEMINFOS);
}

// --- help, guide, orders ---

std::vector<int> Player::getOpenHelpArr() {
  std::vector<int> pages;
  for (const Value& page : record(STORAGE_KEY_TYPE_SCENE_HELP)["0"].items()) pages.push_back(int(page.integer()));
  return pages;
}

bool Player::isHelpOpen(int page) {
  auto pages = getOpenHelpArr();
  return std::find(pages.begin(), pages.end(), page) != pages.end();
}

void Player::openHelp(int page) {
  if (!player || isHelpOpen(page)) return;
  auto pages = getOpenHelpArr();
  pages.push_back(page);
  std::sort(pages.begin(), pages.end(), [](int a, int b) { return name(a) < name(b); });  // as texts: 10 before 2
  setField(STORAGE_KEY_TYPE_SCENE_HELP, "0", Value::list({pages.begin(), pages.end()}));
}

int Player::playerGuide() { return int(record(STORAGE_KEY_TYPE_PLAYERGUIDE).integer(-1)); }
void Player::setPlayerGuide(int status) { put(STORAGE_KEY_TYPE_PLAYERGUIDE, status); }
std::string Player::storeInfo() { return record(STORAGE_KEY_TYPE_RECHARGE_STORE).text(); }
void Player::setStoreInfo(const std::string& orders) { put(STORAGE_KEY_TYPE_RECHARGE_STORE, orders); }

}  // namespace profile
