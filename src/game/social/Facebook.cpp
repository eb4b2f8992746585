#include "game/social/Facebook.h"

#include <map>

#include "engine/config/ConfigDynamic.h"
#include "game/social/Fetch.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using Device = FacebookExtension;

void Facebook::onCreate() {
  if (device_) device_->heard = [this](const Event& event) { heard(event); };
}
void Facebook::clear() {
  if (device_) device_->heard = nullptr;
  device_ = nullptr;
  held_ = {};
}

bool Facebook::hold(Slot slot, Told told) {
  if (!device_) return tell(told, -1, "Warning: Facebook not supported on this device."), false;
  tell(
      std::exchange(held_[slot], std::move(told)), ERROR_CODE_CALLBACK_INTERRUPTED,
      "Warning: callback interrupted, multi call of this method is not allowed!");
  return true;
}

// --- what comes back ---

std::vector<Facebook::Slot> Facebook::slotsOf(const Event& event) {
  constexpr Slot kOfKind[] = {Login,           Login,           Login, Logout, PublishPermissions, PublishPermissions,
                              ReadPermissions, ReadPermissions, Graph, Graph};
  static const std::map<std::string_view, std::vector<Slot>> kOfSubject = {
      {"me", {UserId, Profile}},
      {"me/photos", {Photo}},
      {"feed", {FeedDialog}},
      {"apprequests", {RequestDialog}},
      {"", {FeedDialog, RequestDialog}}};
  if (event.kind >= Device::GraphFailed)
    if (auto found = kOfSubject.find(event.subject); found != kOfSubject.end()) return found->second;
  if (event.kind >= Device::DialogCanceled) return {};
  return {kOfKind[event.kind]};
}

void Facebook::heard(const Event& event) {
  constexpr int kCodes[] = {1, 0, -1, 1, -1, 1, -1, 1, -1, 1, 0, -1, 1};
  base::Ref<Facebook> self(this);
  if (event.kind == Device::LoggedOut) profile_ = {};
  if (event.kind == Device::GraphAnswered && event.subject == "me" && !profile_) profile_ = event.data;
  for (Slot slot : slotsOf(event)) {
    std::string error = event.kind != Device::DialogCanceled ? event.error
                        : slot == FeedDialog                 ? "feed dialog canceled"
                                                             : "request dialog canceled";
    tell(std::exchange(held_[slot], nullptr), kCodes[event.kind], error, event.data);
  }
  if (event.kind == Device::LoggedIn) askMe();
}

void Facebook::askMe() {
  if (device_)
    device_->graph("me", "GET", Value::record({{"fields", "id,name,gender,bio,location,link,installed,picture"}}), "");
}

// --- what is asked ---

void Facebook::login(Told told) {
  constexpr const char* kPermissions = "basic_info";
  if (isLoggedIn()) return tell(told, 1);
  if (hold(Login, std::move(told))) device_->authenticate(kPermissions);
}
void Facebook::logout(Told told) {
  if (hold(Logout, std::move(told))) device_->logOut();
}
void Facebook::getProfile(Told told) {
  if (profile_) return tell(told, 1, "", profile_);
  if (hold(Profile, std::move(told))) askMe();
}
void Facebook::requestNewPermissions(bool publish, const std::string& permissions, Told told) {
  if (hold(publish ? PublishPermissions : ReadPermissions, std::move(told)))
    device_->askPermissions(publish, permissions);
}
void Facebook::showFeedDialog(const Device::Feed& feed, Told told) {
  if (hold(FeedDialog, std::move(told))) device_->feedDialog(feed);
}
void Facebook::showRequestDialog(const Device::Requests& requests, Told told) {
  if (hold(RequestDialog, std::move(told))) device_->requestDialog(requests);
}
void Facebook::postPhoto(const std::string& message, const platform::Picture& picture, Told told) {
  if (hold(Photo, std::move(told))) device_->postPhoto(message, picture);
}
void Facebook::requestGraphPath(
    const std::string& path, const std::string& method, const Value& parameters, const std::string& permissions,
    Told told) {
  if (hold(Graph, std::move(told))) device_->graph(path, method, parameters, permissions);
}
void Facebook::postScore(int score, Told told) {
  requestGraphPath("/me/scores", "POST", Value::record({{"score", score}}), "publish_actions", std::move(told));
}

void Facebook::getScore(Told told) {
  auto answered = [told](int code, const std::string& error, const Value& scores) {
    tell(told, code, error, scores["data"].at(0)["score"].integer());
  };
  requestGraphPath("/me/scores", "GET", {}, "", answered);
}

void Facebook::getFriends(Told told) {
  constexpr const char* kPlayers =
      "SELECT uid, name, pic_big FROM user WHERE is_app_user AND uid IN (SELECT uid2 FROM friend WHERE uid1 = me())";
  fetch(
      ConfigDynamic::FACEBOOK_GRAPH_HOST + "/fql", {{"q", kPlayers}, {"access_token", getAccessToken()}},
      passOn(std::move(told)));
}

// The proxy wants the player's id, which his profile has.
void Facebook::getAppRequests(Told told) {
  auto ask = [this, told](int, const std::string&, const Value&) {
    std::string id = profile_["id"].text();
    if (id.empty()) return tell(told, kNobody, "invalid user id");
    fetch(ConfigDynamic::FACEBOOK_PROXY_URL + "get_app_request", {{"id", id}}, passOn(told));
  };
  if (profile_) return ask(1, "", profile_);
  if (hold(UserId, device_ ? Told(ask) : told)) askMe();
}
void Facebook::deleteAppRequest(const std::string& request, Told told) {
  fetch(ConfigDynamic::FACEBOOK_PROXY_URL + "del_app_request", {{"id", request}}, passOn(std::move(told)));
}

}  // namespace social
