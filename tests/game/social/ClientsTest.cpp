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

struct Heard {
  int code = 99;
  std::string error = {};
  Value data = {};
  std::string text() const { return std::to_string(code) + " " + error; }
};

// A web page that immediately leads to the address in `next`. Three values are special: "" leads nowhere, "!" is a
// page that fails to load, and "?" one that can't be opened. "@" in an address stands for the `state` of the request.
struct Page : platform::WebView {
  explicit Page(const Options& o) : options(o) {}
  void load(const std::string& address) override {
    loaded = address;
    if (next == "!") return options.failed("torn");
    std::string there = next;
    if (std::size_t mark = there.find('@'); mark != there.npos)
      there.replace(mark, 1, core::Util::getURLVariables(address)["state"]);
    if (!there.empty() && !options.goes(there, false)) options.goes(there, true);
  }
  static inline std::string next, loaded;
  const Options options;
};

struct Clients : Forms {
  void SetUp() override {
    Forms::SetUp();
    online::Client::gameTransport() = [this](auto& request, auto&, auto answered) {
      log += request.path;
      answered({});
    };
    platform::WebView::withinGame = [](const auto& options) {
      return Page::next == "?" ? base::Ref<Page>() : base::make<Page>(options);
    };
    using C = ConfigDynamic;
    for (auto* host : {&C::TWITTER_API_HOST, &C::TWITTER_WEB_HOST, &C::GOOGLE_ACCOUNTS_HOST}) *host = "https://net";
    C::TWITTER_AUTHORIZE_CALLBACK_URL = C::GOOGLE_AUTHORIZE_CALLBACK_URL = "https://game/back";
    C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_URL = C::GOOGLE_INTENT_SEND_APP_REQUEST_URL = "https://game/pick";
    C::TWITTER_INTENT_SEND_DIRECT_MESSAGE_HOST = C::GOOGLE_INTENT_SEND_APP_REQUEST_HOST = "https://game/pick";
    C::TWITTER_DIRECT_MESSAGE_WINDOW_REDIRECT_URL = C::GOOGLE_APP_REQUEST_WINDOW_REDIRECT_URL = "https://game/picked";
    C::TWITTER_PROXY_URL = C::FACEBOOK_PROXY_URL = server.url + "/";
    C::TWITTER_PROXY_QUERY_CACHE_URL = C::GOOGLE_PROXY_QUERY_CACHE_URL = server.url + "/cache";
    C::GOOGLE_AOUTH_GET_AUTHORIZE_URL = C::GOOGLE_AOUTH_VERIFY_TOKEN = C::GOOGLE_API_HOST = server.url;
  }
  void TearDown() override {
    platform::WebView::withinGame = nullptr;
    Page::next = "";
    online::Client::destroy();
    online::Client::gameTransport() = nullptr;
    Forms::TearDown();
  }
  template <class Ask>
  Heard hear(Ask&& ask) {
    Heard heard;
    int times = 0;
    ask([&](int code, const std::string& error, const Value& data) {
      heard = {code, error, data};
      ++times;
    });
    turnUntil([&] {
      run(20);
      if (WebPage::isUp()) key(platform::key::kBack);  // the player cancels
      return heard.code != 99;
    });
    EXPECT_EQ(times, 1);
    return heard;
  }
  std::string newestToast() {
    run(1000);
    std::string text;
    for (int i = 0; i < stage->numChildren(); ++i)
      if (auto* toast = dynamic_cast<platform::Container*>(stage->childAt(i)); toast && toast->name == "toast")
        text = dynamic_cast<platform::TextField*>(toast->childAt(1))->text();
    return text;
  }
  Server server;
};

// Simulates the Facebook library of a device. It only notes the requests; the test sends the answers.
struct Device : FacebookExtension {
  bool isLoggedIn() const override { return in; }
  std::string accessToken() const override { return "token"; }
  void authenticate(const std::string&) override { asked += "login "; }
  void askPermissions(bool publish, const std::string&) override { asked += publish ? "publish " : "read "; }
  void logOut() override { asked += "logout "; }
  void graph(const std::string& path, const std::string&, const Value&, const std::string&) override {
    asked += path + " ";
  }
  void postPhoto(const std::string&, const platform::Picture&) override { asked += "photo "; }
  void feedDialog(const Feed& feed) override {
    asked += feed.title + " " + feed.link + " ";
    if (answers) heard({DialogCanceled, "feed"});  // counts as posted
  }
  void requestDialog(const Requests& requests) override { asked += requests.data + requests.to + " "; }
  bool in = true, answers = false;
  std::string asked;
};

}  // namespace

TEST_F(Clients, EndAtAnyMoment) {
  Page::next = "-";
  int answers = 0;
  endAtAnyMoment(
      {{"page of a network",
        [&] {
          WebPage{.address = "https://net", .notOpened = "", .failed = ""}.show([&](int, auto&, auto&) { ++answers; });
        },
        [&] { key(platform::key::kBack); }}});
  EXPECT_EQ(answers, 7);
}

// --- Twitter ---

TEST_F(Clients, TwitterSaysWhySomethingFailed) {
  const std::string request = "/request_token?callback=https%3A%2F%2Fgame%2Fback",
                    exchange = "/access_token?oauth_token=r&oauth_token_secret=s&oauth_verifier=v",
                    asked = R"({"oauth_token":"r","oauth_token_secret":"s","oauth_callback_confirmed":"true"})",
                    given = R"({"oauth_token":"t","oauth_token_secret":"u","user_id":"7"})",
                    back = "https://game/back?oauth_verifier=v&oauth_token=";
  struct Case {
    std::string asked, next, given, told;
  };
  const Case logins[] = {
      {"{}", "", "", "-1 can not get request token for twitter"},
      {asked, "?", "", "-1 authorize dialog failed to open"},
      {asked, "!", "", "-1 authorize token for twitter failed torn"},
      {asked, "https://elsewhere", "", "-1 no oauth token got for twitter"},
      {asked, "https://game/back?denied=r", "", "-1 user canceled"},
      {asked, back + "other", "", "-1 user canceled"},  // comes from the page of an earlier login
      {asked, back + "r", "{}", "-1 can not get access token for twitter"},
      {asked, back + "r", given, "1 "}};
  auto twitter = base::make<Twitter>();
  for (const Case& c : logins) {
    SCOPED_TRACE(c.told);
    server.put(request, c.asked);
    server.put(exchange, c.given);
    Page::next = c.next.empty() ? "-" : c.next;
    EXPECT_EQ(hear([&](Callback told) { twitter->login(told); }).text(), c.told);
    EXPECT_EQ(twitter->isLoggedIn(), c.told == "1 ");
  }

  struct Call {
    const char* failed;
    std::function<void(Callback)> ask;
  };
  Value to = Value::record({{"user_id", 8}});
  const Call calls[] = {
      {"get user profile from twitter failed, invalid user profile data", [&](Callback t) { twitter->getProfile(t); }},
      {"get friends ids from twitter failed, invalid data", [&](Callback t) { twitter->getFriends(t); }},
      {"get followers infos from twitter failed, invalid data", [&](Callback t) { twitter->getFollowersInfos(t); }},
      {"lookup users from twitter failed, invalid collection data",
       [&](Callback t) { twitter->lookupUsers("1", "", t); }},
      {"send direct message failed, invalid data", [&](Callback t) { twitter->doSendDirectMessage("hi", to, t); }},
      {"delete direct messages at twitter failed, invalid direct messages data",
       [&](Callback t) { twitter->deleteDirectMessage("5", t); }}};
  for (const Call& call : calls) {
    SCOPED_TRACE(call.failed);
    server.put("/do", "no JSON");
    EXPECT_EQ(hear(call.ask).text(), std::string("-1 ") + call.failed);
    server.put("/do", R"({"errors":[{"code":34,"message":"gone"}]})");
    EXPECT_EQ(hear(call.ask).text(), "-34 gone");
    server.put("/do", R"({"id":7,"ids":[],"users":[]})");
    EXPECT_EQ(hear(call.ask).text(), "1 ");
  }

  const std::pair<const char*, const char*> tweets[] = {
      {"https://net/intent/tweet/complete?latest_status_id=5", "1 "},
      {"https://net/intent/tweet/complete?latest_status_id=", "-1 failed to tweet"},
      {"https://elsewhere", "-1 failed to tweet, invalid url redirection"},
      {"!", "-1 tweet failed torn"},
      {"", "-1 user canceled"}};
  for (auto [next, told] : tweets) {
    Page::next = next;
    EXPECT_EQ(hear([&](Callback t) { twitter->tweet("https://game", "hi", t); }).text(), told);
  }
  for (auto [next, told] :
       {std::pair("https://net/", "-1 user don't want to logout"), {"https://net/?logged_out=1", "1 "}}) {
    Page::next = next;
    EXPECT_EQ(hear([&](Callback t) { twitter->logout(t); }).text(), told);
  }
  EXPECT_FALSE(twitter->isLoggedIn());
  EXPECT_EQ(hear(calls[0].ask).text(), "-1 user must login twitter before getting user profile data");
}

// --- Google, and choosing friends on web pages ---

TEST_F(Clients, GoogleTakesOnlyAnAnswerToItsOwnQuestion) {
  auto google = base::make<Google>();
  std::string page = R"({"authorize_url":"https://net/in?state=mine"})", token = R"({"access_token":"t"})";
  ConfigDynamic::GOOGLE_AOUTH_GET_AUTHORIZE_URL = "https://";  // can't be reached
  auto login = [&] { return hear([&](Callback told) { google->login(told); }).text(); };
  Page::next = "-";
  EXPECT_EQ(login(), "-1 Get authorize url error");
  server.answer([=](const std::string& line) { return line.find("scope=") != line.npos ? page : token; });
  ConfigDynamic::GOOGLE_AOUTH_GET_AUTHORIZE_URL = server.url;
  const std::pair<const char*, const char*> cases[] = {
      {"?", "-1 Authorize dialog failed to open"},
      {"!", "-1 authorize token for google failed torn"},
      {"https://game/back?error=no&state=mine", "-1 user canceled"},
      {"", "-1 user canceled"},
      {"https://game/back?code=c&state=mine", "1 "}};
  for (auto [next, told] : cases) {
    Page::next = next;
    EXPECT_EQ(login(), told);
  }
  google->logout({});
  Page::next = "https://game/back?code=thiefs&state=";
  int answers = 0;
  google->login([&](int, auto&, auto&) { ++answers; });
  turnUntil([&] {
    run(20);
    return WebPage::isUp();
  });
  run(500);
  EXPECT_EQ(answers, 0);
  key(platform::key::kBack);
  EXPECT_EQ(answers, 1);
}

TEST_F(Clients, WhoMustWaitForAnotherGamesBrowserIsToldSo) {
  platform::WebView::withinGame = nullptr;
  ConfigDynamic::GOOGLE_AUTHORIZE_CALLBACK_URL = server.url + "/back";  // a port that is in use
  server.answer([](const std::string&) { return R"({"authorize_url":"https://net/in"})"; });
  auto google = base::make<GoogleManager>(base::make<Google>());
  google->login([] { ADD_FAILURE(); });
  turnUntil([&] {
    run(20);
    return stage->input();
  });
  EXPECT_EQ(newestToast(), Text::TEXT_WEB_PAGE_BUSY);
}

// The player chooses friends on a web page. The game then fetches the choice from the page's server.
TEST_F(Clients, FriendsArePickedOnAPage) {
  auto google = base::make<Google>();
  auto twitter = base::make<Twitter>();
  EXPECT_EQ(
      hear([&](Callback t) { google->pickFriends("", t); }).text(), "-1 user must login google to send app request");
  EXPECT_EQ(
      hear([&](Callback t) { twitter->sendDirectMessage("", "", t); }).text(),
      "-1 user must login twitter to send direct message");
  server.answer([](const std::string& line) {
    if (line.find("request_token") != line.npos)
      return R"({"oauth_token":"r","oauth_token_secret":"s","oauth_callback_confirmed":true})";
    if (line.find("scope=") != line.npos) return R"({"authorize_url":"https://net/in"})";
    return R"({"access_token":"t","oauth_token":"t","oauth_token_secret":"u"})";
  });
  Page::next = "https://game/back?oauth_verifier=v&oauth_token=r&code=c&state=@";
  hear([&](Callback told) { google->login(told); });
  hear([&](Callback told) { twitter->login(told); });

  const std::string key = "https://game/picked?cache_key=k&state=@", kept = R"({"result":"SUCCESS","cache_value":)";
  const struct {
    std::string next, cache, google, twitter;
  } cases[] = {
      {"?", "", "-1 app request dialog failed to open", "-1 direct message dialog failed to open"},
      {"!", "", "-1 send app request failed torn", "-1 send direct message failed torn"},
      {"https://elsewhere", "", "-1 failed to send app request, invalid url redirection",
       "-1 failed to send direct message, invalid url redirection"},
      {"https://game/picked#state=@", "", "-1 failed to send app request", "-1 failed to send direct message"},
      {key, "{}", "-1 can not query cache from proxy service for sending app request",
       "-1 can not query cache from twitter proxy"},
      {key, kept + R"({"content":"hi","friends_name":""}})", "1 ",
       "-1 either user id or screen name must be specified"},
      {key, kept + R"({"content":"hi","friends_name":"bert,carl"}})", "1 ", "1 "}};
  server.put("/do", "{}");
  for (const auto& c : cases) {
    SCOPED_TRACE(c.google);
    Page::next = c.next;
    server.put("/cache?cache_key=k", c.cache);
    server.asked();
    EXPECT_EQ(hear([&](Callback t) { google->pickFriends("hello", t); }).text(), c.google);
    EXPECT_EQ(hear([&](Callback t) { twitter->sendDirectMessage("hello", " mark", t); }).text(), c.twitter);
  }
  std::vector<std::string> asked = server.asked();
  EXPECT_EQ(std::ranges::count_if(asked, [](auto& line) { return line.find("text%22%3A%22hi+mark") != line.npos; }), 2);
}

TEST_F(Clients, AFriendHasAMailAtEachAddress) {
  using C = ConfigDynamic;
  C::GOOGLE_PROXY_TUNNEL_URL = server.url + "/tunnel";
  C::GOOGLE_API_ENDPOINT_NEW_APP_REQUEST_MAIL_INFO = server.url + "/info";
  C::GOOGLE_API_ENDPOINT_SEND_MAIL = server.url + "/mail";
  server.put("/tunnel", R"({"feed":{"entry":[{"gd$email":[{"address":"a@b"},{"address":"c@d"},{}]},{}]}})");
  server.answer([](const std::string&) { return R"({"subject":"A gift?","body":"b","html":"h"})"; });
  auto google = base::make<Google>();
  google->mailTo("1002", "Bert", "Anna");
  std::string mails;
  turnUntil([&] {
    run(20);
    for (const std::string& line : server.asked())
      if (line.starts_with("POST /mail|")) mails += line.substr(11) + " ";
    return std::ranges::count(mails, ' ') == 2;
  });
  EXPECT_NE(mails.find("to=c%40d&subject=A+gift%3F&body=b&html=h"), mails.npos) << mails;
  C::GOOGLE_PROXY_TUNNEL_URL = "";
}

// --- Facebook ---

TEST_F(Clients, FacebookAnswersWhoWaits) {
  using Kind = FacebookExtension::Kind;
  struct Case {
    std::function<void(Facebook&, Callback)> ask;
    std::vector<std::pair<Kind, std::string>> answers;  // events with their subjects
    std::string told;
  };
  const Case cases[] = {
      {[](auto& f, Callback t) { f.login(t); }, {{Kind::LoggedIn, ""}}, "1 no"},
      {[](auto& f, Callback t) { f.login(t); }, {{Kind::LoginCanceled, ""}}, "0 no"},
      {[](auto& f, Callback t) { f.login(t); }, {{Kind::LoggedOut, ""}, {Kind::LoginFailed, ""}}, "-1 no"},
      {[](auto& f, Callback t) { f.requestNewPermissions(true, "p", t); },
       {{Kind::ReadUpdated, ""}, {Kind::PublishFailed, ""}},
       "-1 no"},
      {[](auto& f, Callback t) { f.getProfile(t); }, {{Kind::GraphFailed, "/me"}, {Kind::GraphFailed, "me"}}, "-1 no"},
      {[](auto& f, Callback t) { f.getAppRequests(t); }, {{Kind::GraphFailed, "me"}}, "-2 invalid user id"},
      {[](auto& f, Callback t) { f.getScore(t); },
       {{Kind::GraphAnswered, "me"}, {Kind::GraphAnswered, "/me/scores"}},
       "1 no"},
      {[](auto& f, Callback t) { f.showFeedDialog({}, t); },
       {{Kind::DialogFinished, "apprequests"}, {Kind::DialogCanceled, ""}},
       "0 feed dialog canceled"},
      {[](auto& f, Callback t) { f.showRequestDialog({}, t); }, {{Kind::DialogFailed, "apprequests"}}, "-1 no"}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.told);
    auto device = base::make<Device>();
    device->in = false;
    auto facebook = base::make<Facebook>(device);
    std::vector<std::string> told;
    auto note = [&](int code, const std::string& error, const Value&) { told.push_back(Heard{code, error}.text()); };
    c.ask(*facebook, note);
    c.ask(*facebook, note);
    ASSERT_EQ(told.size(), 1u);  // the second request has ended the first one
    for (auto& [kind, subject] : c.answers) {
      EXPECT_EQ(told.size(), 1u);
      device->heard({kind, subject, {}, "no"});
    }
    ASSERT_EQ(told.size(), 2u);
    EXPECT_EQ(told[1], c.told);
    facebook->clear();
    told.clear();
    c.ask(*facebook, note);
    EXPECT_EQ(told, std::vector<std::string>{"-1 Warning: Facebook not supported on this device."});
  }
}

TEST_F(Clients, FacebookNeedsNoDevice) {
  using C = ConfigDynamic;
  C::FACEBOOK_WEB_HOST = "https://net";
  C::FACEBOOK_APP_ORIGIN = "https://game/back";
  C::FACEBOOK_GRAPH_HOST = server.url;
  auto facebook = base::make<Facebook>(base::make<FacebookPages>("app"));
  server.put("/access_token?code=c&redirect_uri=https%3A%2F%2Fgame%2Fback", R"({"access_token":"t"})");
  const std::pair<const char*, const char*> logins[] = {
      {"?", "-1 the page can't be opened"},
      {"https://game/back?error=no&state=@", "0 "},
      {"", "0 user canceled"},
      {"https://game/back?code=c&state=@", "1 "}};
  for (auto [next, told] : logins) {
    Page::next = next;
    EXPECT_EQ(hear([&](Callback t) { facebook->login(t); }).text(), told);
  }
  const std::pair<const char*, const char*> answers[] = {
      {"true", "1 "}, {R"({"error":{"message":"not yours"}})", "-1 not yours"}};
  for (auto [answer, told] : answers) {
    server.put("/me/scores", answer);
    server.asked();
    EXPECT_EQ(hear([&](Callback t) { facebook->deleteScore(t); }).text(), told);
    EXPECT_EQ(server.asked().back(), "POST /me/scores|access_token=t&method=delete");
  }
}

TEST_F(Clients, FacebookKeepsOneRequestOfEachFriendAndKind) {
  auto device = base::make<Device>();
  auto manager = base::make<FacebookManager>(base::make<Facebook>(device));
  auto request = [](int id, const char* from, const char* data) {
    return Value::record(
        {{"id", std::to_string(id)}, {"from", Value::record({{"id", from}, {"name", from}})}, {"data", data}});
  };
  Value all = Value::list(
      {request(1, "bert", R"({"type":0})"), request(2, "bert", R"({"type":1})"), request(3, "carl", "torn"),
       request(4, "carl", "{}"), request(5, "bert", R"({"type":0})"), Value::record({{"id", "6"}})});
  server.put("/get_app_request?id=7", *platform::writeJson(Value::record({{"data", all}})));
  auto deleted = [&, all = std::string()]() mutable {  // ids of the requests deleted so far, sorted
    for (const std::string& line : server.asked())
      if (line.find("del_app") != line.npos) all += line[line.find("id=") + 3];
    std::ranges::sort(all);
    return all;
  };
  std::optional<FriendsRequests> requests;
  manager->getFriendsAppRequests([&](bool, const FriendsRequests& found) { requests = found; });
  device->heard({FacebookExtension::GraphAnswered, "me", Value::record({{"id", "7"}})});
  turnUntil([&] {
    run(20);
    return requests && deleted() == "1346";
  });
  ASSERT_EQ(requests->size(), 2u);
  EXPECT_EQ((*requests)[0].id + (*requests)[1].id, "25");

  int answered = 0;
  manager->meetFriendsGiftRequest(*requests, [&] { ++answered; });
  EXPECT_NE(device->asked.find(R"({"type":1}bert,bert )"), device->asked.npos) << device->asked;
  device->heard({FacebookExtension::DialogFinished, "apprequests"});
  turnUntil([&] {
    run(20);
    return answered;
  });
  EXPECT_EQ(deleted(), "123456");
}

// --- how the game uses the clients ---

TEST_F(Clients, RequestsTravelAsMessages) {
  auto twitter = base::make<Twitter>();
  auto manager = base::make<TwitterManager>(twitter);
  server.put(
      "/request_token?callback=https%3A%2F%2Fgame%2Fback",
      R"({"oauth_token":"r","oauth_token_secret":"s","oauth_callback_confirmed":true})");
  server.put(
      "/access_token?oauth_token=r&oauth_token_secret=s&oauth_verifier=v",
      R"({"oauth_token":"t","oauth_token_secret":"u","user_id":"7"})");
  Page::next = "https://game/back?oauth_verifier=v&oauth_token=r";
  hear([&](Callback told) { twitter->login(told); });
  server.put(
      "/do",
      R"([{"id_str":"9","text":"A gift! gift://%7B%22type%22%3A0%7D","sender_id_str":"8","sender_screen_name":"bert"},
               {"id_str":"3","text":"no gift"}])");
  server.answer([](const std::string&) { return "9"; });  // Twitter's message number for a given time
  std::optional<FriendsRequests> requests;
  manager->getFriendsAppRequests([&](bool, const FriendsRequests& found) { requests = found; });
  turnUntil([&] {
    run(20);
    return requests.has_value();
  });
  ASSERT_EQ(requests->size(), 1u);
  EXPECT_EQ((*requests)[0].data + (*requests)[0].from.name, R"({"type":0}bert)");
  server.asked();
  int answered = 0;
  manager->meetFriendsGiftRequest(*requests, [&] { ++answered; });
  turnUntil([&] {
    run(20);
    return answered;
  });
  std::vector<std::string> sent = server.asked();
  ASSERT_EQ(sent.size(), 2u);
  EXPECT_NE(platform::formDecode(sent[0]).find(" gift://%7B%22type%22%3A1%7D"), sent[0].npos) << sent[0];
  EXPECT_NE(sent[1].find("destroy"), sent[1].npos);
}

TEST_F(Clients, ResultsAndInvitationsArePosted) {
  struct Inviter : Account {
    std::string inviteCode() const override { return "code1"; }
  };
  profile::Player::onlineUserData = base::make<Inviter>();
  ConfigDynamic::DEFAULT_FACEBOOK_GAME_PAGES_URL = ConfigDynamic::DEFAULT_CHROME_GAME_PAGES_URL = "https://game/";
  int posted = 0;
  auto post = [&](SnsManager& manager) {
    manager.share({.stage = 2, .level = 4}, [&] { ++posted; });
    manager.share({.stage = 90, .level = 0, .score = 1234}, [&] { ++posted; });
    manager.postInviteFriendsShare([&] { ++posted; });
  };
  auto device = base::make<Device>();
  device->answers = true;
  post(*base::make<FacebookManager>(base::make<Facebook>(device)));
  EXPECT_EQ(posted, 3);
  for (const char* part : {"3-5", "1234", "https://game/?invite=code1"})
    EXPECT_NE(device->asked.find(part), device->asked.npos) << device->asked;

  struct In : Twitter {
    bool isLoggedIn() const override { return true; }
  };
  Page::next = "https://net/intent/tweet/complete?latest_status_id=5";
  auto twitter = base::make<TwitterManager>(base::make<In>());
  twitter->share({.stage = 2, .level = 4}, [&] { ++posted; });
  EXPECT_NE(Page::loaded.find("3-5"), Page::loaded.npos) << Page::loaded;
  twitter->share({.stage = 90, .level = 0, .score = 1234, .points = 987}, [&] { ++posted; });
  EXPECT_NE(Page::loaded.find("987"), Page::loaded.npos) << Page::loaded;
  twitter->postInviteFriendsShare([&] { ++posted; });
  EXPECT_NE(Page::loaded.find("invite%3Dcode1"), Page::loaded.npos) << Page::loaded;
  EXPECT_EQ(posted, 6);

  // If the page is in the player's browser, the game can't see whether the result was posted, so it asks.
  platform::WebView::withinGame = nullptr;
  std::string opened;
  auto browser = std::exchange(platform::Device::browser, [&](const std::string& address) { opened = address; });
  for (const char* answer : {"btnNo", "btnYes"}) {
    twitter->share({.stage = 2, .level = 4}, [&] { ++posted; });
    EXPECT_NE(opened.find("3-5"), opened.npos) << opened;
    EXPECT_TRUE(WebPage::isUp());
    tap(answer);
    run(300);
    EXPECT_FALSE(WebPage::isUp());
    EXPECT_EQ(posted, answer == std::string("btnYes") ? 7 : 6);
  }
  platform::Device::browser = browser;
  EXPECT_TRUE(stage->input());
  profile::Player::onlineUserData = nullptr;
}

TEST_F(Clients, ANetworkWithoutAClientSaysSo) {
  const std::pair<const std::string&, const std::string&> words[kNetworks] = {
      {Text::TEXT_FACEBOOK_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_FACEBOOK_CREATE_PLAYER_FAILED},
      {Text::TEXT_TWITTER_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_TWITTER_CREATE_PLAYER_FAILED},
      {Text::TEXT_GOOGLE_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_GOOGLE_CREATE_PLAYER_FAILED},
      {Text::TEXT_TANGO_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_TANGO_CREATE_PLAYER_FAILED},
      {Text::TEXT_NAVER_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_NAVER_CREATE_PLAYER_FAILED},
      {Text::TEXT_ONEMOBILE_FUNCTION_UNDER_CONSTRUCTION, Text::TEXT_ONEMOBILE_CREATE_PLAYER_FAILED}};
  int answers = 0;
  for (int network = 0; network < kNetworks; ++network) {
    auto manager = base::make<SnsManager>(network, nullptr);
    manager->login([&] { ++answers; });
    EXPECT_EQ(newestToast(), words[network].first);
    manager->loginAccount([&] { ++answers; });
    EXPECT_EQ(newestToast(), words[network].second);
    EXPECT_EQ(answers, 0);
    manager->getFriendsAppRequests([&](bool good, auto&) { answers += !good; });
    manager->logoutAccount([&] { ++answers; });
    EXPECT_EQ(std::exchange(answers, 0), 2);
    EXPECT_TRUE(stage->input());
  }
}
