#include "Account.h"
#include "Forms.h"
#include "engine/core/GameEnds.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/texts/Text.h"
#include "game/battle/GemScene.h"
#include "game/scenes/Services.h"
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

// Logs in this player and an opponent to the same service. Tests can break each of the two connections.
struct CurtainTest : Forms {
  struct LoggedInAccount : Account {
    std::string userID() const override { return std::to_string(online::Client::getInstance().accountID()); }
  };
  using Connection = service::Connection;

  void SetUp() override {
    Forms::SetUp();
    install();
    service = std::make_unique<service::Service>(service::Service::Options{.data = folder / "service.db"});
    online::Client::destroy();
    online::Client::gameTransport() = [this](const auto&... request) { connection.ask(*service, request...); };
    opponent =
        base::make<online::Client>([this](const auto&... request) { opponentsConnection.ask(*service, request...); });
    opponentsRooms = base::make<versus::Client>(opponent);
    online::Client::getInstance().registerAccount("anna", "secret", "", "", "", {});
    opponent->registerAccount("bert", "secret", "", "", "", {});
    for (int i = 0; i < 50 && !(opponent->isLogin() && online::Client::getInstance().isLogin()); ++i) run(100);
    Player::onlineUserData = base::make<LoggedInAccount>();
    Player::open(0, "anna");
    scenes::services().battle(arena::Mode::Online) = {
        .make =
            [](const auto&, const auto& built) {
              built();
              return base::make<scenes::Scene>();
            },
        .opensCurtain = false};
  }
  void TearDown() override {
    forms::FormConfirm::removeAllForm();
    opponentsRooms->clear();
    core::gameEnds().send();
    core::endGame();
    scenes::services() = {};
    Player::destroy();
    Player::onlineUserData = nullptr;
    opponentsRooms = nullptr;
    opponent = nullptr;
    online::Client::destroy();
    online::Client::gameTransport() = nullptr;
    service = nullptr;
    Forms::TearDown();
  }

  static Rooms& rooms() { return Rooms::getInstance(); }
  // Brings both players into one room, where this player pays a heart for the match.
  base::Ref<RoomSearch> joinBoth() {
    auto search = rooms().startJoinOrCreateVersusRoom([] {});
    run(500);
    opponentsRooms->joinRoom(scope, rooms().client->roomID(), newPVPPlayerData(), [](auto&) {});
    run(500);
    EXPECT_TRUE(rooms().matching.setOpponent(Matching::OpponentKind::Player));
    EXPECT_TRUE(rooms().matching.takeHeart());
    return search;
  }

  static std::string shownMessage() {
    auto* box = dynamic_cast<platform::Container*>(forms::Layers::of(forms::Layer::Confirm)->childByName("confirm"));
    for (int i = 0; box && i < box->numChildren(); ++i)
      if (auto* field = dynamic_cast<platform::TextField*>(box->childAt(i))) return field->text();
    return "";
  }

  // After two failed matches, the service keeps the players apart for up to ten minutes.
  void waitUntilTheyCanMeet() {
    run(12000);
    platform::Clock::step(10 * 60 * 1000);
    run(1000);
  }

  std::unique_ptr<service::Service> service;
  Connection connection, opponentsConnection;
  base::Ref<online::Client> opponent;
  base::Ref<versus::Client> opponentsRooms;
  base::Scope scope;
};

TEST_F(CurtainTest, OpensForBothOrReportsWhoIsMissing) {
  using Lost = Matching::LostConnection;
  struct Case {
    const char* what;
    void (*disturb)(CurtainTest& test);
    double timeLimitMs;  // ms until the curtain has to be open
    Lost missing;        // the player who is missing then
  };
  for (const Case& c : {
           Case{
               "the opponent leaves", [](CurtainTest& test) { test.opponentsRooms->disconnect(); }, 1000,
               Lost::Opponent},
           Case{
               "the opponent is offline", [](CurtainTest& test) { test.opponentsConnection.state = Connection::Cut; },
               16000, Lost::Opponent},
           Case{
               "this player is offline", [](CurtainTest& test) { test.connection.state = Connection::Cut; }, 19000,
               Lost::Own},
           Case{"the opponent never gets ready", [](CurtainTest&) {}, 21000, Lost::Opponent},
           Case{
               "the opponent is slow, but gets ready",
               [](CurtainTest& test) {
                 test.run(14000);
                 test.opponentsRooms->send("NTF_CLIENT_BATTLE_SCENE_OK", base::Value::list({""}));
               },
               15000, Lost::None},
       }) {
    SCOPED_TRACE(c.what);
    int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
    auto search = joinBoth();
    scenes::enterGemSceneAction({.mode = arena::Mode::Online}, {.built = [] { rooms().awaitOpponent(); }});
    run(3000);
    EXPECT_TRUE(forms::SceneTransForm::isUp());
    c.disturb(*this);
    run(c.timeLimitMs);
    EXPECT_FALSE(forms::SceneTransForm::isUp());
    EXPECT_EQ(rooms().matching.lostConnection(), c.missing);
    const bool isPlayed = c.missing == Lost::None;
    EXPECT_EQ(rooms().remindPlayerWhenOpponentDisconnected([this] { note("message"); }), !isPlayed);
    EXPECT_EQ(log, isPlayed ? "" : "message ");
    if (!isPlayed)
      EXPECT_EQ(
          shownMessage(), c.missing == Lost::Own ? Text::TEXT_PVP_MATCHING_SELF_DISCONNECT
                                                 : Text::TEXT_PVP_MATCHING_OPPENENT_DISCONNECT);
    EXPECT_EQ(rooms().client->isConnected(), isPlayed);
    EXPECT_EQ(hearts - profile::EnergyManager::getInstance().getEnergyPoints(), isPlayed);
    log.clear();
    connection.state = opponentsConnection.state = Connection::Whole;
    forms::FormConfirm::removeAllForm();
    search->stop();
    opponentsRooms->disconnect();
    rooms().matching.cancel();
    waitUntilTheyCanMeet();
  }
}

// While the player was offline, the service may have removed them from the room, so the search starts again.
TEST_F(CurtainTest, SearchRestartsAfterALostConnection) {
  rooms().matching.search(rooms().startJoinOrCreateVersusRoom([] {}));
  run(500);
  connection.state = Connection::Cut;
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
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts - 1);
  lobby->leaving();
  run(100);
  EXPECT_EQ(log, "left ");
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts);
  lobby->dispose();
  opponentsRooms->disconnect();
  waitUntilTheyCanMeet();

  auto search = joinBoth();
  battle::BattleBehavior behavior = versusBehavior();
  behavior.prepare = [](auto&, auto&, auto) {};
  auto battle = base::make<battle::GemScene>(scenes::Battle(), [] {}, behavior);
  battle->leaving();
  run(100);
  EXPECT_EQ(log, "left left ");
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts);
  battle->dispose();
}
