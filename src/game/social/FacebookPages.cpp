/*
 * Carries out login and dialogs on web pages and graph requests through `fetch`, and reports each
 * outcome as an event to `eventHandler`. Login takes two steps: the page returns a code, and
 * `exchangeCode` trades it for the token. `token_` is held only in memory, decides whether the
 * player is logged in, and goes along with every graph request. The callbacks hold a reference to
 * this object, so it lives until the answer has arrived.
 */
#include "game/social/FacebookPages.h"

#include "engine/config/ConfigDynamic.h"
#include "game/social/Fetch.h"
#include "game/social/WebPage.h"

namespace social {

using base::Value;
using config::ConfigDynamic;

void FacebookPages::show(
    const std::string& name, const online::Fields& query, const std::string& state, Callback callback) const {
  WebPage{
      .address = ConfigDynamic::FACEBOOK_WEB_HOST + "/dialog/" + name,
      .query = query,
      .end = ConfigDynamic::FACEBOOK_APP_ORIGIN,
      .state = state,
      .notOpened = "the page can't be opened",
      .failed = "the page failed: "}
      .show(std::move(callback));
}

// --- login and logout ---

void FacebookPages::authenticate(const std::string& permissions) {
  openLoginPage(permissions, {LoggedIn, LoginCanceled, LoginFailed});
}
void FacebookPages::askPermissions(bool publish, const std::string& permissions) {
  // Permissions are asked for on the login page too, but there is no event for canceling them, so
  // a refusal and a failure both send `refused`.
  Kind refused = publish ? PublishFailed : ReadFailed;
  openLoginPage(permissions, {publish ? PublishUpdated : ReadUpdated, refused, refused});
}
// Only forgets the token, without telling the network. The token is cleared before the event, so
// that a handler already sees `isLoggedIn()` as false.
void FacebookPages::logOut() {
  token_ = "";
  sendEvent({LoggedOut});
}

void FacebookPages::openLoginPage(const std::string& permissions, const LoginEvents& events) {
  // A new random id for each page, given both to the page and to `show`.
  std::string state = online::randomId();
  online::Fields query{
      {"client_id", application_},
      {"redirect_uri", ConfigDynamic::FACEBOOK_APP_ORIGIN},
      {"state", state},
      {"scope", permissions},
      {"response_type", "code"}};
  show("oauth", query, state, [=, self = base::Ref(this)](int code, const std::string& error, const Value& returned) {
    std::string loginCode = returned["code"].text();
    if (!loginCode.empty()) return self->exchangeCode(loginCode, events);
    bool canceled = code > 0 || error == kCanceled;  // the player has refused on the page, or canceled in the game
    self->sendEvent({canceled ? events.canceled : events.failed, "", {}, error});
  });
}

// Exchanges the code for an access token. This takes the application's secret, which only the proxy knows.
void FacebookPages::exchangeCode(const std::string& code, const LoginEvents& events) {
  auto handleReply = [=, self = base::Ref(this)](const FetchResult& result) {
    std::string token = result.data["access_token"].text();
    // The token is missing if the request failed, or if the reply isn't JSON or holds none.
    // `token_` then keeps its value, so a failed request for more permissions doesn't log the
    // player out.
    if (token.empty()) return self->sendEvent({events.failed, "", {}, "no access token " + result.error});
    // Must be set before the event is sent, since handlers may ask for the login state or the
    // token right away.
    self->token_ = token;
    self->sendEvent({events.good});
  };
  // OAuth requires the same `redirect_uri` here as on the login page, or the code is refused.
  fetch(
      ConfigDynamic::FACEBOOK_PROXY_URL + "access_token",
      {{"code", code}, {"redirect_uri", ConfigDynamic::FACEBOOK_APP_ORIGIN}}, handleReply);
}

// --- requests ---

void FacebookPages::callGraph(
    const std::string& path, const std::string& method, const Value& parameters, const std::string&) {
  online::Fields fields{{"access_token", token_}};
  for (auto& [name, value] : parameters.fields()) fields.emplace_back(name, value.text());
  // `fetch` only knows GET and POST, so a deletion is sent as a POST with the field
  // `method=delete`.
  if (method == "DELETE") fields.emplace_back("method", "delete");
  auto handleReply = [=, self = base::Ref(this)](const FetchResult& result) {
    // A reply that isn't JSON leaves `data` null and counts as a failure, as does a reply with an
    // `error` field.
    bool good = result.data && !result.data.has("error");
    // At most one of the two parts has text, since `fetch` leaves `data` null whenever it reports
    // an error.
    std::string error = result.error + result.data["error"]["message"].text();
    // Sends `path` back just as the caller wrote it, with or without the slash at its start, so
    // that the event can be matched to its request.
    self->sendEvent({good ? GraphAnswered : GraphFailed, path, result.data, error});
  };
  // Accepts both forms of a path: "me" gets a slash, "/me/scores" stays as it is.
  std::string host = ConfigDynamic::FACEBOOK_GRAPH_HOST + (path.starts_with('/') ? "" : "/");
  fetch(host + path, fields, handleReply, method != "GET");
}

void FacebookPages::postPhoto(const std::string&, const platform::Picture&) {
  sendEvent({GraphFailed, "me/photos", {}, "photos can't be posted from a computer"});
}

// --- dialogs ---

// The network adds the parameter `successParameter` to the return address only if the player has completed the dialog.
void FacebookPages::openDialog(const std::string& name, online::Fields query, const char* successParameter) {
  std::string state = online::randomId();
  query.emplace_back("app_id", application_);
  // Here the state travels inside the return address, while the login page gets it as a field of
  // its own.
  query.emplace_back("redirect_uri", ConfigDynamic::FACEBOOK_APP_ORIGIN + "?state=" + state);
  show(name, query, state, [=, self = base::Ref(this)](int code, const std::string& error, const Value& returned) {
    if (returned.has(successParameter)) return self->sendEvent({DialogFinished, name, returned});
    // A return without `successParameter` counts as canceled, even though the page itself has
    // worked.
    bool canceled = code > 0 || error == kCanceled;
    self->sendEvent({canceled ? DialogCanceled : DialogFailed, name, returned, error});
  });
}
void FacebookPages::openFeedDialog(const Feed& feed) {
  openDialog(
      "feed", {{"name", feed.name}, {"caption", feed.title}, {"link", feed.link}, {"picture", feed.image}}, "post_id");
}
void FacebookPages::openRequestDialog(const Requests& requests) {
  online::Fields query{{"message", requests.message}, {"title", requests.title}, {"data", requests.data}};
  // Left out if empty, so that the player chooses the friends in the dialog.
  if (!requests.to.empty()) query.emplace_back("to", requests.to);
  openDialog("apprequests", query, "request");
}

}  // namespace social
