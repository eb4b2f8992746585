/*
 * Keeps a manager for each network and passes logins, posts and requests to the network's client,
 * which answers in callbacks. `begin` must run first, since `of` reads the table that it fills.
 * `login` only connects the network, while `loginAccount` goes on to read the profile and opens
 * the game account that belongs to it. `startWaiting` blocks input during such calls, and the
 * function it returns must be called when the answer comes. `profile_` and `friends_` are caches
 * that are dropped at logout.
 */
#include "game/social/SnsManager.h"

#include <array>

#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/online/DeviceAccount.h"
#include "game/online/Login.h"
#include "game/scenes/Services.h"
#include "game/social/FacebookManager.h"
#include "game/social/FacebookPages.h"
#include "game/social/GoogleManager.h"
#include "game/social/Networks.h"
#include "game/social/TwitterManager.h"
#include "game/social/WebPage.h"
#include "rules/online/FetchUrl.h"
#include "rules/profile/Progress.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using profile::Player, texts::Text;

namespace {

// Indexed by network number. After `begin` no entry is null, but the manager of a network that
// isn't set up has a null client.
std::array<base::Ref<SnsManager>, kNetworkCount> managers;

// Puts the same manager into both tables, replacing the one without a client. Networks that never
// get here stay out of `friendNetworks()`.
void add(Network network, const base::Ref<SnsManager>& manager) {
  friendNetworks()[network] = managers[std::size_t(network)] = manager;
}

// The device's own extension takes precedence over web pages, which also need a host. Null means
// that Facebook isn't set up.
base::Ref<FacebookExtension> makeFacebookExtension() {
  const std::string& application = ConfigDynamic::FACEBOOK_APP_ID;
  if (application.empty()) return nullptr;
  if (FacebookExtension::createForDevice) return FacebookExtension::createForDevice(application);
  if (ConfigDynamic::FACEBOOK_WEB_HOST.empty()) return nullptr;
  return base::make<FacebookPages>(application);
}

}  // namespace

void SnsManager::begin() {
  using C = ConfigDynamic;
  // Fills the whole table first, so that `of` works for every network. The lines below replace the
  // managers of those that are set up.
  for (int network = 0; network < kNetworkCount; ++network)
    managers[std::size_t(network)] = base::make<SnsManager>(Network(network), nullptr);
  if (auto extension = makeFacebookExtension())
    add(SNS_FACEBOOK, base::make<FacebookManager>(base::make<Facebook>(extension)));
  if (!C::TWITTER_PROXY_URL.empty()) add(SNS_TWITTER, base::make<TwitterManager>(base::make<Twitter>()));
  if (!C::GOOGLE_AOUTH_GET_AUTHORIZE_URL.empty()) add(SNS_GOOGLE, base::make<GoogleManager>(base::make<Google>()));
  // Comes last, so a client from the device replaces one that was set up above for the same
  // network.
  for (auto& [network, client] : clientFactories) add(network, base::make<SnsManager>(network, client()));
  invitationNetworks().clear();
  for (Network network : offeredNetworks())
    if (!of(network).gamePage().empty())
      invitationNetworks().push_back({network, [network] { of(network).postInviteFriendsShare(nullptr); }});
  // Releases the managers here instead of leaving them to the destruction of static objects. `of`
  // must not be called after this.
  core::atGameEnd([] {
    managers = {};
    friendNetworks().clear();
    invitationNetworks().clear();
    online::FetchUrl::destroy();
  });
}

std::vector<Network> SnsManager::sharers() {
  std::vector<Network> networks = offeredNetworks();
  std::erase_if(networks, [](Network network) { return !of(network).canPost(); });
  return networks;
}

// `at` throws for a number outside the table.
SnsManager& SnsManager::of(Network network) { return *managers.at(std::size_t(network)); }

// --- waiting and messages ---

namespace {

// Shared by the timer and the function that `startWaiting` returns. The timer has only a weak
// pointer, so it doesn't keep the wait alive by itself.
struct Waiting {
  forms::LoadingAction cover;
  double timeLeft = ConfigDynamic::SNS_TIMEOUT_LIMIT;  // ms
  base::Scope scope = {};
};

// Ends the wait when the network has taken too long. The time starts again from the beginning when a web page of the
// network has closed.
void limitWait(const std::shared_ptr<Waiting>& waiting, const std::function<void()>& timedOut) {
  constexpr double kCheckInterval = 1000;  // ms
  core::Util::callFunctionDelay(waiting->scope, kCheckInterval, [weak = std::weak_ptr(waiting), timedOut] {
    auto waiting = weak.lock();
    // Time is counted in whole intervals. With a limit of 2500 ms the checks leave 1500, 500 and
    // -500, so the wait ends at the third check, after about 3 s.
    waiting->timeLeft = WebPage::isUp() ? ConfigDynamic::SNS_TIMEOUT_LIMIT : waiting->timeLeft - kCheckInterval;
    if (waiting->timeLeft > 0) return limitWait(waiting, timedOut);
    waiting->cover.end();
    timedOut();
  });
}

}  // namespace

// `client_` must not be null, since a timeout calls `giveUpLogin` on it. The callers here check
// the client or the login first. After a timeout, a late answer still calls the returned function,
// which ends the cover once more.
std::function<void()> SnsManager::startWaiting(const std::string& text) const {
  auto waiting = std::make_shared<Waiting>(forms::LoadingAction::start(0, text));
  limitWait(waiting, [client = client_, &message = row().timedOut] {
    forms::toast(message);
    client->giveUpLogin();
  });
  return [waiting] {
    waiting->cover.end();
    waiting->scope.end();
  };
}

void SnsManager::showError(
    int code, const std::string& error, const std::string& canceled, const std::string& message) {
  // Both code 0 and `kCanceled` mean that the player has canceled, so -1 with `kCanceled` shows
  // `canceled` and logs nothing. `kBusy` gets its own text whatever the code is.
  bool failed = code != 0 && error != kCanceled && error != kBusy;
  if (failed) base::log("social network request failed: {}", error);
  if (error == kBusy)
    forms::toast(Text::TEXT_WEB_PAGE_BUSY);
  else
    forms::toast(failed ? message : canceled);
}

void SnsManager::showRequestResult(int code, const std::string& error) const {
  // Comes before the code is checked, so failed and canceled requests are counted, too.
  logUsage(kAsked);
  if (code > 0)
    forms::toast(Text::TEXT_FACEBOOK_REQUEST_POST_SUCCESS);
  else
    showError(code, error, "", Text::TEXT_FRIENDS_NOT_ASKED);
}

// --- game account ---

void SnsManager::loginAccount(Done done) {
  if (!client_) return forms::toast(row().gameFailed);
  auto endWait = startWaiting(row().connecting);
  // Lets `loginWithProfile` notice that another account was opened during the wait. The pointer is
  // weak so that it doesn't keep the old account alive.
  const base::Weak<base::Object> previousAccount = Player::onlineUserData.get();
  if (isLoggedIn()) return loginWithProfile(previousAccount, done, endWait);
  client_->login([=, this](int code, const std::string& error, const Value&) {
    if (code > 0) {
      forms::toast(row().openingGame);
      return loginWithProfile(previousAccount, done, endWait);
    }
    endWait();
    // Both texts are the same, so canceling is reported as a failed login. The second toast adds
    // what that means for the game.
    showError(code, error, row().loginFailed, row().loginFailed);
    forms::toast(row().gameFailed);
  });
}

void SnsManager::loginAtStart() {
  if (client_ && client_->remembersLogin()) return loginAccount(nullptr);
  scenes::services().openLogin(0);
}

// Whether the player has another saved game on this device. If the login opens a new, empty one instead, a message
// explains that. Otherwise the player could think that all progress is lost.
static bool hasOtherGame(const std::string& account) {
  const std::string last = Player::localLastOnlineUserInfo();
  // An empty `last` doesn't count as another game, nor does `account` itself when the player
  // returns to it.
  return !Player::localIsNew() || online::DeviceAccount::hasPlayed() || (!last.empty() && last != account);
}

// Reads the player's profile on the network, and logs in to the game account that belongs to it. `previousAccount`: the
// account that was logged in when the player asked for this one.
void SnsManager::loginWithProfile(
    const base::Weak<base::Object>& previousAccount, Done done, std::function<void()> endWait) {
  // Undoes the network login, too. Otherwise the next `loginAccount` would find the client logged
  // in and skip the login.
  auto failed = [=, this](const std::string& reason) {
    forms::toast(reason);
    forms::toast(row().gameFailed);
    client_->logout({});
    clearProfile();
    endWait();
  };
  client_->getProfile([=, this](int code, const std::string&, const Value& profile) {
    FriendsRequestInfo::Person player = row().playerPaths.read(profile);
    // A profile without an id counts as a failure, since the name of the game account is made from
    // the id.
    if (code < 0 || player.id.empty()) return failed(row().profileFailed);
    if (player.name.empty() && row().defaultName) player.name = *row().defaultName;
    // If account A was open at the start and still is, the login goes on. If B is open now, it
    // stops without calling `done`. Having no account now doesn't count as a change.
    bool isOtherAccount = Player::onlineUserData && Player::onlineUserData.get() != previousAccount.get();
    if (Player::exists() || isOtherAccount) return endWait();  // the player has opened another game meanwhile
    profile_ = profile;
    online::LoginRequest request{
        .kind = online::LoginRequest::ExistingOrNew,
        .name = Player::transformSocialPlatformUserID(player.id, network_),
        .password = client_->getAccessToken(),
        .inviteCode = getFromInviteCode(),
        .nickname = player.name,
        .updatesNickname = row().updatesNickname,
        .network = network_,
        .showsSuccess = false};
    // Found out before the login, since it must describe the device as it was before this account
    // was opened.
    bool hasOther = hasOtherGame(request.name);
    online::Login::login(request, [=, this](int logins) {
      if (!logins) return failed("");  // `Login` has already shown the reason
      friends_.reset();
      endWait();
      // `done` may be null: `loginAtStart` passes no function.
      auto next = [done] {
        if (done) done();
      };
      // A negative mode marks a game that hasn't been started.
      bool isNewGame = Player::onlineUserData->curDifficultyMode() < 0;
      if (!hasOther || !isNewGame) return next();
      // Both answers continue, so the form only informs. `done` waits until the player has closed
      // it.
      forms::FormConfirm::show(Text::TEXT_NETWORK_NEW_GAME, {.yes = next, .no = next, .needBtnCancel = false});
    });
  });
}

// `done` must not be null, since it is called without a check, and at once if nobody is logged in.
// Unlike `logout`, this neither blocks input nor sends the `loggedOut` event.
void SnsManager::logoutAccount(Done done) {
  if (!isLoggedIn()) return done();
  client_->logout([=, this](int code, const std::string&, const Value&) {
    if (code < 0) return forms::toast(row().logoutFailed);
    clearProfile();
    done();
  });
}

// Logs out of the other networks, too. Otherwise the next player on this device could open this player's games with
// these logins. Clients that remember the login are left out, since that login belongs to the owner of the device.
void SnsManager::logoutAll(Network accountNetwork, Done done) {
  // Calls `done` without waiting for the answers of these networks.
  auto logoutOthers = [done] {
    for (const auto& manager : managers)
      if (manager->isLoggedIn() && !manager->client_->remembersLogin()) manager->logoutAccount([] {});
    done();
  };
  // The account's network goes first, and the others follow in its callback, so if it fails, their
  // logins stay. It is logged out even if its client remembers the login.
  if (accountNetwork == SNS_LOCAL) return logoutOthers();
  of(accountNetwork).logoutAccount(logoutOthers);
}

// --- network account ---

SnsManager::Events SnsManager::events() const { return row().events; }

void SnsManager::login(Done done) {
  if (!client_) return forms::toast(row().notAvailable);
  // `done` isn't called in this case, so callers such as `share` check the login themselves.
  if (isLoggedIn()) return;
  // The capture starts the wait before the client is called, so the cover is up even if the answer
  // comes at once. The other calls with `endWait` in the capture rely on this, too.
  client_->login([=, this, endWait = startWaiting(row().connecting)](int code, const std::string& error, const Value&) {
    endWait();
    if (code <= 0) return showError(code, error, row().canceled, row().loginFailed);
    // `PageSNSHelpFriends` starts to load its requests on this event, before `done` runs.
    core::GlobalEventManager::dispatchEvent(events().loggedIn);
    forms::toast(row().loggedIn);
    if (done) done();
  });
}

void SnsManager::logout(Done done) {
  if (!client_) return;
  client_->logout([=, this, endWait = startWaiting()](int code, const std::string&, const Value&) {
    endWait();
    if (code <= 0) return forms::toast(row().logoutFailed);
    // Must come before the event, so that listeners don't find the old profile or friends.
    clearProfile();
    core::GlobalEventManager::dispatchEvent(events().loggedOut);
    forms::toast(row().loggedOut);
    if (done) done();
  });
}

void SnsManager::clearProfile() {
  profile_ = {};
  friends_.reset();
}

// --- people ---

std::string SnsManager::photo() const { return row().playerPaths.read(profile_).photo; }

void SnsManager::getPhoto(std::function<void(const std::string&)> callback) {
  if (profile_ || !isLoggedIn()) return callback(photo());
  client_->getProfile([=, this](int code, const std::string&, const Value& profile) {
    // If the player has logged out meanwhile, a late answer must not fill the cache again. The
    // callback then gets the photo of an empty profile.
    if (code > 0 && isLoggedIn()) profile_ = profile;
    callback(photo());
  });
}

// Null means that the list couldn't be loaded or nobody is logged in. An empty list means that the
// network named no friends who count.
void SnsManager::getFriendsList(std::function<void(const People*)> callback) {
  if (!isLoggedIn()) return callback(nullptr);
  // Needs `friends_` to be set. The pointer it passes is valid only during the callback.
  auto callBackWithCopy = [=, this] {
    People all = *friends_;  // a copy, since `callback` may log the player out
    callback(&all);
  };
  if (friends_) return callBackWithCopy();
  client_->getFriends([=, this](int code, const std::string&, const Value& reply) {
    if (code <= 0 || !isLoggedIn()) return callback(nullptr);
    // Set before the loop, so an empty answer is cached as well and isn't asked for again.
    friends_.emplace();
    // If the row has a `hasGameField`, only friends for whom it is true are kept. Without one,
    // everybody is.
    for (const Value& one : online::find(reply, row().friendsPath).items())
      if (!row().hasGameField || one[row().hasGameField].boolean()) friends_->push_back(row().friendPaths.read(one));
    callBackWithCopy();
  });
}

void SnsManager::showRequestToFriendsForGift() {
  if (!isLoggedIn()) return;
  if (!hasAccount()) return forms::toast(Text::TEXT_INVITE_CODE_NOT_EXIST);
  // One wait covers both steps, loading the friends and sending. If the list can't be loaded,
  // `accounts` stays empty and is passed on like a list without friends.
  getFriendsList([=, this, endWait = startWaiting()](const People* people) {
    std::vector<std::string> accounts;
    if (people)
      for (const auto& one : *people) accounts.push_back(Player::transformSocialPlatformUserID(one.id, network_));
    sendRequests(letterText(Text::TEXT_FACEBOOK_REQUEST_POST_TITLE), accounts, endWait);
  });
}

void SnsManager::sendRequests(
    const std::string& words, const std::vector<std::string>& accounts, std::function<void()> endWait) {
  send(Ask, words, accounts, [=, this](int sent) {
    endWait();
    // One delivered request is enough: 1 of 5 counts as success, and only 0 shows the failure
    // text.
    showRequestResult(sent ? 1 : -1, "no request could be delivered");
  });
}

// --- posts ---

void SnsManager::share(const SharedResult& result, Done posted) {
  // After the login this calls itself again and then posts. If the login fails or is canceled,
  // nothing is posted. The lambda holds a copy of `result`, since the answer comes after this call
  // has returned.
  if (!isLoggedIn()) return login([=, this] { share(result, posted); });
  post(resultPost(result), posted);
}

void SnsManager::postInviteFriendsShare(Done posted) {
  // Checked before the network login, so that players don't log in for an invitation that can't be
  // posted.
  if (!Player::onlineUserData) return forms::toast(Text::TEXT_FACEBOOK_POST_INVITE_NO_ONLINE_ACCOUNT_TIPS);
  if (!isLoggedIn()) return login([=, this] { postInviteFriendsShare(posted); });
  post(invitationPost(), posted, [this] { logUsage(kInvited); });
}

void SnsManager::post(const Post& post, Done posted, std::function<void()> answered) {
  publish(post, [=, endWait = startWaiting()](int code, const std::string& error, const Value&) {
    endWait();
    // Runs for failed posts, too, so the usage log counts attempts and not only sent invitations.
    if (answered) answered();
    // Code 0 counts as posted here, while `login` takes it as canceled.
    if (code < 0) return showError(code, error, "", Text::TEXT_NOT_POSTED);
    forms::toast(post.successText);
    if (posted) posted();
  });
}

// Stage and level count from 0: stage 2, level 4 gives "3-5".
std::string levelName(const SharedResult& result) {
  return std::to_string(result.stage + 1) + "-" + std::to_string(result.level + 1);
}
// Empty if the level has no challenge.
std::string challengeName(const SharedResult& result) {
  const texts::VsMode* mode = profile::Progress::getStageLevelVSModeInfos(result.stage, result.level);
  return mode ? mode->name : "";
}

}  // namespace social
