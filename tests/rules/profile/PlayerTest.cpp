/*
 * Checks how a player's profile is opened, changed, carried into a new day and read back from the
 * store. The values lie in numbered records that the profile classes share, so a test can put a
 * value in through one class and see its effect through another. `Player::open()` opens a guest's
 * profile. For an account, `Player::onlineUserData` must be set before `open` is called with a
 * name. A restart shows what was really saved, `setClock` chooses the day, and `Clock::step`
 * followed by `Timers::runDue` lets time pass.
 */
#include "Account.h"
#include "Profile.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "rules/profile/ExternalServices.h"

using base::Value;
using profile::EnergyManager;
namespace Calendar = profile::Calendar;

namespace {

// `outcome`: 0 for a win, 1 for a defeat, 2 for a draw.
Value matchResult(int outcome, int score, const char* user = "77") {
  // The opponent comes first and has no `JoinData`, so the player's own entry must be found by its
  // user, not by its place. User "77" is the one whose results count.
  Value other = Value::record({{"IsWinner", 1}});
  Value own =
      Value::record({{"JoinData", Value::record({{"userID", user}})}, {"IsWinner", outcome}, {"RewardScore", score}});
  return Value::record({{"Players", Value::list({other, own})}, {profile::Versus::PVP_BATTLE_FINISHED, true}});
}

// Takes a copy, so that constants and temporary values can be passed too.
void recordResult(Value room) { profile::Versus::setPVPBattleResultInfos(room); }

}  // namespace

TEST_F(ProfileTest, DoesNothingWithoutAProfile) {
  int events = 0;
  base::Scope scope;
  auto listener = base::make<Account>();
  core::GlobalEventManager::add(listener.get(), Player::EVENT_PLAYER_GOLD_CHANGED, {scope, [&] { ++events; }});
  Player::setGold(5);
  Items::addItem(3, 1);
  Items::openGift();
  Versus::calculatePlayerPVPLevel();
  EXPECT_TRUE(strikeKabi(0, 0).empty());
  // Without a profile, each of these reads as 0. Research has -1 instead, since 0 is already a
  // level.
  EXPECT_EQ(Player::gold() + Items::getItemCount(3) + Progress::maxHp() + Challenge::getVSChallengeLevel(), 0);
  EXPECT_EQ(Progress::getTechLevel(0), -1);
  EXPECT_EQ(Player::curDifficultyModeGoldKey(), 100);
  EXPECT_EQ(events, 0);
  EXPECT_FALSE(Player::exists());
}

TEST_F(ProfileTest, ModesHaveTheirOwnGoldStagesAndResearch) {
  // Has to come before `open`, which gives a new profile this mode.
  Player::setLocalCurDifficultyMode(1);
  Player::open();
  EXPECT_EQ(Player::curDifficultyMode(), 1);
  Player::setGold(500);
  Progress::setTechLevel(10000, 9);
  Progress::openStage(1);
  Player::setDiamond(3);
  EXPECT_EQ(Progress::maxHp(), 23500);
  EXPECT_EQ(Player::localGold(), 500);
  Player::destroy();
  // The store already holds mode 0 when `open(1)` asks for the other one, and the stored mode
  // wins. Gold, research and stages of mode 1 are out of sight there, but the 3 diamonds belong to
  // both modes.
  Player::setLocalCurDifficultyMode(0);
  Player::open(1);  // the stored mode takes precedence over the requested one
  EXPECT_EQ(Player::curDifficultyMode(), 0);
  EXPECT_EQ(Player::gold(), 0);
  EXPECT_EQ(Progress::maxHp(), 1000);
  EXPECT_FALSE(Progress::isStageOpen(1));
  EXPECT_EQ(Player::diamond(), 3);

  Player::destroy();
  Player::clearLocal();
  platform::Store::closeAll();
  EXPECT_TRUE(Player::localIsNew());
}

TEST_F(ProfileTest, RecordsCanChangeWhileTheyAreRead) {
  createProfile();
  for (int item = 0; item < 9; ++item) Items::addItem(item, 1);
  // Each pass adds an item numbered 1000 higher to the very record that is being read. The loop
  // must keep to the fields as they were at its start: if it met the new ones, item 1000 would add
  // 2000, and so on without end.
  for (const auto& [item, count] : Player::record(Player::STORAGE_KEY_TYPE_ITEMINFOS).fields()) {
    Items::addItem(std::stoi(item) + 1000, 1);
    EXPECT_TRUE(Items::getItemCount(std::stoi(item)) > 0 && count.integer() > 0) << item;
  }
  // This record isn't defined, so it would be gone after a restart.
  EXPECT_THROW(Player::change(1999, [](Value& record) { record = 1; }), std::invalid_argument);
}

// The stored records may be damaged, edited by the player, or written by another version of the game.
TEST_F(ProfileTest, ReadsDamagedAndForeignRecords) {
  std::filesystem::create_directories(folder / "storage/stores");
  // A record is a list that begins with its value. The damage is of several kinds: a bare number
  // instead of the list (0), an empty list (6), text in place of a number (100), a fraction (1),
  // and fields and records that aren't known here.
  std::ofstream(folder / "storage/stores/default_player_name_velbrook.json")
      << R"({"999":[1,5],"0":5,"100":["x",5],"1":[7.9,5],
    "2":[[1,2],5],"102":[{"0":[[3,1],null,"x",[2]],"1":7,"limit":3},5],"3":[{"0":"4","5":null,"7":[3],"9":-2},5],
    "5":[{"30000":7,"9997":"no","9999":[]},5],"6":[],"7":[{"17":"8","20":"soon","future":"kept"},5],"1003":[{"0":{}},5],
    "1007":[{"0":3,"1":["2"]},5],"1008":[{"0":[1],"4":"who","5":[2],"14":{"soon":"x"},"15":{"10":4},"future":[1]},5],
    "4242":["of a later version",5]})";
  Player::open();
  EXPECT_EQ(Player::curDifficultyMode(), 1);
  EXPECT_EQ(Player::gold(), 0);
  // The stored 7.9 loses its fraction.
  EXPECT_EQ(Player::diamond(), 7);
  // Mode 1 takes its stages from record 102, not from record 2. The first level there is [3,1],
  // three stars and a score of 1.
  EXPECT_EQ(Progress::getStageLevelInfo(0, 0), std::pair(3, 1));
  EXPECT_FALSE(Progress::isStageLevelOpen(0, 1));
  // Three stars from the first level and two from the fourth. The null, the "x", the bare 7 and
  // `limit` add nothing.
  EXPECT_EQ(Progress::getTotalBottleStar(Progress::levelInfos()), 5);
  // The text "4" is readable as a number, whereas the list [3] isn't and counts as 0.
  EXPECT_EQ(Items::getItemCount(0), 4);
  EXPECT_EQ(Items::getItemCount(7), 0);
  EXPECT_EQ(EnergyManager::getInstance().getEnergyPoints(), 8);

  // New values can still be saved.
  Statistics::addInvitedFriend(5);
  Statistics::addItemPurchasedStatis(7);
  Statistics::addElixirRechargeStatis(2);
  Statistics::addElixirConsumeDateStatis(30, 4);
  Challenge::setVSChallengeResultInfos(0, 200);
  Challenge::setVSChallengeLevel(2);
  Progress::openHelp(4);
  Statistics::addTodayShareInfo(profile::SNS_FACEBOOK);
  Progress::setStageLevel(0, 0, 2, 2);
  Items::useItem(9);
  restart();
  EXPECT_TRUE(Statistics::hasFriendInvited(5));
  EXPECT_EQ(Statistics::getItemPurchasedStatis(7), 1);
  // It is 30 and not 34. The damaged entry at time 10 lies in the range too, but its bare 4 isn't
  // the list that a spending consists of.
  EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(0, Calendar::getServerTime()), 30);
  EXPECT_EQ(Challenge::getVSChallengeScoreWeek(0), 200);
  EXPECT_EQ(Challenge::getVSChallengeLevel(), 2);
  EXPECT_EQ(Progress::getOpenHelpArr(), std::vector{4});
  // Stars and score each keep their best value: [3,1] and the new result of 2 stars with score 2
  // give 3 and 2.
  EXPECT_EQ(Progress::getStageLevelInfo(0, 0), std::pair(3, 2));
  auto store = platform::Store::open(Player::DEFAULT_PLAYER_ACCOUNT_NAME);
  // Fields and whole records that this code doesn't know must survive being saved, so that the
  // version that wrote them finds them again.
  EXPECT_EQ(store->get("7").at(0)["future"].text(), "kept");
  EXPECT_TRUE(store->get("1008").at(0)["future"].isList());
  EXPECT_EQ(store->get("4242").at(0).text(), "of a later version");
}

TEST_F(ProfileTest, ReadsRecordsOfAnAccountInAnyForm) {
  // `gold` and `levels` are what the service delivers, `read` is the gold expected from it, and
  // `stars` those of the first level. A number beyond the range of int, such as 2 to the power of
  // 40, becomes 2147483647.
  struct Case {
    Value gold, levels;
    int read, stars;
  };
  for (const Case& c : {
           Case{"800", Value::record({{"0", Value::record()}}), 800, 0},
           Case{800.0, Value::record({{"0", "x"}, {"1", Value::list()}}), 800, 0},
           Case{Value::list(), Value::list(), 0, 0},
           Case{std::int64_t(1) << 40, Value::record({{"0", Value::list({Value::list({2, 1})})}}), 2147483647, 2},
       }) {
    auto account = base::make<Account>();
    // Record 999 holds the mode. With mode 0, the stages are those in record 2.
    account->records = {{999, 0}, {Player::STORAGE_KEY_TYPE_GOLD, c.gold}, {2, c.levels}};
    Player::onlineUserData = account;
    Player::open(0, "anna");
    EXPECT_EQ(Player::gold(), c.read);
    Progress::setStageLevel(0, 0, 1, 1);
    // The level can be won even if its record was unreadable, which then gives the one new star.
    // The two stars of the last case are better and stay.
    EXPECT_EQ(Progress::getStageLevelInfo(0, 0), std::pair(std::max(c.stars, 1), 1));
    Player::destroy();
  }
}

// A damaged store may hold numbers of any size.
TEST_F(ProfileTest, CountsStopAtTheirLimits) {
  Player::open();
  // 9e18 still fits into 64 bits, but the sum of two such numbers doesn't. Adding must therefore
  // stop at a limit before the result is cut down to an int.
  Value huge = std::int64_t(9e18), counts = Value::record({{"1", huge}, {"2", huge}});
  Player::change(Player::STORAGE_KEY_TYPE_STATIS_INFOS, [&](Value& all) {
    all = Value::record({{"0", huge}, {"1", counts}, {"14", counts}, {"15", counts}, {"16", counts}});
  });
  Player::change(Player::STORAGE_KEY_TYPE_PVPINFOS, [&](Value& all) {
    all.set("17", huge);
    // The lowest number is as dangerous as the highest: subtracting it from a time would overflow.
    all.set("18", std::numeric_limits<std::int64_t>::min());
    all.set("20", huge);
  });
  Player::change(Player::STORAGE_KEY_TYPE_VS_OPEN, [&](Value& all) {
    all.set("30000", Value::record({{"6", huge}, {"9", huge}}));
  });
  Statistics::addElixirRechargeStatis(5);
  Challenge::setVSChallengeResultInfos(0, 1);
  Statistics::statisCellsCancelAfterBattle({{1, 3}});
  EXPECT_EQ(Statistics::getElixirRechargeStatis(), 2147483647);
  EXPECT_EQ(Statistics::getCellsCancelTotalCount(), 2147483647);
  EXPECT_EQ(Statistics::getElixirRechargeDateRangeStatis(0, 9), 2147483647);
  EXPECT_EQ(Challenge::getVSChallengeCountTotal(0), 2147483647);
  // Two levels with huge star counts, so that the total would overflow as well.
  Value levels = Value::record({{"0", Value::list({Value::list({huge}), Value::list({huge})})}});
  EXPECT_EQ(Progress::getTotalBottleStar(levels), 2147483647);
  // From 0 hearts and with extreme numbers stored beside them, the hearts must come back to 6,
  // where growing ends.
  Versus::set(Versus::ActionPoints, 0);
  restart();
  EXPECT_EQ(EnergyManager::getInstance().getEnergyPoints(), 6);
}

TEST_F(ProfileTest, AccountNeverUsesTheStoresOfTheDevice) {
  Player::initCommonSystemInfo();
  Player::onlineUserData = base::make<Account>();
  // An account may bear the same name as one of the device's own stores. Its gold must not end up
  // in there, and the guest's profile must still count as new.
  for (const char* name : {Player::DEFAULT_SYSTEM_CACHE_NAME, Player::DEFAULT_PLAYER_ACCOUNT_NAME}) {
    Player::open(0, name);
    Player::setGold(9);
    Player::destroy();
  }
  EXPECT_TRUE(Player::localIsNew());
  EXPECT_FALSE(platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME)->get("0"));
}

// A store contains the address of its service. Earlier versions only noted whether that was on this device.
TEST_F(ProfileTest, AccountsOfSeveralServicesHaveSeparateStores) {
  const std::string before = config::ConfigDynamic::GAME_SERVICE_URL;
  // The second value is the old note: "here" for a service on this device, "away" for another, and
  // null for a store without a note. An account that used both has a second store with the place
  // added to its name. The gold tells which store was found.
  const std::tuple<const char*, const char*, int> stores[] = {
      {"anna", "away", 1},
      {"anna+here", "here", 2},
      {"bert", nullptr, 3},
      {"carl", "here", 4},
      {"carl+away", "away", 5}};
  for (auto [name, service, gold] : stores) {
    auto store = platform::Store::open(name);
    if (service) store->set("service", service);
    store->set("0", gold);
  }
  constexpr const char *kFirst = "https://first.example", *kSecond = "https://second.example",
                       *kLocal = "http://127.0.0.1:8765";
  struct Case {
    const char *address, *account;
    int gold;
  };
  // The order matters, because the first service that asks for a store with an old note, or with
  // none, claims it. The first address gets anna's "away" store with 1 gold, so the second
  // address, also away, finds 0 in a new one.
  const Case cases[] = {{kFirst, "anna", 1}, {kLocal, "anna", 2}, {kSecond, "anna", 0}, {kFirst, "bert", 3},
                        {kLocal, "bert", 0}, {kFirst, "carl", 5}, {kLocal, "carl", 4},  {kSecond, "carl", 0}};
  // The second round passes false for the login and must find the same stores, which by now
  // contain full addresses.
  for (bool logsIn : {true, false}) {
    for (const Case& c : cases) {
      config::ConfigDynamic::GAME_SERVICE_URL = c.address;
      auto store = Player::accountStore(c.account, logsIn);
      EXPECT_EQ(store->get("0").integer(), c.gold) << c.address << c.account;
      EXPECT_EQ(store->get("service").text(), c.address);
    }
  }
  // If the service has moved, it knows the store's revision. So does a copy that somebody tries out on this device, but
  // that one gets another store.
  platform::Store::open("bert")->set(Player::ACCOUNT_STORE_REVISION, "r1");
  // The known revision lets the second service take bert's store over, and later the first one
  // take it back. The service on this device names the same revision, but sees 0 both times.
  for (auto [address, gold] : {std::pair(kLocal, 0), {kSecond, 3}, {kLocal, 0}, {kFirst, 3}}) {
    config::ConfigDynamic::GAME_SERVICE_URL = address;
    EXPECT_EQ(Player::accountStore("bert", true, Value::list({"r1"}))->get("0").integer(), gold) << address;
  }
  // The address is shared by the whole program, so later tests need the old one back.
  config::ConfigDynamic::GAME_SERVICE_URL = before;
}

TEST_F(ProfileTest, PasswordIsNotAmongTheSettings) {
  auto device = platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME);
  device->set("2003", "old");
  // Reading the password also moves it: it disappears from the settings and is then kept in a file
  // of its own.
  EXPECT_EQ(Player::localLastOnlineUserPassword(), "old");
  EXPECT_FALSE(device->get("2003"));
  const auto file = *platform::Files::path(platform::Files::Place::Storage, "secret");
  // Gives the file an artificial time, so that any later writing would show as a different one.
  std::filesystem::last_write_time(file, {});
  // Each login sets the password again. If it is the same, it isn't written again, since that would delay a frame.
  Player::setLocalLastOnlineUserPassword("old");
  EXPECT_EQ(std::filesystem::last_write_time(file), std::filesystem::file_time_type());
  // Puts an old copy back among the settings. Forgetting the password has to remove this copy too,
  // or the next reading would bring it back.
  device->set("2003", "old");
  Player::setLocalLastOnlineUserPassword("");  // the player doesn't want it to be remembered any more
  EXPECT_FALSE(device->get("2003"));
  EXPECT_EQ(Player::localLastOnlineUserPassword(), "");
}

// --- days and weeks ---

TEST_F(ProfileTest, CountsDaysAndWeeks) {
  // `weeks` counts the Sundays between the two moments, but stops at 2, since four years need no
  // other treatment than two weeks: this week's score and last week's are both out of date.
  struct Case {
    core::TimeUtil::LocalDate last, now;
    bool sameDay;
    int weeks;
  };
  const Case cases[] = {
      {{2031, 3, 8, 23}, {2031, 3, 9, 1}, false, 1},  // Saturday to Sunday, when a week begins
      {{2031, 3, 10, 10}, {2031, 3, 12, 10}, false, 0},
      {{2031, 3, 10, 10}, {2031, 3, 17, 9}, false, 1},  // the same weekday, not quite seven days
      {{2031, 3, 7, 10}, {2031, 3, 14, 10}, false, 1},
      {{2031, 3, 7, 10}, {2031, 3, 15, 10}, false, 1},
      {{2031, 3, 7, 10}, {2031, 3, 16, 0}, false, 2},  // two Sundays
      {{2031, 3, 7, 10}, {2031, 3, 21, 9}, false, 2},
      {{2031, 3, 7, 10}, {2035, 3, 7, 10}, false, 2},
      {{2031, 1, 31, 23, 59, 59}, {2031, 2, 1}, false, 0},
      {{2031, 3, 7, 10}, {2031, 3, 7, 8}, true, 0},  // the device's clock was set back
      {{2031, 3, 7, 10}, {2031, 3, 5, 10}, false, 0},
      {{2031, 3, 9, 0, 5}, {2031, 3, 8, 23, 55}, false, 0},
      {{2031, 3, 9}, {2031, 3, 2}, false, 1},
      {{2031, 11, 2, 0, 10}, {2031, 11, 2, 23, 50}, true, 0},  // this Sunday has 25 hours, as daylight saving time ends
  };
  // This zone has daylight saving time, which the 25-hour day needs. `tzset` makes the program
  // take up the changed variable.
  setenv("TZ", "America/New_York", 1);
  tzset();
  for (const Case& c : cases) {
    setClock(c.now);
    std::int64_t last = core::TimeUtil::fromLocal(c.last);
    EXPECT_EQ(Calendar::isToday(last), c.sameDay) << c.now.month << "-" << c.now.day;
    EXPECT_EQ(Calendar::weeksPassed(last, Calendar::milliseconds()), c.weeks) << c.now.month << "-" << c.now.day;
  }
  setClock({2031, 3, 7});
  EXPECT_EQ(Calendar::dateText(), "2031-3-7");
  // Back to the zone of the device, or the following tests would run in New York's time.
  unsetenv("TZ");
  tzset();
}

// The dates are in May and June: in other months, daylight saving time begins at midnight in some places, so that 0:00
// is missing.
TEST_F(ProfileTest, NewDayResetsDailyCounts) {
  // `today`, `week` and `lastWeek` are the versus scores expected after a restart at `now`. Each
  // case starts on Friday, May 9, with 15, 15 and 4. One Sunday later, the 15 has moved to last
  // week and the 4 is gone; after two, all are 0.
  struct Case {
    core::TimeUtil::LocalDate now;
    int today, week, lastWeek;
    bool isNewDay;
  };
  const Case cases[] = {
      {{2031, 5, 9, 23, 59, 59}, 15, 15, 4, false},
      {{2031, 5, 10}, 0, 15, 4, true},
      {{2031, 5, 11}, 0, 0, 15, true},
      {{2031, 5, 18}, 0, 0, 0, true},
      {{2031, 6, 1}, 0, 0, 0, true},
      {{2031, 5, 8}, 0, 15, 4, true},  // the device's clock was set back
      {{2031, 5, 1}, 0, 0, 15, true}};
  for (const Case& c : cases) {
    setClock({2031, 5, 9, 10});
    createProfile();
    Versus::set(Versus::ScoreToday, 15);
    Versus::set(Versus::ScoreWeek, 15);
    Versus::set(Versus::ScoreLastWeek, 4);
    // The next start compares its day with this time, so it has to lie on May 9 like the scores.
    Versus::set(Versus::LastRestoreTime, Calendar::milliseconds());
    Statistics::setSpecifiedDailyAwardGained(3);
    Statistics::setTodayAwardTaken("eve");
    Statistics::hideNotice(8);
    // Four shares use up what one day allows, so sharing is possible again just when a new day has
    // begun.
    for (int i = 0; i < 4; ++i) Statistics::addTodayShareInfo(profile::SNS_FACEBOOK);
    // Two runs with 500 and 300 points: the count of the day becomes 2, while the week and the
    // record keep the better 500.
    Challenge::setVSChallengeResultInfos(0, 500);
    Challenge::setVSChallengeResultInfos(0, 300);
    // Clears the mark for a new week, so that it can be set below only by the change of week
    // itself.
    Challenge::setVSChallengeIsWeekNew(0, 0);

    setClock(c.now);
    EXPECT_TRUE(Statistics::isNoticeHidden(8)) << "it stays hidden until the profile is opened on a new day";
    for (int start = 0; start < 2; ++start) {  // a second start resets nothing more
      restart();
      std::string when = Calendar::dateText();
      EXPECT_EQ(Versus::getPVPScoreToday(), c.today) << when;
      EXPECT_EQ(Versus::getPVPScoreWeek(), c.week) << when;
      EXPECT_EQ(Versus::getPVPScoreLastWeek(), c.lastWeek) << when;
      EXPECT_EQ(Challenge::getVSChallengeCountToday(0), c.isNewDay ? 0 : 2) << when;
      EXPECT_EQ(Challenge::getVSChallengeScoreWeek(0), c.week ? 500 : 0) << when;
      // A last week's score of 15 shows that exactly one week has passed, and then the 500 has
      // moved too. Before that there was no challenge score for last week.
      EXPECT_EQ(Challenge::getVSChallengeScoreLastWeek(0), c.lastWeek == 15 ? 500 : 0) << when;
      EXPECT_EQ(Challenge::getVSChallengeIsWeekNew(0), c.week == 0) << when;
      EXPECT_EQ(Challenge::getVSChallengeScoreHighest(0), 500);
      EXPECT_EQ(!Statistics::isSpecifiedDailyAwardGained(3), c.isNewDay) << when;
      EXPECT_EQ(!Statistics::isTodayAwardTaken("eve"), c.isNewDay) << when;
      EXPECT_EQ(!Statistics::isNoticeHidden(8), c.isNewDay) << when;
      EXPECT_EQ(Statistics::isTodayShareable(profile::SNS_FACEBOOK), c.isNewDay) << when;
    }
    Statistics::setSpecifiedDailyAwardGained(3);
    restart();
    EXPECT_TRUE(Statistics::isSpecifiedDailyAwardGained(3));  // stays claimed for this day, even if nothing was played
  }
}

// --- versus and challenge ---

TEST_F(ProfileTest, CountsVersusResults) {
  auto account = base::make<Account>();
  Player::onlineUserData = account;
  Player::open(0, "anna");
  Value sameMatch = matchResult(0, 15);
  // The same room may be reported twice, but must count once: 15 points and one battle, not 30 and
  // two.
  Versus::setPVPBattleResultInfos(sameMatch);
  Versus::setPVPBattleResultInfos(sameMatch);
  EXPECT_EQ(account->scores[20000], std::pair(15, 1));
  EXPECT_EQ(account->scores[20001], std::pair(15, 1));
  Value unfinished = matchResult(0, 15);
  unfinished.set(Versus::PVP_BATTLE_FINISHED, false);
  // None of these may count: a battle that isn't finished, one in which user 77 didn't play, an
  // empty value and a text.
  for (const Value& nothing : {unfinished, matchResult(0, 15, "78"), Value(), Value("x")}) recordResult(nothing);
  // With the first win, the results are three wins, two defeats, a win and a draw. That makes
  // streaks of 3 and 2, and the draw ends the current streak of either kind. The score is 15 + 6 *
  // 1 = 21 from 7 battles.
  for (int outcome : {0, 0, 1, 1, 0, 2}) recordResult(matchResult(outcome, 1));
  using Getter = int (*)();
  const std::pair<Getter, int> expected[] = {
      {Versus::getPVPScoreTotal, 21},          {Versus::getPVPBattleCountTotal, 7},
      {Versus::getPVPTodayBattleCount, 7},     {Versus::getPVPWinCountTotal, 4},
      {Versus::getPVPLoseCountTotal, 2},       {Versus::getPVPDrawCountTotal, 1},
      {Versus::getPVPWinningStreakHighest, 3}, {Versus::getPVPLosingStreakHighest, 2},
      {Versus::getPVPWinningStreakCurrent, 0}, {Versus::getPVPLosingStreakCurrent, 0}};
  for (std::size_t i = 0; i < std::size(expected); ++i) EXPECT_EQ(expected[i].first(), expected[i].second) << i;
  EXPECT_EQ(Versus::getPVPLastRestoreTime(), Calendar::milliseconds());

  account->scores.clear();
  Player::destroy();
  Player::open(0, "anna");  // on another device, since this one may not have reached the rankings
  // Opening the profile reports the totals again, even though nothing was played.
  EXPECT_EQ(account->scores[20000], std::pair(21, 7));

  Player::destroy();
  Player::open();  // a guest plays, while the account is still logged in
  // `onlineUserData` is still set here, but the open profile isn't the account's, so the account's
  // ranking must not change.
  recordResult(matchResult(0, 99));
  EXPECT_EQ(account->scores[20000], std::pair(21, 7));
}

TEST_F(ProfileTest, ResultsCountForTheWeekInWhichTheyAreMade) {
  Player::onlineUserData = base::make<Account>();
  Player::open(0, "anna");
  for (int day : {10, 11}) {  // a week begins on Sunday, May 11, while the game is open
    // The challenge scores are 90 on Saturday and 89 on Sunday. The later one is lower on purpose:
    // it can be the best of the week only if the new week has dropped the 90. The versus score is
    // 15 rather than 30 for the same reason.
    setClock({2031, 5, day, 10});
    Challenge::setVSChallengeResultInfos(0, 100 - day);
    recordResult(matchResult(0, 15));
  }
  EXPECT_EQ(Challenge::getVSChallengeScoreWeek(0), 89);
  EXPECT_EQ(Versus::getPVPScoreWeek(), 15);
}

TEST_F(ProfileTest, RanksGiveTheirAwardsOnce) {
  // The last three columns are the awards: 100 gold, 2 diamonds and 3 hearts for each rank.
  auto rank = [](const char* level, const char* need) {
    return tables::Row{level, "0", "n", "d", need, "a", "100", "2", "3"};
  };
  tables::PVPLevelDataManager::readLevelData({rank("1", "0"), rank("2", "100"), rank("3", "300")});
  auto level = [](const char* level, const char* need) {
    return tables::Row{level, "0", "n", "d", need, "0", "0", "0", "a", "50", "0", "0", "0", "0", "70"};
  };
  tables::ChallengeLevelDataManager::readLevelData({level("0", "0"), level("1", "60"), level("2", "200")});
  // Starts at -1, so that a report of rank 0, the one held before, differs from no report at all.
  int before = -1;
  profile::ui().versusRankRose = [&](int rank) { before = rank; };
  Player::open();
  Versus::set(Versus::ScoreTotal, 100);
  // A total of 100 just reaches rank 2 and passes rank 1 on the way, so both awards are paid: 200
  // gold, 4 of the 14 diamonds, and 6 hearts on top of the usual 6. The second call must pay
  // nothing more.
  for (int i = 0; i < 2; ++i) Versus::calculatePlayerPVPLevel();
  EXPECT_EQ(Versus::getPVPScoreLevel(), 2);
  EXPECT_EQ(before, 0);
  EXPECT_EQ(Player::gold(), 200);
  EXPECT_EQ(Player::diamond(), 14);
  EXPECT_EQ(EnergyManager::getInstance().getEnergyPoints(), 12);  // awards may exceed the usual limit

  // The experience of one battle has to reach the 60 of level 1 but not the 200 of level 2. The 50
  // gold of that level raise 200 to 250, again just once.
  Challenge::setVSChallengeExp(Challenge::getVSChallengeExpObtainedAfterBattle(0));
  for (int i = 0; i < 2; ++i) Challenge::calculatePlayerChallengeLevel();
  EXPECT_EQ(Challenge::getVSChallengeLevel(), 1);
  EXPECT_EQ(Player::gold(), 250);
  // The table has no row 9, and the result is then 50.
  EXPECT_EQ(Challenge::getVSChallengeExpObtainedAfterBattle(9), 50);
}

// Some platforms have public rankings. They get each new rank once, and the challenge scores of players who are logged
// in.
TEST_F(ProfileTest, ReportsToPublicRankings) {
  // Static, because the functions of a local struct can't use the ordinary variables of the
  // function around it.
  static std::string reports;
  struct Board : profile::IStatistics {
    void submitPvPLevel(int level) override { reports += fmt::format("rank {} ", level); }
    void submitChallengeScore(int mode, int score, int seconds) override {
      reports += fmt::format("run {} {} {} ", mode, score, seconds);
    }
  };
  profile::externalServices().statis = std::make_unique<Board>();
  tables::PVPLevelDataManager::readLevelData(
      {{"1", "0", "n", "d", "0", "a", "0", "0", "0"}, {"2", "0", "n", "d", "100", "a", "0", "0", "0"}});
  Player::open();
  Versus::set(Versus::ScoreTotal, 100);
  for (int i = 0; i < 2; ++i) Versus::calculatePlayerPVPLevel();
  // A guest's run, which must be missing from the reports below.
  Challenge::setVSChallengeResultInfos(0, 500, 90000);
  Player::destroy();
  auto account = base::make<Account>();
  Player::onlineUserData = account;
  Player::open(0, "anna");
  // The time is given in milliseconds and reported in seconds, 90000 as 90. The weaker run with
  // 300 points is reported too, whereas the ranking of the game's own service keeps the 500.
  for (int score : {500, 300}) Challenge::setVSChallengeResultInfos(0, score, 90000);
  EXPECT_EQ(reports, "rank 2 run 0 500 90 run 0 300 90 ");
  EXPECT_EQ(account->scores[Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW].first, 500);
  // The board would otherwise go on receiving the reports of later tests.
  profile::externalServices().statis = std::make_unique<profile::IStatistics>();
}

// --- stages, statistics, energy ---

TEST_F(ProfileTest, OpensStagesAndLevels) {
  Player::open();
  Progress::setStageLevel(0, 0, 3, 1);
  // Fewer stars but a higher score: the level keeps its 3 stars and takes the score of 2.
  Progress::setStageLevel(0, 0, 1, 2);
  Progress::setStageLevel(0, 1, 2, 1);
  Progress::setStageLevel(0, 3, 3, 1);  // ignored, since the level before it isn't won
  Progress::setStageLevel(4, 0, 3, 1);  // ignored, since the stage isn't open
  Progress::openStage(1);
  Progress::openStage(3);
  // Opens a level directly, without the one before it. It has no stars, so the total remains 3 + 2
  // = 5.
  Progress::openStageLevel(1, 2);
  EXPECT_EQ(Progress::getStageLevelInfo(0, 0), std::pair(3, 2));
  EXPECT_FALSE(Progress::isStageLevelOpen(0, 3));
  EXPECT_FALSE(Progress::isStageLevelOpen(1, 1));
  EXPECT_TRUE(Progress::isStageLevelOpen(1, 2));
  EXPECT_FALSE(Progress::isStageOpen(4));
  // Stage 2 isn't open, so opening stage 3 must not move the last stage beyond 1.
  EXPECT_EQ(Progress::getLastStageIndex(), 1);
  EXPECT_EQ(Progress::getTotalBottleStar(Progress::levelInfos()), 5);
  EXPECT_EQ(Progress::getNewestStageIndex(Progress::levelInfos()), std::pair(2, 0));
}

TEST_F(ProfileTest, KnowsPatientsAndChallengesOfLevels) {
  for (auto [stage, level, patient] : {std::tuple(0, 4, 0), {2, 14, 8}, {85, 3, 99}, {90, 20, 0}}) {
    EXPECT_EQ(Progress::getStageLevelPatientIndex(stage, level), patient) << stage;
    EXPECT_EQ(Progress::getStageLevelVSModeInfos(stage, level), nullptr);
  }
  // Level 0 of stage 90 is the first challenge, while level 20 of the same stage has none.
  EXPECT_EQ(Progress::getStageLevelVSModeInfos(90, 0), Progress::getVSModeInfosByVSMode(0));
  EXPECT_EQ(Progress::getStageLevelPatientName(5, 0), "");
  // The key is 30000 plus the mode. A key passed in place of a mode gives -1.
  EXPECT_EQ(Challenge::getStorageVSChallengeRankKey(7, true), 30007);
  EXPECT_EQ(Challenge::getStorageVSChallengeRankKey(30000, true), -1);
}

TEST_F(ProfileTest, ConvertsNamesOfSocialAccounts) {
  using profile::Network;
  using enum profile::Network;
  // `account` is the user's name with the ending of its network, and `back` is what splitting
  // makes of it. An ending that is already there isn't added twice. Splitting cuts at the first
  // ending, so "a_twitter_twitter" becomes "a". Names of a device and of an unknown network have
  // no way back and give an empty text.
  struct Case {
    const char* user;
    Network network;
    const char *account, *back;
  };
  for (const Case& c :
       {Case{"123", SNS_GOOGLE, "123_google", "123"}, Case{"123_google", SNS_GOOGLE, "123_google", "123"},
        Case{"123", SNS_AUTO_LOGIN, "123_device", ""}, Case{"a_twitter_twitter", SNS_TWITTER, "a_twitter_twitter", "a"},
        Case{"x", Network(42), "x", ""}}) {
    EXPECT_EQ(Player::transformSocialPlatformUserID(c.user, c.network), c.account);
    EXPECT_EQ(Player::splitSocialPlatformUserID(c.account, c.network), c.back);
  }
}

TEST_F(ProfileTest, CountsAllSpendingWithinOneSecond) {
  Player::open();
  std::int64_t now = Calendar::getServerTime();
  // Spendings are stored by their second, so three in the same second would overwrite one another.
  // The later ones move to the seconds after it: the first second alone holds 10, and the range up
  // to `now + 9` holds all 30.
  for (int reason : {0, 1, 4}) Statistics::addElixirConsumeDateStatis(10, reason);
  for (int i = 0; i < 2; ++i) {
    Statistics::addPromotionActivityRewardsDateStatis(6);
    Statistics::addElixirRechargeDateStatis(20);
  }
  EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(now, now + 9), 30);
  EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(now, now), 10);
  EXPECT_EQ(Statistics::getSpecifiedPromotionActivityRewardsIDCountStatis(6, now, now + 9), 2);
  // Recharges within a second are added up instead: 2 * 20 = 40, which counts as one recharge.
  EXPECT_EQ(Statistics::getElixirRechargeDateRangeStatis(now, now), 40);
  EXPECT_EQ(Statistics::getElixirRechargeTotalTimes(), 1);
}

// Twenty purchases a day for four years. The service accepts records of up to 256 kB.
TEST_F(ProfileTest, SpendingOfYearsTakesLittleSpace) {
  constexpr int kDays = 4 * 365, kEachDay = 20;
  constexpr std::int64_t kDay = 24 * 60 * 60;
  const char* kSpendings = "15";
  Player::open();
  std::int64_t now = Calendar::getServerTime();
  Value all = Value::record();
  // Writes 29200 single entries, oldest first and a minute apart within a day. With about 19
  // characters each, they would need over 500 kB.
  for (int day = kDays; day > 0; --day)
    for (int i = 0; i < kEachDay; ++i) all.set(std::to_string(now - day * kDay + i * 60), Value::list({3, 1}));
  Player::change(Player::STORAGE_KEY_TYPE_STATIS_INFOS, [&](Value& record) { record.set(kSpendings, all); });
  // The record above was filled directly. Adding one more spending in the usual way makes the code
  // shorten it.
  Statistics::addElixirConsumeDateStatis(3, 1);
  EXPECT_LT(platform::writeJson(Player::record(Player::STORAGE_KEY_TYPE_STATIS_INFOS))->size(), 70'000u);
  // The last ten days must still be exact: 10 * 20 old purchases and the new one, at 3 diamonds
  // each, are 603.
  EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(now - 10 * kDay, now), 3 * (10 * kEachDay + 1));
  // Shortening must not lose any diamonds from the total, which is 3 * 29201 = 87603.
  EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(0, now), 3 * (kDays * kEachDay + 1));
}

TEST_F(ProfileTest, HeartsGrowBackWithTime) {
  struct Case {
    int points, secondsAgo, now, remain;  // `remain`: seconds until the next heart, or 0 if none grows back
  };
  EnergyManager& energy = EnergyManager::getInstance();
  // A heart takes 1800 s and none grows beyond 6. From 2 hearts, 4000 s give two more and leave
  // 400 s, so the next one needs 1400 s. Nine hearts stay nine. A last change in the future counts
  // as one made just now, with the full 1800 s to go.
  for (const Case& c :
       {Case{5, 3600, 6, 0}, Case{2, 4000, 4, 1400}, Case{3, 100, 3, 1700}, Case{9, 4000, 9, 0},
        Case{0, -500, 0, 1800}}) {
    createProfile();
    Versus::set(Versus::ActionPoints, c.points);
    Versus::set(Versus::ActionPointsChangeTime, Calendar::getServerTime() - c.secondsAgo);
    restart();
    EXPECT_EQ(energy.getEnergyPoints(), c.now);
    EXPECT_EQ(energy.timeRemain(), c.remain);
    EXPECT_EQ(energy.isTiming(), c.remain > 0);
  }
  createProfile();
  // The profile is new and has its 6 hearts, so taking one starts the timer.
  EXPECT_TRUE(energy.reduceEnergyPoints());
  // Stops one second before the half hour is over, to show that the heart comes neither sooner nor
  // later.
  for (int second = 0; second < 1799; ++second) {
    platform::Clock::step(1000);
    platform::Timers::runDue();
  }
  EXPECT_EQ(energy.getEnergyPoints(), 5);
  platform::Clock::step(1000);
  platform::Timers::runDue();
  EXPECT_EQ(energy.getEnergyPoints(), 6);
  EXPECT_FALSE(energy.isTiming());
  EXPECT_FALSE(energy.reduceEnergyPoints(7));

  // Leaves 2 hearts. The three that became due while the computer slept must all arrive with a
  // single run of the timer.
  energy.reduceEnergyPoints(4);
  setClock({2031, 3, 7, 12});  // the computer has slept
  platform::Clock::step(1000);
  platform::Timers::runDue();
  EXPECT_EQ(energy.getEnergyPoints(), 5);
}

TEST_F(ProfileTest, GivesTheHeartOfAnEarlierVersionBackOnce) {
  Player::open();
  Versus::set(Versus::IsHeartOwed, 1);
  // Goes down to 5 first. The owed heart then makes it 6, and a second start that gave it back
  // again would show 7.
  EnergyManager::getInstance().reduceEnergyPoints();
  for (int start = 0; start < 2; ++start) {
    Player::destroy();
    Player::open();
    EXPECT_EQ(EnergyManager::getInstance().getEnergyPoints(), 6);
  }
}

TEST_F(ProfileTest, HeartBottleRestoresHearts) {
  struct Case {
    int points, bottles;
    bool isUsed;
    int pointsAfter, bottlesAfter;
  };
  EnergyManager& energy = EnergyManager::getInstance();
  // A bottle fills the hearts up to 10 at most: 8 become 10, and at 10 the bottle isn't used up.
  for (const Case& c : {Case{8, 2, true, 10, 1}, Case{10, 1, false, 10, 1}, Case{3, 0, false, 3, 0}}) {
    createProfile();
    Versus::set(Versus::ActionPoints, c.points);
    Items::addItem(9, c.bottles);
    EXPECT_EQ(energy.useBottle(), c.isUsed);
    EXPECT_EQ(energy.getEnergyPoints(), c.pointsAfter);
    EXPECT_EQ(Items::getItemCount(9), c.bottlesAfter);
  }
  // Ten equal entries, because the price of the bottle, item 9, is looked up by its number. From
  // 39 diamonds, one bottle for 20 leaves 19, which is too little for another.
  tables::ShopDataManager::GAME_ITEM_INFO_DETAILS.assign(10, {.price = "20"});
  Player::setDiamond(39);
  for (bool isBought : {true, false}) EXPECT_EQ(energy.buyBottle(), isBought);
  EXPECT_EQ(Items::getItemCount(9), 1);
  EXPECT_EQ(Player::diamond(), 19);
}

TEST_F(ProfileTest, CountsItemsAndListsHelpPages) {
  Player::open();
  Items::addItem(9, 2);
  // Asks for more than there are. The two that exist are used, nothing is left for the next call,
  // and the count of used items is 2 rather than 4.
  Items::useItem(9, 3);
  Items::useItem(9);
  // An item that is used up loses its entry and doesn't stay with a count of 0.
  EXPECT_FALSE(Items::itemInfos().has("9"));
  EXPECT_EQ(Statistics::getItemUsedStatis(9), 2);
  Items::addItem(9, 2147483647);
  // The count is already the largest int and must stay there instead of overflowing.
  Items::addItem(9, 1);
  EXPECT_EQ(Items::getItemCount(9), 2147483647);
  Progress::openHelp(10);
  Progress::openHelp(2);
  Progress::openHelp(2);
  EXPECT_EQ(Progress::getOpenHelpArr(), (std::vector{0, 10, 2}));  // sorted as text
}
