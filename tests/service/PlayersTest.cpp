/*
 * Plays through what players get from a live service: rankings, letters from the operator,
 * messages to each other, the sign-in calendar and the checking of orders. Clients send requests
 * with `ask`, which gives back the code and the reply, and state builds up in the service from one
 * step to the next, so most checks depend on the requests before them. Letters come from
 * "letters.tsv", which is read at a restart and again while the loop runs. Orders skip the client
 * and go to the service directly, signed with a key made for the test.
 */
#include "StoreKey.h"
#include "base/Log.h"
#include "engine/core/TimeUtil.h"
#include "engine/texts/LanguageManager.h"
#include "platform/data/Json.h"
#include "service/Online.h"
#include "service/Orders.h"

using namespace online;
using base::Value;

static constexpr int kProgram = Client::PROGRAM;

struct PlayersTest : Online {};

TEST_F(PlayersTest, RankingsCoverThisWeekAndTheLast) {
  constexpr int kWeekly = 20001, kTotal = 20000, kNow = 0, kLast = 2;
  auto anna = registerPlayer("anna"), bert = registerPlayer("bert"), carl = registerPlayer("carl");
  auto save = [&](auto& player, int board, const char* pair) { ask(player, kSaveNumeric, {board, pair}); };
  // Writes each row as name, score, the second number of the saved pair, and the score of the week
  // before. "bert 30 2 0" is Bert with "30,2" and nothing last week.
  auto names = [&](const Value& reply) {
    std::string all;
    for (const Value& row : reply["ranking_list"].items())
      all += row.at(1).text() + " " + row.at(3).text() + " " + row.at(4).text() + " " + row.at(5).text() + ", ";
    return all;
  };
  save(anna, kWeekly, "15,1");
  save(bert, kWeekly, "30,2");
  save(bert, kWeekly, "15,1");  // an older score that arrives late
  save(bert, kTotal, "30,2");
  EXPECT_EQ(names(ask(anna, kRanking, {kWeekly, kNow, 0, 10}).reply), "bert 30 2 0, anna 15 1 0, ");

  // The test begins on a Friday, so two days lead into a new week.
  platform::Clock::step(2 * 24 * 60 * 60 * 1000.);  // Sunday
  // Lower than her 15, but it counts, since the comparison with older scores starts afresh each
  // week.
  save(anna, kWeekly, "5,1");
  save(carl, kWeekly, "5,3");
  EXPECT_EQ(names(ask(anna, kRanking, {kWeekly, kNow, 0, 10}).reply), "anna 5 1 15, carl 5 3 0, ");
  // Sorted by last week's score, the final number. Bert hasn't played this week and gets zeros,
  // and Carl is absent because he had no score then.
  EXPECT_EQ(names(ask(anna, kRanking, {kWeekly, kLast, 0, 10}).reply), "bert 0 0 30, anna 5 1 15, ");
  // The total board has no weeks, so Bert's score outlasts the change.
  EXPECT_EQ(names(ask(anna, kRanking, {kTotal, kNow, 0, 10}).reply), "bert 30 2 0, ");

  // With one row per page, the reply is the page that Carl is on. His place counts from 0, so 1
  // means second of two.
  Value page = ask(carl, kRankingUser, {kWeekly, kNow, 1}).reply;
  EXPECT_EQ(names(page), "carl 5 3 0, ");
  EXPECT_EQ(page["ranking_user"].integer(), 1);
  EXPECT_EQ(page["ranking_total"].integer(), 2);
  // Without a score this week he has no place, which is reported as -1.
  EXPECT_EQ(ask(bert, kRankingUser, {kWeekly, kNow, 1}).reply["ranking_user"].integer(), -1);
  // Unknown names are left out, case is ignored, and a player without a score this week still gets
  // a row.
  EXPECT_EQ(names(ask(bert, kRankingUserList, {kWeekly, kNow, "nobody,CARL,bert"}).reply), "carl 5 3 0, bert 0 0 30, ");
}

TEST_F(PlayersTest, NewsAndMailReachTheirReceivers) {
  // The empty line and letter 9, which lacks cells, must not keep the letters after them from
  // being delivered.
  std::ofstream(folder / "letters.tsv") << "id\tkind\tto\tattachment\ttopic en\tmessage en\n"
                                           "1\tnews\tall\t-\tOpen\tWelcome\n"
                                           "\n"
                                           "9\tmail\tall\tcells are missing\n"
                                           "2\tmail\tall\t{\"cp\":300}\tHello\tA gift\n"
                                           "3\tmail\tAnna\t-\tAnna\tFor you\n"
                                           "5\tnews\tweek 1\t-\tFirst\tA week\n"
                                           "6\tnews\tweek 2\t-\tSecond\tAnother\n";
  restart();
  auto anna = registerPlayer("anna"), bert = registerPlayer("bert"), guest = player();
  // Lists the topics in the order of the reply, followed by the total. "Anna Hello 2" means
  // letters 3 and 2, the higher number first.
  auto topics = [&](auto& player, const Request& request, int flag, int type = 0) {
    std::string all;
    Value reply = ask(player, request, {type, 0, 0, 99, flag}).reply;
    for (const Value& letter : reply["message_list"].items()) all += letter["topic"].text() + " ";
    return all + reply["message_total"].text();
  };
  EXPECT_EQ(topics(anna, kMailList, 0), "Anna Hello 2");
  EXPECT_EQ(topics(bert, kMailList, Client::MAIL_LIST_TYPE_UNREAD), "Hello 1");
  EXPECT_EQ(topics(guest, kBroadcastList, 0), "Open 1");
  EXPECT_EQ(topics(anna, kBroadcastList, 0), "First Open 2") << "her first week begins today";
  // A guest sees the news but has no account to remember what was read, so nothing is reported as
  // unread.
  EXPECT_EQ(topics(guest, kBroadcastList, Client::MAIL_LIST_TYPE_UNREAD), "0");
  EXPECT_EQ(topics(guest, kMailList, 0), "0");
  // Letter 3 is addressed to Anna, and knowing its number doesn't let Bert read it.
  EXPECT_EQ(ask(bert, kMailInfo, {3}).code, Client::REQUEST_RESULT_LOGIC_ERROR);

  // Both flags are set in one request, and each shows up below: the letter is no longer unread,
  // and it counts as downloaded.
  EXPECT_EQ(ask(bert, kMailFlag, {2, Client::MAIL_FLAG_READ | Client::MAIL_FLAG_DOWNLOAD}).code, 1);
  EXPECT_EQ(topics(bert, kMailList, Client::MAIL_LIST_TYPE_UNREAD), "0");
  EXPECT_EQ(ask(bert, kBroadcastFlag, {1, int(Client::MAIL_FLAG_READ)}).code, 1);
  EXPECT_EQ(topics(bert, kBroadcastList, Client::MAIL_LIST_TYPE_UNREAD), "First 1");
  Value mail = ask(bert, kMailInfo, {2}).reply["message"];
  EXPECT_EQ(mail["adjunct"].text(), R"({"cp":300})");
  EXPECT_EQ(mail["is_download"].integer(), 1);
  // The flags belong to a player and not to the letter, so Anna can still collect the same gift.
  EXPECT_EQ(ask(anna, kMailInfo, {2}).reply["message"]["is_download"].integer(), 0);

  // The operator adds a notice, and each client is notified once.
  int notices = 0;
  for (auto& client : {anna, bert}) client->noticeCame().add({scope, [&] { ++notices; }});
  auto minutes = [](int count) {
    // Goes in steps of one second, so that whatever is timed to happen in between gets its turn.
    for (int i = 0; i < count * 60; ++i) platform::Loop::runOnce(1000);
  };
  minutes(2);
  EXPECT_EQ(notices, 0);
  // The file grows while the service runs, and it must find the new line without a restart.
  std::ofstream(folder / "letters.tsv", std::ios::app) << "4\tnotice\tall\t{\"resUrl\":\"https://x\"}\tNew\tShow\n";
  minutes(3);
  EXPECT_EQ(notices, 2);
  EXPECT_EQ(topics(anna, kBroadcastList, Client::MAIL_LIST_TYPE_UNREAD, 1), "New 1");
  auto carl = registerPlayer("carl");
  carl->noticeCame().add({scope, [&] { ++notices; }});
  EXPECT_EQ(ask(carl, kBroadcastInfo, {4}).reply["message"]["topic"].text(), "New");
  minutes(2);
  EXPECT_EQ(notices, 2) << "Carl has already read it";
  std::ofstream(folder / "letters.tsv", std::ios::app) << "7\tnotice\tbert\t{\"resUrl\":\"https://x\"}\tOwn\tShow\n";
  minutes(3);
  EXPECT_EQ(notices, 3) << "only Bert gets it";
}

// For players who have read the older letter with this number, the new one would count as read, too. So the operator
// gets a warning.
TEST_F(PlayersTest, LogWarnsOfALetterWithAReusedNumber) {
  auto write = [&](const char* topic) {
    std::ofstream(folder / "letters.tsv") << "id\tkind\tto\tattachment\ttopic en\tmessage en\n"
                                          << "1\tmail\tanna\t-\t" << topic << "\tFor you\n";
  };
  write("Old");
  restart();
  // Anna has now read number 1, which is what makes using it again a problem.
  EXPECT_EQ(ask(registerPlayer("anna"), kMailFlag, {1, int(Client::MAIL_FLAG_READ)}).code, 1);
  // Replaces the whole file: same number and receiver, other topic.
  write("New");
  platform::Loop::runOnce(60 * 1000);
  EXPECT_NE(base::recentLog().back().find("letter 1 has the number of an earlier one"), std::string::npos);
}

TEST_F(PlayersTest, TextsAreInThePlayersLanguage) {
  // Letter 2 has no Chinese cells and letter 3 has "-" in them. Both must fall back to English.
  // Letter 4 lacks a topic in either language, but its message is translated.
  std::ofstream(folder / "letters.tsv") << "id\tkind\tto\tattachment\ttopic en\tmessage en\ttopic cn\tmessage cn\n"
                                           "1\tnews\tall\t-\tOpen\tWelcome\t开门了\t欢迎\n"
                                           "2\tnews\tall\t-\tSoon\tClosed\n"
                                           "3\tnews\tall\t-\tSoon\tClosed\t-\t-\n"
                                           "4\tnews\tall\t-\t-\tWelcome\t-\t欢迎\n";
  restart();
  auto anna = registerPlayer("anna");
  // A reference to a setting shared by the whole program, so changing it affects the tests that
  // run later unless it is set back to "en" at the end.
  std::string& language = texts::LanguageManager::CURRENT_LANGUAGE_TYPE;
  // The table has no Japanese column, so "jp" stands for a language without a translation.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"cn", "用户名或密码错误，请重试！", "开门了 欢迎"},
      {"jp", "Wrong user name or password. Please try again!", "Open Welcome"}};
  for (auto [code, refusal, news] : cases) {
    language = code;
    EXPECT_EQ(ask(player(), kLogin, {"anna", "guess", 2}).result(), refusal);
    Value message = ask(anna, kBroadcastInfo, {1}).reply["message"];
    EXPECT_EQ(message["topic"].text() + " " + message["message"].text(), news);
    for (int untranslated : {2, 3})
      EXPECT_EQ(ask(anna, kBroadcastInfo, {untranslated}).reply["message"]["topic"].text(), "Soon");
    EXPECT_TRUE(std::string(news).ends_with(ask(anna, kBroadcastInfo, {4}).reply["message"]["message"].text()));
  }
  language = "en";
}

TEST_F(PlayersTest, LettersNameTheirRealSender) {
  auto anna = registerPlayer("anna"), bert = registerPlayer("bert"), carl = registerPlayer("carl");
  auto received = [&](auto& player) { return ask(player, kReceiveMessage, {kProgram, 0, 100}).reply["messages_list"]; };
  // Anna claims that the message is from Carl. The service must replace the name with her own, and
  // it adds her nickname, which is the account name as long as she hasn't chosen one.
  ask(anna, kSendMessage, {0, "bert", kProgram, R"({"data":"gift","from_account_name":"carl"})"});
  Value letter = received(bert).at(0);
  EXPECT_EQ(letter.at(2).text(), R"({"data":"gift","from_account_name":"anna","from_nick_name":"anna"})");
  ask(carl, kDeleteMessage, {letter.at(0)});  // has no effect, since the letter is Bert's
  EXPECT_EQ(received(bert).size(), 1u);
  for (int i = 0; i < 30; ++i) ask(carl, kSendMessage, {bert->accountID(), "", kProgram, "{}"});
  // At most 20 messages from one sender are kept: of Carl's 30, 20 remain, plus the one from Anna.
  EXPECT_EQ(received(bert).size(), 21u);
  ask(bert, kDeleteMessage, {letter.at(0)});
  EXPECT_EQ(received(bert).size(), 20u);
}

TEST_F(PlayersTest, StrangersCantPushOutTheLetterOfAFriend) {
  auto anna = registerPlayer("anna"), bert = registerPlayer("bert");
  ask(anna, kSendMessage, {0, "bert", kProgram, "{}"});
  // No stranger exceeds the limit of 20 per sender, but together they send 220. Making room must
  // therefore not simply drop the oldest message, which is Anna's.
  for (int i = 0; i < 11; ++i) {
    auto stranger = registerPlayer("stranger" + std::to_string(i));
    for (int sent = 0; sent < 20; ++sent) ask(stranger, kSendMessage, {0, "bert", kProgram, "{}"});
  }
  Value letters = ask(bert, kReceiveMessage, {kProgram, 0, 100}).reply["messages_list"];
  EXPECT_EQ(letters.at(0).at(1).integer(), anna->accountID());
}

TEST_F(PlayersTest, CalendarKeepsTheDaysOfAYear) {
  auto anna = registerPlayer("anna");
  // Signs in for a day and returns the days known for that month.
  auto days = [&](int year, int month, int day) {
    return *platform::writeJson(ask(anna, kDailySignIn, {year, month, day}).reply["sign_info"]);
  };
  EXPECT_EQ(days(2031, 2, 28), "[28]");
  // The days are sorted, and signing in twice for the same one adds nothing.
  EXPECT_EQ(days(2031, 2, 3), "[3,28]");
  EXPECT_EQ(days(2031, 2, 3), "[3,28]");
  // Just within a year of February 28, 2031, so this day is kept. The one below is older and is
  // ignored without an error.
  EXPECT_EQ(days(2030, 3, 1), "[1]");
  EXPECT_EQ(days(2030, 2, 1), "[]");  // days of more than a year ago aren't stored
  // A day that doesn't exist in 2031, one in the future, a month 13 and a day 0.
  for (auto [year, month, day] : {std::array{2031, 2, 29}, {2031, 3, 5}, {2031, 13, 1}, {2031, 1, 0}})
    EXPECT_EQ(ask(anna, kDailySignIn, {year, month, day}).code, Client::REQUEST_RESULT_LOGIC_ERROR) << month << day;
  // Still the 3rd and the 28th, so the refused dates have left no trace.
  EXPECT_EQ(ask(anna, kGetDailySignIn, {2031, 2}).reply["sign_info"].size(), 2u);
}

// --- orders ---

struct OrdersTest : Online {
  void SetUp() override {
    // Comes before the base class starts the service, which needs the public key by then. The test
    // below restarts it for the same reason after changing the key.
    storeKey = key.publicKey();
    Online::SetUp();
  }
  std::string check(
      const std::string& data, const std::string& signature, int account, const std::string& device = "") {
    using core::Base64;
    // "none" stands for both a missing answer and an empty one, so that it can be told from a
    // refusal.
    std::string reply = "none";
    service->ask(
        service::kOrderCheck.path,
        {{"version", "storvane"},
         {"account_id", std::to_string(account)},
         {"data", Base64::encodeURLSafe(data)},
         {"signature", Base64::encodeURLSafe(signature)},
         {"_device", device}},
        [&](auto body) { reply = body.value_or("none"); });
    platform::Loop::runOnce(1);
    return reply;
  }
  StoreKey key;
};

TEST_F(OrdersTest, OrderBelongsToTheFirstPlayerWhoHasItChecked) {
  std::string order = R"({"orderId":"o1","productId":"money001","purchaseState":0})",
              refunded = R"({"orderId":"o2","productId":"money001","purchaseState":1})",
              good = R"({"result":true,"recordID":"o1"})", bad = R"({"result":false})";
  EXPECT_EQ(check(order, key.sign(order), 7), good);
  // Asking again gives the same answer, so a player whose first answer got lost still receives the
  // purchase.
  EXPECT_EQ(check(order, key.sign(order), 7), good);
  // Compares 15 characters, the length of {"result":false, and leaves open what follows.
  EXPECT_EQ(check(order, key.sign(order), 8).substr(0, 15), bad.substr(0, 15));
  // The signature is right here, so it is the state of the purchase that leads to the refusal.
  EXPECT_EQ(check(refunded, key.sign(refunded), 7), bad);
  // One added space makes the signature invalid. The next case is signed properly but isn't an
  // order.
  EXPECT_EQ(check(order + " ", key.sign(order), 7), bad);
  EXPECT_EQ(check("[]", key.sign("[]"), 7), bad);
  std::string guests = R"({"orderId":"o3","productId":"money001","purchaseState":0})";
  // Guests share account 0, so the device decides whose order it is: his is accepted, hers
  // refused, and his accepted once more.
  const std::pair<const char*, const char*> guestsDevices[] = {{"his", "true"}, {"hers", "false"}, {"his", "true"}};
  for (auto [device, result] : guestsDevices)
    EXPECT_TRUE(check(guests, key.sign(guests), 0, device).starts_with(std::string(R"({"result":)") + result));
  storeKey = "";
  restart();
  EXPECT_EQ(check(order, key.sign(order), 7), "none");  // no answer, so the game will ask again later
}
