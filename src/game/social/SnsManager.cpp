#include "game/social/SnsManager.h"

#include <array>

#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/texts/Text.h"
#include "game/online/SignIn.h"
#include "game/social/FacebookManager.h"
#include "game/social/GoogleManager.h"
#include "game/social/Networks.h"
#include "game/social/TwitterManager.h"
#include "game/social/WebPage.h"
#include "rules/online/Client.h"
#include "rules/online/FetchUrl.h"
#include "rules/profile/Progress.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using profile::Player, texts::Text;

// --- what differs ---

struct SnsManager::Row {
  const std::string &unfinished, &tooLate, &noPlayer, &connecting, &loggedIn, &waiting, &canceled, &noLogin, &noProfile,
      &loggedOut, &notLoggedOut;
  Events events;
  // Where the network's answers say who somebody is, and in which list friends come.
  const char *id, *name, *photo;
  const char *friends, *friendId, *friendName, *friendPhoto;
};

#define TEXTS(NET)                                                                                                 \
  Text::TEXT_##NET##_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_##NET##_HANDLE_TIMEOUT,                               \
      Text::TEXT_##NET##_CREATE_PLAYER_FAILED, Text::TEXT_##NET##_CONNECTING, Text::TEXT_##NET##_LOGGED_IN_SUCESS, \
      Text::TEXT_##NET##_LOGGED_IN, Text::TEXT_##NET##_LOGGED_IN_CANCELED, Text::TEXT_##NET##_LOGIN_FAILED,        \
      Text::TEXT_##NET##_GET_USER_INFO_FAILED
#define GOODBYES(NET) Text::TEXT_##NET##_LOGGED_OUT_SUCCESS, Text::TEXT_##NET##_LOGGED_OUT_FAILED
#define PLAIN_GOODBYES Text::TEXT_ONLINE_USER_LOGOUT_SUCCESS, Text::TEXT_ONLINE_USER_LOGOUT_FAILED
#define EVENTS(in, out) {core::Event(in), core::Event(out)}

const SnsManager::Row SnsManager::kRows[kNetworks] = {
    {TEXTS(FACEBOOK), GOODBYES(FACEBOOK), EVENTS("event_facebook_logged_in", "event_facebook_logged_out"), "id", "name",
     "picture.data.url", "data", "uid", "name", "pic_big"},
    {TEXTS(TWITTER), GOODBYES(TWITTER), EVENTS("event_twitter_logged_in", "event_twitter_logged_out"), "id", "name",
     "profile_image_url", "ids", "", "name", "photo"},
    {TEXTS(GOOGLE), GOODBYES(GOOGLE), EVENTS("event_google_logged_in", "event_Google_logged_out"), "id", "displayName",
     "image.url", "items", "id", "displayName", "image.url"},
    {TEXTS(TANGO), PLAIN_GOODBYES, EVENTS("event_tango_logged_in", "event_tango_logged_out"), "Profile.0.AccountId",
     "Profile.0.FirstName", "Profile.0.ProfilePhotoUrl", "", "AccountId", "FirstName", "ProfilePhotoUrl"},
    {TEXTS(NAVER), PLAIN_GOODBYES, EVENTS("event_naver_logged_in", "event_naver_logged_out"), "memberNo", "nickname",
     "photo", "", "memberNo", "nickname", "photo"},
    {TEXTS(ONEMOBILE), PLAIN_GOODBYES, EVENTS("event_onemobile_logged_in", "event_onemobile_logged_out"), "uid", "name",
     "photo", "", "uid", "name", "photo"},
};

const SnsManager::Row& SnsManager::row() const { return kRows[network_]; }

namespace {

// "image.url": level by level, "0" the first of a list, "" the whole.
Value find(const Value& in, std::string_view path) {
  Value found = in;
  for (std::string_view step : online::words(path, '.')) {
    Value next = found.isList() ? found.at(std::size_t(Value(step).integer())) : found[step];
    found = next;
  }
  return found;
}

void toast(const std::string& text) {
  if (!text.empty()) forms::RaiseTipsManager::addRaiseTips(text);
}

bool isCanceled(int code, const std::string& error) { return code == 0 || error == kCanceled; }

std::array<base::Ref<SnsManager>, SnsManager::kNetworks> managers;

template <class Manager, class Client>
void add(int network, base::Ref<Client> client) {
  friends()[network] = managers[std::size_t(network)] = base::make<Manager>(std::move(client));
}

}  // namespace

void SnsManager::begin() {
  using C = ConfigDynamic;
  for (int network = 0; network < kNetworks; ++network)
    managers[std::size_t(network)] = base::make<SnsManager>(network, nullptr);
  if (!C::FACEBOOK_APP_ID.empty() && FacebookExtension::ofDevice)
    add<FacebookManager>(SNS_FACEBOOK, base::make<Facebook>(FacebookExtension::ofDevice(C::FACEBOOK_APP_ID)));
  if (!C::TWITTER_PROXY_URL.empty()) add<TwitterManager>(SNS_TWITTER, base::make<Twitter>());
  if (!C::GOOGLE_AOUTH_GET_AUTHORIZE_URL.empty()) add<GoogleManager>(SNS_GOOGLE, base::make<Google>());
  inviters().clear();
  for (Network network : offered())
    if (of(network).posts())
      inviters().push_back({network, [network] { of(network).postInviteFriendsShare(nullptr); }});
  core::atGameEnd([] {
    managers = {};
    friends().clear(), inviters().clear();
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

// --- waiting, and what is told ---

namespace {

struct Waiting {
  forms::LoadingAction cover;
  base::Scope scope = {};
};

// On a page of the network the player takes his time.
void limit(const std::shared_ptr<Waiting>& waiting, const std::string& sentence) {
  core::Util::callFunctionDelay(
      waiting->scope, ConfigDynamic::SNS_TIMEOUT_LIMIT, [weak = std::weak_ptr(waiting), sentence] {
        auto waiting = weak.lock();
        if (WebPage::isUp()) return limit(waiting, sentence);
        waiting->cover.end();
        toast(sentence);
      });
}

}  // namespace

std::function<void()> SnsManager::wait(const std::string& text) const {
  auto waiting = std::make_shared<Waiting>(forms::LoadingAction::start(0, text));
  limit(waiting, row().tooLate);
  return [waiting] {
    waiting->cover.end();
    waiting->scope.end();
  };
}

void SnsManager::log(Log what) const {
  constexpr int kSocial = 201;
  online::Client::getInstance().saveLog(kSocial, what, network_);
}

void SnsManager::asked(int code, const std::string& error) const {
  log(kAsked);
  if (code > 0) return toast(Text::TEXT_FACEBOOK_REQUEST_POST_SUCCESS);
  if (isCanceled(code, error)) return;
  base::log("nobody was asked for a gift: {}", error);
  toast(Text::TEXT_FRIENDS_NOT_ASKED);
}

// --- into an account of the game ---

void SnsManager::loginAccount(Done in) {
  if (!client_) return toast(row().noPlayer);
  auto end = wait(row().connecting);
  if (isLoggedIn()) return identify(in, end);
  client_->login([=, this](int code, const std::string& error, const Value&) {
    if (code > 0) return toast(row().waiting), identify(in, end);
    end();
    if (isCanceled(code, error)) return toast(row().canceled);
    toast(row().noLogin), toast(row().noPlayer);
  });
}

void SnsManager::loginAgain() {
  if (client_ && client_->remembers()) return loginAccount(nullptr);
  if (const auto& open = scenes::services().openLogin) open(0);
}

void SnsManager::identify(Done in, std::function<void()> end) {
  auto failed = [=, this](const std::string& reason) {
    toast(reason), toast(row().noPlayer);
    client_->logout({});
    forget();
    end();
  };
  client_->getProfile([=, this](int code, const std::string&, const Value& profile) {
    std::string id = find(profile, row().id).text();
    if (code < 0 || id.empty()) return failed(row().noProfile);
    if (Player::exists()) return end();  // he has begun to play meanwhile
    profile_ = profile;
    online::Visitor visitor{
        .kind = online::Visitor::Either,
        .name = Player::transformSocialPlatformUserID(id, network_),
        .password = client_->getAccessToken(),
        .inviteCode = getFromInviteCode(),
        .nickname = find(profile, row().name).text(),
        .network = network_,
        .byHand = false};
    online::SignIn::enter(visitor, [=, this](int signIns) {
      if (!signIns) return failed("");  // the service has said why
      friends_.reset();
      end();
      if (in) in();
    });
  });
}

void SnsManager::logoutAccount(Done out) {
  if (!isLoggedIn()) return out();
  client_->logout([=, this](int code, const std::string&, const Value&) {
    if (code < 0) return toast(row().notLoggedOut);
    forget();
    out();
  });
}

// --- the network alone ---

SnsManager::Events SnsManager::events() const { return row().events; }

void SnsManager::login(Done done) {
  if (!client_) return toast(row().unfinished);
  if (isLoggedIn()) return;
  client_->login([=, this, end = wait(row().connecting)](int code, const std::string& error, const Value&) {
    end();
    if (code <= 0) return toast(isCanceled(code, error) ? row().canceled : error);
    core::GlobalEventManager::dispatchEvent(events().loggedIn);
    toast(row().loggedIn);
    if (done) done();
  });
}

void SnsManager::logout(Done done) {
  if (!client_) return;
  client_->logout([=, this, end = wait()](int code, const std::string&, const Value&) {
    end();
    if (code <= 0) return toast(row().notLoggedOut);
    forget();
    core::GlobalEventManager::dispatchEvent(events().loggedOut);
    toast(row().loggedOut);
    if (done) done();
  });
}

void SnsManager::forget() {
  profile_ = {};
  friends_.reset();
}

// --- people ---

std::string SnsManager::photo() const { return find(profile_, row().photo).text(); }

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
    People all = *friends_;  // who is told may sign out
    answer(&all);
  };
  if (friends_) return known();
  client_->getFriends([=, this](int code, const std::string&, const Value& reply) {
    if (code <= 0 || !isLoggedIn()) return answer(nullptr);
    friends_.emplace();
    for (const Value& one : find(reply, row().friends).items())
      friends_->push_back(
          {find(one, row().friendId).text(), find(one, row().friendName).text(), find(one, row().friendPhoto).text()});
    known();
  });
}

// --- posts ---

void SnsManager::share(const scenes::Shared& what, Done posted) {
  if (!isLoggedIn()) return login([=, this] { share(what, posted); });
  post(result(what), posted);
}

void SnsManager::postInviteFriendsShare(Done posted) {
  if (!Player::onlineUserData) return toast(Text::TEXT_FACEBOOK_POST_INVITE_NO_ONLINE_ACCOUNT_TIPS);
  if (!isLoggedIn()) return login([=, this] { postInviteFriendsShare(posted); });
  post(invitation(), posted, [this] { log(kInvited); });
}

void SnsManager::post(const Post& post, Done posted, std::function<void()> answered) {
  publish(post, [=, end = wait()](int code, const std::string& error, const Value&) {
    end();
    if (answered) answered();
    if (code < 0) return toast(error == kCanceled ? "" : error);
    toast(post.done);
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
