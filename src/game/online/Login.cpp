#include "game/online/Login.h"

#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Layers.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/online/DeviceAccount.h"
#include "game/scenes/Services.h"
#include "game/scenes/Switch.h"
#include "platform/app/App.h"
#include "platform/files/CredentialStore.h"
#include "rules/online/OnlineProfile.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/Player.h"

namespace online {
namespace {

using base::Value;
using config::Config, config::ConfigDynamic;
using core::GlobalEventManager;
using forms::FormConfirm, forms::LoadingAction;
using profile::Player, profile::Network, profile::SNS_LOCAL;
using texts::Text;

bool isLoggingIn = false;
bool hasLoggedOut = false;  // the player has logged out, and hasn't logged in again
// The service or a lost connection has ended the session. The player must log in by hand then: if two devices logged in
// to the same account automatically, they would end each other's sessions forever.
bool isSessionLost = false;
bool isPasswordRefused = false;    // the service has refused the stored password
std::string passwordBeforeLogout;  // the stored password that `logout` has deleted; `rememberAccount` restores it

Client& client() { return Client::getInstance(); }
OnlineProfile* onlineProfile() { return dynamic_cast<OnlineProfile*>(Player::onlineUserData.get()); }

// Shows the error message that the service has sent, or else that the connection has failed.
void showLoginError(const Value& reply) {
  forms::toast(reply["result"].text(Text::TEXT_REGISTER_FAILED_FOR_NETWORK_CONNECTION_ERROR));
}

// Identifies this device to the service. The name is stored in the player's folder, so a machine with two such folders
// counts as two devices.
std::string deviceName() {
  constexpr const char* kKey = "storage";
  auto store = platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME);
  if (!store->get(kKey)) store->set(kKey, randomId());
  return store->get(kKey).text();
}

void forgetAccount() {
  passwordBeforeLogout.clear();
  if (auto account = std::exchange(Player::onlineUserData, nullptr)) account->clear();
  GlobalEventManager::dispatchEvent(profile::kDisconnected);
}

// --- logging in ---

void sendLogin(const LoginRequest& request, const Client::Callback& callback) {
  const auto& [kind, name, password, inviteCode, nickname, updatesNickname, network, showsSuccess] = request;
  if (kind == LoginRequest::Existing) return client().login(name, password, callback);
  if (kind == LoginRequest::New) return client().registerAccount(name, password, "", nickname, inviteCode, callback);
  std::optional<std::string> typedCode = scenes::services().showInviteCode();
  auto login = [=](const std::string& code, const Client::Callback& done) {
    client().autologin(name, password, "", nickname, code, done);
  };
  // The code may come from the link that started the game, instead of an input field. Then the player can't correct it,
  // so if it is invalid, log in without a code.
  auto retryWithoutCode = [=](int code, const Value& reply) {
    if (!typedCode && reply["reason"].text() == "BAD_INVITE_CODE") return login("", callback);
    callback(code, reply);
  };
  login(typedCode.value_or(inviteCode), {base::Scope::program(), retryWithoutCode});
}

// Stored passwords begin with the address of the service that they belong to. They are never sent to another service.
std::string passwordPrefix() { return ConfigDynamic::GAME_SERVICE_URL + " "; }

void storeLogin(const LoginRequest& request) {
  Login::rememberAccount();
  Player::setLocalLastNickname(Player::onlineUserData->nickName());
  bool isTyped = request.network == SNS_LOCAL && !Login::isDeviceAccountRemembered();
  bool storesPassword = ConfigDynamic::SAVE_LAST_ONLINE_USER_PASSWORD && isTyped;
  Player::setLocalLastOnlineUserPassword(storesPassword ? passwordPrefix() + request.password : "");
  isSessionLost = hasLoggedOut = isPasswordRefused = false;
}

void reportLogin(const LoginRequest& request, const profile::PlayerDataOnline& account) {
  profile::externalServices().track->trackEvent(
      request.kind == LoginRequest::Existing ? "login" : "register", account.accountName(), "");
  if (request.kind != LoginRequest::New)
    profile::externalServices().statis->setAccount(account.accountName(), account.nickName());
}

void setNickname(OnlineProfile& account, const std::string& nickname) {
  account.setNickName(nickname);
  Player::setLocalLastNickname(nickname);
}

// The new nickname is shown immediately, and saved in the background. The login doesn't wait for that.
void updateNickname(const base::Ref<OnlineProfile>& account, const std::string& nickname) {
  if (nickname.empty() || nickname == account->nickName()) return;
  setNickname(*account, nickname);
  auto handleReply = [=](int code, const Value& reply) {
    if (code > 0) setNickname(*account, reply["account_info"]["nickname"].text(nickname));
  };
  client().saveAccountInfo(std::nullopt, nickname, {base::Scope::program(), handleReply});
}

// Tells the player that changes from this device were discarded. The message waits for the menu, since the title screen
// closes right after the login.
void showDiscardedChanges(const base::Ref<OnlineProfile>& account) {
  core::FuncOrderManager::push([owner = base::Weak<OnlineProfile>(account.get())](const auto& next) {
    if (!owner || Player::account() != owner.get()) return next();
    auto read = [owner, next] {
      if (owner) owner->clearDiscardNotice();
      next();
    };
    FormConfirm::show(Text::TEXT_ONLINE_PLAYED_ELSEWHERE, {.yes = read, .no = read, .needBtnCancel = false});
  });
}

void loadProfile(const LoginRequest& request, const Value& reply, const std::function<void(int)>& callback) {
  auto account = base::make<OnlineProfile>(&client(), reply, request.network);
  account->load([=](bool good) {
    if (!good) {
      account->clear();
      client().logout({});
      client().forgetSession();
      forms::toast(Text::TEXT_ONLINE_USER_DATA_INIT_FAILED);
      return callback(0);
    }
    Player::onlineUserData = account;
    storeLogin(request);
    if (request.updatesNickname) updateNickname(account, request.nickname);
    if (account->hasDiscardedProgress()) showDiscardedChanges(account);
    reportLogin(request, *account);
    GlobalEventManager::dispatchEvent(profile::kConnected);
    callback(std::max(profile::toInt(reply["game_info"]["login_total"]), 1));
  });
}

// --- logging out ---

void goToTitle() {
  if (Player::exists()) return scenes::exitGameView({.covered = forgetAccount});
  forgetAccount();
  for (forms::Layer layer : {forms::Layer::Form, forms::Layer::Tips, forms::Layer::Effect}) forms::Layers::empty(layer);
}

void handleLostSession(const std::string& message, FormConfirm::Type type) {
  if (!Player::onlineUserData) return;
  isSessionLost = true;
  if (Player::isGuest()) {  // a guest's game doesn't need the account, so it goes on
    forgetAccount();
    return forms::toast(message);
  }
  constexpr int kWaitMs = 100;
  // Input is off while a curtain is closed or a versus match shows its result. The question waits until the player can
  // answer it.
  core::Util::waitDo(
      base::Scope::program(), kWaitMs, [] { return platform::Stage::current()->input(); },
      [=] {
        if (!isSessionLost || !Player::onlineUserData) return;
        if (auto* scene = scenes::current()) scene->interrupted();
        FormConfirm::show(message, {.yes = goToTitle, .no = goToTitle, .type = type, .needBtnCancel = false});
      });
}

void end() {
  isLoggingIn = isSessionLost = hasLoggedOut = isPasswordRefused = false;
  if (auto* account = onlineProfile()) {
    account->clear();
    Player::onlineUserData = nullptr;
  }
}

}  // namespace

void Login::begin() {
  const base::Life& program = base::Scope::program();
  client().initClient(Config::PLATFORM_TERMINAL, Config::CLIENT_TERMINAL, deviceName());
  client().requestConfig(
      int(ConfigDynamic::CLIENT_REQUEST_ERROR_COUNT_LIMIT), int(ConfigDynamic::CLIENT_REQUEST_RETRY_LIMIT),
      ConfigDynamic::CLIENT_REQUEST_RETRY_TIME);
  client().heartbeatConfig(ConfigDynamic::CLIENT_HEARTBEAT_TIME, ConfigDynamic::CLIENT_HEARTBEAT_AUTO_LOGOUT);
  client().isBattle = [] { return scenes::destination() == scenes::Switch::ToBattle; };
  auto loggedOut = [](bool isLoggedInElsewhere) {
    handleLostSession(
        isLoggedInElsewhere ? Text::TEXT_ONLINE_OTHER_DEVICE_LOGOUT
                            : Text::TEXT_ONLINE_HEART_BEAT_FAILED_LOGOUT_WARNING,
        FormConfirm::Type::LoggedOut);
  };
  client().loggedOut().add({program, loggedOut});
  GlobalEventManager::add(
      &client(), OnlineProfile::SYNC_SAVE_FAILED_LOGOUT,
      {program, [](const std::string& message) { handleLostSession(message, FormConfirm::Type::NotSaved); }});
  platform::App::deactivated().add({program, [] { saveAll({}); }});
  platform::App::beforeExit([](auto done) {
    // time for sending the last messages to a versus room
    constexpr double kSendingTimeMs = 60;
    if (auto* scene = scenes::current()) scene->leaving();  // this also saves the statistics of a battle
    if (!client().isLogin()) return saveAll(std::move(done));
    core::Util::callFunctionDelay(base::Scope::program(), kSendingTimeMs, [done] { saveAll(done); });
  });
  core::gameEnds().add({program, end});
}

void Login::login(const LoginRequest& request, Callback callback) {
  if (std::exchange(isLoggingIn, true)) return callback(0);
  auto ended = [callback, wait = LoadingAction::start(0, Text::TEXT_LOGINING_LOADING_TIPS)](int logins) {
    isLoggingIn = false;
    wait.end();
    callback(logins);
  };
  auto handleReply = [=](int code, const Value& reply) {
    if (code > 0 && client().isLogin()) {
      if (request.showsSuccess) forms::toast(Text::TEXT_ONLINE_USER_LOGIN_SUCCESS);
      return loadProfile(request, reply, ended);
    }
    // When registering, this code has other reasons, such as that the name is taken.
    bool isPasswordWrong = code == Client::REQUEST_RESULT_LOGIC_ERROR && request.kind == LoginRequest::Existing;
    bool isStored = request.name == Player::localLastOnlineUserInfo() && request.password == Login::storedPassword();
    isPasswordRefused |= isPasswordWrong && isStored;
    showLoginError(reply);
    ended(0);
  };
  auto next = [=] {
    if (Player::onlineUserData) {  // the player is still logged in to an account
      client().logout({});
      client().forgetSession();
      forgetAccount();
    }
    sendLogin(request, {base::Scope::program(), handleReply});
  };
  saveAll(next);
}

void Login::loginByDevice(const std::string& inviteCode, Callback callback) {
  // If the disk is full, the new account's secret would be lost, and with it the way back into the account.
  if (!isDeviceAccountRemembered() && !platform::Store::canSave()) {
    forms::toast(Text::TEXT_DEVICE_FULL);
    return callback(0);
  }
  login(
      {.kind = LoginRequest::ExistingOrNew,
       .name = DeviceAccount::name(),
       .password = DeviceAccount::password(),
       .inviteCode = inviteCode,
       .showsSuccess = false},
      std::move(callback));
}

bool Login::isDeviceAccountRemembered() { return Player::localLastOnlineUserInfo() == DeviceAccount::name(); }

bool Login::isAnyAccountKnown() { return !Player::localLastOnlineUserInfo().empty() || DeviceAccount::hasPlayed(); }

std::string Login::storedPassword() {
  if (!ConfigDynamic::SAVE_LAST_ONLINE_USER_PASSWORD || isPasswordRefused) return "";
  const std::string password = Player::localLastOnlineUserPassword();
  return password.starts_with(passwordPrefix()) ? password.substr(passwordPrefix().size()) : "";
}

// Whether an automatic login is possible now. It isn't while a player is logged in or playing, while a form is open,
// without a connection, or after the service has ended a session.
static bool canLoginAutomatically() {
  bool isFree = !Player::onlineUserData && !Player::exists() && !isSessionLost && !isLoggingIn;
  return isFree && client().networkConnected() && forms::Layers::isEmpty(forms::Layer::Form);
}

// Logs in to the last account, or opens the login form.
static void loginToLastAccount() {
  // While the client is still testing the network, wait for the result and call this function again. If the player has
  // started a game by then, it does nothing.
  if (!client().initialized()) {
    client().networkTested().add({base::Scope::program(), &loginToLastAccount});
    return;
  }
  if (!client().networkConnected() && !Player::exists() && !Player::localLastOnlineUserInfo().empty())
    forms::toast(Text::TEXT_NO_NETWORK_WARNING);  // explains why the player's online game can't be opened
  if (!canLoginAutomatically()) return;
  Network network = Player::localLastLoginType();
  if (network >= 0 && network < profile::kNetworkCount) return scenes::services().login(network);
  if (network != SNS_LOCAL) return;
  if (Login::isDeviceAccountRemembered()) return Login::loginByDevice("", [](int) {});
  LoginRequest request{
      .name = Player::localLastOnlineUserInfo(), .password = Login::storedPassword(), .showsSuccess = false};
  if (!request.name.empty() && !request.password.empty())
    return Login::login(request, [](int) {
      if (isPasswordRefused) loginToLastAccount();  // this time it opens the login form
    });
  // The player may have opened a form that is still loading, or be about to begin a game as a guest.
  bool isBusy = LoadingAction::isUp() || FormConfirm::isOpen(FormConfirm::Type::GuestGame);
  // A player who has just logged out isn't asked to log in again.
  if (!hasLoggedOut && !isBusy) scenes::services().openLogin(0);
}

void Login::loginAutomatically() {
  constexpr int kIntervalMs = 100;
  constexpr double kMaxWaitMs = 3000;  // a keyring can hang
  core::Util::waitDo(
      base::Scope::program(), kIntervalMs, &platform::CredentialStore::isLoaded, &loginToLastAccount, kMaxWaitMs,
      &loginToLastAccount);
}

void Login::logout(std::function<void()> loggedOut) {
  // Forget the account first: even if logging out fails below, the next start must not log in automatically.
  if (std::string password = Player::localLastOnlineUserPassword(); !password.empty()) passwordBeforeLogout = password;
  Player::setLocalLastOnlineUserPassword("");
  if (isDeviceAccountRemembered()) Player::setLocalLastOnlineUserInfo("");
  Player::setLocalLastLoginType(SNS_LOCAL);
  auto logOut = [=, wait = LoadingAction::start(0)] {
    auto handleReply = [=](int code, const Value&) {
      wait.end();
      if (code <= 0) return forms::toast(Text::TEXT_ONLINE_USER_LOGOUT_FAILED);
      hasLoggedOut = true;
      forgetAccount();
      forms::toast(Text::TEXT_ONLINE_USER_LOGOUT_SUCCESS);
      if (loggedOut) loggedOut();
    };
    client().logout({base::Scope::program(), handleReply});
  };
  Network network = Player::onlineUserData ? Player::onlineUserData->socialPlatform() : SNS_LOCAL;
  saveAll([=] {
    // Some changes couldn't be uploaded. If the player logged out now and played on another device, they would be lost.
    if (onlineProfile() && onlineProfile()->hasPendingChanges())
      return forms::toast(Text::TEXT_ONLINE_USER_LOGOUT_FAILED);
    scenes::services().leaveNetworks(network, logOut);
  });
}

void Login::rememberAccount() {
  const auto& account = Player::onlineUserData;
  if (!account) return;
  Player::setLocalLastOnlineUserInfo(account->accountName());
  Player::setLocalLastLoginType(account->socialPlatform());
  if (!passwordBeforeLogout.empty()) Player::setLocalLastOnlineUserPassword(std::exchange(passwordBeforeLogout, ""));
}

void Login::rename(const std::string& nickname, std::function<void(int code)> callback) {
  auto handleReply = [=, wait = LoadingAction::start(0)](int code, const Value& reply) {
    wait.end();
    if (code <= 0) showLoginError(reply);
    if (auto* account = code > 0 ? onlineProfile() : nullptr) {
      setNickname(*account, reply["account_info"]["nickname"].text(nickname));
      profile::externalServices().statis->setAccount(account->accountName(), account->nickName());
    }
    callback(code);
  };
  client().saveAccountInfo("", nickname, {base::Scope::program(), handleReply});
}

void Login::saveAll(std::function<void()> done) {
  constexpr double kMaxWaitMs = 3000;
  auto callOnce = [done = std::make_shared<std::function<void()>>(std::move(done))] {
    if (auto next = std::exchange(*done, nullptr)) next();
  };
  if (!onlineProfile()) return callOnce();
  core::Util::callFunctionDelay(base::Scope::program(), kMaxWaitMs, callOnce);
  onlineProfile()->saveAllChangedData(callOnce);
}

}  // namespace online
