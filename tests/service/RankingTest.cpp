#include "rules/challenge/Ranking.h"

#include <fmt/format.h>

#include "rules/profile/Calendar.h"
#include "service/Online.h"
#include "service/Operator.h"

using challenge::Friends, challenge::Ranking;

namespace {

// Thirteen players, who have 100, 200, … 1300 points in this week's challenge.
struct Ranks : Online {
  void SetUp() override {
    Online::SetUp();
    for (int number = 1; number <= 13; ++number) {
      players.push_back(registerPlayer("player" + std::to_string(number)));
      score(number, 100 * number);
    }
  }
  void score(int number, int points) {
    ask(players[std::size_t(number - 1)], online::kSaveNumeric, {30000, std::to_string(points) + ",2"});
  }
  std::unique_ptr<Ranking> open(int number) {
    auto ranking = std::make_unique<Ranking>(Ranking::kChallenges, 5, players[std::size_t(number - 1)]);
    ranking->callback = [this](bool good) { failures += !good; };
    ranking->showEverybody();
    return ranking;
  }
  // Page, number of pages and the players listed there, such as "1/3: 13 12* 11". The reader's own entry has a star.
  std::string describe(const Ranking& ranking) {
    for (int i = 0; i < 2000 && ranking.isWaiting(); ++i) platform::Loop::runOnce(50);
    std::string text = std::to_string(ranking.page() + 1) + "/" + std::to_string(ranking.lastPage() + 1) + ":";
    for (const auto& entry : ranking.entries())
      text += " " + (entry.accountName.empty() ? "" : entry.accountName.substr(6)) + (entry.isOwn ? "*" : "");
    return text;
  }
  std::vector<base::Ref<online::Client>> players;
  int failures = 0;
};

}  // namespace

TEST_F(Ranks, OpenAtTheOwnPageAndShowTheLastRequestedPage) {
  auto ranking = open(2);
  EXPECT_EQ(describe(*ranking), "3/3: 3 2* 1");
  ranking->turnTo(0);
  ranking->turnTo(1);
  EXPECT_EQ(describe(*ranking), "2/3: 8 7 6 5 4");
  ranking->turnTo(9);
  EXPECT_EQ(describe(*ranking), "3/3: 3 2* 1");
  connection.state = service::Connection::Cut;
  ranking->turnTo(0);
  EXPECT_EQ(describe(*ranking), "3/3: 3 2* 1");
  EXPECT_EQ(failures, 1);
}

// While two players look at the list, Sunday begins, and with it a new week.
TEST_F(Ranks, StartAnewWhenAWeekBegins) {
  platform::Clock::step(30 * 60 * 60 * 1000.);
  auto reader = open(1), winner = open(13);
  EXPECT_EQ(describe(*reader), "3/3: 3 2 1*");
  EXPECT_EQ(describe(*winner), "1/3: 13* 12 11 10 9");
  platform::Clock::step(9 * 60 * 60 * 1000.);

  winner->turnTo(1);  // this page doesn't exist in the new week
  EXPECT_EQ(describe(*winner), "1/1:");
  score(1, 50);
  score(4, 10);
  reader->turnTo(1);
  EXPECT_EQ(describe(*reader), "1/1: 1* 4");
  EXPECT_EQ(reader->entries().front().lastWeekScore, 100);
  reader->showWeek(true);
  EXPECT_EQ(describe(*reader), "1/3: 13 12 11 10 9");
  EXPECT_EQ(reader->entries().front().score, 1300);
  reader->showWeek(false);
  EXPECT_EQ(describe(*reader), "1/1: 1* 4");
}

// Weeks begin on Sunday at the player's local midnight. So on Saturday, the next week has already begun further east.
TEST_F(Ranks, FollowTheWeekOfThePlayersTimeZone) {
  constexpr std::int64_t kDay = 24 * 60 * 60;
  {
    // On Friday, the next week hasn't begun anywhere. So a score for that week counts for the current one.
    profile::Calendar::FrozenTime ahead(profile::Calendar::getServerTime() + 2 * kDay);
    score(12, 1250);
  }
  platform::Clock::step(kDay * 1000.);
  std::int64_t now = profile::Calendar::getServerTime();
  {
    profile::Calendar::FrozenTime east(now + kDay);
    score(13, 10);
    EXPECT_EQ(describe(*open(13)), "1/1: 13*");
  }
  EXPECT_EQ(describe(*open(1)), "3/3: 3 2 1*");
  platform::Clock::step(kDay * 1000.);
  {
    // Further west it is still Saturday, so a score of the week before may still come from there.
    profile::Calendar::FrozenTime waited(now - 7 * kDay);
    score(3, 20);
  }
  {
    profile::Calendar::FrozenTime west(now);
    score(1, 1400);
    auto ranking = open(1);
    EXPECT_EQ(describe(*ranking), "1/3: 1* 13 12 11 10");
    ranking->showWeek(true);
    EXPECT_EQ(describe(*ranking), "1/1: 3");
  }
  {
    profile::Calendar::FrozenTime longAgo(now - 14 * kDay);  // too late: no list shows that week any more
    score(2, 9000);
  }
  EXPECT_EQ(describe(*open(13)), "1/1: 13*");
}

TEST_F(Ranks, LoadFriendsOnceForEachWeek) {
  auto ranking = open(5);
  int asked = 0;
  std::vector<Friends::Person> people = {{"player9", "", "x.png"}, {"nobody", "Late Lou"}, {"player2"}};
  auto list = [&](auto answer) {
    ++asked;
    answer(&people);
  };
  Friends friends{.network = profile::SNS_FACEBOOK, .list = list};
  ranking->showFriends(friends);
  EXPECT_EQ(describe(*ranking), "1/1: 9 2 * ");
  EXPECT_EQ(ranking->entries()[0].picture, "x.png");
  EXPECT_EQ(ranking->entries()[3].nickName, "Late Lou");
  ranking->showEverybody();
  ranking->showFriends(friends);
  EXPECT_EQ(describe(*ranking), "1/1: 9 2 * ");
  EXPECT_EQ(asked, 1);
  ranking->showWeek(true);
  EXPECT_EQ(describe(*ranking).substr(0, 4), "1/1:");
  EXPECT_EQ(asked, 2);
  ranking->showFriends({.network = profile::SNS_GOOGLE, .list = [](auto answer) { answer(nullptr); }});
  EXPECT_EQ(describe(*ranking), "1/1:");
  EXPECT_EQ(failures, 1);
}

TEST_F(Ranks, ListUpToFiveThousandFriends) {
  std::vector<Friends::Person> people(4999, {std::string(40, '7') + "_network"});
  people.insert(people.end(), {{"player9"}, {"player5"}});  // the player's own name comes last
  auto ranking = open(5);
  ranking->showFriends({.network = profile::SNS_TWITTER, .list = [&](auto answer) { answer(&people); }});
  EXPECT_EQ(describe(*ranking), "1/1: 9 5*");
}

TEST_F(Ranks, RefuseImpossibleScores) {
  auto isTaken = [&](int board, int points, int second = 1) {
    return ask(players[0], online::kSaveNumeric, {board, fmt::format("{},{}", points, second)}).code > 0;
  };
  constexpr int kChallenge = 30000, kVersus = 20001;
  EXPECT_FALSE(isTaken(kVersus, 950));  // too many points for such a new account
  std::int64_t now = platform::Clock::wall();
  platform::Clock::setWall(now - 24 * 60 * 60 * 1000);
  EXPECT_TRUE(isTaken(kVersus, 10));
  EXPECT_FALSE(isTaken(kVersus, 10, 11));  // more battles than points
  platform::Clock::setWall(now);
  EXPECT_TRUE(isTaken(kChallenge, 10'000'000));
  EXPECT_FALSE(isTaken(kChallenge, 10'000'001));
  platform::Clock::step(7 * 24 * 60 * 60 * 1000.);
  EXPECT_TRUE(isTaken(kChallenge, 50'000'000));
  EXPECT_FALSE(isTaken(kChallenge, 50'000'001));
  EXPECT_TRUE(isTaken(kChallenge, 50'000'000, 99));
  EXPECT_FALSE(isTaken(kChallenge, 50'000'000, 100));  // no such level
}

TEST_F(Ranks, DropOldWeeksAndExcludedPlayers) {
  auto total = [&] { return ask(players[0], online::kRanking, {30000, 0, 0, 10}).reply["ranking_total"].integer(); };
  service::strike(folder / "service.db", "player13", true);
  platform::Loop::runOnce(60 * 1000);
  EXPECT_EQ(total(), 12);
  score(13, 5000);
  EXPECT_EQ(total(), 12);
  service::Database file(folder / "service.db", service::Database::Shared);
  auto rows = [&] { return file.row("select count(*) from score").at(0).integer(); };
  EXPECT_EQ(rows(), 12);
  platform::Clock::step(28 * 24 * 60 * 60 * 1000.);
  score(1, 10);
  platform::Loop::runOnce(60 * 1000);
  platform::Loop::runOnce(60 * 1000);
  EXPECT_EQ(rows(), 1);
  restart();
  EXPECT_EQ(total(), 1);
}
