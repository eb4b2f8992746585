/*
 * Plays versus battles without a screen, between two connected players and against the robot, and
 * checks lanes, messages and results. A test changes the shared `options`, creates a `Battle` from
 * them and moves time forward itself with `tick`, so nothing depends on the clock. Where a `Match`
 * takes part, its hooks go into the options before the battle is created, and `begin` connects the
 * two before messages are passed to `handle`. One test runs complete duels over a simulated
 * network instead. The player's own side is on the right, and the opponent or robot is on the
 * left.
 */
#include "Account.h"
#include "Profile.h"
#include "engine/config/Config.h"
#include "platform/data/Json.h"
#include "rules/tables/DataTechLine.h"
#include "rules/versus/PVPRobotAIManager.h"
#include "rules/versus/Vary.h"
#include "sim/Campaign.h"
#include "sim/Duel.h"

using namespace versus;
using arena::Side, battle::Battle, battle::Result;
using base::Value;
using sim::DuelResult, sim::Skill;

namespace {

struct Matches : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    // Definitions come from the real game package, so the expected values in these tests depend on
    // its balancing. Anything that is stored goes to the temporary folder of the test.
    platform::Files::setFolders(VELBROOK_ROOT "/package", folder / "storage");
    config::Config::RES_ROOT = "./";
    Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
    options = sim::prepare(80, 0, arena::Mode::Online);
    options.career = nullptr;
  }
  void TearDown() override {
    // The options can still hold objects, such as the hooks of a match or the research, so they
    // are released before the caches are disposed.
    options = {};
    tables::DataLanxScene::instance().dispose();
    tables::DataLanxUnit::instance().dispose();
    tables::DataTechLine::instance().dispose();
    ProfileTest::TearDown();
  }

  struct Damage {
    double toPlayers, toRobots;
  };
  // The damage of one blow by a soldier of each side, after the front has been at `column` for some time.
  Damage damageAgainstRobot(int level, int column = 332, int seconds = 0) {
    constexpr int kMiddle = 332;
    options.mode = arena::Mode::Robot;
    auto battle = base::make<Battle>(options);
    PVPRobotAIManager::attach(*battle, level);
    battle->resume(battle::PauseReason::Start);
    lane::LanxManager& lane = *battle->lane;
    // Each step removes all units and places one baby at the column again, so the front stays
    // there however far soldiers would walk in 100 ms. Left of the middle it is a soldier of the
    // player, who has then advanced into the robot's half, and right of it one of the robot's. In
    // the middle, no soldier is placed. With 4 seconds this makes 40 steps, and with 0 the loop is
    // skipped.
    for (int time = 0; time < seconds * 1000; time += 100) {
      for (Side side : {Side::Left, Side::Right}) lane.doAllUnitsDead(side);
      if (column < kMiddle) lane.summonSelfSoldier(profile::Soldier::Baby, {.column = column});
      if (column > kMiddle) lane.summonEnemySoldier(profile::Soldier::Baby, {.column = column});
      battle->tick(100);
    }
    // The references keep both soldiers alive for the readings of their health below, even if a
    // blow kills them.
    const base::Ref<lane::ModelLanx> robots(lane.summonEnemySoldier(profile::Soldier::GiantEater)),
        players(lane.summonSelfSoldier(profile::Soldier::GiantEater));
    const double health = players->hp();
    // Both start with the same health, which is why one number can serve as the base of both
    // differences.
    EXPECT_EQ(robots->hp(), health);
    // The robot's soldier hits the player's, then a fresh baby of the player hits the robot's. So
    // the level shows both in the damage that the robot deals and in the damage that it takes.
    players->beHurt(*robots);
    robots->beHurt(*lane.summonSelfSoldier(profile::Soldier::Baby));
    return {health - players->hp(), health - robots->hp()};
  }

  // Every test has its own copy, so changes to the mode, the seed or the hooks don't reach the
  // next test.
  Battle::Options options;
};

}  // namespace

// Whatever happens to the connections, the two lanes hardly differ, and players who stay connected get matching
// results.
TEST_F(Matches, EndWithTheSameResultForBothPlayers) {
  // With this skill no base falls, so a duel lasts until time runs out or a connection breaks.
  static const Skill idle{"idle", 1000000, 1000001, 0, 0, 0, 0, 0};
  using enum DuelResult::End;
  struct Case {
    const char* what;
    const Skill& skill;
    sim::NetworkConditions conditions;
    std::pair<DuelResult::End, DuelResult::End> ends;  // for the host and the guest; `None`: either of them wins
  };
  // The moment of the break decides the result. After 60000 ms the player who stays wins by the
  // other's disconnection, but after 360000 ms the battle is so close to its end that the host
  // still gets a draw. At 900 ms the battle is still being prepared, and that must end the same
  // way as a later break.
  for (const Case& test : {
           Case{"a base falls", Skill::good, {.delay = 50}, {}},
           Case{"a slow connection with gaps", Skill::good, {.delay = 150, .stallsPerMinute = 6}, {}},
           Case{"the host's game is in the background", Skill::good, {.delay = 150, .pausedPlayer = 0}, {}},
           Case{"the guest's game is in the background", Skill::good, {.delay = 150, .pausedPlayer = 1}, {}},
           Case{"time runs out", idle, {.delay = 150}, {Drawn, Drawn}},
           Case{
               "the host loses the connection",
               idle,
               {.delay = 50, .brokenPlayer = 0, .breakTimeMs = 60000},
               {Disconnected, OpponentDisconnected}},
           Case{
               "the guest loses the connection",
               idle,
               {.delay = 50, .brokenPlayer = 1, .breakTimeMs = 60000},
               {OpponentDisconnected, Disconnected}},
           Case{
               "the guest loses it before time is up",
               idle,
               {.delay = 50, .brokenPlayer = 1, .breakTimeMs = 360000},
               {Drawn, Disconnected}},
           Case{
               "the guest loses it while the battle is prepared",
               idle,
               {.delay = 50, .brokenPlayer = 1, .breakTimeMs = 900},
               {OpponentDisconnected, Disconnected}},
       }) {
    SCOPED_TRACE(test.what);
    // The number is compared again after the duel, so an object that is still alive, for example
    // because a match and its battle hold each other, makes the test fail.
    int objectCount = base::countLivingObjects();
    DuelResult duelResult = sim::duel(options, test.skill, 1, test.conditions);
    EXPECT_EQ(base::countLivingObjects(), objectCount);
    EXPECT_TRUE(duelResult.isConsistent()) << duelResult.ends[0] << duelResult.ends[1];
    // Cases without fixed ends leave both at `None`, which counts as false. Either player may win
    // these, but a draw is an error.
    if (test.ends.first)
      EXPECT_EQ(std::pair(duelResult.ends[0], duelResult.ends[1]), test.ends);
    else
      EXPECT_NE(duelResult.ends[0], Drawn);
    EXPECT_EQ(duelResult.wrongBases, 0);
    EXPECT_EQ(duelResult.diedTooEarly, 0);
    // Of 200 comparisons, 190 have to be close, or 170 if the connection stalls or a game is
    // paused, because the lanes drift apart during a gap.
    EXPECT_GE(
        duelResult.closeComparisons,
        duelResult.comparisons *
            (test.conditions.stallsPerMinute > 0 || test.conditions.pausedPlayer >= 0 ? .85 : .95));
    // These limits catch changes that make a match send noticeably more.
    EXPECT_LE(duelResult.requests, 4);
    EXPECT_LE(duelResult.bytes, 4000);
  }
}

// Neither side has an advantage: soldiers stop equally far from the other base, and are knocked back equally far.
TEST_F(Matches, GiveNeitherSideAnAdvantage) {
  // Returns how far from the middle a single soldier ends up. Using the absolute distance lets
  // both sides be compared directly, although they walk in opposite directions.
  auto distanceFromMiddle = [&](Side side, bool isThrown, int milliseconds) {
    constexpr int kMiddle = 362, kStep = 16;
    auto battle = base::make<Battle>(options);
    auto* baby = side == Side::Left ? battle->lane->summonEnemySoldier(1) : battle->lane->summonSelfSoldier(1);
    if (isThrown) baby->beKnockedBack();
    for (int time = 0; time < milliseconds; time += kStep) battle->lane->tick(kStep);
    double distance = std::abs(baby->x() - kMiddle);
    return distance;
  };
  // In 40 seconds a soldier has walked as far as it goes. The 900 ms are for the knock-back, and
  // at 16 ms per step they become 57 steps or 912 ms. Both sides take the same steps, so the
  // rounding cancels out.
  for (auto [isThrown, time] : {std::pair{false, 40000}, {true, 900}})
    EXPECT_NEAR(distanceFromMiddle(Side::Left, isThrown, time), distanceFromMiddle(Side::Right, isThrown, time), 2)
        << isThrown;
}

// Each field of a received message may hold anything.
TEST_F(Matches, SurviveNonsenseInEveryField) {
  // The records from here on are a valid message. `vary` starts from them, so that a single odd
  // field is met by otherwise sensible content.
  Value buff = Value::record(
      {{"SourceSkillId", 70000},
       {"Type", 0},
       {"Effect", .2},
       {"AlreadyTokenTimes", 0},
       {"StartTime", 0},
       {"EndTime", 9}});
  Value unit = Value::record(
      {{"Index", 5},
       {"Type", 1},
       {"IsDead", false},
       {"Hp", 20},
       {"x", 300},
       {"y", 117},
       {"UnitBuffInfos", Value::list({buff})}});
  // The same unit is reported as living and as dead, so both lists are covered, even in
  // contradiction to each other.
  Value player = Value::record(
      {{"IsHost", true},
       {"IsWinner", 0},
       {"CancelSoldierInfos", Value::list({Value::record({{"Type", 2}, {"Index", 6}})})},
       {"BattleProcessUnitInfos", Value::list({unit})},
       {"BattleProcessDeadUnitInfos", Value::list({unit})}});
  Value process = Value::record({{"TotalBattleTime", 1000}, {"Players", Value::list({player})}});
  Value magic = Value::record(
      {{"isHost", true},
       {"magicRangeType", 1000},
       {"magicID", 861},
       {"isUserPlayer", false},
       {"targetCol", 40},
       {"targetRow", 0}});
  for (bool isHost : {true, false}) {
    auto match = base::make<Match>(isHost, [](auto&, auto&) {});
    // The hooks belong to one match, so they go into a copy and the shared options stay clean for
    // the other role.
    Battle::Options own = options;
    own.hooks = match->hooks();
    auto battle = base::make<Battle>(own);
    match->begin(*battle);
    battle->resume(battle::PauseReason::Start);
    // Returns a function that sends content the way the room does: a list of a flag and the
    // content as JSON text. Content that can't be written as JSON arrives as an empty text, which
    // has to be survived as well.
    auto handle = [&](const char* type) {
      return [&, type](const Value& content) {
        match->handle(type, Value::list({false, platform::writeJson(content).value_or("")}));
        // The tick lets the lane act on the message before the next one arrives, so that a bad
        // value can't hide until later.
        battle->tick(16);
      };
    };
    vary(process, handle("NTF_BATTLE_PROCESS_INFOS"));
    vary(magic, handle("NTF_MAGIC_USED"));
    // None of the altered messages may end the battle. Only the real result further down does.
    EXPECT_EQ(battle->judge->result(), Result::None);
    for (Side side : {Side::Left, Side::Right})
      for (const auto& one : battle->lane->units(side)) {
        // Whatever positions and types were reported, the units that are left must lie within the
        // stage and have a type up to 31, unless they are bases.
        EXPECT_TRUE(
            one->x() >= lane::ModelLanx::STAGE_X_BOUNDARY_LEFT && one->x() <= lane::ModelLanx::STAGE_X_BOUNDARY_RIGHT)
            << one->x();
        EXPECT_TRUE(one->data->type <= 31 || one->isBase()) << one->data->type;
      }
    // The message lists only the host's player. The host's battle is won by it, while the guest's
    // goes on.
    handle("NTF_BATTLE_RESULT")(process);
    EXPECT_EQ(battle->judge->result(), isHost ? Result::Won : Result::None);
    // The total time is taken from the room and not from the many ticks before. The tolerance is
    // one tick.
    EXPECT_NEAR(battle->judge->curTimeTotal(), 1000, 16);  // `TotalBattleTime` of the room
  }
}

// A host with a modified game may report more and more soldiers, one of them with the ID of the guest's base, and magic
// that summons others.
TEST_F(Matches, LimitTheUnitsThatAHostReports) {
  constexpr int kReported = 290, kReports = 9, kCasts = 30, kCoat = 864;
  // This allows 100 units besides the base. The host reports 290 in each message, so the limit is
  // already exceeded by the first one.
  constexpr std::size_t kMaxUnits = 101;  // including the base
  auto match = base::make<Match>(false, [](auto&, auto&) {});
  options.hooks = match->hooks();
  auto battle = base::make<Battle>(options);
  match->begin(*battle);
  battle->resume(battle::PauseReason::Start);
  auto handle = [&](const char* type, const Value& content) {
    // The content here can always be written as JSON, so the result is used directly, unlike in
    // the test with nonsense.
    match->handle(type, Value::list({false, *platform::writeJson(content)}));
    battle->tick(100);
  };
  std::vector<UnitRecord> reported;
  for (int index = 1; index <= kReported; ++index) reported.push_back({.index = index, .type = 1, .hp = 9, .x = 300});
  // This has to happen before the records are written below. The base must not be replaced or
  // moved by a reported soldier with its ID.
  reported.front().index = battle->lane->baseOf(Side::Right)->id;
  Value host = Value::record({{"IsHost", true}, {"BattleProcessUnitInfos", writeAll(reported, Sender::Room)}});
  // With `isHost` and `isUserPlayer` both set, the magic acts on the guest's side. So the reports
  // fill the left side and the 270 casts the right one, and both limits are tested.
  MagicRecord coat{.isHost = true, .magicID = kCoat, .isUserPlayer = true, .targetCol = 200, .targetRow = 0};
  for (int time = 0; time < kReports; ++time) {
    handle("NTF_BATTLE_PROCESS_INFOS", Value::record({{"Players", Value::list({host})}}));
    for (int cast = 0; cast < kCasts; ++cast) handle("NTF_MAGIC_USED", write(coat, Sender::Room));
  }
  for (Side side : {Side::Left, Side::Right}) {
    EXPECT_EQ(battle->lane->units(side).size(), kMaxUnits);
    // Looking up the ID must still find the base itself, and not the soldier that was reported
    // with the same ID.
    EXPECT_EQ(battle->lane->unit(battle->lane->baseOf(side)->id), battle->lane->baseOf(side));
  }
}

// A soldier that didn't reach the guest's lane is added there, and it dies when it dies on the host's. One that only
// the guest's lane has is removed.
TEST_F(Matches, GuestFollowsTheHostsLane) {
  auto match = base::make<Match>(false, [](auto&, auto&) {});
  options.hooks = match->hooks();
  auto battle = base::make<Battle>(options);
  match->begin(*battle);
  battle->resume(battle::PauseReason::Start);
  // This soldier is never part of a report, so the guest has to remove it in the end.
  const int surplus = battle->lane->summonSelfSoldier(1)->id;
  for (bool isHosts : {true, false}) {
    UnitRecord soldier{.index = isHosts ? 5 : 6, .type = 1, .hp = 9, .x = 300};
    // The lambda refers to `soldier`, so setting `isDead` further down changes what the next
    // report contains.
    auto report = [&](const char* list) {
      Value player = Value::record({{"IsHost", isHosts}, {list, writeAll(std::vector{soldier}, Sender::Room)}});
      Value process = Value::record({{"Players", Value::list({player})}});
      match->handle("NTF_BATTLE_PROCESS_INFOS", Value::list({false, *platform::writeJson(process)}));
      battle->tick(100);
    };
    // A difference is tolerated for `DIFF_TOLERANCE_COUNT` reports, as a soldier may just be on
    // its way. The `<=` sends one more than that, which is when the soldier has to be added.
    for (int i = 0; i <= LanxManager_PVPGuest::DIFF_TOLERANCE_COUNT; ++i) report("BattleProcessUnitInfos");
    auto* unit = battle->lane->unit(soldier.index);
    ASSERT_TRUE(unit);
    // A soldier of the host is the guest's opponent and stands on the left. The guest's own stands
    // on the right.
    EXPECT_EQ(unit->side(), isHosts ? Side::Left : Side::Right);
    soldier.isDead = true;
    // A death needs no tolerance: one report is enough.
    report("BattleProcessDeadUnitInfos");
    EXPECT_FALSE(battle->lane->unit(soldier.index));
  }
  EXPECT_FALSE(battle->lane->unit(surplus));
}

// A player's own soldiers and magic reach the lane only once the room has confirmed them. The same goes for the end of
// the battle.
TEST_F(Matches, ShowSoldiersOnlyOnceTheRoomConfirmsThem) {
  std::string sent;
  // The account supplies the user ID 77 that the messages below contain.
  Player::onlineUserData = base::make<Account>();
  auto match = base::make<Match>(true, [&](const std::string& type, const Value& values) {
    // The reports about the lane are left out, since they would only add noise to the comparison
    // of the player's own actions.
    if (type != "NTF_BATTLE_PROCESS_INFOS") sent += type + values.at(0).text() + " ";
  });
  options.hooks = match->hooks();
  auto battle = base::make<Battle>(options);
  match->begin(*battle);
  battle->resume(battle::PauseReason::Start);
  battle->sendTroops({2, 10});
  battle->summon({.kind = 3, .from = base::Point{800, 400}});  // the reward for a wish
  battle->cast({.magic = 861, .target = arena::Cell{0, 100}});
  // Soldier 3 was summoned before the magic but its message comes after it, so it isn't sent at
  // once. These 3 seconds give it time to go out.
  for (int time = 0; time < 3000; time += 10) battle->tick(10);
  // The damage is far more than a base can take. The match reports the victory to the room, but
  // the battle itself stays open until the room answers.
  battle->lane->baseOf(Side::Left)->takeDamageDirectly(1 << 30);
  EXPECT_EQ(
      sent,
      "NTF_CLIENT_CANCEL_SOLDIER_INFOS[2,10] "
      R"(NTF_MAGIC_USED{"isHost":true,"userID":"77","magicRangeType":1000,"magicID":861,"isUserPlayer":false,)"
      R"("targetCol":100,"targetRow":0} )"
      R"(NTF_CLIENT_CANCEL_SOLDIER_INFOS[3] NTF_BATTLE_RESULT{"isHost":true,"userID":"77","isWinner":0} )");
  // The one unit is the base. None of the soldiers may appear without a confirmation.
  EXPECT_EQ(battle->lane->units(Side::Right).size(), 1u);
  EXPECT_EQ(battle->judge->result(), Result::None);
  for (int time = 0; time < 400; ++time) battle->tick(1000);  // if the room never answers, the battle ends by itself
  EXPECT_EQ(battle->judge->result(), Result::Drawn);
}

// On both devices, the player's own side is on the right. So the column of the other player's magic is mirrored.
TEST_F(Matches, MirrorTheOpponentsMagic) {
  struct Case {
    bool isHost, isUserPlayer;
    Side side;
    int column;
  };
  // The match is the guest's, so only messages with `isHost` set come from the opponent. Their
  // column 100 becomes 664 - 100 = 564, which is 100 mirrored at the middle column 332.
  // `isUserPlayer` changes the side but not the column.
  for (const Case& test :
       {Case{false, false, Side::Right, 100}, {true, false, Side::Left, 564}, {true, true, Side::Right, 564}}) {
    auto match = base::make<Match>(false, [](auto&, auto&) {});
    auto battle = base::make<Battle>(options);
    match->begin(*battle);
    Value magic = write(
        MagicRecord{
            .isHost = test.isHost, .magicID = 861, .isUserPlayer = test.isUserPlayer, .targetCol = 100, .targetRow = 0},
        Sender::Room);
    match->handle("NTF_MAGIC_USED", Value::list({false, *platform::writeJson(magic)}));
    // Magic appears on the lane as one unit that isn't a base. Counting them makes sure that the
    // checks inside the callback really ran.
    int areas = 0;
    battle->lane->eachUnit([&](lane::ModelLanx& unit) {
      if (unit.isBase()) return;
      ++areas;
      EXPECT_EQ(unit.side(), test.side);
      EXPECT_EQ(unit.column(), test.column);
    });
    EXPECT_EQ(areas, 1);
  }
}

TEST_F(Matches, ShowCorrectionsAsSmoothMovement) {
  auto battle = base::make<Battle>(options);
  battle->resume(battle::PauseReason::Start);
  auto* unit = battle->lane->summonEnemySoldier(1);
  unit->setX(300);
  // The real position jumps to 320 at once, since the rules need it, while the shown one stays at
  // 300 and catches up.
  unit->correct(5, 320);
  EXPECT_EQ(unit->x(), 320);
  double seen = unit->shownX();
  EXPECT_EQ(seen, 300);
  // The gap of 20 has to close within 14 ticks, or 224 ms. That is about 1.4 per tick plus the
  // soldier's own walking, so a limit of 3 leaves no room for a visible jump.
  for (int i = 0; i < 14; ++i) {
    battle->tick(16);
    EXPECT_LT(unit->shownX() - seen, 3);
    seen = unit->shownX();
  }
  EXPECT_EQ(seen, unit->x());
}

// A player's research has no effect in a versus match. It makes no difference whether the opponent is a player or the
// robot.
TEST_F(Matches, IgnoreResearch) {
  options.techs =
      base::make<research::TechManager>(research::TechManager::Levels{{profile::TechConst::TECH_INDEX_BABY_FAMILY, 9}});
  // The campaign is the counter-check. Without it, the test would also pass if research had no
  // effect anywhere.
  for (auto mode : {arena::Mode::Campaign, arena::Mode::Online, arena::Mode::Robot}) {
    options.mode = mode;
    auto battle = base::make<Battle>(options);
    const tables::DataLanx& baby = *battle->kind(profile::Soldier::Baby)->dataLanx;
    EXPECT_EQ(baby.maxHp_final() > baby.maxHp, mode == arena::Mode::Campaign) << mode;
  }
}

// Every five seconds, the robot sends one to ten soldiers, one per second. Most of them are babies.
TEST_F(Matches, TheRobotSendsSoldiersEveryFiveSeconds) {
  constexpr int kBattles = 300, kBaby = 1;
  options.mode = arena::Mode::Robot;
  double soldiers = 0, babies = 0;
  for (int number = 0; number < kBattles; ++number) {
    // Fixed seeds make the battles differ from each other but repeat exactly in each run, so the
    // averages below can't fail by chance.
    options.seed = std::uint64_t(number);
    auto battle = base::make<Battle>(options);
    PVPRobotAIManager::attach(*battle);
    battle->resume(battle::PauseReason::Start);
    // Returns the soldiers that are on the robot's side after the time has passed, not just the
    // new ones. The base isn't among them, as the first check for 0 shows.
    auto sent = [&](int milliseconds) {
      for (int time = 0; time < milliseconds; time += 100) battle->tick(100);
      return battle->lane->getForceAllUnits(Side::Left);
    };
    EXPECT_EQ(sent(5000).size(), 0u);
    EXPECT_EQ(sent(100).size(), 1u);
    auto all = sent(4900);  // all soldiers that come before the next group
    soldiers += double(all.size());
    for (const auto& unit : all) babies += unit->data->type == kBaby;
    EXPECT_GT(sent(100).size(), all.size());  // the next group begins
  }
  // The average covers only the soldiers of the first five seconds of a group, so it is lower than
  // the average size of a whole group.
  EXPECT_NEAR(soldiers / kBattles, 2.5, .2);
  EXPECT_NEAR(babies / soldiers, .82, .05);
}

// The robot's level is low for new players, and falls when a player keeps losing, so that everybody has a fair chance.
TEST_F(Matches, TheRobotsSoldiersGetStrongerWithItsLevel) {
  // Level 10 is included to show that the increase goes on well beyond the first step.
  Damage first = damageAgainstRobot(0), second = damageAgainstRobot(1), last = damageAgainstRobot(10);
  EXPECT_GT(first.toPlayers, 0);
  EXPECT_LT(first.toPlayers, second.toPlayers);
  EXPECT_LT(second.toPlayers, last.toPlayers);
  EXPECT_GT(first.toRobots, second.toRobots);
  EXPECT_GT(second.toRobots, last.toRobots);
}

TEST(Robot, LevelFollowsThePlayersResults) {
  struct Case {
    int battles, winningStreak, losingStreak, level;
  };
  // The rows with 300 battles differ only in the losing streak: one defeat leaves level 2, a
  // second one brings it down to 0. Experience alone isn't enough either, as 50 battles without a
  // streak still give 0.
  for (const Case& test :
       {Case{0, 0, 0, 0},
        {1, 1, 0, 0},
        {2, 2, 0, 1},
        {3, 0, 1, 0},
        {50, 0, 0, 0},
        {60, 0, 2, 0},
        {99, 5, 0, 3},
        {300, 0, 1, 2},
        {300, 0, 2, 0},
        {3000, 20, 0, 10}})
    EXPECT_EQ(PVPRobotAIManager::difficultyLevel(test.battles, test.winningStreak, test.losingStreak), test.level)
        << test.battles;
}

// While the battle is in the robot's half of the lane, its soldiers get stronger, and in the player's half they get
// weaker. This fades, so that the battle comes to an end.
TEST_F(Matches, TheRobotKeepsTheBattleOpen) {
  // The two halves are tested at the same distance of 132 columns from the middle.
  constexpr int kRobotsHalf = 200, kMiddle = 332, kPlayersHalf = 464;
  const Damage even = damageAgainstRobot(0, kMiddle, 4), pushed = damageAgainstRobot(0, kRobotsHalf, 4),
               pushing = damageAgainstRobot(0, kPlayersHalf, 4);
  EXPECT_GT(pushed.toPlayers, even.toPlayers);
  EXPECT_LT(pushed.toRobots, even.toRobots);
  EXPECT_LT(pushing.toPlayers, even.toPlayers);
  EXPECT_GT(pushing.toRobots, even.toRobots);
  // The help for a robot that has been pushed back is smaller after 280 seconds than after 20.
  EXPECT_LT(damageAgainstRobot(0, kRobotsHalf, 280).toPlayers, damageAgainstRobot(0, kRobotsHalf, 20).toPlayers);
}

TEST_F(Matches, PlayersWhoDoNothingLoseAgainstTheRobot) {
  options.mode = arena::Mode::Robot;
  // Three levels with five seeds each make 15 battles, so the result doesn't rest on one lucky
  // sequence of soldiers.
  for (int level : {0, 1, 10})
    for (options.seed = 1; options.seed <= 5; ++options.seed) {
      auto battle = base::make<Battle>(options);
      PVPRobotAIManager::attach(*battle, level);
      battle->resume(battle::PauseReason::Start);
      while (battle->judge->result() == Result::None) battle->tick(100);
      // A draw would not be enough: even at level 0 the robot has to destroy the base before time
      // runs out.
      EXPECT_EQ(battle->judge->result(), Result::Lost) << level << " " << options.seed;
    }
}
