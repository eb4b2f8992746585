#include "rules/profile/Player.h"

#include <stdexcept>

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "platform/files/CredentialStore.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Networks.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Session.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"

namespace profile {
namespace {

using base::Value;
using core::GlobalEventManager;
using platform::Store;

base::Ref<Player> player;

std::string name(int key) { return std::to_string(key); }
Value withTime(const Value& value) { return Value::list({value, Calendar::getServerTime()}); }

// Reads a record that was stored in the form that `withTime` returns. If it is damaged, removes it and returns none.
Value readRecord(Store& store, const RecordDefinition& row) {
  const Value& stored = store.get(name(row.key));
  Value record = stored.isList() ? row.convert(stored.at(0)) : Value();
  if (stored && !record) store.set(name(row.key), {});
  return record;
}

base::Ref<Store> localStore() { return Store::open(Player::DEFAULT_PLAYER_ACCOUNT_NAME); }

}  // namespace

// --- opening and closing ---

void Player::open(int difficultyMode, const std::string& accountName) {
  if (player) return;
  core::atGameEnd(&Player::destroy);
  player = base::make<Player>();  // set before `load`, which needs `player`
  player->load(difficultyMode, accountName);
  EnergyManager::getInstance().init();
}

Player* Player::getInstance() { return player.get(); }
bool Player::exists() { return bool(player); }
bool Player::isOnlineUser() { return player && player->isOnlineUser_; }

// A player may have accounts with the same name on several services. Each needs its own store. Otherwise, changes that
// wait for their upload to one service would look outdated to the other, and be discarded. The account that logs in
// first gets the store with the plain name.
//
// Each store contains the address of its service. Earlier versions only noted whether the service was on this device
// ("here") or not ("away"), and used this word in the name of a second store. The next account with this name that logs
// in to such a service takes over the store.
//
// If the service has a new address, it still knows the revision in the store. That is a random text, which no other
// service can know, except for a copy with the same data. Such a copy usually runs on this device, where somebody tries
// it out. So a service never counts as moved to this device, or away from it.
base::Ref<Store> Player::accountStore(const std::string& account, bool logsIn, const Value& revisions) {
  constexpr const char* kService = "service";
  const std::string& address = config::ConfigDynamic::GAME_SERVICE_URL;
  auto placeOf = [](const std::string& service) {
    return service == "here" || service.starts_with("http:") ? "here" : "away";
  };
  const std::string place = placeOf(address);
  std::string name = account;
  for (std::string_view reserved : {DEFAULT_PLAYER_ACCOUNT_NAME, DEFAULT_SYSTEM_CACHE_NAME})
    if (account.starts_with(reserved)) name += "+";
  base::Ref<Store> store;
  for (const std::string& candidate : {name, name + "+" + place, name + "+" + address}) {
    store = Store::open(candidate);
    const std::string service = store->get(kService).text(address),
                      revision = store->get(ACCOUNT_STORE_REVISION).text();
    const bool isKnown = !revision.empty() && std::ranges::any_of(revisions.items(), [&](const Value& known) {
      return known.text() == revision;
    });
    const bool hasMoved = isKnown && placeOf(service) == place;
    if (service == address || service == place || hasMoved) break;
  }
  if (logsIn) store->set(kService, address);
  return store;
}

void Player::destroy() {
  if (!player) return;
  auto waiting = std::move(player->deals_);
  player = nullptr;
  EnergyManager::getInstance().recycle();
  for (const Deal& deal : waiting) deal.notify(false);
  Session::end();
}

int Player::curDifficultyMode() { return std::max(toInt(record(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE)), 0); }

void Player::load(int difficultyMode, const std::string& accountName) {
  Store::BatchWrite batch;
  MinorChange change;
  isOnlineUser_ = !accountName.empty();
  store_ = isOnlineUser_ ? accountStore(accountName) : localStore();
  bool isNew = store_->storedSize() == 0;
  for (const RecordDefinition& row : PlayerInitData::records()) {
    Value& record = records_[row.key] = account() ? row.convert(account()->record(row.key)) : readRecord(*store_, row);
    if (record) continue;
    record = row.initial(false);
    if (row.isStoredAtStart && !account()) store_->set(name(row.key), withTime(record));
  }
  setMode(difficultyMode, isNew);
  updateAfterLoading();
}

// Keeps the stored difficulty mode, if there is one. Otherwise sets the requested one, but doesn't save it in a new
// local slot, since that player chooses a mode later.
void Player::setMode(int requested, bool isNew) {
  Value& mode = records_[STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE];
  if (toInt(mode) >= 0) return;
  mode = std::max(requested, 0);
  if (account() || !isNew) put(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, mode);
}

void Player::updateAfterLoading() {
  if (Statistics::getIsDifficultySelectorBought()) setLocalIsDifficultySelectorBought(true);
  Versus::wearDefaultShows();
  Versus::startWeek();
  Challenge::startWeek();
  Statistics::showHiddenNotices();
  if (!account()) return;
  // Another device may have uploaded the scores to the account, but not to the rankings.
  Versus::uploadScores();
  Challenge::uploadScore(Challenge::kOfferedMode);
}

int PlayerDataOnline::curDifficultyMode() const {
  Value mode = record(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE);
  return mode ? toInt(mode) : -1;
}

// --- records ---

Value Player::record(int key) {
  if (!player) return {};
  auto found = player->records_.find(key);
  return found == player->records_.end() ? Value() : found->second;
}

void Player::change(int key, const std::function<void(Value& record)>& alter) {
  if (!player) return;
  PlayerInitData::record(key);  // throws an exception if the record isn't defined, since it would be lost at a restart
  Value altered = record(key);
  alter(altered);
  player->put(key, std::move(altered));
}

void Player::put(int key, Value value) {
  records_[key] = std::move(value);
  if (!isChangingRecords_) save(key);
}

void Player::save(int key) {
  store_->set(name(key), withTime(records_[key]));
  if (account()) account()->save(key, records_[key]);
}

bool Player::canSend() { return player && !player->isTrial_; }

// --- deals ---

void Player::Deal::notify(bool made) const {
  if (answer && !life.over()) answer(made);
}

void Player::deal(const base::Life& life, std::function<void()> change, std::function<void(bool made)> answer) {
  add({life, std::move(change), std::move(answer)});
}
void Player::dealLocally(const base::Life& life, std::function<void()> change, std::function<void(bool made)> answer) {
  add({life, std::move(change), std::move(answer), true});
}

void Player::add(Deal deal) {
  if (!player) return deal.notify(false);
  if (player->isTrial_) throw std::logic_error("a deal can't begin another one, which would be made twice");
  player->deals_.push_back(std::move(deal));
  player->startNextDeal();
}

void Player::refuse() {
  if (player) player->isRefused_ = true;
}

// Starts the next deal, unless one is running. Deals run one at a time, so that each one knows how much money is left
// after the previous one.
void Player::startNextDeal() {
  if (isDealRunning_ || deals_.empty()) return;
  Deal deal = std::move(deals_.front());
  deals_.pop_front();
  isDealRunning_ = true;
  std::int64_t time = Calendar::getServerTime();
  const Records before = records_;
  auto changed = tryDeal(deal, time);
  auto finish = [deal, time, before, changed, profile = base::Weak<Player>(this)](bool made) {
    base::Ref<Player> owner(profile.get());
    if (!owner) return deal.notify(made);
    const bool isSame = owner->records_ == before;
    if (made && owner->applyDeal(deal, time) != changed && isSame)
      base::log("a deal has made other changes than in its trial; `change` must not modify captured variables");
    owner->isDealRunning_ = false;
    deal.notify(made);
    if (owner == player) owner->startNextDeal();
  };
  if (!changed || changed->empty() || !account() || deal.isLocal) return finish(changed.has_value());
  account()->saveBatch(*changed, [finish, wait = ui().waiting("")](bool taken) { finish(taken); });
}

static void removeUnchanged(std::map<int, Value>& records, std::map<int, Value>& others) {
  std::erase_if(records, [&](const auto& record) { return record.second == others[record.first]; });
}

std::optional<Player::Records> Player::tryDeal(const Deal& deal, std::int64_t time) {
  Calendar::FrozenTime now(time);
  Records altered = records_;
  isChangingRecords_ = isTrial_ = true;
  bool isValid = isRefused_ = false;
  base::guarded("deal", [&] {
    deal.change();
    isValid = !isRefused_ && std::min({gold(), diamond(), gifts()}) >= 0;
  });
  isChangingRecords_ = isTrial_ = false;
  std::swap(records_, altered);
  if (!isValid) return {};
  removeUnchanged(altered, records_);
  return altered;
}

// Makes the changes of a deal that has been accepted. They are made again, not copied from the trial, since the records
// may have changed in between.
Player::Records Player::applyDeal(const Deal& deal, std::int64_t time) {
  Calendar::FrozenTime then(time);
  Store::BatchWrite batch;
  Records before = records_;
  isChangingRecords_ = true;
  base::guarded("deal", deal.change);
  isChangingRecords_ = false;
  Records changed = records_;
  removeUnchanged(changed, before);
  std::optional<MinorChange> minorChange;
  // The service has already accepted these records, so saving them must not count as further playing.
  if (account() && !deal.isLocal) minorChange.emplace();
  for (const auto& [key, record] : changed) save(key);
  return changed;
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

void Player::setVolume(double Sounds::* which, double value, core::Event<double> event) {
  if (!sounds_.isLoaded) return;
  sounds_.*which = value;
  setSetting(STORAGE_KEY_TYPE_SOUND, sounds_.record());
  base::log("volume : {}", value);
  GlobalEventManager::dispatchEvent(event, value);
}

std::string Player::localLanguageInfo() { return setting(STORAGE_KEY_TYPE_LANGUAGE).text(); }
void Player::setLocalLanguageInfo(const std::string& code) { setSetting(STORAGE_KEY_TYPE_LANGUAGE, code); }
Network Player::localLastLoginType() { return Network(setting(STORAGE_KEY_TYPE_LAST_LOGIN_TYPE).integer(SNS_LOCAL)); }
void Player::setLocalLastLoginType(Network network) { setSetting(STORAGE_KEY_TYPE_LAST_LOGIN_TYPE, int(network)); }
std::string Player::localLastOnlineUserInfo() { return setting(STORAGE_KEY_TYPE_LAST_ONLINE_USER_NAME).text(); }
void Player::setLocalLastOnlineUserInfo(const std::string& user) {
  setSetting(STORAGE_KEY_TYPE_LAST_ONLINE_USER_NAME, user);
}
std::string Player::localLastNickname() { return setting(STORAGE_KEY_TYPE_LAST_NICKNAME).text(); }
void Player::setLocalLastNickname(const std::string& name) { setSetting(STORAGE_KEY_TYPE_LAST_NICKNAME, name); }
bool Player::localIsDifficultySelectorBought() {
  return setting(STORAGE_KEY_TYPE_IS_DIFFICULTY_SELECTOR_BOUGHT).boolean();
}
void Player::setLocalIsDifficultySelectorBought(bool bought) {
  setSetting(STORAGE_KEY_TYPE_IS_DIFFICULTY_SELECTOR_BOUGHT, bought);
}
bool Player::canChooseDifficulty() {
  return config::ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION || localIsDifficultySelectorBought();
}

std::string Player::localLastOnlineUserPassword() {
  // Older versions stored the password among the other settings.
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

static Value localRecord(int key) { return readRecord(*localStore(), PlayerInitData::record(key)); }

bool Player::localIsNew() { return localStore()->storedSize() == 0; }
void Player::clearLocal() { localStore()->removeAll(); }

int Player::localCurDifficultyMode() {
  Value mode = localRecord(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE);
  return mode ? toInt(mode) : -1;
}
void Player::setLocalCurDifficultyMode(int mode) {
  localStore()->set(name(STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE), withTime(mode));
}

static Value localModeRecord(int key) {
  Value record;
  if (Player::localCurDifficultyMode() == Player::PLAYER_DIFFICULTY_MODE_MUSTACHE) record = localRecord(key + 100);
  if (!record) record = localRecord(key);
  return record ? record : PlayerInitData::record(key).initial(false);
}
int Player::localGold() { return toInt(localModeRecord(STORAGE_KEY_TYPE_GOLD)); }
Value Player::localLevelInfos() { return localModeRecord(STORAGE_KEY_TYPE_LEVELINFOS); }

// --- currencies ---

int Player::curDifficultyModeGoldKey() { return player ? modeKey(STORAGE_KEY_TYPE_GOLD) : STORAGE_KEY_TYPE_GOLD + 100; }
int Player::gold() { return toInt(record(modeKey(STORAGE_KEY_TYPE_GOLD))); }
int Player::diamond() { return toInt(record(STORAGE_KEY_TYPE_DIAMOND)); }
int Player::gifts() { return toInt(record(STORAGE_KEY_TYPE_GIFTS)); }

// Amounts can't fall below 0, except during the trial of a deal, which fails then.
void Player::setMoney(int key, int value, core::Event<> event) {
  change(key, [&](Value& money) { money = player->isTrial_ ? value : std::max(value, 0); });
  send(event);
}
void Player::setGold(int value) { setMoney(modeKey(STORAGE_KEY_TYPE_GOLD), value, EVENT_PLAYER_GOLD_CHANGED); }
void Player::setDiamond(int value) { setMoney(STORAGE_KEY_TYPE_DIAMOND, value, EVENT_PLAYER_DIAMOND_CHANGED); }
void Player::setGifts(int value) { setMoney(STORAGE_KEY_TYPE_GIFTS, value, EVENT_PLAYER_GIFTS_CHANGED); }
void Player::addGold(int value) { setGold(base::addSaturating(gold(), value)); }
void Player::addDiamond(int value) { setDiamond(base::addSaturating(diamond(), value)); }
void Player::addGifts(int value) { setGifts(base::addSaturating(gifts(), value)); }

// --- guide and orders ---

int Player::playerGuide() { return player ? toInt(record(STORAGE_KEY_TYPE_PLAYERGUIDE)) : -1; }
void Player::setPlayerGuide(int status) {
  change(STORAGE_KEY_TYPE_PLAYERGUIDE, [&](Value& guide) { guide = status; });
}
std::string Player::storeInfo() { return record(STORAGE_KEY_TYPE_RECHARGE_STORE).text(); }
void Player::setStoreInfo(const std::string& orders) {
  change(STORAGE_KEY_TYPE_RECHARGE_STORE, [&](Value& all) { all = orders; });
}

// --- names of social users ---

static std::string_view suffix(Network network) {
  if (network == SNS_AUTO_LOGIN) return "_device";
  return network >= 0 && network < kNetworkCount ? kNetworkNames[network].accountSuffix : "";
}

std::string Player::transformSocialPlatformUserID(const std::string& userId, Network network) {
  std::string_view end = suffix(network);
  return userId.find(end) == userId.npos ? userId + std::string(end) : userId;
}

std::string Player::splitSocialPlatformUserID(const std::string& accountName, Network network) {
  std::string_view end = network == SNS_AUTO_LOGIN ? "" : suffix(network);
  return end.empty() ? "" : accountName.substr(0, accountName.find(end));
}

}  // namespace profile
