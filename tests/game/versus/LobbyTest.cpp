/*
 * Drives the versus lobby and the room manager behind it through searches, greetings, verdicts and
 * lost connections, with stubs in place of the online service. In the first fixture, tests
 * dispatch the events of the room manager themselves or call its methods directly, then look at
 * the stage, the hearts and the totals in the profile. The second fixture plays matches against
 * the robot in real battle scenes. Profile, energy and rooms are singletons that keep their state
 * between the cases of a test, so several tests compare differences instead of fixed numbers.
 */
#include "Account.h"
#include "Forms.h"
#include "engine/core/GameEnds.h"
#include "engine/forms/SceneTransForm.h"
#include "game/battle/Battles.h"
#include "game/scenes/Services.h"
#include "game/versus/BoxChangeShow.h"
#include "game/versus/FormPVP.h"
#include "game/versus/PVPBattleResultEffect.h"
#include "game/versus/PVPRobotManager.h"
#include "game/versus/VersusBehavior.h"
#include "platform/display/TextField.h"
#include "rules/online/Wire.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"

using namespace versus;
using base::Value;
using forms::Layer, forms::Layers;
using profile::Player, profile::Versus;
using Rooms = PVPRoomConnectionManager;

struct Lobby : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
    online::Client::destroy();
    // The callback runs inside the request and gets an empty reply. What the service would
    // announce later has to be dispatched by the test.
    online::Client::gameTransport() = [](auto&, auto&, auto callback) { callback({}); };  // no service
    Player::onlineUserData = base::make<Account>();
    Player::open(0, "anna");
    energy().addEnergyPoints(9, true);  // so many that no more grow back during the test
  }
  // The game ends while the profile still exists, and the profile goes before the account is
  // released.
  void TearDown() override {
    core::gameEnds().send();
    core::endGame();
    // A test may have stored a factory here that refers to its local variables, as
    // `NoMatchStartsBehindAQuestion` does with `battles`. It must not outlive the test.
    scenes::services() = {};
    Player::destroy();
    Player::onlineUserData = nullptr;
    Forms::TearDown();
  }
  static profile::EnergyManager& energy() { return profile::EnergyManager::getInstance(); }
  static Rooms& rooms() { return Rooms::getInstance(); }

  // Begins with complete default data, so that a test can spoil single values and leave the others
  // valid.
  static Value opponentData(const char* id, const char* name) {
    Value opponent = newPVPPlayerData();
    opponent.set("userID", id);
    opponent.set("nickName", name);
    return opponent;
  }
  // Describes a room with two players as the service does. `isWinner` is 0 for a win and 1 for a defeat.
  static Value roomInfo(int isWinner = 0, int reward = 0, const Value& opponent = opponentData("78", "Bert")) {
    // Entry 0 is the player, as host and with the verdict. Entry 1 holds nothing but the join data
    // of the opponent. `ShowsTheLastOpponent` relies on this order when it keeps entry 0 alone.
    return Value::record(
        {{"Players", Value::list(
                         {Value::record(
                              {{"JoinData", newPVPPlayerData()},
                               {"IsHost", true},
                               {"IsWinner", isWinner},
                               {"RewardScore", reward}}),
                          Value::record({{"JoinData", opponent}})})}});
  }
  static void open(int status = -1) { Layers::add(Layer::Base, base::make<FormPVP>(status)); }
  // Skips the search: the form receives the complete room at once and goes on to the greeting.
  static void startMatch() { core::GlobalEventManager::dispatchEvent(Rooms::NOTIFY_ENTER_BATTLE_PREPARE, roomInfo()); }
};

TEST_F(Lobby, EndAtAnyMoment) {
  auto leave = [] { Layers::empty(Layer::Base); };
  int hearts = energy().getEnergyPoints();
  // Each entry has a name, a function that starts something and one that leaves it again.
  endAtAnyMoment({
      {"lobby", [] { open(); }, leave},
      {"result",
       [] {
         // The event below carries no data, so the result has to be stored before it is sent.
         rooms().battleResultRoomInfo = roomInfo();
         open(1);
         core::GlobalEventManager::dispatchEvent(Rooms::NOTIFY_BATTLE_END_TO_FORM_PVP);
       },
       leave},
      {"search",
       [this] {
         open();
         run(400);
         tap("BtnMatch");
       },
       leave},
      {"greeting",
       [this] {
         open();
         run(400);
         startMatch();
       },
       leave},
      {"costumes", [] { base::make<BoxChangeShow>(0, [](auto&) {})->open(); }, [] { Layers::empty(Layer::Form); }},
      {"result banner", [] { PVPBattleResultEffect::show(PVPBattleResultEffect::Win, PVPBattleResultEffect::DropIn); },
       [] { PVPBattleResultEffect::hide([] {}); }},
  });
  // Neither an abandoned search nor an abandoned greeting may cost a heart.
  EXPECT_EQ(energy().getEnergyPoints(), hearts);
}

// If the player is logged out, the message about it can be closed, and no match begins behind it.
TEST_F(Lobby, NoMatchStartsBehindAQuestion) {
  int hearts = energy().getEnergyPoints(), battles = 0;
  // Counts the battles that begin. It also reports its empty scene as built, so that a match which
  // starts by mistake could go on as usual.
  scenes::services().battle(arena::Mode::Online).make = [&](auto&, auto built) {
    ++battles;
    built();
    return base::make<scenes::Scene>();
  };
  // From the very start of the greeting, where no time has passed since the event, to late in it.
  for (int moment : {0, 300, 900, 1800, 3000}) {
    SCOPED_TRACE(moment);
    open();
    run(400);
    startMatch();
    run(moment);
    // Called directly, in place of the event that would interrupt the lobby.
    dynamic_cast<FormPVP*>(find(stage, "FormPVP"))->interrupted();
    run(1500);
    // If the greeting still blocked input, the player couldn't close the message.
    EXPECT_TRUE(stage->input());
    EXPECT_FALSE(find(stage, "DialogCloud")) << "the greeting must stop";
    // Much longer than the latest moment above, so that a start which was merely delayed is
    // counted too.
    run(8000);
    EXPECT_EQ(battles, 0);
    Layers::empty(Layer::Base);
  }
  EXPECT_EQ(energy().getEnergyPoints(), hearts);
}

TEST_F(Lobby, NothingOpensDuringASearch) {
  open();
  run(400);
  // The position is taken before the search, because the finger is already down on this button
  // when the search begins.
  auto box = find(stage, "BtnCheckRank")->stageBounds();
  base::Point ranks{box.x + box.width / 2, box.y + box.height / 2};
  platform::App::touch(1, platform::Finger::Down, ranks);
  run(20);
  tap("BtnMatch");
  // The finger that went down before the search is lifted during it. This completes a click on the
  // ranks button, which must not open a form now.
  platform::App::touch(1, platform::Finger::Up, ranks);
  run(1000);
  EXPECT_TRUE(rooms().matching.isSearching());
  EXPECT_EQ(Layers::of(Layer::Form)->numChildren(), 0);
  // A popup that is queued during the search has to wait. The log stays empty until the search is
  // over.
  core::FuncOrderManager::push([this](auto) { note("popup"); });
  run(1000);
  EXPECT_EQ(log, "");
  // The same button cancels the search, and this releases the queue.
  tap("BtnMatch");
  run(100);
  EXPECT_EQ(log, "popup ");
  Layers::empty(Layer::Base);
}

// Opponents can join and leave again before the match starts.
TEST_F(Lobby, ShowsTheLastOpponent) {
  open();
  run(400);
  tap("BtnMatch");
  run(100);
  // Announces a room with this opponent and returns the texts of the box, joined by spaces. Since
  // it collects every text field directly in the box, the test needn't know which one shows the
  // name.
  auto showOpponent = [this](const char* id, const char* name) {
    core::GlobalEventManager::dispatchEvent(
        Rooms::NOTIFY_ROOM_PLAYER_INFOS_CHANGED, roomInfo(0, 0, opponentData(id, name)));
    run(2000);
    auto* box = dynamic_cast<BoxPVPPlayer*>(find(stage, "opponent"));
    EXPECT_TRUE(box->isPlayerPrepared());
    EXPECT_FALSE(find(box, "WordPiPeiZhong")) << "the search is over";
    std::string texts;
    for (int i = 0; i < box->numChildren(); ++i)
      if (auto* text = dynamic_cast<platform::TextField*>(box->childAt(i))) texts += text->text() + " ";
    return texts;
  };
  EXPECT_NE(showOpponent("78", "Bert").find("Bert"), std::string::npos);
  EXPECT_NE(showOpponent("79", "Carl").find("Carl"), std::string::npos);
  EXPECT_NE(showOpponent("80", "🌸").find("80"), std::string::npos) << "the id replaces a name that can't be drawn";
  Value alone = roomInfo();
  // Keeps the player's own entry, as if the opponent had left the room. The box must go on showing
  // the last opponent as prepared.
  alone.set("Players", Value::list({alone["Players"].at(0)}));
  core::GlobalEventManager::dispatchEvent(Rooms::NOTIFY_ROOM_PLAYER_INFOS_CHANGED, alone);
  EXPECT_TRUE(dynamic_cast<BoxPVPPlayer*>(find(stage, "opponent"))->isPlayerPrepared());
  Layers::empty(Layer::Base);
}

// A match with a result costs one heart and is counted once, whatever else happens. The heart comes back if the match
// fails before the battle, or if a connection is lost.
TEST_F(Lobby, MatchCostsOneHeartAndCountsOnce) {
  // The steps are plain function pointers, so the lambdas below can't capture anything. They reach
  // the room manager through the static `rooms()`. The numbers are the changes that a case must
  // cause, not totals.
  struct Case {
    const char* what;
    std::vector<void (*)()> steps;
    int hearts, battles, score;
  };
  // The opponent is set first, as a real player. A second call during the same match must not take
  // another heart, as the case "paid twice" checks.
  auto takeHeart = [] {
    rooms().matching.setOpponent(Matching::OpponentKind::Player);
    rooms().matching.takeHeart();
  };
  // The reward becomes the change of the score: 15 for this win, and 5 for the defeat below. If
  // both verdicts arrive, the first one counts.
  auto win = [] { rooms().setBattleResult(roomInfo(0, 15)); };
  auto lose = [] { rooms().setBattleResult(roomInfo(1, 5)); };
  auto begin = [] { rooms().matching.startBattle(); };
  auto cancel = [] { rooms().matching.cancel(); };
  auto loseConnection = [] {
    rooms().matching.handleLostConnection(Matching::LostConnection::Own);
    rooms().matching.cancel();
  };
  // Throws away profile and rooms without ending the match, then opens the same profile again. A
  // heart that was paid stays paid, and a verdict that was already given stays counted.
  auto kill = [] {
    Player::destroy();
    Rooms::destroy();
    Player::open(0, "anna");
  };
  Versus::setPVPScoreLevel(20);  // so high that these matches lead to no new level, which could give hearts
  // For example, "left" pays a heart and begins the battle, so `cancel` no longer returns it: 1
  // heart, 0 battles, 0 points. Without `begin`, the same `cancel` gives the heart back. After a
  // verdict, a lost connection changes nothing.
  for (const Case& c : {
           Case{"won", {takeHeart, begin, win, cancel}, 1, 1, 15},
           Case{"two verdicts", {takeHeart, lose, win}, 1, 1, 5},
           Case{"paid twice", {takeHeart, takeHeart, win}, 1, 1, 15},
           Case{"canceled before the battle", {takeHeart, cancel}, 0, 0, 0},
           Case{"a connection is lost", {takeHeart, begin, loseConnection, cancel}, 0, 0, 0},
           Case{"left", {takeHeart, begin, cancel}, 1, 0, 0},
           Case{"won, and the opponent leaves", {takeHeart, begin, win, loseConnection}, 1, 1, 15},
           Case{"the program is killed", {takeHeart, kill}, 1, 0, 0},
           Case{"the program is killed after the verdict", {takeHeart, win, kill, cancel}, 1, 1, 15},
       }) {
    SCOPED_TRACE(c.what);
    // All cases share one profile, so the values before the steps are remembered and subtracted.
    int hearts = energy().getEnergyPoints(), battles = Versus::getPVPBattleCountTotal();
    int score = Versus::getPVPScoreTotal();
    auto& account = static_cast<Account&>(*Player::account());
    account.plays = 0;
    for (auto* step : c.steps) step();
    // The account must hear of a play exactly if the match counts.
    EXPECT_EQ(account.plays > 0, c.battles > 0);
    EXPECT_EQ(hearts - energy().getEnergyPoints(), c.hearts);
    EXPECT_EQ(Versus::getPVPBattleCountTotal() - battles, c.battles);
    EXPECT_EQ(Versus::getPVPScoreTotal() - score, c.score);
    // Closes a match that the steps have left open, so that the next case starts without one. The
    // heart added afterwards makes up for the one that a case may have cost.
    rooms().matching.cancel();
    energy().addEnergyPoints(1);
  }
}

// It can bring the player back to any number of hearts, but not to more than there were, or than the limit.
TEST_F(Lobby, HeartThatComesBackKeepsTheLimit) {
  // With 10 hearts and 1 gift, paying leads to 9 and the gift to 10, so the canceled match must
  // not add an eleventh. With 14 and no gift, 13 has to become 14 again.
  for (auto [before, gifts, after] : {std::array{6, 0, 6}, {10, 1, 10}, {14, 0, 14}, {14, 1, 14}}) {
    // Empties the store first, so that `before` is the exact number of hearts and not an addition
    // to the old ones.
    energy().reduceEnergyPoints(energy().getEnergyPoints());
    energy().addEnergyPoints(before, true);
    rooms().matching.setOpponent(Matching::OpponentKind::Player);
    rooms().matching.takeHeart();
    energy().addEnergyPoints(gifts, true);
    rooms().matching.cancel();
    EXPECT_EQ(energy().getEnergyPoints(), after);
  }
}

TEST_F(Lobby, PointsOfTheWeekStartAnew) {
  // In ms. A step of a full week leads into the next week, whatever day the test runs on.
  constexpr double kWeek = 7 * 24 * 60 * 60 * 1000.;
  rooms().setBattleResult(roomInfo(0, 15));
  // The first pass shows the 15 points of the result. Then the clock moves on, and the form that
  // is opened next must show 0.
  for (const char* points : {"15", "0"}) {
    open();
    run(400);
    EXPECT_EQ(textOf("week"), points);
    Layers::empty(Layer::Base);
    platform::Clock::step(kWeek);
  }
}

TEST_F(Lobby, RobotGetsAReadableName) {
  // Taken from the end: first the empty name, then the one that can't be drawn, and "Bert" as the
  // third and last. The robot has to ask again after each name it can't use.
  std::vector<std::string> names{"Bert", "🌸", ""};
  online::Client::getInstance().transport = [&](auto&, auto&, auto callback) {
    std::string reply = fmt::format(R"({{"result":"SUCCESS","account_info":{{"nickname":"{}"}}}})", names.back());
    // Removed before the callback, which may send the next request at once. That request would
    // otherwise get the same name again.
    names.pop_back();
    callback(online::xxteaEncode(reply));
  };
  auto& robot = PVPRobotManager::getInstance();
  robot.randomRobotNameFromServer();
  EXPECT_TRUE(robot.createRobotRoomInfo());
  // `false` asks for the opponent instead of the player.
  EXPECT_EQ(findContestant(rooms().battleResultRoomInfo, false)->nickName, "Bert");
}

// The description of an opponent comes from another device. Impossible values in it are replaced by defaults.
TEST_F(Lobby, InvalidDataOfAnOpponentIsReplaced) {
  // A text in place of a number, a negative number, one too large for an integer, a truth value, a
  // list and null. Each is put into all five fields at once.
  for (const Value& invalidValue :
       {Value("../../x"), Value(-1), Value(1e300), Value(true), Value::list({1}), Value()}) {
    Value opponent = opponentData("78", "Bert");
    for (const char* key :
         {"pvpCharacterShowID", "pvpSceneShowID", "pvpBaseShowID", "pvpScoreLevel", "pvpScoreTotalRank"})
      opponent.set(key, invalidValue);
    auto read = findContestant(roomInfo(0, 0, opponent), false);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->characterShow, 11100);
    EXPECT_EQ(read->sceneShow, 10000);
    EXPECT_EQ(read->baseShow, 12000);
    // No certain default is required for the level, but it must stay within 0 to 34.
    EXPECT_TRUE(read->level >= 0 && read->level < 35) << read->level;
  }
}

namespace {

// Plays whole matches against the robot, from the lobby to the battle and back.
struct RobotMatches : Battles {
  void SetUp() override {
    Battles::SetUp();
    // The base fixture has already set up a client and a profile. Both are replaced here, before
    // the menu opens the lobby with them.
    online::Client::destroy();
    online::Client::gameTransport() = [](auto&, auto&, auto callback) {
      callback(online::xxteaEncode(R"({"result":"SUCCESS","account_info":{"nickname":"Bert"}})"));
    };
    Player::destroy();
    Player::onlineUserData = base::make<Account>();
    Player::open(0, "anna");
    profile::Progress::openStage(1);
    Versus::setPVPScoreLevel(20);  // so high that a few matches lead to no new level, which could give hearts
    // The menu is an empty scene with the lobby in it. The detail of the request becomes the
    // status of the form, and the scene is reported as built after the form is in place.
    scenes::services().menu.make = [](const scenes::Menu& request, const auto& built) {
      auto menu = base::make<scenes::Scene>();
      menu->addChild(base::make<FormPVP>(request.detail));
      built();
      return menu;
    };
    // A real battle scene, which receives `built` itself and plays by the rules of the robot
    // match.
    scenes::services().battle(arena::Mode::Robot).make = [](const auto& request, const auto& built) {
      return base::make<battle::GemScene>(request, built, robotBehavior());
    };
    scenes::gotoHudMenuMain({.page = scenes::Page::Versus});
    until(&scenes::isInHudMenu);
  }
  void TearDown() override {
    Player::destroy();
    Player::onlineUserData = nullptr;
    Battles::TearDown();
  }
};

}  // namespace

// A match that the player leaves costs a heart, but doesn't count.
TEST_F(RobotMatches, CostOneHeartEach) {
  // Wins and losses are running totals over the cases, so their order matters: 0 and 0 after
  // leaving, 1 and 0 after the win, 1 and 1 after the defeat.
  struct Case {
    const char* what;
    void (*end)();
    int wins, losses;
  };
  for (const Case& c :
       {Case{"left", [] { scenes::gotoHudMenuMain({.page = scenes::Page::Versus}); }, 0, 0},
        Case{"won", [] { Battle::current()->judge->playerWin(); }, 1, 0},
        Case{"lost", [] { Battle::current()->judge->playerLoss(); }, 1, 1}}) {
    SCOPED_TRACE(c.what);
    const int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
    // The sum is 0 for "left" and 1 for "won", so the hand is shown both times: the match that was
    // left doesn't count as the first. For "lost" it is 2, and the hand is gone.
    EXPECT_EQ(bool(find(stage, "hand")), c.wins + c.losses < 2) << "only before the first match";
    tap("BtnMatch");
    // Stands for a form that opens just after the tap. The match must remove it.
    auto mail = base::make<platform::Container>();
    Layers::add(Layer::Form, mail);
    until("DialogCloud");
    EXPECT_TRUE(mail->disposed()) << "it would hide the greeting";
    EXPECT_FALSE(find(stage, "hand")) << "the button below it is disabled";
    // The battle may exist before its lane runs, so both are awaited.
    until([] { return Battle::current() && Battle::current()->runs(battle::Lane); });
    EXPECT_FALSE(find(stage, "BtnLevelPause"));
    until([] { return Battle::current()->lane->units(arena::Side::Left).size() > 1; });  // the robot's first soldier
    c.end();
    until(&scenes::isInHudMenu);
    EXPECT_EQ(hearts - profile::EnergyManager::getInstance().getEnergyPoints(), 1);
    EXPECT_EQ(Versus::getPVPWinCountTotal(), c.wins);
    EXPECT_EQ(Versus::getPVPLoseCountTotal(), c.losses);
    log.clear();
    // After the return to the lobby, queued popups must run again. A queue that is still blocked
    // by the match would leave the log empty.
    core::FuncOrderManager::push([this](auto) { note("popup"); });
    run(4000);
    EXPECT_EQ(log, "popup ");
  }
}
