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
  signIn(permissions, {LoggedIn, LoginCanceled, LoginFailed});
}
void FacebookPages::askPermissions(bool publish, const std::string& permissions) {
  Kind refused = publish ? PublishFailed : ReadFailed;
  signIn(permissions, {publish ? PublishUpdated : ReadUpdated, refused, refused});
}
void FacebookPages::logOut() {
  token_ = "";
  tell({LoggedOut});
}

void FacebookPages::signIn(const std::string& permissions, const Outcome& outcome) {
  std::string state = online::uniqueNumber();
  online::Fields query{
      {"client_id", application_},
      {"redirect_uri", ConfigDynamic::FACEBOOK_APP_ORIGIN},
      {"state", state},
      {"scope", permissions},
      {"response_type", "code"}};
  show("oauth", query, state, [=, self = base::Ref(this)](int code, const std::string& error, const Value& back) {
    std::string given = back["code"].text();
    if (!given.empty()) return self->exchange(given, outcome);
    bool canceled = code > 0 || error == kCanceled;  // the player refused on the page, or closed it
    self->tell({canceled ? outcome.canceled : outcome.failed, "", {}, error});
  });
}

// Exchanges the code for an access token. This takes the application's secret, which only the proxy knows.
void FacebookPages::exchange(const std::string& code, const Outcome& outcome) {
  auto answered = [=, self = base::Ref(this)](const Fetched& got) {
    std::string token = got.data["access_token"].text();
    if (token.empty()) return self->tell({outcome.failed, "", {}, "no access token " + got.error});
    self->token_ = token;
    self->tell({outcome.good});
  };
  fetch(
      ConfigDynamic::FACEBOOK_PROXY_URL + "access_token",
      {{"code", code}, {"redirect_uri", ConfigDynamic::FACEBOOK_APP_ORIGIN}}, answered);
}

// --- requests ---

void FacebookPages::graph(
    const std::string& path, const std::string& method, const Value& parameters, const std::string&) {
  online::Fields fields{{"access_token", token_}};
  for (auto& [name, value] : parameters.fields()) fields.emplace_back(name, value.text());
  if (method == "DELETE") fields.emplace_back("method", "delete");
  auto answered = [=, self = base::Ref(this)](const Fetched& got) {
    bool good = got.data && !got.data.has("error");
    std::string error = got.error + got.data["error"]["message"].text();
    self->tell({good ? GraphAnswered : GraphFailed, path, got.data, error});
  };
  std::string host = ConfigDynamic::FACEBOOK_GRAPH_HOST + (path.starts_with('/') ? "" : "/");
  fetch(host + path, fields, answered, method != "GET");
}

void FacebookPages::postPhoto(const std::string&, const platform::Picture&) {
  tell({GraphFailed, "me/photos", {}, "photos can't be posted from a computer"});
}

// --- dialogs ---

// The network adds the parameter `proof` to the return address only if the player has completed the dialog.
void FacebookPages::dialog(const std::string& name, online::Fields query, const char* proof) {
  std::string state = online::uniqueNumber();
  query.emplace_back("app_id", application_);
  query.emplace_back("redirect_uri", ConfigDynamic::FACEBOOK_APP_ORIGIN + "?state=" + state);
  show(name, query, state, [=, self = base::Ref(this)](int code, const std::string& error, const Value& back) {
    if (back.has(proof)) return self->tell({DialogFinished, name, back});
    bool canceled = code > 0 || error == kCanceled;
    self->tell({canceled ? DialogCanceled : DialogFailed, name, back, error});
  });
}
void FacebookPages::feedDialog(const Feed& feed) {
  dialog(
      "feed", {{"name", feed.name}, {"caption", feed.title}, {"link", feed.link}, {"picture", feed.image}}, "post_id");
}
void FacebookPages::requestDialog(const Requests& requests) {
  online::Fields query{{"message", requests.message}, {"title", requests.title}, {"data", requests.data}};
  if (!requests.to.empty()) query.emplace_back("to", requests.to);
  dialog("apprequests", query, "request");
}

}  // namespace social
