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
#include "rules/online/OnlineProfile.h"
#include "rules/profile/Networks.h"
#include "rules/profile/Outside.h"
#include "rules/profile/Player.h"

namespace online {
namespace {

using base::Value;
using config::Config, config::ConfigDynamic;
using core::GlobalEventManager;
using forms::FormConfirm, forms::LoadingAction;
using profile::Player;
using scenes::kOwnAccount;
using texts::Text;

constexpr core::Event<> kHeartBeatFailed{"event_client_heart_beat_failed_logout"};

bool entering = false;
bool hasLeft = false;  // the player has logged out, and hasn't logged in again
// The service or a lost connection has ended the session. The player must log in by hand then: if two devices logged in
// to the same account automatically, they would end each other's sessions forever.
bool thrownOut = false;
bool isRefused = false;  // the service has refused the stored password
std::string keptBefore;  // the stored password that `logout` has deleted; `stay` restores it

Client& client() { return Client::getInstance(); }
OnlineProfile* mirror() { return dynamic_cast<OnlineProfile*>(Player::onlineUserData.get()); }

// Shows the error message that the service has sent, or else that the connection has failed.
void tellFailure(const Value& reply) {
  forms::toast(reply["result"].text(Text::TEXT_REGISTER_FAILED_FOR_NETWORK_CONNECTION_ERROR));
}

// Identifies this device to the service. The name is stored in the player's folder, so a machine with two such folders
// counts as two devices.
std::string deviceName() {
  constexpr const char* kKey = "storage";
  auto store = platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME);
  if (!store->get(kKey)) store->set(kKey, uniqueNumber());
  return store->get(kKey).text();
}

void forgetAccount() {
  keptBefore.clear();
  if (auto account = std::exchange(Player::onlineUserData, nullptr)) account->clear();
  if (!Player::exists()) Player::isOnlineUser = false;
  GlobalEventManager::dispatchEvent(profile::kDisconnected);
}

// --- logging in ---

void ask(const LoginRequest& request, const Client::Callback& answer) {
  const auto& [kind, name, password, inviteCode, nickname, keepsName, network, byHand, refused] = request;
  if (kind == LoginRequest::Known) return client().login(name, password, answer);
  if (kind == LoginRequest::New) return client().registerAccount(name, password, "", nickname, inviteCode, answer);
  const auto& field = scenes::services().showInviteCode;
  std::optional<std::string> typed = field ? field() : std::nullopt;
  auto login = [=](const std::string& code, const Client::Callback& heard) {
    client().autologin(name, password, "", nickname, code, heard);
  };
  // The code may come from the link that started the game, instead of an input field. Then the player can't correct it,
  // so if it is invalid, log in without a code.
  auto orWithout = [=](int code, const Value& reply) {
    if (!typed && reply["reason"].text() == "BAD_INVITE_CODE") return login("", answer);
    answer(code, reply);
  };
  login(typed.value_or(inviteCode), {base::Scope::program(), orWithout});
}

// A stored password begins with the address of its service, so that it is never sent to another one.
std::string keptFor() { return ConfigDynamic::GAME_SERVICE_URL + " "; }

void remember(const LoginRequest& request) {
  Login::stay();
  Player::setLocalLastNickname(Player::onlineUserData->nickName());
  bool isTyped = request.network == kOwnAccount && !Login::isDeviceKnown();
  bool keeps = ConfigDynamic::SAVE_LAST_ONLINE_USER_PASSWORD && isTyped;
  Player::setLocalLastOnlineUserPassword(keeps ? keptFor() + request.password : "");
  thrownOut = hasLeft = isRefused = false;
}

void tellOthers(const LoginRequest& request, const profile::PlayerDataOnline& account) {
  profile::outside().track->trackEvent(
      request.kind == LoginRequest::Known ? "login" : "register", account.accountName(), "");
  if (request.kind != LoginRequest::New)
    profile::outside().statis->setAccount(account.accountName(), account.nickName());
}

void setNickname(OnlineProfile& account, const std::string& nickname) {
  account.setNickName(nickname);
  Player::setLocalLastNickname(nickname);
}

// Changes the nickname in the background; the login doesn't wait for it.
void takeName(const base::Ref<OnlineProfile>& account, const std::string& nickname) {
  if (nickname.empty() || nickname == account->nickName()) return;
  auto saved = [=](int code, const Value& reply) {
    if (code > 0) setNickname(*account, reply["account_info"]["nickname"].text(nickname));
  };
  client().saveAccountInfo(std::nullopt, nickname, {base::Scope::program(), saved});
}

// Tells the player that changes from this device were discarded. The message waits for the menu, since the title screen
// closes right after the login.
void tellDropped(const base::Ref<OnlineProfile>& account) {
  core::FuncOrderManager::push([whose = base::Weak<OnlineProfile>(account.get())](const auto& next) {
    if (!whose || Player::account() != whose.get()) return next();
    auto read = [whose, next] {
      if (whose) whose->dropIsTold();
      next();
    };
    FormConfirm::show(Text::TEXT_ONLINE_PLAYED_ELSEWHERE, {.yes = read, .no = read, .needBtnCancel = false});
  });
}

void loadProfile(const LoginRequest& request, const Value& reply, const std::function<void(int)>& answer) {
  auto account = base::make<OnlineProfile>(&client(), reply, request.network);
  account->load([=](bool good) {
    if (!good) {
      account->clear();
      client().logout({});
      client().forgetSession();
      forms::toast(Text::TEXT_ONLINE_USER_DATA_INIT_FAILED);
      return answer(0);
    }
    Player::onlineUserData = account;
    remember(request);
    if (request.keepsName) takeName(account, request.nickname);
    if (account->hasDropped()) tellDropped(account);
    tellOthers(request, *account);
    GlobalEventManager::dispatchEvent(profile::kConnected);
    answer(std::max(profile::whole(reply["game_info"]["login_total"]), 1));
  });
}

// --- logging out ---

void goToTitle() {
  if (Player::exists()) return scenes::exitGameView({.covered = forgetAccount});
  forgetAccount();
  for (forms::Layer layer : {forms::Layer::Form, forms::Layer::Tips, forms::Layer::Effect}) forms::Layers::empty(layer);
}

void throwOut(const std::string& sentence, FormConfirm::Type type) {
  if (!Player::onlineUserData) return;
  thrownOut = true;
  if (Player::isGuest()) {  // a guest's game doesn't need the account, so it goes on
    forgetAccount();
    return forms::toast(sentence);
  }
  GlobalEventManager::dispatchEvent(kHeartBeatFailed);
  constexpr int kLook = 100;
  // Input is off while a curtain is closed or a versus match shows its result. The question waits until the player can
  // answer it.
  core::Util::waitDo(
      base::Scope::program(), kLook, [] { return platform::Stage::current()->input(); },
      [=] {
        if (!thrownOut || !Player::onlineUserData) return;
        if (auto* scene = scenes::current()) scene->interrupted();
        FormConfirm::show(sentence, {.yes = goToTitle, .no = goToTitle, .type = type, .needBtnCancel = false});
      });
}

void end() {
  entering = thrownOut = hasLeft = isRefused = false;
  if (auto* account = mirror()) {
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
  client().isBattle = [] { return scenes::heading() == scenes::Switch::ToBattle; };
  auto loggedOut = [](bool elsewhere) {
    throwOut(
        elsewhere ? Text::TEXT_ONLINE_OTHER_DEVICE_LOGOUT : Text::TEXT_ONLINE_HEART_BEAT_FAILED_LOGOUT_WARNING,
        FormConfirm::Type::SignedOut);
  };
  client().loggedOut().add({program, loggedOut});
  GlobalEventManager::add(
      &client(), OnlineProfile::SYNC_SAVE_FAILED_LOGOUT,
      {program, [](const std::string& sentence) { throwOut(sentence, FormConfirm::Type::NotSaved); }});
  platform::App::deactivated().add({program, [] { saveAll({}); }});
  platform::App::beforeExit([](auto done) {
    // ms that the last messages to a versus room get to be sent
    constexpr double kLastWords = 60;
    if (auto* scene = scenes::current()) scene->leaving();  // this also saves the statistics of a battle
    if (!client().isLogin()) return saveAll(std::move(done));
    core::Util::callFunctionDelay(base::Scope::program(), kLastWords, [done] { saveAll(done); });
  });
  core::gameEnds().add({program, end});
}

void Login::login(const LoginRequest& request, Callback answer) {
  if (std::exchange(entering, true)) return answer(0);
  auto ended = [answer, wait = LoadingAction::start(0, Text::TEXT_LOGINING_LOADING_TIPS)](int signIns) {
    entering = false;
    wait.end();
    answer(signIns);
  };
  auto answered = [=](int code, const Value& reply) {
    if (code > 0 && client().isLogin()) {
      if (request.byHand) forms::toast(Text::TEXT_ONLINE_USER_LOGIN_SUCCESS);
      return loadProfile(request, reply, ended);
    }
    // When registering, the same code means that the name is taken.
    bool isWrong = code == Client::REQUEST_RESULT_LOGIC_ERROR && request.kind == LoginRequest::Known;
    bool isKept = request.name == Player::localLastOnlineUserInfo() && request.password == Login::keptPassword();
    isRefused |= isWrong && isKept;
    tellFailure(reply);
    ended(0);
    if (request.refused && reply["reason"].text() == "WRONG_PASSWORD") request.refused();
  };
  auto next = [=] {
    if (Player::onlineUserData) {  // the player is still logged in to another account
      client().logout({});
      client().forgetSession();
      forgetAccount();
    }
    ask(request, {base::Scope::program(), answered});
  };
  saveAll(next);
}

void Login::loginByDevice(const std::string& inviteCode, Callback answer) {
  // If the disk is full, the new account's secret would be lost, and with it the way back into the account.
  if (!isDeviceKnown() && !platform::Store::isKept()) {
    forms::toast(Text::TEXT_DEVICE_FULL);
    return answer(0);
  }
  login(
      {.kind = LoginRequest::Either,
       .name = DeviceAccount::name(),
       .password = DeviceAccount::password(),
       .inviteCode = inviteCode,
       .byHand = false},
      std::move(answer));
}

bool Login::isDeviceKnown() { return Player::localLastOnlineUserInfo() == DeviceAccount::name(); }

bool Login::isLastGameOnline() {
  bool isSignedIn = isDeviceKnown() || !keptPassword().empty() || Player::localLastLoginType() != kOwnAccount;
  return isSignedIn || (Player::localIsNew() && !Player::localLastOnlineUserInfo().empty());
}

std::string Login::keptPassword() {
  if (!ConfigDynamic::SAVE_LAST_ONLINE_USER_PASSWORD || isRefused) return "";
  const std::string kept = Player::localLastOnlineUserPassword();
  return kept.starts_with(keptFor()) ? kept.substr(keptFor().size()) : "";
}

// Whether an automatic login is possible now: no player is logged in or playing, and no form is open.
static bool mayEnterByItself() {
  bool isFree = !Player::onlineUserData && !Player::exists() && !thrownOut && !entering;
  return isFree && client().networkConnected() && forms::Layers::isEmpty(forms::Layer::Form);
}

void Login::loginAutomatically() {
  constexpr double kLook = 1500;  // ms for which the title screen is seen before the login form covers it
  auto& services = scenes::services();
  // The client is still testing the network. This function runs again after the test; by then the player may already be
  // playing, and is left alone.
  if (!client().initialized()) {
    client().networkTested().add({base::Scope::program(), [] { loginAutomatically(); }});
    return;
  }
  if (!client().networkConnected() && !Player::exists() && !Player::localLastOnlineUserInfo().empty())
    forms::toast(Text::TEXT_NO_NETWORK_WARNING);  // explains why the player's online game can't be opened
  if (!mayEnterByItself()) return;
  int kind = Player::localLastLoginType();
  if (kind >= 0 && kind < profile::kNetworks && services.login) return services.login(kind, nullptr);
  if (kind != kOwnAccount) return;
  if (isDeviceKnown()) return loginByDevice("", [](int) {});
  LoginRequest request{.name = Player::localLastOnlineUserInfo(), .password = keptPassword(), .byHand = false};
  if (!request.name.empty() && !request.password.empty())
    return login(request, [](int) {
      if (isRefused) loginAutomatically();  // this time it opens the login form
    });
  if (hasLeft) return;  // a player who has just logged out isn't asked to log in again
  core::Util::callFunctionDelay(base::Scope::program(), kLook, [] {
    bool isLoading = LoadingAction::isUp();  // perhaps a form that the player has just opened
    if (scenes::services().openLogin && mayEnterByItself() && !isLoading) scenes::services().openLogin(0);
  });
}

void Login::logout(std::function<void()> left) {
  // Forget the account first: even if logging out fails below, the next start must not log in automatically.
  if (std::string kept = Player::localLastOnlineUserPassword(); !kept.empty()) keptBefore = kept;
  Player::setLocalLastOnlineUserPassword("");
  if (isDeviceKnown()) Player::setLocalLastOnlineUserInfo("");
  Player::setLocalLastLoginType(kOwnAccount);
  auto logOut = [=, wait = LoadingAction::start(0)] {
    auto answered = [=](int code, const Value&) {
      wait.end();
      if (code <= 0) return forms::toast(Text::TEXT_ONLINE_USER_LOGOUT_FAILED);
      hasLeft = true;
      forgetAccount();
      forms::toast(Text::TEXT_ONLINE_USER_LOGOUT_SUCCESS);
      if (left) left();
    };
    client().logout({base::Scope::program(), answered});
  };
  int network = Player::onlineUserData ? Player::onlineUserData->socialPlatform() : kOwnAccount;
  saveAll([=] {
    // Some changes couldn't be uploaded. If the player logged out now and played on another device, they would be lost.
    if (mirror() && mirror()->isWaiting()) return forms::toast(Text::TEXT_ONLINE_USER_LOGOUT_FAILED);
    const auto& leaveNetworks = scenes::services().leaveNetworks;
    if (!leaveNetworks) return logOut();
    leaveNetworks(network, logOut);
  });
}

void Login::stay() {
  const auto& account = Player::onlineUserData;
  if (!account) return;
  Player::setLocalLastOnlineUserInfo(account->accountName());
  Player::setLocalLastLoginType(account->socialPlatform());
  if (!keptBefore.empty()) Player::setLocalLastOnlineUserPassword(std::exchange(keptBefore, ""));
}

void Login::rename(const std::string& nickname, std::function<void(int code)> answer) {
  auto answered = [=, wait = LoadingAction::start(0)](int code, const Value& reply) {
    wait.end();
    if (code <= 0) tellFailure(reply);
    if (auto* account = code > 0 ? mirror() : nullptr) {
      setNickname(*account, reply["account_info"]["nickname"].text(nickname));
      profile::outside().statis->setAccount(account->accountName(), account->nickName());
    }
    answer(code);
  };
  client().saveAccountInfo("", nickname, {base::Scope::program(), answered});
}

void Login::saveAll(std::function<void()> done) {
  constexpr double kLongest = 3000;
  auto once = [done = std::make_shared<std::function<void()>>(std::move(done))] {
    if (auto next = std::exchange(*done, nullptr)) next();
  };
  if (!mirror()) return once();
  core::Util::callFunctionDelay(base::Scope::program(), kLongest, once);
  mirror()->saveAllChangedData(once);
}

}  // namespace online
