// Tests the rankings with a fake service, whose answers can arrive in the wrong order or report a failure.
#include "rules/challenge/Ranking.h"

#include "Account.h"
#include "Profile.h"

using challenge::Friends, challenge::Ranking;

namespace {

// Logs a player in through a client whose transport only stores requests. Nothing is answered
// until a test calls reply or answer on an entry of sent, so each test decides the order in which
// answers arrive.
struct RankingTest : ProfileTest {
  struct SentRequest {
    std::string_view path;
    online::Fields fields;
    online::Client::TransportCallback answer;
    // Takes further JSON members without the outer braces and always reports success. A failure
    // has to be sent through answer directly.
    void reply(const std::string& rest) const { answer(online::xxteaEncode(R"({"result":"SUCCESS",)" + rest + "}")); }
  };
  void SetUp() override {
    ProfileTest::SetUp();
    createProfile();
    Player::onlineUserData = base::make<Account>();
    client = base::make<online::Client>([this](const auto& request, const auto& fields, const auto& answer) {
      sent.push_back({request.path, fields, answer});
    });
    client->login("anna", "secret", {});
    sent.back().reply(R"("account_info":{"id":7},"game_info":{"login_token":"t","login_time":1000})");
    // Drops the login, so that sent[0] is the first request of the ranking under test.
    sent.clear();
  }
  // The service's list of the players with these numbers. Number 7 is the player who is logged in.
  static std::string rows(std::initializer_list<int> players) {
    std::string list;
    // Player 3 becomes ["3","player3","P3",97,3,3,0], so the fourth value falls as the number
    // grows.
    for (int i : players)
      list += fmt::format(R"({}["{}","player{}","P{}",{},{},{},0])", list.empty() ? "" : ",", i, i, i, 100 - i, i, i);
    return R"("ranking_list":[)" + list + "]";
  }
  static std::string describe(const Ranking& ranking) {
    std::string all = fmt::format("{}/{}:", ranking.page(), ranking.lastPage());
    for (const auto& entry : ranking.entries())
      all += " " + entry.nickName + (entry.picture.empty() ? "" : "+" + entry.picture);
    return all;
  }

  base::Ref<online::Client> client;
  std::vector<SentRequest> sent;
};

}  // namespace

TEST_F(RankingTest, IgnoresAnswersToOlderRequests) {
  Ranking ranking(Ranking::kChallenges, 2, client);
  int failures = 0;
  ranking.callback = [&](bool good) { failures += !good; };
  ranking.showEverybody();
  EXPECT_FALSE(ranking.isEmpty());  // unknown until the service has answered
  // With 2 entries on a page, 9 entries fill pages 0 to 4, and position 3 is on page 1.
  sent[0].reply(rows({3, 7}) + R"(,"ranking_total":9,"ranking_user":3)");
  EXPECT_EQ(describe(ranking), "1/4: P3 P7");  // opens at the player's own page

  ranking.turnTo(2);
  ranking.turnTo(4);
  // Page 4 begins at entry 4 * 2 = 8. Its request is sent[2], because the one for page 2 is still
  // open as sent[1].
  EXPECT_EQ(online::field(sent[2].fields, "data_offset"), "8");
  sent[2].reply(rows({9}) + R"(,"ranking_total":9)");
  // The older answer comes last. It must neither replace page 4 nor count as a failure.
  sent[1].reply(rows({5, 6}) + R"(,"ranking_total":9)");
  EXPECT_EQ(describe(ranking), "4/4: P9");

  // Until an answer arrives, only nextPage() moves to 3, so the failure leaves page 4 in place.
  ranking.turnTo(3);
  EXPECT_EQ(ranking.nextPage(), 3);  // another tap goes on from this page
  sent[3].answer(online::xxteaEncode(R"({"result":"FAILED"})"));
  EXPECT_EQ(describe(ranking), "4/4: P9");
  EXPECT_EQ(failures, 1);

  ranking.showWeek(true);
  EXPECT_EQ(online::field(sent[4].fields, "data_index"), "2");
  sent[4].reply(rows({1, 2}) + R"(,"ranking_total":2)");  // only one page, so the requested one doesn't exist
  // The ranking has asked again by itself. This second answer fills page 0, the last one for 2
  // entries.
  sent[5].reply(rows({1, 2}) + R"(,"ranking_total":2)");
  EXPECT_EQ(describe(ranking), "0/0: P1 P2");
}

TEST_F(RankingTest, ListsFriendsTogetherWithThePlayer) {
  auto list = [](auto answer) {
    // The vector lives only until the lambda returns, so the receiver has to take the data during
    // the call.
    std::vector<Friends::Person> all{{"player1", "", "one"}, {"late", "Lou", "lou"}};
    answer(&all);
  };
  struct Case {
    profile::Network network;
    std::string ranked;
    const char* expected;
  };
  // The answers also contain player 5, who isn't among the friends and isn't listed. Without a row
  // for number 7, the player is added as Anna. Lou, who has no row, is added for Facebook but not
  // for Google.
  for (const auto& [network, ranked, expected] :
       {Case{profile::SNS_FACEBOOK, rows({1, 5, 7}), "0/0: P1+one P7+me Lou+lou"},
        {profile::SNS_FACEBOOK, rows({5, 1}), "0/0: P1+one Anna+me Lou+lou"},
        {profile::SNS_GOOGLE, rows({5, 1}), "0/0: P1+one Anna+me"}}) {
    Friends friends{.network = network, .picture = "me", .list = list};
    Ranking ranking(Ranking::kChallenges, 5, client);
    ranking.showFriends(friends);
    EXPECT_EQ(online::field(sent.back().fields, "user_list"), "player1,late,anna");
    sent.back().reply(ranked);
    EXPECT_EQ(describe(ranking), expected);
    std::size_t questions = sent.size();
    ranking.showFriends(friends);  // already loaded
    EXPECT_EQ(sent.size(), questions);
  }
}

TEST_F(RankingTest, ShowsOnlyTheOwnScoreWithoutAnAccount) {
  constexpr int kPoints = 400, kTime = 65000;
  Challenge::setVsOpen(3, {.ranking = 1, .points = kPoints, .continueTime = kTime, .time = 1'900'000'000});
  Ranking ranking(Ranking::kOldChallenges + 3, 6, nullptr);
  // Without a client nothing can be asked, so the single entry comes from the result stored under
  // 3 above.
  ranking.showEverybody();
  ASSERT_EQ(ranking.entries().size(), 1u);
  EXPECT_EQ(ranking.entries()[0].score, kPoints);
  EXPECT_EQ(ranking.entries()[0].duration, kTime);
  Challenge::setVSChallengeResultInfos(0, kPoints);
  setClock({2031, 3, 11});  // in the next week
  Ranking weekly(Ranking::kChallenges, 6, nullptr);
  weekly.showEverybody();
  // The score was stored before the clock moved on, so it no longer counts, but the player still
  // has an entry.
  EXPECT_EQ(weekly.entries()[0].score, 0);
}
