#include "game/social/Google.h"

#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/Util.h"
#include "game/social/Fetch.h"
#include "game/social/WebPage.h"
#include "platform/app/WebView.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "rules/online/FetchUrl.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using online::FetchUrl, online::Fields;
using platform::WebView;

// --- login and logout ---

void Google::login(Callback callback) {
  std::string scopes = ConfigDynamic::GOOGLE_API_HOST + "/auth/plus.login " + ConfigDynamic::GOOGLE_API_HOST +
                       "/auth/userinfo.email " + ConfigDynamic::GOOGLE_WEB_HOST + "/m8/feeds";
  auto handleReply = [=, this](bool, const Value& reply) {
    std::string address = reply["authorize_url"].text();
    if (address.empty()) return respond(callback, -1, "Get authorize url error");
    authorize(address, callback);
  };
  FetchUrl::getInstance().request(
      ConfigDynamic::GOOGLE_AOUTH_GET_AUTHORIZE_URL, {.fields = Fields{{"scope", scopes}}}, {loginScope_, handleReply});
}

void Google::authorize(std::string address, Callback callback) {
  WebPage page{
      .address = std::move(address),
      .end = ConfigDynamic::GOOGLE_AUTHORIZE_CALLBACK_URL,
      .inset = {160, 25},
      .notOpened = "Authorize dialog failed to open",
      .failed = "authorize token for google failed "};
  page.state = core::Util::getURLVariables(page.address)["state"];
  if (page.state.empty()) page.query = {{"state", page.state = online::randomId()}};
  page.show([=, this](int code, const std::string& error, const Value& returned) {
    if (code <= 0) return respond(callback, code, error);
    std::string loginCode = returned["code"].text();
    if (loginCode.empty()) return respond(callback, -1, kCanceled);  // the player has refused on the page
    exchangeCode(loginCode, callback);
  });
}

void Google::exchangeCode(const std::string& code, Callback callback) {
  auto handleReply = [=, this](bool, const Value& reply) {
    std::string token = reply["access_token"].text();
    if (token.empty()) return respond(callback, -1, "Get access token for google failed");
    code_ = code;
    token_ = token;
    respond(callback, 1);
  };
  FetchUrl::getInstance().request(
      ConfigDynamic::GOOGLE_AOUTH_VERIFY_TOKEN, {.fields = Fields{{"code", code}}}, {scope_, handleReply});
}

// If the device shows web pages within the game, its web view remembers the login, so this also opens the network's
// logout page. In the player's own browser, the player stays logged in to the network.
void Google::logout(Callback callback) {
  FetchUrl::getInstance().request(ConfigDynamic::GOOGLE_AOUTH_CLEAR_TOKEN, {.fields = Fields{{"code", code_}}}, {});
  code_ = token_ = "";
  if (!WebView::openInGame) return respond(callback, 1);
  auto page = std::make_shared<base::Ref<WebView>>();
  auto ended = [=] {
    if (auto view = std::exchange(*page, nullptr)) respond(callback, 1);  // the view may own this function
  };
  *page = WebView::open(
      {.handleAddress =
           [=](const std::string&, bool isLoaded) {
             if (isLoaded) ended();
             return isLoaded;
           },
       .failed = [=](const std::string&) { ended(); }});
  if (*page) return (*page)->load(ConfigDynamic::GOOGLE_ACCOUNTS_HOST + "/Logout");
  respond(callback, 1);
}

// --- people ---

void Google::getProfile(Callback callback) {
  fetch(
      ConfigDynamic::GOOGLE_API_HOST + "/plus/v1/people/me", {{"access_token", token_}},
      [=](const FetchResult& result) {
        if (result.data.isRecord()) return respond(callback, 1, "", result.data);
        respond(callback, -1, "get user profile failed");
      });
}

void Google::getFriends(Callback callback) {
  constexpr const char* kFields =
      "totalItems,nextPageToken,items(id, displayName, nickname, gender, image, isPlusUser, kind)";
  fetch(
      ConfigDynamic::GOOGLE_API_HOST + "/plus/v1/people/me/people/visible",
      {{"access_token", token_}, {"fields", kFields}}, [=](const FetchResult& result) {
        if (result.data.isRecord()) return respond(callback, 1, "", result.data);
        respond(callback, -1, "list visible circle people failed");
      });
}

void Google::pickFriends(const std::string& content, Callback callback) {
  if (!isLoggedIn()) return respond(callback, -1, "user must login google to send app request");
  using C = ConfigDynamic;
  PickerPage{
      {.address = C::GOOGLE_INTENT_SEND_APP_REQUEST_URL,
       .query =
           {{"interface_host", C::GOOGLE_INTENT_SEND_APP_REQUEST_HOST},
            {"access_token", token_},
            {"list_type", "friends"},
            {"content", content}},
       .end = C::GOOGLE_APP_REQUEST_WINDOW_REDIRECT_URL,
       .own = {C::GOOGLE_INTENT_SEND_APP_REQUEST_URL, C::GOOGLE_INTENT_SEND_APP_REQUEST_HOST},
       .notOpened = "app request dialog failed to open",
       .wrongAddress = "failed to send app request, invalid url redirection",
       .failed = "send app request failed "},
      C::GOOGLE_PROXY_QUERY_CACHE_URL,
      "failed to send app request",
      "can not query cache from proxy service for sending app request"}
      .pick(std::move(callback));
}

// --- mail ---

void Google::mailTo(const std::string& id, const std::string& name, const std::string& sender) {
  if (ConfigDynamic::GOOGLE_PROXY_TUNNEL_URL.empty()) return;
  Value header = Value::record(
      {{"Content-Type", "application/x-www-form-urlencoded"},
       {"Authorization", "Bearer " + token_},
       {"GData-Version", "3.0"}});
  std::string contacts =
      ConfigDynamic::GOOGLE_WEB_HOST + "/m8/feeds/contacts/default/full?q=" + platform::formEncode(id) + "&alt=json";
  auto handleContacts = [=, this, life = base::Life(scope_)](const FetchResult& result) {
    if (!result.data) return base::log("get user contacts failed: {}", result.error);
    for (const Value& contact : result.data["feed"]["entry"].items())
      for (const Value& mail : contact["gd$email"].items())
        if (mail.has("address") && !life.over()) sendMail(mail["address"].text(), name, sender);
  };
  fetch(
      ConfigDynamic::GOOGLE_PROXY_TUNNEL_URL,
      {{"mode", "GET"}, {"url", contacts}, {"header", *platform::writeJson(header)}}, handleContacts, true);
}

void Google::sendMail(const std::string& address, const std::string& name, const std::string& sender) {
  auto sendText = [=](const FetchResult& info) {
    if (!info.data) return base::log("google new app request mail info failed: {}", info.error);
    Fields mail{{"to", address}};
    for (const char* part : {"subject", "body", "html"}) mail.emplace_back(part, info.data[part].text());
    auto logFailure = [](const FetchResult& result) {
      if (!result.error.empty()) base::log("google send mail failed: {}", result.error);
    };
    fetch(ConfigDynamic::GOOGLE_API_ENDPOINT_SEND_MAIL, mail, logFailure, true);
  };
  fetch(
      ConfigDynamic::GOOGLE_API_ENDPOINT_NEW_APP_REQUEST_MAIL_INFO, {{"sender", sender}, {"receiver", name}}, sendText);
}

}  // namespace social
