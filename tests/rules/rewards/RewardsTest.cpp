/*
 * Checks that medals, daily tasks, sign-in awards, mails and bought or free awards reach the
 * player once and in full. The fixtures fill the tables with small rows and empty them in
 * TearDown. The tests change the profile, move the clock and call the managers, then compare the
 * player's gold, items and popups with what is expected. For the sign-in calendar, the fixture
 * plays the online server and uses an account whose batches of records wait until the test answers
 * them, so the game can end before or after an award is saved. Profile, tables and client are
 * static state that tests share.
 */
#include "Account.h"
#include "Profile.h"
#include "engine/core/FuncOrderManager.h"
#include "rules/battle/Career.h"
#include "rules/online/Client.h"
#include "rules/profile/Codes.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/rewards/Claims.h"
#include "rules/rewards/DailyAwardsManager.h"
#include "rules/rewards/Grant.h"
#include "rules/rewards/SignInMonth.h"

using rewards::AchievementManager, rewards::DailyAwardsManager;

namespace {

// A row for one level of a medal. Its condition is `type` without the last digit.
tables::Row medal(
    int type, int level, const std::string& p1, const std::string& p2 = "0", const std::string& p3 = "0",
    const std::string& list = "0") {
  return {
      "0", std::to_string(type), std::to_string(level), "0", "m", "d", "2", std::to_string(type / 10), p1, p2, p3, "0",
      list};
}

struct Medals : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    // Medals 80 and 81 are earned by having other medals, listed as pairs of type and level: 81
    // needs 20.0 and 20.1, and 80 needs 81.0. The 7 at the end of 80's list has no level and must
    // not keep the medal from being earned. 80 also stands before the medal it depends on, so a
    // single pass in table order wouldn't find it.
    tables::AchievementDataManager::transformExcelInfosToUsableDatas(
        {medal(10, 0, "0", "0", "2"), medal(20, 0, "3"), medal(20, 1, "6"), medal(30, 0, "5", "0"), medal(40, 0, "5"),
         medal(50, 0, "10"), medal(60, 0, "10"), medal(70, 0, "1"), medal(90, 0, "30000", "100"), medal(100, 0, "60"),
         medal(110, 0, "0"), medal(120, 0, "4"), medal(80, 0, "0", "0", "0", "81,0,7"),
         medal(81, 0, "0", "0", "0", "20,0,20,1")});
    profile::ui().medal = [this](const auto& medal, auto closed) {
      // The text lists type and level in the order of the popups, so the expected strings also
      // check that order.
      announced += std::to_string(medal.type) + "." + std::to_string(medal.level) + " ";
      closed();
    };
  }
  void TearDown() override {
    profile::ui().medal = nullptr;
    tables::AchievementDataManager::recycle();
    ProfileTest::TearDown();
  }
  // Counts what the popups show, not what `check` returns. Popups that were queued before the call
  // are included, because they are only shown by showPopups(), after the text is cleared.
  std::string medalsAnnouncedBy(AchievementManager::Medals (*check)()) {
    announced.clear();
    check();
    showPopups();
    return announced;
  }
  std::string announced;
};

}  // namespace

TEST_F(Medals, AreEarnedOnceWhenTheirConditionIsMet) {
  using Manager = AchievementManager;
  struct Case {
    const char* what;
    void (*achieve)();
    Manager::Medals (*check)();
    const char *mustache, *baby;  // the medals that are announced in Mustache Mode and in Baby Mode
  };
  // Each case starts from a new profile, so "both" doesn't build on "one win of two": medal 10
  // asks for 2, which a value of 1 misses.
  for (const Case& c : {
           Case{"nothing done", [] {}, Manager::checkAchievementAfterStageClear, "", ""},
           Case{
               "one win of two", [] { Progress::setStageLevel(0, 0, 0, 1); }, Manager::checkAchievementAfterStageClear,
               "", ""},
           Case{
               "both", [] { Progress::setStageLevel(0, 0, 0, 2); }, Manager::checkAchievementAfterStageClear, "10.0 ",
               ""},
           Case{
               "both levels together, with the medals for having medals",
               [] {
                 // The two calls together meet both levels of medal 20, whose limits are 3 and 6.
                 // These lead to 81, and 81 leads to 80, all within one check.
                 Progress::setStageLevel(0, 0, 3, 1);
                 Progress::setStageLevel(0, 1, 3, 1);
               },
               Manager::checkAchievementAfterStageClear, "20.0 20.1 81.0 80.0 ", ""},
           Case{
               "research", [] { Progress::setTechLevel(5, 0); }, Manager::checkAchievementAfterTechUpgrade, "30.0 ",
               ""},
           Case{
               "a battle",
               [] {
                 // The combo of 5 earns medal 40, and 6 + 4 = 10 cancelled units earn medal 50, as
                 // the kinds are added up. The 9 created ones miss the 10 of medal 60.
                 // onBattleLeft looks for medals itself, so this case's check only returns an
                 // empty list.
                 battle::PlayerCareer().onBattleLeft(
                     {.highestCombos = 5, .cancelled = {{1, 6}, {2, 4}}, .created = {{1, 9}}});
               },
               [] { return Manager::Medals(); }, "40.0 50.0 ", ""},
           Case{
               "a friend", [] { Statistics::addInvitedFriend(7); }, Manager::checkAchievementAfterFriendsInvite,
               "70.0 ", "70.0 "},
           Case{
               "a score", [] { Challenge::setVSChallengeResultInfos(0, 100); },
               Manager::checkAchievementAfterStageClear, "90.0 ", "90.0 "},
           Case{
               "diamonds", [] { Statistics::addElixirRechargeStatis(60); },
               Manager::checkAchievementAfterElixirRecharge, "100.0 ", "100.0 "},
           Case{
               "a rank", [] { Versus::setPVPScoreLevel(4); }, Manager::checkAchievementAfterPVPLevelUp, "120.0 ",
               "120.0 "},
           Case{
               "medals that lead to others, before research",
               [] {
                 // Stores both levels of medal 20 without announcing them. The check after
                 // research must then find 81 and 80 even though nothing was researched.
                 for (int level : {0, 1})
                   Statistics::addAchievementInfo(Manager::getAchievementStorageKey(20, level), false);
               },
               Manager::checkAchievementAfterTechUpgrade, "81.0 80.0 ", ""},
       })
    for (int mode : {0, 1}) {
      SCOPED_TRACE(c.what + std::string(mode ? ", hard" : ", easy"));
      createProfile(mode);
      c.achieve();
      EXPECT_EQ(medalsAnnouncedBy(c.check), mode ? c.mustache : c.baby);
      // The medals are stored by now, so the same check must stay silent although the condition is
      // still met.
      EXPECT_EQ(medalsAnnouncedBy(c.check), "");
    }
}

TEST_F(Medals, GiveTheirGiftsOnceEvenOffline) {
  // The test never answers this account's batches. The gift must therefore be given, and the
  // callback called, without waiting for an answer.
  auto account = base::make<Account>();
  Player::onlineUserData = account;
  Player::open(1, "anna");
  const auto& medal = tables::AchievementDataManager::GAME_ACHIEVEMENT_INFOS_DETAILS_DIC.at(20).achievementDatas[0];
  int before = Player::gifts();
  std::string answers;
  // `answers` gets one letter per call, so "yn" also proves that each callback runs once and
  // before the comparison.
  auto fetch = [&] { Items::getAchievementGift(&medal, [&](bool taken) { answers += taken ? "y" : "n"; }); };
  fetch();
  fetch();
  EXPECT_EQ(answers, "yn");
  EXPECT_EQ(Player::gifts(), before + 2);
  EXPECT_EQ(account->record(Player::STORAGE_KEY_TYPE_GIFTS), base::Value(before + 2));
}

namespace {

struct Tasks : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    auto task = [](const char* id, const char* category, const char* condition, const char* battles,
                   const char* score) {
      // Each task awards 100 gold and two of item 3. For condition 1, `battles` and `score` are
      // the battles and points needed today. For condition 2, `battles` is the number of challenge
      // runs.
      return tables::Row{id,  category, "0", "n",   "d", "a", condition, battles, score,
                         "0", "0",      "0", "100", "0", "1", "0",       "3,2"};
    };
    tables::DailyAwardsDataManager::readDailyAwardsData(
        {task("0", "0", "1", "1", "0"), task("1", "0", "1", "2", "20"), task("7", "1", "2", "1", "0"),
         task("8", "1", "2", "2", "0"), task("9", "1", "3", "0", "0"), task("10", "2", "1", "0", "0")});
  }
  void TearDown() override {
    tables::DailyAwardsDataManager::recycle();
    ProfileTest::TearDown();
  }
  static void takeAward(int award) {
    DailyAwardsManager::takeAward(
        tables::DailyAwardsDataManager::DAILY_AWARDS_INFOS_DIC.at(award), base::Scope::program(), {});
  }
};

}  // namespace

TEST_F(Tasks, AreCompletedByTodaysBattlesAndPoints) {
  struct Case {
    int battles, score, challenges;
    const char* done;
  };
  // Limits are tested from both sides: 19 points leave task 1 open and 20 complete it, but only
  // with two battles. In the fourth case two runs complete tasks 7 and 8, while 20 points without
  // a battle complete nothing. Tasks 9 and 10 never show up.
  for (const Case& c :
       {Case{0, 0, 0, ""}, {1, 9, 0, "0 "}, {2, 19, 1, "0 7 "}, {0, 20, 2, "7 8 "}, {2, 20, 0, "0 1 "}}) {
    setClock({2031, 3, 7, 10});
    createProfile();
    Versus::set(Versus::TodayBattleCount, c.battles);
    Versus::set(Versus::ScoreToday, c.score);
    // Dates the two counts above to today. Without it they could be taken for those of an earlier
    // day.
    Versus::set(Versus::LastRestoreTime, profile::Calendar::milliseconds());
    for (int i = 0; i < c.challenges; ++i) Challenge::setVSChallengeResultInfos(0, 5);
    Challenge::setVSChallengeResultInfos(1, 5);  // a mode that no task counts
    std::string done;
    for (auto& [id, task] : tables::DailyAwardsDataManager::DAILY_AWARDS_INFOS_DIC)
      if (DailyAwardsManager::isDailyAwardWaiting(id)) done += std::to_string(id) + " ";
    EXPECT_EQ(done, c.done);
    // The list narrows the question. In the fourth case tasks 7 and 8 are waiting, yet the answer
    // for 0 is no. An empty list means that nothing is asked for, not that everything is.
    EXPECT_EQ(DailyAwardsManager::isAnyDailyAwardsComplete(std::vector{0}), c.battles > 0);
    EXPECT_FALSE(DailyAwardsManager::isAnyDailyAwardsComplete(std::vector<int>()));
    setClock({2031, 3, 8, 10});
    EXPECT_FALSE(DailyAwardsManager::isAnyDailyAwardsComplete()) << "yesterday's battles don't count";
  }
}

TEST_F(Tasks, GiveEachAwardOncePerDayWhateverTheClockSays) {
  struct Case {
    const char* what;
    core::TimeUtil::LocalDate now;
    bool plays, isAvailable;
  };
  // One profile lives through all the cases, so `days` adds up and the order of the cases matters.
  // It ends at 4.
  createProfile();
  int days = 0;
  // Remembering only the latest date of an award wouldn't pass. March 7 is refused after March 8
  // was taken, but March 9 is accepted after September 1 was taken. So days that were taken must
  // stay taken, and a date far ahead must not block the days before it.
  for (const Case& c : {
           Case{"nothing played", {2031, 3, 7, 23}, false, false},
           Case{"played", {2031, 3, 7, 23, 59}, true, true},
           Case{"past midnight", {2031, 3, 8, 0, 1}, false, false},
           Case{"played again", {2031, 3, 8, 0, 2}, true, true},
           Case{"clock set back", {2031, 3, 7, 9}, true, false},
           Case{"clock set forward", {2031, 3, 8, 9}, true, false},
           Case{"clock set far forward", {2031, 9, 1, 9}, true, true},
           Case{"clock set right again", {2031, 3, 9, 9}, true, true},
       }) {
    SCOPED_TRACE(c.what);
    setClock(c.now);
    restart();
    if (c.plays) Challenge::setVSChallengeResultInfos(0, 5);
    // Asked after restart(), so claims of earlier cases must have survived it.
    EXPECT_EQ(DailyAwardsManager::isDailyAwardWaiting(7), c.isAvailable);
    // Only a case with a waiting award raises the totals. In the others both calls below must
    // leave gold and items as they are.
    days += c.isAvailable;
    takeAward(7);  // the player may try this on a page that still shows yesterday's tasks
    takeAward(7);
    restart();
    EXPECT_FALSE(DailyAwardsManager::isDailyAwardWaiting(7));
    EXPECT_EQ(Player::gold(), 100 * days);
    EXPECT_EQ(Items::getItemCount(3), 2 * days);
  }
  // The second run of the day earns another award, which remains available when the clock changes.
  Challenge::setVSChallengeResultInfos(0, 5);
  setClock({2031, 3, 10, 9});
  restart();
  setClock({2031, 3, 9, 10});
  restart();
  EXPECT_TRUE(DailyAwardsManager::isDailyAwardWaiting(8));
  EXPECT_EQ(Statistics::getDailyAwardsGetStatis(7), days);
}

namespace {

// A month in which the player takes awards every day. `fate` decides whether the game ends before an award is
// confirmed.
struct Month : Tasks {
  // `Answered`: the batch is saved, and the game gets the answer. `Lost`: the batch is lost, and the game ends.
  // `Unanswered`: the batch is saved, but the game ends before the answer.
  enum Fate { Answered, Lost, Unanswered };
  void SetUp() override {
    Tasks::SetUp();
    tables::Rows awards;
    // Signing in for the nth time in a month gives n gold. The rows with "1" in the second column
    // are the gifts for 7, 15 and 30 days, worth 1000 gold each.
    for (int day = 1; day <= 31; ++day)
      awards.push_back({std::to_string(day), "0", std::to_string(day), std::to_string(day), "0", "0", "0", "0"});
    for (const char* days : {"7", "15", "30"}) awards.push_back({days, "1", days, "1000", "0", "0", "0", "0"});
    tables::SignInAwardDataManager::readSignInAwardsData(awards);
    client().transport = [this](const online::Request& request, const online::Fields& fields, const auto& answer) {
      serve(request, fields, answer);
    };
    client().login("anna", "secret", {});
  }
  void TearDown() override {
    tables::SignInAwardDataManager::recycle();
    // The client goes first, because its transport calls into this fixture.
    online::Client::destroy();
    Tasks::TearDown();
  }
  static online::Client& client() { return online::Client::getInstance(); }

  // Plays the server. Login and the two sign-in requests get an answer, and other requests are
  // left without one. `fate` only affects the request that signs in: `Lost` returns before the day
  // is stored, `Unanswered` after it.
  void serve(
      const online::Request& request, const online::Fields& fields, const online::Client::TransportCallback& answer) {
    auto reply = [&](const std::string& rest) { answer(online::xxteaEncode(R"({"result":"SUCCESS",)" + rest + "}")); };
    if (request.path == online::kLogin.path)
      return reply(
          R"("account_info":{"id":7},"game_info":{"login_token":"t","login_time":)" +
          std::to_string(core::TimeUtil::getCurLocalTimeSecond()) + "}");
    if (request.path != online::kDailySignIn.path && request.path != online::kGetDailySignIn.path) return;
    // The days are a set, so a sign-in that is sent twice counts once. The key is the month
    // without the year.
    auto& days = signedDays[online::field(fields, "month")];
    if (request.path == online::kDailySignIn.path) {
      if (fate == Lost) return;
      days.insert(online::field(fields, "day"));
      if (fate == Unanswered) return;
    }
    std::string list;
    // Both requests are answered with all days of the month, so the game can replace its own list
    // instead of adding to it.
    for (const std::string& day : days) list += (list.empty() ? "" : ",") + day;
    reply("\"sign_info\":[" + list + "]");
  }

  // Starts the game again with what the account has saved. Batches without an answer are dropped,
  // as they would be when the game ends.
  void start() {
    Player::destroy();
    account->batches.clear();
    Player::onlineUserData = account;
    Player::open(1, "anna");
    month = nullptr;
    // `fate` is meant for the buttons pressed later. While the month loads, the server answers
    // everything, including sign-ins that are sent again.
    Fate later = std::exchange(fate, Answered);
    rewards::SignInMonth::load(base::Scope::program(), [this](auto loaded) { month = loaded; });
    fate = later;
    ASSERT_TRUE(month);
  }
  // Presses the button twice in a row. If the game ends before the answer, starts the game again and presses once more.
  void press(const std::function<void()>& button) {
    button();
    button();
    if (!account->batches.empty() && fate != Answered) {
      // Only the first batch reaches the account. Its records are copied by hand because answering
      // the batch would also call the game back. After `Lost` nothing is copied, so the award has
      // to be given by the press that follows the restart.
      if (fate == Unanswered)
        for (auto& [key, record] : account->batches[0].first) account->records[key] = record;
      start();
      button();
    }
    while (!account->batches.empty()) account->answer(true);
  }

  base::Ref<Account> account = base::make<Account>();
  base::Ref<rewards::SignInMonth> month;
  std::map<std::string, std::set<std::string>> signedDays;
  Fate fate = Answered;
};

}  // namespace

TEST_F(Month, GivesEachAwardOnceDespiteFailures) {
  constexpr int kTaskGold = 100, kTasks = 4, kDays = 32;  // from March 1 to April 1
  int gold = 0;
  // Day 32 is April 1, where the month starts over with a total of 0.
  for (int day = 1; day <= kDays; ++day) {
    SCOPED_TRACE(day);
    setClock({2031, 3, day, 10});
    // The fates take turns: day 1 is `Lost`, day 2 `Unanswered` and day 3 `Answered`.
    fate = Fate(day % 3);
    start();
    // Later days don't read the gold again, so an award given twice or missed on one day shows on
    // all following days.
    if (day == 1) gold = Player::gold();
    EXPECT_EQ(month->total(), (day - 1) % 31);
    Versus::set(Versus::TodayBattleCount, 2);
    Versus::set(Versus::ScoreToday, 20);
    Versus::set(Versus::LastRestoreTime, profile::Calendar::milliseconds());
    for (int run = 0; run < 2; ++run) Challenge::setVSChallengeResultInfos(0, 5);
    // The second round presses everything again after awards were confirmed, and must not change
    // the gold.
    for (int twice = 0; twice < 2; ++twice) {
      for (int task : {0, 1, 7, 8}) press([task] { takeAward(task); });
      // Signing in comes before the gifts, since the gift for 7 days is expected on day 7 itself
      // and needs that day's sign-in.
      press([this] { month->signIn(base::Scope::program(), [](bool) {}); });
      for (int gift : {1, 2, 3}) press([&] { month->takeGift(gift, base::Scope::program(), [](bool) {}); });
    }
    bool hasGift = day == 7 || day == 15 || day == 30;
    // Day 7 gives 400 + 7 + 1000 = 1407, and day 32 gives 400 + 1 = 401.
    gold += kTasks * kTaskGold + (day - 1) % 31 + 1 + hasGift * 1000;
    EXPECT_EQ(Player::gold(), gold);
    // The account must agree with the game, or the next start would bring back a different amount.
    EXPECT_EQ(profile::toInt(account->records[Player::curDifficultyModeGoldKey()]), gold);
  }
  // Eleven of these days, 1, 4 and so on up to 31, had the fate `Lost`. The server can only know
  // them if the game sent them again.
  EXPECT_EQ(signedDays["3"].size(), 31u);
  EXPECT_EQ(Statistics::getDailyAwardsGetStatis(8), kDays);
  for (int day = 1; day <= 28; ++day) signedDays["2"].insert(std::to_string(day));
  setClock({2033, 2, 28, 10});
  start();
  EXPECT_EQ(month->gift(3), rewards::SignInMonth::Ready) << "28 days are enough in February";
}

TEST_F(Month, IsChosenWhenTheAnswerArrives) {
  setClock({2031, 3, 31, 10});
  bool isFirstRequest = true;
  client().transport = [&](const auto& request, const auto& fields, const auto& answer) {
    // Midnight passes between the request and its answer. A month chosen when the request was sent
    // would have 31 days.
    if (std::exchange(isFirstRequest, false)) setClock({2031, 4, 1, 10});
    serve(request, fields, answer);
  };
  start();
  EXPECT_EQ(month->length(), 30);
}

// The player taps the gift on the last day of a month, and closes the calendar after midnight. The tap may have failed,
// since the connection is lost.
TEST_F(Month, RemainingGiftIsGivenOnceDespiteFailures) {
  for (int day = 1; day <= 30; ++day) signedDays["4"].insert(std::to_string(day));
  for (bool hasConnection : {true, false}) {
    // The two rounds use different years, 2032 and then 2031, so the gift taken in the first
    // doesn't count as taken in the second.
    setClock({2031 + hasConnection, 4, 30, 23});
    start();
    const int gold = Player::gold();
    month->takeGift(3, base::Scope::program(), [](bool) {});
    setClock({2031 + hasConnection, 5, 1, 0});
    // `month` isn't loaded again, so it is still April although the clock says May. Closing twice
    // must not give the gift twice.
    for (int closing = 0; closing < 2; ++closing) month->giveRemainingGift(3);
    // A single answer has to settle everything, and the gift is kept even if that answer is a
    // failure.
    account->answer(hasConnection);
    EXPECT_EQ(Player::gold(), gold + 1000);
    EXPECT_EQ(month->gift(3), rewards::SignInMonth::Taken);
    EXPECT_TRUE(account->batches.empty());
  }
}

// A callback that is still pending could create a new client while the game ends. The next game would then use that
// client, which has no connection, and would never offer to log in.
TEST_F(Month, DropsPendingRequestsAtTheEndOfTheGame) {
  using online::Client;
  setClock({2031, 3, 1, 10});
  start();
  // Leaves a sign-in that the server never confirmed, so that the load below has something
  // unfinished to deal with.
  fate = Lost;
  month->signIn(base::Scope::program(), [](bool) {});
  while (!account->batches.empty()) account->answer(true);
  std::vector<Client::TransportCallback> waiting;
  // Holds the answers back, which keeps the callback of the load alive beyond the end of the
  // client.
  client().transport = [&](auto&, auto&, const auto& answer) { waiting.push_back(answer); };
  rewards::SignInMonth::load(base::Scope::program(), [](auto) {});
  ASSERT_EQ(waiting.size(), 1u);
  int requests = 0;
  // A new client would send its requests through this transport, so counting them shows whether
  // one was created.
  auto before = std::exchange(Client::gameTransport(), [&](auto&, auto&, const auto&) { ++requests; });
  Client::destroy();
  // Dropping the last callbacks after the client is gone is the critical moment: whatever they
  // release must not ask for a client again.
  waiting.clear();
  EXPECT_EQ(requests, 0);
  Client::gameTransport() = before;
}

TEST_F(ProfileTest, AwardThatIsConfirmedLateDoesntCountForTheNextPlayer) {
  online::Client::Callback confirm;
  // Keeps the latest answer callback, so the test decides when, and how often, a report is
  // confirmed.
  rewards::Claims mails("mail", [&](auto&, const auto& answer) { confirm = answer; });
  Player::open();
  mails.report("7");
  createProfile();
  // The report was made for the player before createProfile(), so the new one must not get the
  // claim.
  confirm(1, {});
  EXPECT_TRUE(mails.taken().empty());
  // Gives the new player a claim with the same text, the name of the claims followed by the id.
  // The old callback must not confirm this one either, so comparing ids alone isn't enough.
  Statistics::noteClaim("mail 7");
  confirm(1, {});
  EXPECT_EQ(mails.unconfirmed(), std::vector<std::string>{"7"});
  // This report belongs to the current player, so its answer counts.
  mails.report("7");
  confirm(1, {});
  EXPECT_TRUE(mails.unconfirmed().empty());
}

TEST_F(ProfileTest, AwardIsGivenWholeAndShownPieceByPiece) {
  enum { Badge = 3, Hat = 10001 };
  auto& items = tables::ItemPropertyManager::ITEM_PROPERTY_DICT;
  items[Badge].name = "Badge";
  items[Hat].name = "Hat";
  // This type makes the hat a costume. Costumes are shown in a list of their own, apart from the
  // pieces.
  items[Hat].type = profile::ItemConst::ITEM_TYPE_CELL_SHOW;
  Player::open();
  Player::setGold(0);
  Player::setDiamond(60);
  std::string seen;
  auto before =
      std::exchange(profile::ui().award, [&](const rewards::ShownAward& award, const std::function<void()>& over) {
        for (const auto& [icon, count, item] : award.pieces)
          seen += fmt::format("{}x{} ", item < 0 ? icon : item, count);
        seen += fmt::format("{} hats {}", award.costumes.size(), award.tip);
        over();
      });
  struct Case {
    tables::Awards awards;
    int price;
    const char* seen;
    int gold, diamonds, hats;
    bool isMail = true;
  };
  // The cases build on each other. The second pays 50 of 60 diamonds and gets 20, which leaves 30.
  // The fourth shows only 12 hats but gives all 2,000,000,000. The fifth costs 31, one more than
  // the player has, so nothing is given, taken or shown. The last isn't a mail and therefore has
  // no tip.
  for (const Case& c : {
           Case{{.awardsCP = 100, .awardsEnergy = 9}, 0, "0x100 15x9 0 hats  'CP *100'  'Energy *9' ", 100, 60, 0},
           Case{{.awardsElixir = 20}, 50, "12x50 1x20 0 hats  'Elixir *20' ", 100, 30, 0},
           Case{{.awardsItems = {{Hat, 2}, {Badge, 4}}}, 0, "3x4 2 hats  'Hat *2'  'Badge *4' ", 100, 30, 2},
           Case{{.awardsItems = {{Hat, 2'000'000'000}}}, 0, "12 hats  'Hat *2000000000' ", 100, 30, 2'000'000'002},
           Case{{.awardsCP = 1}, 31, "", 100, 30, 2'000'000'002},
           Case{{.awardsItems = {{Hat, 1}}}, 0, "1 hats ", 100, 30, 2'000'000'003, false},
       }) {
    seen.clear();
    const rewards::Terms terms{.price = c.price, .countsAsPurchase = c.price > 0, .isMail = c.isMail};
    rewards::grant(c.awards, terms, base::Scope::program());
    EXPECT_EQ(seen, c.seen);
    EXPECT_EQ(Player::gold(), c.gold);
    EXPECT_EQ(Player::diamond(), c.diamonds);
    EXPECT_EQ(Items::getItemCount(Hat), c.hats);
  }
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), 15);
  // Only the 20 diamonds received in the second case count, not the 50 that were paid.
  EXPECT_EQ(Statistics::getElixirRechargeStatis(), 20) << "bought diamonds";
  // The replaced function refers to local variables of this test, so it must not outlive them.
  profile::ui().award = before;
}
