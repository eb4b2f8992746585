/*
 * Sends the game's requests to the platform's Facebook extension and brings its events back to the
 * callbacks. Each kind of request has a slot for one callback: storeCallback fills it before the
 * extension is called, and handleEvent empties it when the answer comes. The profile is kept after
 * it has loaded and dropped on logout. getFriends and deleteAppRequest go through fetch instead
 * and use no slot, while getAppRequests needs one just to load the profile.
 */
#include "game/social/Facebook.h"

#include <map>

#include "engine/config/ConfigDynamic.h"
#include "game/social/Fetch.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using Extension = FacebookExtension;

void Facebook::onCreate() {
  if (extension_) extension_->eventHandler = [this](const Event& event) { handleEvent(event); };
}

// Returns false if there is no extension. The callback has then had its answer, and the caller
// must not go on to use extension_.
bool Facebook::storeCallback(Slot slot, Callback callback) {
  if (!extension_) return respond(callback, -1, "Warning: Facebook not supported on this device."), false;
  // A slot holds one callback, so the earlier one is told that it was interrupted instead of
  // waiting for an answer that now goes to the new one.
  respond(
      std::exchange(callbacks_[slot], std::move(callback)), ERROR_CODE_CALLBACK_INTERRUPTED,
      "Warning: callback interrupted, multi call of this method is not allowed!");
  return true;
}

// --- answers ---

std::vector<Facebook::Slot> Facebook::slotsOf(const Event& event) {
  constexpr Slot kSlotOfKind[] = {
      Login,           Login,           Login, Logout, PublishPermissions, PublishPermissions,
      ReadPermissions, ReadPermissions, Graph, Graph};
  static const std::map<std::string_view, std::vector<Slot>> kSlotsOfSubject = {
      {"me", {UserId, Profile}},
      {"me/photos", {Photo}},
      {"feed", {FeedDialog}},
      {"apprequests", {RequestDialog}},
      {"", {FeedDialog, RequestDialog}}};
  // Profile, photo and dialog events are told apart by their subject, and one answer for "me"
  // serves both UserId and Profile. Other graph events go to the Graph slot, and dialog events
  // with an unknown subject to none.
  if (event.kind >= Extension::GraphFailed)
    if (auto found = kSlotsOfSubject.find(event.subject); found != kSlotsOfSubject.end()) return found->second;
  if (event.kind >= Extension::DialogCanceled) return {};
  return {kSlotOfKind[event.kind]};
}

void Facebook::handleEvent(const Event& event) {
  constexpr int kCodes[] = {1, 0, -1, 1, -1, 1, -1, 1, -1, 1, 0, -1, 1};
  // A callback may drop the last other reference to this object, so one is held until the work
  // here is done.
  base::Ref<Facebook> self(this);
  if (event.kind == Extension::LoggedOut) profile_ = {};
  // Stored before the callbacks run, because the callback of getAppRequests reads the id from
  // profile_.
  if (event.kind == Extension::GraphAnswered && event.subject == "me" && !profile_) profile_ = event.data;
  for (Slot slot : slotsOf(event)) {
    std::string error = event.kind != Extension::DialogCanceled ? event.error
                        : slot == FeedDialog                    ? "feed dialog canceled"
                                                                : "request dialog canceled";
    // The slot is emptied before the callback runs, so that the callback can start the same kind
    // of request again without losing the new entry.
    respond(std::exchange(callbacks_[slot], nullptr), kCodes[event.kind], error, event.data);
  }
  if (event.kind == Extension::LoggedIn) requestProfile();
}

void Facebook::requestProfile() {
  if (extension_)
    extension_->callGraph(
        "me", "GET", Value::record({{"fields", "id,name,gender,bio,location,link,installed,picture"}}), "");
}

// --- requests ---

void Facebook::login(Callback callback) {
  constexpr const char* kPermissions = "basic_info";
  if (isLoggedIn()) return respond(callback, 1);
  if (storeCallback(Login, std::move(callback))) extension_->authenticate(kPermissions);
}
void Facebook::logout(Callback callback) {
  if (storeCallback(Logout, std::move(callback))) extension_->logOut();
}
void Facebook::getProfile(Callback callback) {
  if (profile_) return respond(callback, 1, "", profile_);
  if (storeCallback(Profile, std::move(callback))) requestProfile();
}
void Facebook::requestNewPermissions(bool publish, const std::string& permissions, Callback callback) {
  if (storeCallback(publish ? PublishPermissions : ReadPermissions, std::move(callback)))
    extension_->askPermissions(publish, permissions);
}
void Facebook::showFeedDialog(const Extension::Feed& feed, Callback callback) {
  if (storeCallback(FeedDialog, std::move(callback))) extension_->openFeedDialog(feed);
}
void Facebook::showRequestDialog(const Extension::Requests& requests, Callback callback) {
  if (storeCallback(RequestDialog, std::move(callback))) extension_->openRequestDialog(requests);
}
void Facebook::postPhoto(const std::string& message, const platform::Picture& picture, Callback callback) {
  if (storeCallback(Photo, std::move(callback))) extension_->postPhoto(message, picture);
}
void Facebook::requestGraphPath(
    const std::string& path, const std::string& method, const Value& parameters, const std::string& permissions,
    Callback callback) {
  if (storeCallback(Graph, std::move(callback))) extension_->callGraph(path, method, parameters, permissions);
}
void Facebook::postScore(int score, Callback callback) {
  // Shares the Graph slot with getScore and requestGraphPath, so a request made while another is
  // open interrupts it.
  requestGraphPath("/me/scores", "POST", Value::record({{"score", score}}), "publish_actions", std::move(callback));
}

void Facebook::getScore(Callback callback) {
  auto handleReply = [callback](int code, const std::string& error, const Value& scores) {
    respond(callback, code, error, scores["data"].at(0)["score"].integer());
  };
  requestGraphPath("/me/scores", "GET", {}, "", handleReply);
}

void Facebook::getFriends(Callback callback) {
  constexpr const char* kPlayers =
      "SELECT uid, name, pic_big FROM user WHERE is_app_user AND uid IN (SELECT uid2 FROM friend WHERE uid1 = me())";
  fetch(
      ConfigDynamic::FACEBOOK_GRAPH_HOST + "/fql", {{"q", kPlayers}, {"access_token", getAccessToken()}},
      forwardTo(std::move(callback)));
}

// The proxy needs the player's id, so the profile is loaded first.
void Facebook::getAppRequests(Callback callback) {
  // Ignores its arguments and looks at profile_ instead: if the profile couldn't be loaded, the id
  // is empty and the answer is kUnknownPlayer.
  auto ask = [this, callback](int, const std::string&, const Value&) {
    std::string id = profile_["id"].text();
    if (id.empty()) return respond(callback, kUnknownPlayer, "invalid user id");
    fetch(ConfigDynamic::FACEBOOK_PROXY_URL + "get_app_request", {{"id", id}}, forwardTo(callback));
  };
  if (profile_) return ask(1, "", profile_);
  // Without the extension, the plain callback is passed, so that the caller gets the -1 from
  // storeCallback. With ask in its place, that answer would turn into kUnknownPlayer.
  if (storeCallback(UserId, extension_ ? Callback(ask) : callback)) requestProfile();
}
void Facebook::deleteAppRequest(const std::string& request, Callback callback) {
  fetch(ConfigDynamic::FACEBOOK_PROXY_URL + "del_app_request", {{"id", request}}, forwardTo(std::move(callback)));
}

}  // namespace social
