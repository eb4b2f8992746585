#include "Account.h"
#include "Forms.h"
#include "engine/core/GameEnds.h"
#include "engine/forms/FormConfirm.h"
#include "game/battle/GemScene.h"
#include "game/versus/Contestant.h"
#include "game/versus/FormPVP.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "game/versus/VersusLook.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Versus.h"
#include "service/Connection.h"

using namespace versus;
using profile::Player;
using Rooms = PVPRoomConnectionManager;
using Status = PVPMatchingStatus;

// This player and an opponent, who use the same service. Tests can break each of the two connections.
struct Curtain : Forms {
  struct SignedIn : Account {
    std::string userID() const override { return std::to_string(online::Client::getInstance().accountID()); }
  };
  using Way = service::Connection;

  void SetUp() override {
    Forms::SetUp();
    install();
    service = std::make_unique<service::Service>(service::Service::Options{.data = folder / "service.db"});
    online::Client::destroy();
    online::Client::gameTransport() = [this](const auto&... request) { line.ask(*service, request...); };
    rival = base::make<online::Client>([this](const auto&... request) { rivalsLine.ask(*service, request...); });
    rivalsRooms = base::make<versus::Client>(rival);
    online::Client::getInstance().registerAccount("anna", "secret", "", "", "", {});
    rival->registerAccount("bert", "secret", "", "", "", {});
    for (int i = 0; i < 50 && !(rival->isLogin() && online::Client::getInstance().isLogin()); ++i) run(100);
    Player::open();
    Player::onlineUserData = base::make<SignedIn>();
    Player::isOnlineUser = true;
  }
  void TearDown() override {
    forms::FormConfirm::removeAllForm();
    rivalsRooms->clear();
    core::endGame();
    Player::destroy();
    Player::onlineUserData = nullptr;
    Player::isOnlineUser = false;
    rivalsRooms = nullptr;
    rival = nullptr;
    online::Client::destroy();
    online::Client::gameTransport() = nullptr;
    service = nullptr;
    Forms::TearDown();
  }

  static Rooms& rooms() { return Rooms::getInstance(); }
  // Brings both players into one room, and takes this player's heart.
  base::Ref<RoomSearch> meet() {
    auto search = rooms().startJoinOrCreateVersusRoom([] {});
    run(500);
    rivalsRooms->joinRoom(scope, rooms().client->roomID(), newPVPPlayerData(), [](auto&) {});
    run(500);
    EXPECT_TRUE(rooms().matching.meet(Matching::Rival::Player, true));
    EXPECT_TRUE(rooms().matching.pay());
    return search;
  }

  // After failed matches, the service keeps two players apart for ten minutes.
  void waitUntilTheyMayMeet() {
    run(12000);
    platform::Clock::step(10 * 60 * 1000);
    run(1000);
  }

  std::unique_ptr<service::Service> service;
  Way line, rivalsLine;
  base::Ref<online::Client> rival;
  base::Ref<versus::Client> rivalsRooms;
  base::Scope scope;
};

TEST_F(Curtain, RisesForBothOrTellsWhoIsMissing) {
  struct Case {
    const char* what;
    void (*happens)(Curtain& test);
    double within;  // ms until the curtain has to be open
    bool isFight;
  };
  for (const Case& c : {
           Case{
               "both are ready",
               [](Curtain& test) { test.rivalsRooms->send("NTF_CLIENT_BATTLE_SCENE_OK", base::Value::list({""})); },
               1000, true},
           Case{"the opponent leaves", [](Curtain& test) { test.rivalsRooms->disconnect(); }, 1000, false},
           Case{"the opponent is offline", [](Curtain& test) { test.rivalsLine.state = Way::Cut; }, 16000, false},
           Case{"this player is offline", [](Curtain& test) { test.line.state = Way::Cut; }, 19000, false},
           Case{"the opponent never gets ready", [](Curtain&) {}, 21000, false},
       }) {
    SCOPED_TRACE(c.what);
    int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
    auto search = meet();
    rooms().awaitOpponent();
    run(100);
    EXPECT_NE(rooms().matching.status(), Status::STATUS_BATTLE_START);
    c.happens(*this);
    run(c.within);
    EXPECT_EQ(rooms().matching.status(), Status::STATUS_BATTLE_START);
    EXPECT_EQ(rooms().remindPlayerWhenOpponentDisconnected([this] { note("told"); }), !c.isFight);
    EXPECT_EQ(log, c.isFight ? "" : "told ");
    EXPECT_EQ(rooms().client->isConnected(), c.isFight);
    EXPECT_EQ(hearts - profile::EnergyManager::getInstance().getEnergyPoints(), c.isFight);
    log.clear();
    line.state = rivalsLine.state = Way::Whole;
    forms::FormConfirm::removeAllForm();
    search->stop();
    rivalsRooms->disconnect();
    rooms().forgetMatch();
    waitUntilTheyMayMeet();
  }
}

// While the player was offline, the service may have dropped the seat, so the search starts again.
TEST_F(Curtain, WhoStillSearchesBeginsAnew) {
  rooms().matching.search(rooms().startJoinOrCreateVersusRoom([] {}));
  run(500);
  line.state = Way::Cut;
  run(22000);  // the game notices the loss after up to 21 s
  EXPECT_FALSE(rooms().client->isConnected());
  line.state = Way::Whole;
  run(2000);
  EXPECT_TRUE(rooms().client->isConnected());
  rooms().forgetMatch();
}

// If the player closes the game, the opponent is told immediately, instead of waiting ten seconds. The heart is given
// back in time to be saved.
TEST_F(Curtain, WhoEndsTheProgramLetsTheOtherGo) {
  int hearts = profile::EnergyManager::getInstance().getEnergyPoints();
  rivalsRooms->addNotifyListener("NTF_USER_LEFT", {scope, [this] { note("left"); }});
  auto lobby = base::make<FormPVP>();
  forms::Layers::add(forms::Layer::Base, lobby);
  run(400);
  tap("BtnMatch");
  run(500);
  rivalsRooms->joinRoom(scope, rooms().client->roomID(), newPVPPlayerData(), [](auto&) {});
  run(3000);
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts - 1);
  lobby->leaving();
  run(100);
  EXPECT_EQ(log, "left ");
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts);
  lobby->dispose();
  rivalsRooms->disconnect();
  waitUntilTheyMayMeet();

  auto search = meet();
  battle::BattleLook look = versusLook();
  look.prepare = [](auto&, auto&, auto) {};
  auto battle = base::make<battle::GemScene>(scenes::Battle(), [] {}, look);
  battle->leaving();
  run(100);
  EXPECT_EQ(log, "left left ");
  EXPECT_EQ(profile::EnergyManager::getInstance().getEnergyPoints(), hearts);
  battle->dispose();
}
