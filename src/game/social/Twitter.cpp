/*
 * Logs the player in to Twitter and out again, and makes API calls, tweets and direct messages on
 * the player's behalf. An API call is described by a constant `Call` and goes through `relay`,
 * which adds the tokens and turns the proxy's reply into a result code: 1 for success, -1 or less
 * for failure. Login gets the tokens in steps that end in `exchangeToken`, where they are stored
 * with the user's id; later calls read them until `endSession` clears them. Steps that need the
 * player, such as agreeing to the login or picking receivers, run on a `WebPage` or `PickerPage`.
 */
#include "game/social/Twitter.h"

#include "base/Join.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/Text.h"
#include "game/social/Fetch.h"
#include "game/social/WebPage.h"
#include "platform/app/WebView.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using texts::Text;

// --- calls through the proxy ---

const Twitter::Call Twitter::kProfile{
    "GET",
    "/1.1/users/show.json",
    "get user profile from twitter failed, invalid user profile data",
    "get user profile from twitter failed ",
    "user must login twitter before getting user profile data",
    "id"},
    Twitter::kFriendsIDs{
        "GET",
        "/1.1/friends/ids.json",
        "get friends ids from twitter failed, invalid data",
        "get friends ids from twitter failed ",
        "user must login twitter to get friends ids",
        "ids"},
    Twitter::kFriendsInfos{
        "GET",
        "/1.1/friends/list.json",
        "get friends infos from twitter failed, invalid data",
        "get friends infos from twitter failed ",
        "user must login twitter to get friends infos",
        "users"},
    Twitter::kFollowersIDs{
        "GET",
        "/1.1/followers/ids.json",
        "get followers ids from twitter failed, invalid data",
        "get followers ids from twitter failed ",
        "user must login twitter to get followers ids",
        "ids"},
    Twitter::kFollowersInfos{
        "GET",
        "/1.1/followers/list.json",
        "get followers infos from twitter failed, invalid data",
        "get followers infos from twitter failed ",
        "user must login twitter to get followers infos",
        "users"},
    Twitter::kLookup{
        "GET", "/1.1/users/lookup.json", "lookup users from twitter failed, invalid collection data",
        "lookup users from twitter failed ", "user must login twitter before looking up users data"},
    Twitter::kFollow{
        "POST", "/1.1/friendships/create.json", "follow users at twitter failed, invalid data",
        "follow users at twitter failed ", "user must login twitter to follow someone"},
    Twitter::kMessages{
        "GET", "/1.1/direct_messages.json", "get direct messages from twitter failed, invalid direct messages data",
        "get direct messages from twitter failed "},
    Twitter::kSend{
        "POST", "/1.1/direct_messages/new.json", "send direct message failed, invalid data",
        "send direct message failed "},
    Twitter::kDelete{
        "POST", "/1.1/direct_messages/destroy.json",
        "delete direct messages at twitter failed, invalid direct messages data",
        "delete direct message at twitter failed "};

// Fails without a request if the call has a `notLoggedIn` text and there is no token. Calls
// without that text, such as `kSend`, go out even when the tokens are empty, so a caller that
// needs the login must check it first. The reply handler keeps `call` by reference, so a `Call`
// has to outlive its request; the ones used here are static.
void Twitter::relay(const Call& call, Value parameters, Callback callback) {
  if (call.notLoggedIn && !isLoggedIn()) return respond(callback, -1, call.notLoggedIn);
  auto handleReply = [&call, callback](const FetchResult& result) {
    if (!result.error.empty()) return respond(callback, -1, call.failed + result.error);
    // The first entry of `errors` decides the result. Its code is negated and kept at -1 or below,
    // since callers take a code above 0 as success: 89 becomes -89, and 0 becomes -1.
    if (const Value refusal = result.data["errors"].at(0))
      return respond(callback, std::min(-1, -int(refusal["code"].integer())), refusal["message"].text());
    // With a `neededField`, the reply has to contain that field; without one, it is enough that
    // there is a reply that doesn't count as false.
    bool good = call.neededField ? result.data.has(call.neededField) : bool(result.data);
    if (good) return respond(callback, 1, "", result.data);
    respond(callback, -1, call.invalid);
  };
  online::Fields fields{
      {"access_token", token_},
      {"access_token_secret", secret_},
      {"http_method", call.method},
      {"resource_url", ConfigDynamic::TWITTER_API_HOST + call.resource}};
  // A call without parameters, like the one in `endSession`, leaves this field out.
  if (parameters) fields.emplace_back("request_data", *platform::writeJson(parameters));
  fetch(ConfigDynamic::TWITTER_PROXY_URL + "do", fields, handleReply, true);
}

void Twitter::getProfile(Callback callback) {
  // The id is stored as text but sent as a number, here and in `getUsers`.
  relay(
      kProfile, Value::record({{"user_id", Value(userId_).integer()}, {"include_entities", false}}),
      std::move(callback));
}
// Makes a single request, for the first page (cursor -1) with up to 5000 entries, and hands the
// reply on unchanged. The call decides whether the callback finds `ids` or `users` in it.
void Twitter::getUsers(const Call& call, Callback callback) {
  Value first = Value::record({{"user_id", Value(userId_).integer()}, {"count", 5000}, {"cursor", -1}});
  relay(call, first, std::move(callback));
}
// One of the two lists may be empty and is then sent empty. If both are, this fails before `relay`
// checks the login.
void Twitter::lookupUsers(const std::string& ids, const std::string& names, Callback callback) {
  if (ids.empty() && names.empty())
    return respond(callback, -1, "lookup user parameters either user_id or screen_name must be specified");
  relay(
      kLookup, Value::record({{"include_entities", false}, {"user_id", ids}, {"screen_name", names}}),
      std::move(callback));
}
// The login check comes with `kFollow`, so when `sendToEach` calls this without a login, no
// message goes out either.
void Twitter::follow(const std::string& name, Callback callback) {
  relay(kFollow, Value::record({{"follow", true}, {"screen_name", name}}), std::move(callback));
}
void Twitter::deleteDirectMessage(const std::string& message, Callback callback) {
  relay(kDelete, Value::record({{"include_entities", false}, {"id", message}}), std::move(callback));
}
// The receiver's record becomes the request's parameters, with `text` added to it. Its field names
// must therefore be the ones that the API knows: {user_id: 12} turns into {user_id: 12, text:
// "Hello"}. An empty text or receiver fails without a request.
void Twitter::doSendDirectMessage(const std::string& content, const Value& receiver, Callback callback) {
  if (content.empty()) return respond(callback, -1, "direct message content must be specified");
  if (!receiver.size()) return respond(callback, -1, "either user id or screen name must be specified");
  Value parameters = receiver;
  parameters.set("text", content);
  relay(kSend, parameters, std::move(callback));
}

// --- login and logout ---

void Twitter::login(Callback callback) {
  // The first step of the login: the proxy's reply brings a request token, with which the player's
  // page is opened. The handler is tied to `loginScope_`, so once `giveUpLogin` has restarted that
  // scope, a late reply no longer opens the page.
  auto handleReply = [=, this](const FetchResult& result) {
    if (!result.error.empty()) return respond(callback, -1, "get request token from twitter failed " + result.error);
    std::string token = result.data["oauth_token"].text();
    const Value& confirmed = result.data["oauth_callback_confirmed"];
    // The confirmation may arrive as text or as a boolean; as text, it counts if it isn't empty.
    bool good = confirmed.isText() ? !confirmed.text().empty() : confirmed.boolean();
    if (token.empty() || !result.data.has("oauth_token_secret") || !good)
      return respond(callback, -1, "can not get request token for twitter");
    std::string page = ConfigDynamic::TWITTER_API_HOST + "/oauth/authorize";
    // The token also serves as the state that the last address must carry. `WebPage` looks for it
    // by value, so it is found under `oauth_token` if the player agrees and under `denied` if not,
    // and an address with another token doesn't end the page.
    WebPage{
        .address = page + "?oauth_token=" + platform::escape(token),
        .end = ConfigDynamic::TWITTER_AUTHORIZE_CALLBACK_URL,
        .own = {page},
        .state = token,
        .inset = {160, 25},
        .notOpened = "authorize dialog failed to open",
        .wrongAddress = "no oauth token got for twitter",
        .failed = "authorize token for twitter failed "}
        .show([=, this, requestToken = result.data](int code, const std::string& error, const Value& returned) {
          // The whole first reply is kept until the page ends, since the exchange also needs the
          // request token's secret, which isn't taken from the page's address.
          if (code > 0) return exchangeToken(requestToken, returned, callback);
          respond(callback, code, error);
        });
  };
  fetch(
      ConfigDynamic::TWITTER_PROXY_URL + "request_token", {{"callback", ConfigDynamic::TWITTER_AUTHORIZE_CALLBACK_URL}},
      base::ifAlive(loginScope_, handleReply));
}

// Exchanges the request token for an access token. `returned`: the parameters of the login page's last address, which
// show whether the player has agreed.
void Twitter::exchangeToken(const Value& requestToken, const Value& returned, Callback callback) {
  // Refusing on the page gives the same error as closing the dialog, so callers can treat both as
  // a cancellation.
  if (!returned.has("oauth_token") || !returned.has("oauth_verifier"))
    return respond(callback, -1, returned.has("denied") ? kCanceled : "no oauth token got for twitter");
  auto handleReply = [=, this](const FetchResult& result) {
    if (!result.error.empty()) return respond(callback, -1, "get access token from twitter failed " + result.error);
    if (!result.data.has("oauth_token") || !result.data.has("oauth_token_secret"))
      return respond(callback, -1, "can not get access token for twitter");
    // From here on `isLoggedIn` is true, as it looks at `token_` alone. All three values are set
    // before the callback runs, so that it can make calls such as `getProfile` at once.
    token_ = result.data["oauth_token"].text();
    secret_ = result.data["oauth_token_secret"].text();
    userId_ = result.data["user_id"].text();
    respond(callback, 1);
  };
  fetch(
      ConfigDynamic::TWITTER_PROXY_URL + "access_token",
      {{"oauth_token", requestToken["oauth_token"].text()},
       {"oauth_token_secret", requestToken["oauth_token_secret"].text()},
       {"oauth_verifier", returned["oauth_verifier"].text()}},
      handleReply);
}

// The request has to come before the clearing, because `relay` reads the tokens while it builds
// the request; in the other order it would send empty ones. The reply isn't awaited, so the player
// is logged out of the game whether or not the network ends its session. `kEndSession` is static
// because the reply handler still refers to it after this function returns.
void Twitter::endSession() {
  static constexpr Call kEndSession{"POST", "/1.1/account/end_session.json", "", ""};
  relay(kEndSession, {}, {});
  token_ = secret_ = userId_ = "";
}

// If the device shows web pages within the game, its web view remembers the login, so this also opens the network's
// logout page. In the player's own browser, the player stays logged in to the network.
void Twitter::logout(Callback callback) {
  // Being logged out already counts as success.
  if (!isLoggedIn()) return respond(callback, 1);
  if (!platform::WebView::openInGame) {
    endSession();
    return respond(callback, 1);
  }
  std::string page = ConfigDynamic::TWITTER_WEB_HOST + "/logout";
  // No `end` is given, so the first address outside the logout page ends the dialog, and its
  // parameters are passed on.
  WebPage{
      .address = page,
      .own = {page},
      .inset = {40, 25},
      .notOpened = "logout dialog failed to open",
      .failed = "logout of twitter failed "}
      .show([=, this](int code, const std::string& error, const Value& returned) {
        if (code <= 0) return respond(callback, code, error);
        // Leaving the page isn't enough: without a `logged_out` other than 0 in the address, the
        // game keeps its tokens and the player stays logged in.
        if (!returned["logged_out"].integer()) return respond(callback, -1, "user don't want to logout");
        endSession();
        respond(callback, 1);
      });
}

// --- posts and messages ---

static std::string tweetPage() { return ConfigDynamic::TWITTER_WEB_HOST + "/intent/tweet"; }

void Twitter::tweet(const std::string& page, const std::string& text, Callback callback) {
  if (!isLoggedIn()) return respond(callback, -1, "user must login twitter to tweet");
  // The question is shown only where pages open outside the game. There the player's answer
  // replaces the final address, which the game doesn't get to see.
  WebPage{
      .address = tweetPage(),
      .query = {{"url", page}, {"text", text}},
      .end = tweetPage() + "/complete",
      .own = {tweetPage()},
      .question = Text::TEXT_WEB_PAGE_POSTED,
      .notOpened = "tweet dialog failed to open",
      .wrongAddress = "failed to tweet, invalid url redirection",
      .failed = "tweet failed "}
      .show([=](int code, const std::string& error, const Value& returned) {
        if (code <= 0) return respond(callback, code, error);
        // A "yes" to the question brings no values, so the id of the new tweet is required only if
        // the page itself has ended.
        if (returned && !returned["latest_status_id"].integer()) return respond(callback, -1, "failed to tweet");
        respond(callback, 1);  // confirmed by the page or, if it was open in a browser, by the player
      });
}

void Twitter::sendDirectMessage(const std::string& content, const std::string& mark, Callback callback) {
  if (!isLoggedIn()) return respond(callback, -1, "user must login twitter to send direct message");
  using C = ConfigDynamic;
  // The page brings back a record with the edited text in `content` and the chosen receivers in
  // `friends_name`. `mark` isn't part of the query and is added only in `sendToEach`.
  auto handleChoice = [=, this](int code, const std::string& error, const Value& message) {
    if (code > 0) return sendToEach(message, mark, callback);
    respond(callback, code, error);
  };
  PickerPage{
      {.address = C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_URL,
       .query =
           {{"proxy_host", C::TWITTER_PROXY_URL + "do"},
            {"interface_host", C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_HOST},
            {"access_token", token_},
            {"access_token_secret", secret_},
            {"list_type", "followers"},
            {"content", content}},
       .end = C::TWITTER_DIRECT_MESSAGE_WINDOW_REDIRECT_URL,
       .own = {C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_URL, C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_HOST},
       .notOpened = "direct message dialog failed to open",
       .wrongAddress = "failed to send direct message, invalid url redirection",
       .failed = "send direct message failed "},
      C::TWITTER_PROXY_QUERY_CACHE_URL,
      "failed to send direct message",
      "can not query cache from twitter proxy"}
      .pick(handleChoice);
}

// Follows each receiver first; otherwise the network wouldn't deliver the message.
void Twitter::sendToEach(const Value& message, const std::string& mark, Callback callback) {
  // Shared by the handlers of all receivers. The initial error is the one reported if there was no
  // receiver to try; after that, each failure replaces the error before it.
  struct DeliveryResult {
    int count = 0;
    std::string error = "either user id or screen name must be specified";
  };
  auto sent = std::make_shared<DeliveryResult>();
  // One delivered message makes the whole call a success: with three receivers of whom two fail,
  // the callback still gets 1. Only if none was reached does it get the last error.
  base::Join join(base::Scope::program(), "direct messages", [=] {
    if (sent->count) return respond(callback, 1);
    respond(callback, -1, sent->error);
  });
  std::string text = message["content"].text() + mark, names = message["friends_name"].text();
  for (std::string_view word : online::split(names, ',')) {
    std::string name(word);
    // The part is taken while the loop runs, not when a reply comes, so the join knows each
    // receiver before `go` is called.
    auto end = [sent, part = join.part(name)](int code, const std::string& error, const Value&) {
      if (code > 0) {
        ++sent->count;
      } else {
        sent->error = error;
      }
      // This comes last because it may complete the join, whose final step reads the count and the
      // error set above.
      part(code > 0);
    };
    // Each receiver goes through its own chain of following and sending, and `end` closes its part
    // on either path. If following fails, that receiver gets no message, but the others aren't
    // affected.
    follow(name, [=, this](int code, const std::string& error, const Value&) {
      if (code > 0) return doSendDirectMessage(text, Value::record({{"screen_name", name}}), end);
      end(code, error, {});
    });
  }
  join.go();
}

// The network finds messages by number, not by time, so the proxy first converts `since` to such a number.
void Twitter::searchDirectMessages(const std::string& text, std::size_t count, double since, Callback callback) {
  // The proxy answers with the bare number, so the reply's text is used as it is, as the first
  // `since_id`.
  auto handleReply = [=, this](const FetchResult& result) {
    if (!result.error.empty()) return respond(callback, -1, "convert timestamp to snowflake failed");
    search(text, count, result.text, Value::list(), callback);
  };
  // The cast drops the fraction; `std::to_string` of the double itself would write 1500 as
  // "1500.000000".
  fetch(
      ConfigDynamic::TWITTER_PROXY_URL + "utc2snowflake", {{"timestamp", std::to_string(std::int64_t(since))}},
      handleReply);
}

// Calls itself with the newest number seen until it has `count` messages or a page brings nothing
// newer. For example, if `since` is 100 and the page holds 130, 120 and 110, the matches are added
// as 110, 120, 130, and the next request starts from 130. `found` carries the matches from one
// request to the next.
void Twitter::search(
    const std::string& text, std::size_t count, const std::string& since, Value found, Callback callback) {
  auto handleReply = [=, this](int code, const std::string& error, const Value& page) mutable {
    // An error after some matches were found still gives these matches as a success; the error is
    // reported only if there are none.
    if (code <= 0) return found.size() ? respond(callback, 1, "", found) : respond(callback, code, error);
    // A page starts with its newest message, so walking it backwards keeps the oldest first. The
    // walk stops as soon as `count` is reached. An empty `text` would match each message.
    for (std::size_t i = page.size(); i-- && found.size() < count;)
      if (page.at(i)["text"].text().find(text) != std::string::npos) found.push(page.at(i));
    std::string newest = page.at(0)["id_str"].text();
    // An empty `newest` means that the page had no first message; one equal to `since` means that
    // asking again would bring no progress, and the calls would never end.
    bool done = found.size() >= count || newest.empty() || newest == since;
    if (done) return respond(callback, 1, "", found);
    search(text, count, newest, found, callback);
  };
  relay(
      kMessages,
      Value::record({{"include_entities", false}, {"skip_status", true}, {"count", 50}, {"since_id", since}}),
      handleReply);
}

}  // namespace social
