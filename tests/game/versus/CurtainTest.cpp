/*
 * Plays online matches between two accounts on one simulated service, and checks what the player
 * sees and pays when somebody drops out. This player uses the game's own client and rooms, while
 * the opponent is only a second pair of clients that the tests move by hand. Each side has its own
 * `Connection`, so either can be cut alone. A match needs both players in one room before the
 * battle scene is entered. After a failed match, both must leave and wait before they can meet
 * again.
 */
#include "Account.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/texts/Text.h"
#include "game/battle/Battles.h"
#include "game/versus/Contestant.h"
#include "game/versus/FormPVP.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "game/versus/VersusBehavior.h"
#include "platform/display/TextField.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Versus.h"
#include "service/Connection.h"

using namespace versus;
using profile::Player;
using texts::Text;
using Rooms = PVPRoomConnectionManager;

namespace {

// Logs in this player and an opponent to the same service. Tests can break each of the two connections.
struct CurtainTest : Battles {
  // Takes the id from the client, so the profile and the service mean the same player.
  struct LoggedInAccount : Account {
    std::string userID() const override { return std::to_string(online::Client::getInstance().accountID()); }
  };
  using Connection = service::Connection;

  void SetUp() override {
    Battles::SetUp();
    service = std::make_unique<service::Service>(service::Service::Options{.data = folder / "service.db"});
    // The old client goes before the transport is replaced, so that the game talks to the service
    // of this test. The transport reads `connection` at each request, so a test can break it at
    // any time.
    online::Client::destroy();
    online::Client::gameTransport() = [this](const auto&... request) { connection.ask(*service, request...); };
    opponent =
        base::make<online::Client>([this](const auto&... request) { opponentsConnection.ask(*service, request...); });
    opponentsRooms = base::make<versus::Client>(opponent);
    online::Client::getInstance().registerAccount("anna", "secret", "", "", "", {});
    opponent->registerAccount("bert", "secret", "", "", "", {});
    // Both logins must be complete before the profile opens, because the account id comes from the
    // client.
    until([&] { return opponent->isLogin() && online::Client::getInstance().isLogin(); });
    Player::destroy();
    Player::onlineUserData = base::make<LoggedInAccount>();
    Player::open(0, "anna");
    // An empty scene that reports at once that it is built replaces the menu, so leaving a battle
    // is quick.
    scenes::services().menu.make = [](const auto&, const auto& built) {
      built();
      return base::make<scenes::Scene>();
    };
    scenes::services().battle(arena::Mode::Online) = {
        .make = [](const auto& request,
                   const auto& built) { return base::make<battle::GemScene>(request, built, versusBehavior()); },
        .opensCurtain = false};
  }
  void TearDown() override {
    forms::FormConfirm::removeAllForm();
    opponentsRooms->clear();
    Battles::TearDown();
    // The clients must go before the service, because their transports dereference `service` for
    // each request.
    Player::onlineUserData = nullptr;
    opponentsRooms = nullptr;
    opponent = nullptr;
    online::Client::destroy();
    online::Client::gameTransport() = nullptr;
    service = nullptr;
  }

  static Rooms& rooms() { return Rooms::getInstance(); }
  // Brings both players into one room, where this player pays a heart for the match.
  base::Ref<RoomSearch> joinBoth() {
    // The opponent can join only when the room has an id, hence the pause before `joinRoom`. The
    // caller has to keep the returned search and stop it after the match.
    auto search = rooms().startJoinOrCreateVersusRoom([] {});
    run(500);
    opponentsRooms->joinRoom(scope, rooms().client->roomID(), newPVPPlayerData(), [](auto&) {});
    run(500);
    EXPECT_TRUE(rooms().matching.setOpponent(Matching::OpponentKind::Player));
    EXPECT_TRUE(rooms().matching.takeHeart());
    return search;
  }
  void getOpponentReady() const { opponentsRooms->send("NTF_CLIENT_BATTLE_SCENE_OK", base::Value::list({""})); }

  // Returns the first text in the confirm box, or "" if no box is open. The empty text matches
  // `none`, which stands for an undisturbed match.
  static std::string shownMessage() {
    auto* box = dynamic_cast<platform::Container*>(forms::Layers::of(forms::Layer::Confirm)->childByName("confirm"));
    for (int i = 0; box && i < box->numChildren(); ++i)
      if (auto* field = dynamic_cast<platform::TextField*>(box->childAt(i))) return field->text();
    return "";
  }

  // After two failed matches, the service keeps the players apart for up to ten minutes.
  void waitUntilTheyCanMeet() {
    run(12000);
    // Moves the clock by 600000 ms without running the frames in between.
    platform::Clock::step(10 * 60 * 1000);
    run(1000);
  }

  std::unique_ptr<service::Service> service;
  Connection connection, opponentsConnection;
  base::Ref<online::Client> opponent;
  base::Ref<versus::Client> opponentsRooms;
};

}  // namespace

TEST_F(CurtainTest, PlayersFightUnlessOneIsMissing) {
  // `Case` holds its message by reference, so the empty text needs a variable that lives as long
  // as the cases. A temporary string would be gone before it is compared.
  const std::string none, &own = Text::TEXT_PVP_MATCHING_SELF_DISCONNECT,
                          &opponents = Text::TEXT_PVP_MATCHING_OPPENENT_DISCONNECT;
  struct Case {
    const char* what;
    std::function<void()> disturb;  // called while this player waits behind the curtain
    double timeLimitMs;             // ms until the battle runs, or a message says who is missing
    const std::string& message;
  };
  for (const Case& c : {
           Case{"the opponent leaves", [&] { opponentsRooms->disconnect(); }, 1000, opponents},
           Case{"the opponent is offline", [&] { opponentsConnection.state = Connection::Cut; }, 16000, opponents},
           Case{"this player is offline", [&] { connection.state = Connection::Cut; }, 19000, own},
           Case{"the opponent never gets ready", [] {}, 21000, opponents},
           Case{
               "the opponent leaves during the battle",
               [&] {
                 getOpponentReady();
                 // Gives the battle time to begin, so that the loss happens during play and not
                 // behind the curtain.
                 run(3000);
                 opponentsRooms->disconnect();
               },
               1000, opponents},
           Case{
               "this player goes offline during the battle",
               [&] {
                 getOpponentReady();
                 run(3000);
                 connection.state = Connection::Cut;
               },
               19000, own},
           Case{
               "the opponent is slow, but gets ready",
               [&] {
                 // Waits 14 s, which is still less than the 21 s after which an opponent who never
                 // gets ready is given up.
                 run(14000);
                 getOpponentReady();
               },
               15000, none},
       }) {
    SCOPED_TRACE(c.what);
    constexpr double kCurtainMs = 2500;
    // Must be read before `joinBoth`, which takes a heart.
    const int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
    auto search = joinBoth();
    bool isReady = false;
    auto built = [&] {
      isReady = true;
      // Waiting for the opponent may begin only when the scene has been built.
      rooms().awaitOpponent();
    };
    scenes::enterGemSceneAction(
        {.stage = FormPVP::PVP_SCENE_STAGE_INDEX, .mode = arena::Mode::Online}, {.built = built});
    until([&] { return isReady; });
    run(kCurtainMs);
    EXPECT_TRUE(forms::SceneTransForm::isUp());
    c.disturb();
    // The curtain needs its own time to open after the battle starts or the message appears, so it
    // is added to the limit.
    run(c.timeLimitMs + kCurtainMs);
    EXPECT_FALSE(forms::SceneTransForm::isUp());
    EXPECT_EQ(shownMessage(), c.message);
    const bool isPlayed = c.message.empty();
    EXPECT_EQ(Battle::current()->runs(battle::Lane), isPlayed);
    EXPECT_EQ(rooms().client->isConnected(), isPlayed);
    if (isPlayed) {
      EXPECT_FALSE(find(stage, "BtnLevelPause"));
      Battle::current()->sendTroops({1});
      until([] { return Battle::current()->lane->units(arena::Side::Right).size() > 1; });  // confirmed by the room
    }
    // Both connections must work again before the players leave, or the service wouldn't hear of
    // it and the next case would start with an old room.
    connection.state = opponentsConnection.state = Connection::Whole;
    forms::FormConfirm::removeAllForm();
    search->stop();
    opponentsRooms->disconnect();
    scenes::gotoHudMenuMain({});
    run(2000);
    // `isPlayed` counts as 1 or 0: a match that was played costs one heart, and after any other
    // case the heart must be back.
    EXPECT_EQ(hearts - profile::EnergyManager::getInstance().getEnergyPoints(), isPlayed);
    waitUntilTheyCanMeet();
  }
}

// While the player was offline, the service may have removed them from the room, so the search starts again.
TEST_F(CurtainTest, SearchRestartsAfterALostConnection) {
  rooms().matching.search(rooms().startJoinOrCreateVersusRoom([] {}));
  run(500);
  connection.state = Connection::Cut;
  // Nothing restarts the search by hand. After the connection is back, the game has to join again
  // by itself within the 2 s below.
  run(22000);  // the game notices the loss after up to 21 s
  EXPECT_FALSE(rooms().client->isConnected());
  connection.state = Connection::Whole;
  run(2000);
  EXPECT_TRUE(rooms().client->isConnected());
  rooms().matching.cancel();
}

// A game that closes leaves the room first, so the opponent doesn't wait until the service notices it. Until the battle
// has begun, the player gets the heart back before the profile is saved.
TEST_F(CurtainTest, ClosingTheGameFreesTheOpponent) {
  int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
  opponentsRooms->addNotifyListener("NTF_USER_LEFT", {scope, [this] { note("left"); }});
  auto lobby = base::make<FormPVP>();
  forms::Layers::add(forms::Layer::Base, lobby);
  run(400);
  tap("BtnMatch");
  run(500);
  opponentsRooms->joinRoom(scope, rooms().client->roomID(), newPVPPlayerData(), [](auto&) {});
  run(3000);
  // The opponent has joined, so the match has taken its heart, although no battle has begun.
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts - 1);
  // The effects are checked before `dispose`, since it is `leaving` that must tell the opponent
  // and return the heart.
  lobby->leaving();
  run(100);
  EXPECT_EQ(log, "left ");
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts);
  lobby->dispose();
  opponentsRooms->disconnect();
  waitUntilTheyCanMeet();

  // The same must hold for a player who is already in the battle scene. Here `prepare` does
  // nothing, so the battle can't begin and the heart still has to come back.
  auto search = joinBoth();
  battle::BattleBehavior behavior = versusBehavior();
  behavior.prepare = [](auto&, auto&, auto) {};
  auto battle = base::make<battle::GemScene>(scenes::Battle(), [] {}, behavior);
  battle->leaving();
  run(100);
  // The log keeps the entry of the first part, so the second "left" is the new one.
  EXPECT_EQ(log, "left left ");
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts);
  battle->dispose();
}
