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
#include "game/social/FacebookManager.h"
#include "game/social/FacebookPages.h"
#include "game/social/GoogleManager.h"
#include "game/social/Networks.h"
#include "game/social/TwitterManager.h"
#include "game/social/WebPage.h"
#include "rules/online/FetchUrl.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Ui.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using profile::Player, texts::Text;

namespace {

std::array<base::Ref<SnsManager>, kNetworks> managers;

void add(int network, const base::Ref<SnsManager>& manager) {
  friends()[network] = managers[std::size_t(network)] = manager;
}

base::Ref<FacebookExtension> facebookOfDevice() {
  const std::string& application = ConfigDynamic::FACEBOOK_APP_ID;
  if (application.empty()) return nullptr;
  if (FacebookExtension::ofDevice) return FacebookExtension::ofDevice(application);
  if (ConfigDynamic::FACEBOOK_WEB_HOST.empty()) return nullptr;
  return base::make<FacebookPages>(application);
}

}  // namespace

void SnsManager::begin() {
  using C = ConfigDynamic;
  for (int network = 0; network < kNetworks; ++network)
    managers[std::size_t(network)] = base::make<SnsManager>(network, nullptr);
  if (auto device = facebookOfDevice()) add(SNS_FACEBOOK, base::make<FacebookManager>(base::make<Facebook>(device)));
  if (!C::TWITTER_PROXY_URL.empty()) add(SNS_TWITTER, base::make<TwitterManager>(base::make<Twitter>()));
  if (!C::GOOGLE_AOUTH_GET_AUTHORIZE_URL.empty()) add(SNS_GOOGLE, base::make<GoogleManager>(base::make<Google>()));
  for (auto& [network, client] : ofDevice) add(network, base::make<SnsManager>(network, client()));
  inviters().clear();
  for (Network network : offered())
    if (!of(network).gamePage().empty())
      inviters().push_back({network, [network] { of(network).postInviteFriendsShare(nullptr); }});
  core::atGameEnd([] {
    managers = {};
    friends().clear();
    inviters().clear();
    online::FetchUrl::destroy();
  });
}

std::vector<scenes::Sharer> SnsManager::sharers() {
  std::vector<scenes::Sharer> all;
  for (Network network : offered())
    if (of(network).posts())
      all.push_back({network, [network](auto& what, auto posted) { of(network).share(what, posted); }});
  return all;
}

SnsManager& SnsManager::of(int network) { return *managers.at(std::size_t(network)); }

// --- waiting and messages ---

namespace {

struct Waiting {
  forms::LoadingAction cover;
  double left = ConfigDynamic::SNS_TIMEOUT_LIMIT;  // ms
  base::Scope scope = {};
};

// Ends the wait when the network has taken too long. While one of its web pages is open, the time doesn't run;
// afterwards it starts anew.
void limit(const std::shared_ptr<Waiting>& waiting, const std::function<void()>& tooLate) {
  constexpr double kLook = 1000;  // ms
  core::Util::callFunctionDelay(waiting->scope, kLook, [weak = std::weak_ptr(waiting), tooLate] {
    auto waiting = weak.lock();
    waiting->left = WebPage::isUp() ? ConfigDynamic::SNS_TIMEOUT_LIMIT : waiting->left - kLook;
    if (waiting->left > 0) return limit(waiting, tooLate);
    waiting->cover.end();
    tooLate();
  });
}

}  // namespace

std::function<void()> SnsManager::wait(const std::string& text) const {
  auto waiting = std::make_shared<Waiting>(forms::LoadingAction::start(0, text));
  limit(waiting, [client = client_, &sentence = row().tooLate] {
    forms::toast(sentence);
    client->giveUp();
  });
  return [waiting] {
    waiting->cover.end();
    waiting->scope.end();
  };
}

void SnsManager::log(Log what) const { profile::logUsage(profile::Usage::Networks, what, network_); }

bool SnsManager::tellFailure(
    int code, const std::string& error, const std::string& canceled, const std::string& sentence) {
  bool failed = code != 0 && error != kCanceled && error != kBusy;
  if (failed) base::log("social network request failed: {}", error);
  if (error == kBusy)
    forms::toast(Text::TEXT_WEB_PAGE_BUSY);
  else
    forms::toast(failed ? sentence : canceled);
  return failed;
}

void SnsManager::asked(int code, const std::string& error) const {
  log(kAsked);
  if (code > 0)
    forms::toast(Text::TEXT_FACEBOOK_REQUEST_POST_SUCCESS);
  else
    tellFailure(code, error, "", Text::TEXT_FRIENDS_NOT_ASKED);
}

// --- game account ---

void SnsManager::loginAccount(Done in) {
  if (!client_) return forms::toast(row().noPlayer);
  auto end = wait(row().connecting);
  const base::Weak<base::Object> before = Player::onlineUserData.get();
  if (isLoggedIn()) return identify(before, in, end);
  client_->login([=, this](int code, const std::string& error, const Value&) {
    if (code > 0) {
      forms::toast(row().waiting);
      return identify(before, in, end);
    }
    end();
    if (tellFailure(code, error, row().canceled, row().noLogin)) forms::toast(row().noPlayer);
  });
}

void SnsManager::loginAgain() {
  if (client_ && client_->remembers()) return loginAccount(nullptr);
  if (const auto& open = scenes::services().openLogin) open(0);
}

// Whether there is another game on this device, which the player could miss after logging in to this account.
static bool hasOtherGame(const std::string& account) {
  const std::string last = Player::localLastOnlineUserInfo();
  return !Player::localIsNew() || online::DeviceAccount::hasPlayed() || (!last.empty() && last != account);
}

// Reads the player's profile on the network, and logs in to the game account that belongs to it. `before`: the account
// that was logged in when the player asked for this one.
void SnsManager::identify(const base::Weak<base::Object>& before, Done in, std::function<void()> end) {
  auto failed = [=, this](const std::string& reason) {
    forms::toast(reason);
    forms::toast(row().noPlayer);
    client_->logout({});
    forget();
    end();
  };
  client_->getProfile([=, this](int code, const std::string&, const Value& profile) {
    FriendsRequestInfo::Person player = row().player.read(profile);
    if (code < 0 || player.id.empty()) return failed(row().noProfile);
    if (player.name.empty() && row().nameless) player.name = *row().nameless;
    bool isElsewhere = Player::onlineUserData && Player::onlineUserData.get() != before.get();
    if (Player::exists() || isElsewhere) return end();  // the player has opened another game meanwhile
    profile_ = profile;
    online::LoginRequest request{
        .kind = online::LoginRequest::Either,
        .name = Player::transformSocialPlatformUserID(player.id, network_),
        .password = client_->getAccessToken(),
        .inviteCode = getFromInviteCode(),
        .nickname = player.name,
        .keepsName = row().keepsNames,
        .network = network_,
        .byHand = false};
    bool hasOther = hasOtherGame(request.name);
    online::Login::login(request, [=, this](int signIns) {
      if (!signIns) return failed("");  // `Login` has already shown the reason
      friends_.reset();
      end();
      auto next = [in] {
        if (in) in();
      };
      bool isNewGame = Player::onlineUserData->curDifficultyMode() < 0;
      if (!hasOther || !isNewGame) return next();
      forms::FormConfirm::show(Text::TEXT_NETWORK_NEW_GAME, {.yes = next, .no = next, .needBtnCancel = false});
    });
  });
}

void SnsManager::logoutAccount(Done out) {
  if (!isLoggedIn()) return out();
  client_->logout([=, this](int code, const std::string&, const Value&) {
    if (code < 0) return forms::toast(row().notLoggedOut);
    forget();
    out();
  });
}

// Logs out of the other networks, too. Otherwise the next player on this device could open this player's game there.
// Clients that remember the login are left out, since that login belongs to the owner of the device.
void SnsManager::leaveAll(int own, Done left) {
  auto leaveOthers = [left] {
    for (const auto& manager : managers)
      if (manager->isLoggedIn() && !manager->client_->remembers()) manager->logoutAccount([] {});
    left();
  };
  if (own == scenes::kOwnAccount) return leaveOthers();
  of(own).logoutAccount(leaveOthers);
}

// --- network account ---

SnsManager::Events SnsManager::events() const { return row().events; }

void SnsManager::login(Done done) {
  if (!client_) return forms::toast(row().unfinished);
  if (isLoggedIn()) return;
  client_->login([=, this, end = wait(row().connecting)](int code, const std::string& error, const Value&) {
    end();
    if (code <= 0) {
      tellFailure(code, error, row().canceled, row().noLogin);
      return;
    }
    core::GlobalEventManager::dispatchEvent(events().loggedIn);
    forms::toast(row().loggedIn);
    if (done) done();
  });
}

void SnsManager::logout(Done done) {
  if (!client_) return;
  client_->logout([=, this, end = wait()](int code, const std::string&, const Value&) {
    end();
    if (code <= 0) return forms::toast(row().notLoggedOut);
    forget();
    core::GlobalEventManager::dispatchEvent(events().loggedOut);
    forms::toast(row().loggedOut);
    if (done) done();
  });
}

void SnsManager::forget() {
  profile_ = {};
  friends_.reset();
}

// --- people ---

std::string SnsManager::photo() const { return row().player.read(profile_).photo; }

void SnsManager::getPhoto(std::function<void(const std::string&)> answer) {
  if (profile_ || !isLoggedIn()) return answer(photo());
  client_->getProfile([=, this](int code, const std::string&, const Value& profile) {
    if (code > 0 && isLoggedIn()) profile_ = profile;
    answer(photo());
  });
}

void SnsManager::getFriendsList(std::function<void(const People*)> answer) {
  if (!isLoggedIn()) return answer(nullptr);
  auto known = [=, this] {
    People all = *friends_;  // a copy, since `answer` may log the player out
    answer(&all);
  };
  if (friends_) return known();
  client_->getFriends([=, this](int code, const std::string&, const Value& reply) {
    if (code <= 0 || !isLoggedIn()) return answer(nullptr);
    friends_.emplace();
    for (const Value& one : online::find(reply, row().friends).items())
      if (!row().hasGame || one[row().hasGame].boolean()) friends_->push_back(row().aFriend.read(one));
    known();
  });
}

void SnsManager::showRequestToFriendsForGift() {
  if (!isLoggedIn()) return;
  if (!hasAccount()) return forms::toast(Text::TEXT_INVITE_CODE_NOT_EXIST);
  getFriendsList([=, this, end = wait()](const People* people) {
    std::vector<std::string> accounts;
    if (people)
      for (const auto& one : *people) accounts.push_back(Player::transformSocialPlatformUserID(one.id, network_));
    ask(Text::TEXT_FACEBOOK_REQUEST_POST_TITLE, accounts, end);
  });
}

void SnsManager::ask(const std::string& words, const std::vector<std::string>& accounts, std::function<void()> end) {
  send(Ask, words, accounts, [=, this](int sent) {
    end();
    asked(sent ? 1 : -1, "no request could be delivered");
  });
}

// --- posts ---

void SnsManager::share(const scenes::Shared& what, Done posted) {
  if (!isLoggedIn()) return login([=, this] { share(what, posted); });
  post(result(what), posted);
}

void SnsManager::postInviteFriendsShare(Done posted) {
  if (!Player::onlineUserData) return forms::toast(Text::TEXT_FACEBOOK_POST_INVITE_NO_ONLINE_ACCOUNT_TIPS);
  if (!isLoggedIn()) return login([=, this] { postInviteFriendsShare(posted); });
  post(invitation(), posted, [this] { log(kInvited); });
}

void SnsManager::post(const Post& post, Done posted, std::function<void()> answered) {
  publish(post, [=, end = wait()](int code, const std::string& error, const Value&) {
    end();
    if (answered) answered();
    if (code < 0) {
      tellFailure(code, error, "", Text::TEXT_NOT_POSTED);
      return;
    }
    forms::toast(post.done);
    if (posted) posted();
  });
}

std::string levelName(const scenes::Shared& what) {
  return std::to_string(what.stage + 1) + "-" + std::to_string(what.level + 1);
}
std::string challengeName(const scenes::Shared& what) {
  const texts::VsMode* mode = profile::Progress::getStageLevelVSModeInfos(what.stage, what.level);
  return mode ? mode->name : "";
}

}  // namespace social
