// Tests the clients for social networks, and how the game uses them. The networks' web pages and servers, and the
// Facebook library of a device, are simulated.
#include "Account.h"
#include "Forms.h"
#include "Server.h"
#include "engine/core/Util.h"
#include "engine/texts/Text.h"
#include "game/social/FacebookManager.h"
#include "game/social/FacebookPages.h"
#include "game/social/GoogleManager.h"
#include "game/social/Networks.h"
#include "game/social/TwitterManager.h"
#include "game/social/WebPage.h"
#include "platform/app/Device.h"
#include "platform/app/WebView.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "platform/display/TextField.h"
#include "rules/online/Client.h"
#include "rules/profile/Player.h"

using namespace social;
using base::Value;
using config::ConfigDynamic;
using texts::Text;

namespace {

// Holds the one answer that a request to a network gives. text() joins code and error with a
// space, so a success without an error text reads "1 ", with the space at the end, and the
// expected strings of the tests must contain that space.
struct NetworkAnswer {
  // 99 stands for "not answered yet". awaitAnswer waits until the code differs from it, so a
  // client that answered with 99 would count as still waiting.
  int code = 99;
  std::string error = {};
  Value data = {};
  std::string text() const { return std::to_string(code) + " " + error; }
};

// A web page that redirects to `target` at once. In `target`, "@" stands for the request's `state`. If `target` is "",
// the page stays open; if it is "!", loading fails; if it is "?", the page can't be opened.
struct TestPage : platform::WebView {
  explicit TestPage(const Options& o) : options(o) {}
  void load(const std::string& address) override {
    loadedAddress = address;
    // A failed page must not report an address as well, so this returns before the redirection
    // below.
    if (target == "!") return options.failed("torn");
    std::string there = target;
    if (std::size_t mark = there.find('@'); mark != there.npos)
      there.replace(mark, 1, core::Util::getURLVariables(address)["state"]);
    // The address is offered with false first. Only if the handler refuses it is it offered again
    // with true, so a handler that reacts to just one of the two still sees the address. If both
    // calls refuse it, nothing more happens and the page stays up.
    if (!there.empty() && !options.handleAddress(there, false)) options.handleAddress(there, true);
  }
  // These are static because the game creates the page itself, through openInGame, and the test
  // never holds it. A target must be set before the request that opens the page, and it stays in
  // force for later pages. loadedAddress can still be read after the page is gone.
  static inline std::string target, loadedAddress;
  const Options options;
};

struct NetworkClients : Forms {
  void SetUp() override {
    Forms::SetUp();
    // The game's requests get an empty answer immediately, inside the call. The function holds
    // `this`, so it must be removed before the fixture is gone, which TearDown does.
    online::Client::gameTransport() = [this](auto& request, auto&, auto callback) {
      log += request.path;
      callback({});
    };
    // An empty reference is how openInGame tells that no page could be opened. Tests that set the
    // whole function to nullptr get the player's browser instead.
    platform::WebView::openInGame = [](const auto& options) {
      return TestPage::target == "?" ? base::Ref<TestPage>() : base::make<TestPage>(options);
    };
    using C = ConfigDynamic;
    for (auto* host : {&C::TWITTER_API_HOST, &C::TWITTER_WEB_HOST, &C::GOOGLE_ACCOUNTS_HOST}) *host = "https://net";
    C::TWITTER_AUTHORIZE_CALLBACK_URL = C::GOOGLE_AUTHORIZE_CALLBACK_URL = "https://game/back";
    // The page for choosing friends ("pick") and the address it returns to ("picked") differ, so a
    // TestPage can tell the client that the choice is made by redirecting to the second.
    C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_URL = C::GOOGLE_INTENT_SEND_APP_REQUEST_URL = "https://game/pick";
    C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_HOST = C::GOOGLE_INTENT_SEND_APP_REQUEST_HOST = "https://game/pick";
    C::TWITTER_DIRECT_MESSAGE_WINDOW_REDIRECT_URL = C::GOOGLE_APP_REQUEST_WINDOW_REDIRECT_URL = "https://game/picked";
    // The proxies and the cache are on the local server, so tests define their replies with
    // server.put, under paths such as "/request_token", "/do" and "/cache?cache_key=k".
    C::TWITTER_PROXY_URL = C::FACEBOOK_PROXY_URL = server.url + "/";
    C::TWITTER_PROXY_QUERY_CACHE_URL = C::GOOGLE_PROXY_QUERY_CACHE_URL = server.url + "/cache";
    C::GOOGLE_AOUTH_GET_AUTHORIZE_URL = C::GOOGLE_AOUTH_VERIFY_TOKEN = C::GOOGLE_API_HOST = server.url;
  }
  // The hooks and the target are global and would carry over into the next test. The client is
  // destroyed while its transport is still set, and the base class cleans up last, in reverse
  // order of SetUp.
  void TearDown() override {
    platform::WebView::openInGame = nullptr;
    TestPage::target = "";
    online::Client::destroy();
    online::Client::gameTransport() = nullptr;
    Forms::TearDown();
  }
  // Starts a request and runs the game until it is answered. `ask` receives the callback to pass
  // on. The callback refers to local variables of this function, so a request may not call it
  // after awaitAnswer has returned.
  template <class Ask>
  NetworkAnswer awaitAnswer(Ask&& ask) {
    NetworkAnswer answer;
    int times = 0;
    ask([&](int code, const std::string& error, const Value& data) {
      answer = {code, error, data};
      ++times;
    });
    // Each round lets the game run and then presses the back key if a page is still up. That is
    // why a target that leaves the page open, such as "", ends in "user canceled" instead of an
    // endless wait, while a page that redirects to an accepted address is already closed by then.
    waitUntil([&] {
      run(20);
      if (WebPage::isUp()) pressKey(platform::key::kBack);  // the player cancels
      return answer.code != 99;
    });
    // A client must answer exactly once. An answer to the page followed by another for its closing
    // would show up here as 2.
    EXPECT_EQ(times, 1);
    return answer;
  }
  // Returns the text of the last toast among the children of the stage, or "" if there is none.
  // The game runs first, so that a toast that was just requested is on the stage. The text field
  // must be the second child of a toast.
  std::string newestToast() {
    run(1000);
    std::string text;
    for (int i = 0; i < stage->numChildren(); ++i)
      if (auto* toast = dynamic_cast<platform::Container*>(stage->childAt(i)); toast && toast->name == "toast")
        text = dynamic_cast<platform::TextField*>(toast->childAt(1))->text();
    return text;
  }
  // The test framework creates a new fixture for each test, so replies and noted requests of one
  // test don't reach the next.
  Server server;
};

// Simulates the Facebook library of a device. It notes the requests, and the test sends the answers. If `answersPosts`
// is set, posts are answered immediately.
struct FacebookDevice : FacebookExtension {
  bool isLoggedIn() const override { return loggedIn; }
  std::string accessToken() const override { return "token"; }
  void authenticate(const std::string&) override { requestLog += "login "; }
  void askPermissions(bool publish, const std::string&) override { requestLog += publish ? "publish " : "read "; }
  void logOut() override { requestLog += "logout "; }
  void callGraph(const std::string& path, const std::string&, const Value&, const std::string&) override {
    requestLog += path + " ";
  }
  void postPhoto(const std::string&, const platform::Picture&) override { requestLog += "photo "; }
  void openFeedDialog(const Feed& feed) override {
    requestLog += feed.title + " " + feed.link + " ";
    // The event is sent before openFeedDialog returns, so the client must already have noted its
    // pending request when it opens the dialog.
    if (answersPosts) eventHandler({DialogCanceled, "feed"});  // a canceled dialog counts as posted
  }
  // Data and receivers follow each other without a separator, so a request with the data
  // {"type":1} to bert and carl is noted as `{"type":1}bert,carl `.
  void openRequestDialog(const Requests& requests) override { requestLog += requests.data + requests.to + " "; }
  bool loggedIn = true, answersPosts = false;
  std::string requestLog;
};

}  // namespace

TEST_F(NetworkClients, EndAtAnyMoment) {
  // The page refuses "-" as an address and stays open, so only the back key ends it.
  TestPage::target = "-";
  int answers = 0;
  endAtAnyMoment(
      {{"page of a network",
        [&] {
          WebPage{.address = "https://net", .notOpened = "", .failed = ""}.show([&](int, auto&, auto&) { ++answers; });
        },
        [&] { pressKey(platform::key::kBack); }}});
  // The counter adds up over all the runs that endAtAnyMoment makes of the steps, so this number
  // depends on how often it repeats them.
  EXPECT_EQ(answers, 7);
}

// --- Twitter ---

TEST_F(NetworkClients, TwitterReportsTheReasonOfEachFailure) {
  // The keys for the server include the query. The reply with the access token is therefore only
  // found if the client passes on the token "r" and the secret "s" of the first reply and the
  // verifier "v" of the redirection.
  const std::string request = "/request_token?callback=https%3A%2F%2Fgame%2Fback",
                    exchange = "/access_token?oauth_token=r&oauth_token_secret=s&oauth_verifier=v",
                    requestReply = R"({"oauth_token":"r","oauth_token_secret":"s","oauth_callback_confirmed":"true"})",
                    accessReply = R"({"oauth_token":"t","oauth_token_secret":"u","user_id":"7"})",
                    callbackAddress = "https://game/back?oauth_verifier=v&oauth_token=";
  struct Case {
    std::string requestReply, target, accessReply, expected;
  };
  // The cases follow the steps of a login: request token, page, redirection, access token. Each
  // gets one step further or fails there in another way. The success must come last, because all
  // cases share one client and the calls below need it logged in.
  const Case logins[] = {
      {"{}", "", "", "-1 can not get request token for twitter"},
      {requestReply, "?", "", "-1 authorize dialog failed to open"},
      {requestReply, "!", "", "-1 authorize token for twitter failed torn"},
      {requestReply, "https://elsewhere", "", "-1 no oauth token got for twitter"},
      {requestReply, "https://game/back?denied=r", "", "-1 user canceled"},
      {requestReply, callbackAddress + "other", "", "-1 user canceled"},  // comes from the page of an earlier login
      {requestReply, callbackAddress + "r", "{}", "-1 can not get access token for twitter"},
      {requestReply, callbackAddress + "r", accessReply, "1 "}};
  auto twitter = base::make<Twitter>();
  for (const Case& c : logins) {
    SCOPED_TRACE(c.expected);
    server.put(request, c.requestReply);
    server.put(exchange, c.accessReply);
    TestPage::target = c.target.empty() ? "-" : c.target;
    EXPECT_EQ(awaitAnswer([&](Callback callback) { twitter->login(callback); }).text(), c.expected);
    // A failed login must not leave the client logged in, not even if it got as far as the access
    // token.
    EXPECT_EQ(twitter->isLoggedIn(), c.expected == "1 ");
  }

  struct Call {
    const char* failed;
    std::function<void(Callback)> ask;
  };
  Value to = Value::record({{"user_id", 8}});
  // Each entry pairs a call with its own message for a reply it can't use. The first one,
  // getProfile, is used again at the end of the test, after the logout.
  const Call calls[] = {
      {"get user profile from twitter failed, invalid user profile data",
       [&](Callback callback) { twitter->getProfile(callback); }},
      {"get friends ids from twitter failed, invalid data", [&](Callback callback) { twitter->getFriends(callback); }},
      {"get followers infos from twitter failed, invalid data",
       [&](Callback callback) { twitter->getFollowersInfos(callback); }},
      {"lookup users from twitter failed, invalid collection data",
       [&](Callback callback) { twitter->lookupUsers("1", "", callback); }},
      {"send direct message failed, invalid data",
       [&](Callback callback) { twitter->doSendDirectMessage("hi", to, callback); }},
      {"delete direct messages at twitter failed, invalid direct messages data",
       [&](Callback callback) { twitter->deleteDirectMessage("5", callback); }}};
  // Each call meets three replies. Text that isn't JSON gives -1 and the call's own message. A
  // list of errors gives the network's code, negated, and its message, so code 34 becomes "-34
  // gone". The last reply has the fields that any of these calls looks for, and shows that empty
  // lists are a success.
  for (const Call& call : calls) {
    SCOPED_TRACE(call.failed);
    server.put("/do", "no JSON");
    EXPECT_EQ(awaitAnswer(call.ask).text(), std::string("-1 ") + call.failed);
    server.put("/do", R"({"errors":[{"code":34,"message":"gone"}]})");
    EXPECT_EQ(awaitAnswer(call.ask).text(), "-34 gone");
    server.put("/do", R"({"id":7,"ids":[],"users":[]})");
    EXPECT_EQ(awaitAnswer(call.ask).text(), "1 ");
  }

  // A tweet counts as sent only if the final address names a status. With an empty
  // `latest_status_id`, the page has been completed but the answer is a failure. The last target
  // leaves the page open, so awaitAnswer cancels it.
  const std::pair<const char*, const char*> tweets[] = {
      {"https://net/intent/tweet/complete?latest_status_id=5", "1 "},
      {"https://net/intent/tweet/complete?latest_status_id=", "-1 failed to tweet"},
      {"https://elsewhere", "-1 failed to tweet, invalid url redirection"},
      {"!", "-1 tweet failed torn"},
      {"", "-1 user canceled"}};
  for (auto [target, expected] : tweets) {
    TestPage::target = target;
    EXPECT_EQ(awaitAnswer([&](Callback callback) { twitter->tweet("https://game", "hi", callback); }).text(), expected);
  }
  // Returning to the start page without `logged_out=1` means that the player stayed logged in.
  // This case comes first because the second one ends the login.
  for (auto [target, expected] :
       {std::pair("https://net/", "-1 user don't want to logout"), {"https://net/?logged_out=1", "1 "}}) {
    TestPage::target = target;
    EXPECT_EQ(awaitAnswer([&](Callback callback) { twitter->logout(callback); }).text(), expected);
  }
  EXPECT_FALSE(twitter->isLoggedIn());
  // Without a login, the client gives a different message, though "/do" still holds a good reply.
  EXPECT_EQ(awaitAnswer(calls[0].ask).text(), "-1 user must login twitter before getting user profile data");
}

// --- Google, and choosing friends on web pages ---

TEST_F(NetworkClients, GoogleAcceptsOnlyAnswersToItsOwnLogin) {
  auto google = base::make<Google>();
  // The server chooses the state "mine" as part of the address of the page. The client must find
  // the same state in the redirection.
  std::string page = R"({"authorize_url":"https://net/in?state=mine"})", token = R"({"access_token":"t"})";
  ConfigDynamic::GOOGLE_AOUTH_GET_AUTHORIZE_URL = "https://";  // can't be reached
  auto login = [&] { return awaitAnswer([&](Callback callback) { google->login(callback); }).text(); };
  TestPage::target = "-";
  EXPECT_EQ(login(), "-1 Get authorize url error");
  // Only the request for the page's address contains "scope=", so everything else is taken as the
  // request for the token. The strings are copied into the function, which the server keeps.
  server.answer([=](const std::string& line) { return line.find("scope=") != line.npos ? page : token; });
  ConfigDynamic::GOOGLE_AOUTH_GET_AUTHORIZE_URL = server.url;
  // The successful login is last, since all cases share one client. A redirection with the right
  // state but with an error instead of a code counts as canceled by the player.
  const std::pair<const char*, const char*> cases[] = {
      {"?", "-1 Authorize dialog failed to open"},
      {"!", "-1 authorize token for google failed torn"},
      {"https://game/back?error=no&state=mine", "-1 user canceled"},
      {"", "-1 user canceled"},
      {"https://game/back?code=c&state=mine", "1 "}};
  for (auto [target, expected] : cases) {
    TestPage::target = target;
    EXPECT_EQ(login(), expected);
  }
  // The last case has logged in, so the client is logged out before the next login starts.
  google->logout({});
  // The state is empty and not "mine", so this redirection doesn't belong to the login and must be
  // ignored, although it carries a code.
  TestPage::target = "https://game/back?code=thiefs&state=";
  int answers = 0;
  // awaitAnswer isn't used here: it would press the back key as soon as the page is up and hide
  // whether the page survives the foreign redirection.
  google->login([&](int, auto&, auto&) { ++answers; });
  waitUntil([&] {
    run(20);
    return WebPage::isUp();
  });
  // This gives a wrong answer time to arrive before the check that there is none.
  run(500);
  EXPECT_EQ(answers, 0);
  // The login is still pending, so canceling the page answers it, within the key press and only
  // once.
  pressKey(platform::key::kBack);
  EXPECT_EQ(answers, 1);
}

TEST_F(NetworkClients, PlayerIsToldIfTheBrowserPortIsBusy) {
  // Without pages inside the game, the login uses the player's browser, and the game must itself
  // listen at the callback address for the redirection.
  platform::WebView::openInGame = nullptr;
  ConfigDynamic::GOOGLE_AUTHORIZE_CALLBACK_URL = server.url + "/back";  // a port that is in use
  server.answer([](const std::string&) { return R"({"authorize_url":"https://net/in"})"; });
  auto google = base::make<GoogleManager>(base::make<Google>());
  // The callback of the manager stands for a successful login, so it must not be called here.
  google->login([] { ADD_FAILURE(); });
  // The wait ends when the stage accepts input, so it would also fail if the login left the game
  // locked.
  waitUntil([&] {
    run(20);
    return stage->input();
  });
  EXPECT_EQ(newestToast(), Text::TEXT_WEB_PAGE_BUSY);
}

// The player chooses friends on a web page. The game then fetches the choice from the page's server.
TEST_F(NetworkClients, FriendsAreChosenOnAWebPage) {
  auto google = base::make<Google>();
  auto twitter = base::make<Twitter>();
  EXPECT_EQ(
      awaitAnswer([&](Callback callback) { google->pickFriends("", callback); }).text(),
      "-1 user must login google to send app request");
  EXPECT_EQ(
      awaitAnswer([&](Callback callback) { twitter->sendDirectMessage("", "", callback); }).text(),
      "-1 user must login twitter to send direct message");
  // One function plays the servers of both networks. The last reply has the fields of both access
  // tokens, and each client picks its own. Here `oauth_callback_confirmed` is a boolean, in the
  // test of the login failures it is a string, and the client must accept both.
  server.answer([](const std::string& line) {
    if (line.find("request_token") != line.npos)
      return R"({"oauth_token":"r","oauth_token_secret":"s","oauth_callback_confirmed":true})";
    if (line.find("scope=") != line.npos) return R"({"authorize_url":"https://net/in"})";
    return R"({"access_token":"t","oauth_token":"t","oauth_token_secret":"u"})";
  });
  // One target serves both logins: Twitter reads the verifier and the token, Google the code and
  // the state. The answers aren't checked here, but without the logins the cases below would get
  // the "must login" messages.
  TestPage::target = "https://game/back?oauth_verifier=v&oauth_token=r&code=c&state=@";
  awaitAnswer([&](Callback callback) { google->login(callback); });
  awaitAnswer([&](Callback callback) { twitter->login(callback); });

  // `cacheReply` is cut off on purpose. Each case adds the cached value and the closing brackets.
  const std::string picked = "https://game/picked?cache_key=k&state=@",
                    cacheReply = R"({"result":"SUCCESS","cache_value":)";
  // Each case has the target of the page, the reply of the cache, and the answers expected from
  // Google and Twitter. The two differ in the case with an empty `friends_name`: Google reports
  // success, but Twitter needs a receiver for its message.
  const struct {
    std::string target, cache, google, twitter;
  } cases[] = {
      {"?", "", "-1 app request dialog failed to open", "-1 direct message dialog failed to open"},
      {"!", "", "-1 send app request failed torn", "-1 send direct message failed torn"},
      {"https://elsewhere", "", "-1 failed to send app request, invalid url redirection",
       "-1 failed to send direct message, invalid url redirection"},
      {"https://game/picked#state=@", "", "-1 failed to send app request", "-1 failed to send direct message"},
      {picked, "{}", "-1 can not query cache from proxy service for sending app request",
       "-1 can not query cache from twitter proxy"},
      {picked, cacheReply + R"({"content":"hi","friends_name":""}})", "1 ",
       "-1 either user id or screen name must be specified"},
      {picked, cacheReply + R"({"content":"hi","friends_name":"bert,carl"}})", "1 ", "1 "}};
  server.put("/do", "{}");
  for (const auto& c : cases) {
    SCOPED_TRACE(c.google);
    TestPage::target = c.target;
    server.put("/cache?cache_key=k", c.cache);
    // This drops the requests of the previous case, so only those of the last case are left after
    // the loop.
    server.takeRequests();
    EXPECT_EQ(awaitAnswer([&](Callback callback) { google->pickFriends("hello", callback); }).text(), c.google);
    EXPECT_EQ(
        awaitAnswer([&](Callback callback) { twitter->sendDirectMessage("hello", " mark", callback); }).text(),
        c.twitter);
  }
  // In the last case, Twitter sends one message each to bert and carl, hence 2. The text is the
  // cached content "hi" followed by the " mark" that was passed in, and `text":"hi mark` appears
  // in its encoded form.
  std::vector<std::string> requests = server.takeRequests();
  EXPECT_EQ(
      std::ranges::count_if(requests, [](auto& line) { return line.find("text%22%3A%22hi+mark") != line.npos; }), 2);
}

TEST_F(NetworkClients, FriendGetsAMailAtEachAddress) {
  using C = ConfigDynamic;
  C::GOOGLE_PROXY_TUNNEL_URL = server.url + "/tunnel";
  C::GOOGLE_API_ENDPOINT_NEW_APP_REQUEST_MAIL_INFO = server.url + "/info";
  C::GOOGLE_API_ENDPOINT_SEND_MAIL = server.url + "/mail";
  // The friend has two addresses. The empty record among them and the entry without a list of
  // addresses must be skipped without stopping the others.
  server.put("/tunnel", R"({"feed":{"entry":[{"gd$email":[{"address":"a@b"},{"address":"c@d"},{}]},{}]}})");
  server.answer([](const std::string&) { return R"({"subject":"A gift?","body":"b","html":"h"})"; });
  auto google = base::make<Google>();
  // mailTo gives no answer, so the test watches what arrives at the server.
  google->mailTo("1002", "Bert", "Anna");
  std::string mails;
  // takeRequests hands out each request once, so the mails are collected over the rounds. The
  // first 11 characters, "POST /mail|", are cut off. The encoded rest has "+" for a space, so each
  // real space marks the end of one mail, and two of them mean that both mails have arrived.
  waitUntil([&] {
    run(20);
    for (const std::string& line : server.takeRequests())
      if (line.starts_with("POST /mail|")) mails += line.substr(11) + " ";
    return std::ranges::count(mails, ' ') == 2;
  });
  EXPECT_NE(mails.find("to=c%40d&subject=A+gift%3F&body=b&html=h"), mails.npos) << mails;
  // SetUp doesn't assign this address, so the test clears it itself. Otherwise it would still lead
  // to the server of this test.
  C::GOOGLE_PROXY_TUNNEL_URL = "";
}

// --- Facebook ---

TEST_F(NetworkClients, FacebookAnswersThePendingRequest) {
  using Kind = FacebookExtension::Kind;
  struct Case {
    std::function<void(Facebook&, Callback)> ask;
    std::vector<std::pair<Kind, std::string>> answers;  // events with their subjects
    std::string expected;
  };
  // In each case, only the last event may answer the request. The ones before it have the wrong
  // kind or subject: a change of the read permissions doesn't answer a request for publishing, and
  // "/me" isn't "me". The text "no" comes with the event, while other texts are the client's own.
  const Case cases[] = {
      {[](auto& f, Callback callback) { f.login(callback); }, {{Kind::LoggedIn, ""}}, "1 no"},
      {[](auto& f, Callback callback) { f.login(callback); }, {{Kind::LoginCanceled, ""}}, "0 no"},
      {[](auto& f, Callback callback) { f.login(callback); },
       {{Kind::LoggedOut, ""}, {Kind::LoginFailed, ""}},
       "-1 no"},
      {[](auto& f, Callback callback) { f.requestNewPermissions(true, "p", callback); },
       {{Kind::ReadUpdated, ""}, {Kind::PublishFailed, ""}},
       "-1 no"},
      {[](auto& f, Callback callback) { f.getProfile(callback); },
       {{Kind::GraphFailed, "/me"}, {Kind::GraphFailed, "me"}},
       "-1 no"},
      {[](auto& f, Callback callback) { f.getAppRequests(callback); },
       {{Kind::GraphFailed, "me"}},
       "-2 invalid user id"},
      {[](auto& f, Callback callback) { f.getScore(callback); },
       {{Kind::GraphAnswered, "me"}, {Kind::GraphAnswered, "/me/scores"}},
       "1 no"},
      {[](auto& f, Callback callback) { f.showFeedDialog({}, callback); },
       {{Kind::DialogFinished, "apprequests"}, {Kind::DialogCanceled, ""}},
       "0 feed dialog canceled"},
      {[](auto& f, Callback callback) { f.showRequestDialog({}, callback); },
       {{Kind::DialogFailed, "apprequests"}},
       "-1 no"}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.expected);
    // A new device and client for each case keep a pending request from reaching into the next
    // case.
    auto device = base::make<FacebookDevice>();
    device->loggedIn = false;
    auto facebook = base::make<Facebook>(device);
    std::vector<std::string> results;
    auto note = [&](int code, const std::string& error, const Value&) {
      results.push_back(NetworkAnswer{code, error}.text());
    };
    // The same request is made twice. The client holds one pending request of a kind, so the
    // second call must answer the first one at once and then wait itself.
    c.ask(*facebook, note);
    c.ask(*facebook, note);
    ASSERT_EQ(results.size(), 1u);  // the second request has ended the first one
    for (auto& [kind, subject] : c.answers) {
      // Checked before each event: if an earlier event had answered wrongly, there would be 2
      // results already. For LoggedOut followed by LoginFailed, the count stays 1 after the first
      // event and becomes 2 after the second.
      EXPECT_EQ(results.size(), 1u);
      device->eventHandler({kind, subject, {}, "no"});
    }
    ASSERT_EQ(results.size(), 2u);
    EXPECT_EQ(results[1], c.expected);
  }
}

TEST_F(NetworkClients, FacebookWorksWithoutADeviceLibrary) {
  using C = ConfigDynamic;
  C::FACEBOOK_WEB_HOST = "https://net";
  C::FACEBOOK_APP_ORIGIN = "https://game/back";
  C::FACEBOOK_GRAPH_HOST = server.url;
  // FacebookPages takes the place of the device's library and does the same work with web pages
  // and direct requests to the graph server.
  auto facebook = base::make<Facebook>(base::make<FacebookPages>("app"));
  server.put("/access_token?code=c&redirect_uri=https%3A%2F%2Fgame%2Fback", R"({"access_token":"t"})");
  // Canceling gives code 0, whether on the page or with the back key, while a page that can't be
  // opened gives -1. The successful login is last because the requests below need its token.
  const std::pair<const char*, const char*> logins[] = {
      {"?", "-1 the page can't be opened"},
      {"https://game/back?error=no&state=@", "0 "},
      {"", "0 user canceled"},
      {"https://game/back?code=c&state=@", "1 "}};
  for (auto [target, expected] : logins) {
    TestPage::target = target;
    EXPECT_EQ(awaitAnswer([&](Callback callback) { facebook->login(callback); }).text(), expected);
  }
  // A bare `true` is a complete reply and means success. An error arrives as a record, and its
  // message is passed on.
  const std::pair<const char*, const char*> answers[] = {
      {"true", "1 "}, {R"({"error":{"message":"not yours"}})", "-1 not yours"}};
  for (auto [answer, expected] : answers) {
    server.put("/me/scores", answer);
    server.takeRequests();
    EXPECT_EQ(awaitAnswer([&](Callback callback) { facebook->deleteScore(callback); }).text(), expected);
    // The deletion is sent as a POST with `method=delete` in its body.
    EXPECT_EQ(server.takeRequests().back(), "POST /me/scores|access_token=t&method=delete");
  }
}

TEST_F(NetworkClients, FacebookKeepsOneRequestOfEachFriendAndKind) {
  auto device = base::make<FacebookDevice>();
  auto manager = base::make<FacebookManager>(base::make<Facebook>(device));
  // The friend's id also serves as the name, which keeps the checks below short.
  auto request = [](int id, const char* from, const char* data) {
    return Value::record(
        {{"id", std::to_string(id)}, {"from", Value::record({{"id", from}, {"name", from}})}, {"data", data}});
  };
  // Of these, 2 and 5 are kept. 5 repeats the sender and type of 1, so the later one stays and 1
  // is deleted. 3 has unreadable data, 4 has no type and 6 has no sender, so they are deleted too.
  Value all = Value::list(
      {request(1, "bert", R"({"type":0})"), request(2, "bert", R"({"type":1})"), request(3, "carl", "torn"),
       request(4, "carl", "{}"), request(5, "bert", R"({"type":0})"), Value::record({{"id", "6"}})});
  server.put("/get_app_request?id=7", *platform::writeJson(Value::record({{"data", all}})));
  // takeRequests hands out each request once, so the function keeps the ids between its calls. It
  // reads a single character after "id=", so the ids in this test must have one digit. Sorting
  // makes the result independent of the order of the deletions.
  auto deleted = [&, all = std::string()]() mutable {  // ids of the requests deleted so far, sorted
    for (const std::string& line : server.takeRequests())
      if (line.find("del_app") != line.npos) all += line[line.find("id=") + 3];
    std::ranges::sort(all);
    return all;
  };
  // Empty until the callback comes, which tells a missing answer from an answer without requests.
  std::optional<FriendsRequests> requests;
  manager->getFriendsAppRequests([&](bool, const FriendsRequests& found) { requests = found; });
  // The manager first asks the library for the player. The id 7 from this event then leads to the
  // address "/get_app_request?id=7" that was prepared above.
  device->eventHandler({FacebookExtension::GraphAnswered, "me", Value::record({{"id", "7"}})});
  waitUntil([&] {
    run(20);
    return requests && deleted() == "1346";
  });
  ASSERT_EQ(requests->size(), 2u);
  EXPECT_EQ((*requests)[0].id + (*requests)[1].id, "25");

  int answered = 0;
  // Both kept requests come from bert. They are answered in a single dialog with the type 1, and
  // bert is named once for each request, hence "bert,bert".
  manager->meetFriendsGiftRequest(*requests, [&] { ++answered; });
  EXPECT_NE(device->requestLog.find(R"({"type":1}bert,bert )"), device->requestLog.npos) << device->requestLog;
  device->eventHandler({FacebookExtension::DialogFinished, "apprequests"});
  waitUntil([&] {
    run(20);
    return answered;
  });
  // The kept requests 2 and 5 are deleted only after the dialog has finished, and they join 1, 3,
  // 4 and 6. Their deletion must have reached the server before the callback comes, since nothing
  // waits here any more.
  EXPECT_EQ(deleted(), "123456");
}

// --- how the game uses the clients ---

TEST_F(NetworkClients, TwitterSendsRequestsAsMessages) {
  auto twitter = base::make<Twitter>();
  // The manager shares the client with the test, which logs in directly and so needs no window of
  // the game.
  auto manager = base::make<TwitterManager>(twitter);
  server.put(
      "/request_token?callback=https%3A%2F%2Fgame%2Fback",
      R"({"oauth_token":"r","oauth_token_secret":"s","oauth_callback_confirmed":true})");
  server.put(
      "/access_token?oauth_token=r&oauth_token_secret=s&oauth_verifier=v",
      R"({"oauth_token":"t","oauth_token_secret":"u","user_id":"7"})");
  TestPage::target = "https://game/back?oauth_verifier=v&oauth_token=r";
  awaitAnswer([&](Callback callback) { twitter->login(callback); });
  // A request travels as a link at the end of a message, with its data percent-encoded:
  // `%7B%22type%22%3A0%7D` is `{"type":0}`. The second message has no such link, so it isn't a
  // request and must be left out.
  server.put(
      "/do",
      R"([{"id_str":"9","text":"A gift! gift://%7B%22type%22%3A0%7D","sender_id_str":"8","sender_screen_name":"bert"},
               {"id_str":"3","text":"no gift"}])");
  server.answer([](const std::string&) { return "9"; });  // the proxy converts a time to the number of a message
  std::optional<FriendsRequests> requests;
  manager->getFriendsAppRequests([&](bool, const FriendsRequests& found) { requests = found; });
  waitUntil([&] {
    run(20);
    return requests.has_value();
  });
  ASSERT_EQ(requests->size(), 1u);
  EXPECT_EQ((*requests)[0].data + (*requests)[0].from.name, R"({"type":0}bert)");
  // Drops the requests made so far, so that exactly the reply and the deletion are counted below.
  server.takeRequests();
  int answered = 0;
  manager->meetFriendsGiftRequest(*requests, [&] { ++answered; });
  waitUntil([&] {
    run(20);
    return answered;
  });
  // The reply must be sent before the message it answers is deleted.
  std::vector<std::string> sent = server.takeRequests();
  ASSERT_EQ(sent.size(), 2u);
  // Decoding the form once leaves the link's own encoding in place, so the data still appears as
  // `%7B...%7D`, now with the type 1 for the reply.
  const std::string gift = platform::formDecode(sent[0]);
  EXPECT_NE(gift.find(" gift://%7B%22type%22%3A1%7D"), gift.npos) << gift;
  EXPECT_NE(gift.find("Velbrook: This is my gift"), gift.npos) << gift;
  EXPECT_NE(sent[1].find("destroy"), sent[1].npos);

  ConfigDynamic::DEFAULT_TWITTER_GAME_PAGES_URL = "https://game";
  manager->showRequestToFriendsForGift();
  // The page gets the text in its address. getURLVariables decodes it, so it can be compared as
  // plain text.
  EXPECT_EQ(
      core::Util::getURLVariables(TestPage::loadedAddress)["content"],
      "Velbrook: " + Text::TEXT_FACEBOOK_REQUEST_POST_TITLE + " https://game");
}

TEST_F(NetworkClients, ResultsAndInvitationsArePosted) {
  // Supplies a fixed invite code, which must appear in the links of the invitations.
  struct Inviter : Account {
    std::string inviteCode() const override { return "code1"; }
  };
  profile::Player::onlineUserData = base::make<Inviter>();
  ConfigDynamic::DEFAULT_FACEBOOK_GAME_PAGES_URL = ConfigDynamic::DEFAULT_CHROME_GAME_PAGES_URL = "https://game/";
  int posted = 0;
  // The first result is shown as "3-5", since stage 2 and level 4 count from zero. The second is
  // shown with its score instead.
  auto post = [&](SnsManager& manager) {
    manager.share({.stage = 2, .level = 4}, [&] { ++posted; });
    manager.share({.stage = 90, .level = 0, .score = 1234}, [&] { ++posted; });
    manager.postInviteFriendsShare([&] { ++posted; });
  };
  auto device = base::make<FacebookDevice>();
  device->answersPosts = true;
  // The manager is a temporary object and is released at the end of this statement. All posts must
  // be answered by then, so `answersPosts` is set.
  post(*base::make<FacebookManager>(base::make<Facebook>(device)));
  EXPECT_EQ(posted, 3);
  for (const char* part : {"3-5", "1234", "https://game/?invite=code1"})
    EXPECT_NE(device->requestLog.find(part), device->requestLog.npos) << device->requestLog;

  struct LoggedInTwitter : Twitter {
    bool isLoggedIn() const override { return true; }
  };
  // The page redirects here as soon as it loads, so each tweet is finished before the call
  // returns.
  TestPage::target = "https://net/intent/tweet/complete?latest_status_id=5";
  auto twitter = base::make<TwitterManager>(base::make<LoggedInTwitter>());
  twitter->share({.stage = 2, .level = 4}, [&] { ++posted; });
  // Each new page overwrites loadedAddress, so it is checked after every single post.
  EXPECT_NE(TestPage::loadedAddress.find("3-5"), TestPage::loadedAddress.npos) << TestPage::loadedAddress;
  // Both values are set, and Twitter's text must contain the points, whereas Facebook's contains
  // the score.
  twitter->share({.stage = 90, .level = 0, .score = 1234, .points = 987}, [&] { ++posted; });
  EXPECT_NE(TestPage::loadedAddress.find("987"), TestPage::loadedAddress.npos) << TestPage::loadedAddress;
  twitter->postInviteFriendsShare([&] { ++posted; });
  // The link with the code is itself part of the page's address, so its "=" is encoded as %3D.
  EXPECT_NE(TestPage::loadedAddress.find("invite%3Dcode1"), TestPage::loadedAddress.npos) << TestPage::loadedAddress;
  EXPECT_EQ(posted, 6);

  // If the page is in the player's browser, the game can't see whether the result was posted, so it asks.
  platform::WebView::openInGame = nullptr;
  std::string opened;
  // The replacement only notes the address and opens nothing. The former function is kept and put
  // back after the loop.
  auto browser = std::exchange(platform::Device::browser, [&](const std::string& address) { opened = address; });
  // "No" comes first and must leave the count at 6. Then "yes" raises it to 7.
  for (const char* answer : {"btnNo", "btnYes"}) {
    twitter->share({.stage = 2, .level = 4}, [&] { ++posted; });
    EXPECT_NE(opened.find("3-5"), opened.npos) << opened;
    EXPECT_TRUE(WebPage::isUp());
    tap(answer);
    run(300);
    EXPECT_FALSE(WebPage::isUp());
    // The comparison with a std::string compares the texts. Two `const char*` would be compared by
    // their addresses.
    EXPECT_EQ(posted, answer == std::string("btnYes") ? 7 : 6);
  }
  platform::Device::browser = browser;
  EXPECT_TRUE(stage->input());
  // This is global, so the test's own account must not stay there for the tests that follow.
  profile::Player::onlineUserData = nullptr;
}

TEST_F(NetworkClients, NetworkWithoutAClientShowsAMessage) {
  // The rows must be in the order of Network, because the loop uses the number of the network as
  // the index. A network without a row would not compile, as a pair of references has no default
  // value.
  const std::pair<const std::string&, const std::string&> messages[kNetworkCount] = {
      {Text::TEXT_FACEBOOK_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_FACEBOOK_CREATE_PLAYER_FAILED},
      {Text::TEXT_TWITTER_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_TWITTER_CREATE_PLAYER_FAILED},
      {Text::TEXT_GOOGLE_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_GOOGLE_CREATE_PLAYER_FAILED},
      {Text::TEXT_TANGO_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_TANGO_CREATE_PLAYER_FAILED},
      {Text::TEXT_NAVER_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_NAVER_CREATE_PLAYER_FAILED},
      {Text::TEXT_ONEMOBILE_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_ONEMOBILE_CREATE_PLAYER_FAILED}};
  int answers = 0;
  for (int network = 0; network < kNetworkCount; ++network) {
    // A manager without a client stands for a network that the game knows but can't use.
    auto manager = base::make<SnsManager>(Network(network), nullptr);
    manager->login([&] { ++answers; });
    EXPECT_EQ(newestToast(), messages[network].first);
    manager->loginAccount([&] { ++answers; });
    EXPECT_EQ(newestToast(), messages[network].second);
    // The two logins only show their messages. Their callbacks must not come, or the game would go
    // on as if the player were logged in.
    EXPECT_EQ(answers, 0);
    // These two must answer even without a client, so that whoever waits for them can go on. The
    // request for the friends' requests reports a failure, the logout simply finishes, and
    // together they count 2. The exchange sets the counter back to 0 for the next network.
    manager->getFriendsAppRequests([&](bool good, auto&) { answers += !good; });
    manager->logoutAccount([&] { ++answers; });
    EXPECT_EQ(std::exchange(answers, 0), 2);
    EXPECT_TRUE(stage->input());
  }
}
