#include "engine/core/FuncOrderManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Layers.h"
#include "engine/forms/LoadingAction.h"
#include "game/OnlineGame.h"
#include "game/accounts/FormOnlineLogin.h"
#include "game/accounts/FormSetting.h"
#include "game/rewards/FormSignIn.h"
#include "platform/input/Keys.h"
#include "platform/input/TextInput.h"

using namespace online;

struct LoginTest : OnlineGame {};

TEST_F(LoginTest, EachStepMayLoseItsLine) {
  using enum Connection::State;
  EXPECT_EQ(login(LoginRequest::New), 1);
  EXPECT_TRUE(logout());
  struct Case {
    const char* what;
    std::deque<Connection::State> next;
    Connection::State then;
    bool in;
    int counted = 1;  // how many logins the service has counted when the player is in
  };
  const Case cases[] = {
      {"a good connection", {}, Whole, true},
      {"the login request is lost", {Cut, Cut}, Whole, true},
      {"the answer to the login is lost", {Deaf, Deaf, Deaf, Deaf, Deaf}, Whole, true},
      {"offline", {}, Cut, false},
      {"no answers", {}, Deaf, false},
      {"the request for the profile is lost", {Whole, Cut}, Whole, true},
      {"the profile is lost", {Whole, Deaf, Deaf}, Whole, true},
      {"offline after the login", {Whole}, Cut, false, 2},
      {"no answers after the login", {Whole}, Deaf, false, 2}};
  int before = 1;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    connection = {c.then, c.next};
    int signIns = login();
    EXPECT_EQ(signIns > 0, c.in);
    connection = {};
    if (!signIns) signIns = login();  // the same name and password work immediately
    EXPECT_EQ(signIns, before + c.counted);
    before = signIns;
    connection = {Cut};
    EXPECT_FALSE(logout());
    connection = {};
    EXPECT_TRUE(logout());
  }
}

TEST_F(LoginTest, ALostSessionLeadsToTheTitleAndBack) {
  login(LoginRequest::New);
  for (bool elsewhere : {false, true}) {
    SCOPED_TRACE(elsewhere);
    play();
    Player::setGold(50);
    turn(100);
    base::Scope scope;
    auto tablet = base::make<Client>(Client::gameTransport());
    if (elsewhere) {
      auto signedIn = [&](int, const base::Value& reply) {
        tablet->setWord(reply["game_info"]["login_words"].at(1).text());
      };
      tablet->login("anna", "secret", {scope, signedIn});
      turn(50);
      tablet->saveData(100, "70", {});
    } else {
      Client::getInstance().requestConfig(5, 5, 1000);  // by default, failed requests never end the session
      connection = {Connection::Cut};
    }
    Player::setGold(60);
    turn(500);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 1);
    EXPECT_EQ(std::exchange(interruptions, 0), 1);
    connection = {};
    asked.clear();
    platform::Keys::press({platform::key::kBack});
    platform::Keys::release(platform::key::kBack);
    ASSERT_TRUE(titleIn("en"));
    turn(200);
    EXPECT_FALSE(Player::onlineUserData);
    // There is no automatic login, or two devices would log each other out in turn.
    EXPECT_EQ(asked.find("login"), asked.npos) << asked;
    EXPECT_GT(login(), 1);
    play();
    EXPECT_EQ(Player::gold(), elsewhere ? 70 : 60);
    turn(200);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), int(elsewhere)) << "the player is told if changes were lost";
    scenes::exitGameView();
    ASSERT_TRUE(titleIn("en"));
  }
}

TEST_F(LoginTest, NobodyIsLoggedOutBeforeAllIsUp) {
  login(LoginRequest::New);
  play();
  turn(200);
  Player::setGold(90);
  connection = {Connection::Whole, {Connection::Cut}};
  EXPECT_FALSE(logout());
  EXPECT_TRUE(logout());
}

// The message only opens when the player can close it. While a versus match shows its result, the stage blocks input.
TEST_F(LoginTest, WhoIsThrownOutIsAskedOnceHeCanAnswer) {
  login(LoginRequest::New);
  play();
  turn(200);
  platform::Stage::current()->setInput(false);
  Client::getInstance().loggedOut().send(true);
  turn(100);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 0);
  platform::Stage::current()->setInput(true);
  turn(10);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 1);
}

// The password of a device account is generated, so the player can't type it. The next start logs in automatically,
// unless the player has asked to log out. If the logout failed and the player has played on, it logs in, too.
TEST_F(LoginTest, WhoCameByThisDeviceComesBackByItself) {
  Login::loginByDevice("", [](int) {});
  turn(100);
  ASSERT_TRUE(Player::onlineUserData);
  std::string name = Player::onlineUserData->accountName();
  enum { Stays, PlaysOn, Leaves };
  for (auto then : {Stays, PlaysOn, Leaves}) {
    SCOPED_TRACE(then);
    if (then != Stays) {
      connection = {Connection::Cut};  // the player asks to log out, but that fails
      EXPECT_FALSE(logout());
      if (then == PlaysOn) play();
      connection = {};
    }
    platform::App::close();
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
    ASSERT_TRUE(start());
    turn(100);
    ASSERT_EQ(bool(Player::onlineUserData), then != Leaves);
    if (then != Leaves) EXPECT_EQ(Player::onlineUserData->accountName(), name);
  }
}

// If the form has a field for an invite code, its content counts, otherwise the code with which the game was started.
// Only a wrong code in the field is rejected, since the player can correct that.
TEST_F(LoginTest, AnInviteCodeCountsWhicheverButtonLeadsIn) {
  using accounts::FormOnlineLogin;
  const std::string friends = "a friend's", nobodys = "nobodys";
  struct Case {
    std::string startedWith;
    std::vector<std::string> typed;  // the codes that are typed, one per attempt; empty: the form isn't open
    bool isInvited;
  };
  for (const Case& c :
       {Case{friends, {}, true}, Case{nobodys, {}, false}, Case{nobodys, {nobodys, friends}, true},
        Case{friends, {nobodys, ""}, false}}) {
    SCOPED_TRACE(c.startedWith + std::to_string(c.typed.size()));
    service = std::make_unique<service::Service>(service::Service::Options{.tables = tables()});
    std::string code;
    auto carl = base::make<Client>(Client::gameTransport());
    auto registered = [&](int, const base::Value& reply) { code = reply["account_info"]["invite_code"].text(); };
    carl->registerAccount("carl", "secret", "", "", "", {base::Scope::program(), registered});
    turn(50);
    auto comes = [&] {
      Login::loginByDevice(c.startedWith == friends ? code : c.startedWith, [](int) {});
      turn(100);
      return bool(Player::onlineUserData);
    };
    if (c.typed.empty()) EXPECT_TRUE(comes());
    if (!c.typed.empty()) FormOnlineLogin::show(FormOnlineLogin::Register);
    turn(100);
    for (const std::string& typed : c.typed) {
      auto* field = platform::NativeStage::overlay()->childByName("InviteCode");
      dynamic_cast<platform::TextInput&>(*field).setText(typed == friends ? code : typed);
      EXPECT_EQ(comes(), typed != nobodys);
    }
    bool isInvited = false;
    auto told = [&](int, const base::Value& reply) { isInvited = reply["regist_awards"].integer() > 0; };
    Client::getInstance().getInviteAwardsInfo({base::Scope::program(), told});
    turn(50);
    EXPECT_EQ(isInvited, c.isInvited);
    if (auto* form = FormOnlineLogin::getExistInstance()) form->dispose();
    EXPECT_TRUE(logout());
  }
}

// The form clears a wrong password, but keeps the password if the service can't be reached. While the game is busy, the
// key does nothing.
TEST_F(LoginTest, EnterSendsTheForm) {
  using enum Connection::State;
  login(LoginRequest::New);
  EXPECT_TRUE(logout());
  accounts::FormOnlineLogin::show();
  turn(100);
  auto typed = [](const char* name) -> platform::TextInput& {
    return dynamic_cast<platform::TextInput&>(*platform::NativeStage::overlay()->childByName(name));
  };
  auto enterKey = [&] {
    asked.clear();
    platform::Keys::press({platform::key::kEnter});
    platform::Keys::release(platform::key::kEnter);
    turn(500);
    return asked.find("login") != asked.npos;
  };
  typed("userName").setText("anna");
  typed("password").setText("wrong");
  auto wait = forms::LoadingAction::start();
  EXPECT_FALSE(enterKey());
  wait.end();
  for (auto state : {Cut, Whole}) {
    connection = {state};
    EXPECT_TRUE(enterKey());
    EXPECT_EQ(typed("password").text(), state == Cut ? "wrong" : "");
  }
}

TEST_F(LoginTest, AGuestLeavesTheAccountBesideHimSignedIn) {
  using accounts::FormSetting;
  login(LoginRequest::New);
  play(true);
  FormSetting::show(FormSetting::Menu);
  turn(100);
  auto* title = FormSetting::getExistInstance()->childByName("title");
  ASSERT_TRUE(title);
  tap(*title);
  ASSERT_TRUE(titleIn("en"));
  turn(100);
  EXPECT_TRUE(Player::onlineUserData && Client::getInstance().isLogin());
}

// The game remembers the password until the player asks to log out, or the service refuses it. It is never sent to
// another service. Without a password, the next start opens the login form, unless the player is already opening
// something else. If a logout has failed and the player has played on, the password is remembered again.
TEST_F(LoginTest, WhoHasTypedHisPasswordNeedNotTypeItAgain) {
  enum { Stays, Changes, Moves, Leaves, Hurries, LeavesUnheard, PlaysOn };
  login(LoginRequest::New);
  for (auto then : {Stays, Changes, Moves, Leaves, Hurries, LeavesUnheard, PlaysOn}) {
    SCOPED_TRACE(then);
    const std::string service = config::ConfigDynamic::GAME_SERVICE_URL;
    if (then == Changes) Player::setLocalLastOnlineUserPassword(service + " older");
    if (then == Moves) Player::setLocalLastOnlineUserPassword("https://velbrook.example secret");
    if (then >= LeavesUnheard) connection = {Connection::Cut};
    if (then >= Leaves) EXPECT_EQ(logout(), then < LeavesUnheard);
    if (then == PlaysOn) play();
    connection = {};
    asked.clear();
    platform::App::close();
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
    ASSERT_TRUE(start());
    int forms = 0;
    scenes::services().openLogin = [&](int) { ++forms; };
    auto wait = then == Hurries ? forms::LoadingAction::start() : forms::LoadingAction();
    turn(500);
    wait.end();
    bool isKnown = then == Stays || then == PlaysOn;
    EXPECT_EQ(bool(Player::onlineUserData), isKnown);
    EXPECT_EQ(forms, !isKnown && then != Hurries);
    EXPECT_EQ(Login::keptPassword(), isKnown ? "secret" : "");
    if (then == Moves) EXPECT_EQ(asked.find("login"), asked.npos) << asked;
    if (!isKnown) login();
  }
  // The name "all" can't be registered, and "bee" doesn't exist. Neither error means that anna's password is wrong.
  for (auto [kind, name] : {std::pair(LoginRequest::New, "all"), std::pair(LoginRequest::Known, "bee")}) {
    Login::login({.kind = kind, .name = name, .password = "secret"}, [](int) {});
    turn(100);
    EXPECT_EQ(Login::keptPassword(), "secret") << name;
  }
}

// Before it exits, the program uploads all changes that the service doesn't have yet.
TEST_F(LoginTest, TheProgramEndsWithEverythingSaved) {
  login(LoginRequest::New);
  play();
  turn(200);
  Player::setGold(90);
  asked.clear();
  platform::App::exit();
  EXPECT_FALSE(platform::App::exiting());
  turn(10);
  EXPECT_TRUE(platform::App::exiting());
  EXPECT_NE(asked.find("/storage/save"), asked.npos);
}

// If the connection fails while the menu opens, the calendar is shown the next time.
TEST_F(LoginTest, TheCalendarComesOnceTheLineIsBack) {
  constexpr double kDay = 24 * 60 * 60 * 1000;
  platform::Clock::step(kDay);  // earlier tests may have shown the calendar of the first day
  auto hold = core::FuncOrderManager::hold();
  login(LoginRequest::New);
  connection = {Connection::Cut};
  play();
  turn(1000);
  int waiting = core::FuncOrderManager::length();
  connection = {};
  rewards::FormSignIn::remind(false);
  turn(100);
  EXPECT_EQ(core::FuncOrderManager::length(), waiting + 1);
}

// The game itself closes the calendar, for example, if it finds a versus match. Then the player sees it again later.
TEST_F(LoginTest, ACalendarThatWasTakenAwayComesAgain) {
  auto comes = [this] {
    auto* forms = forms::Layers::of(forms::Layer::Form);
    for (int i = 0; i < 500 && !forms->childByName("FormSignIn"); ++i) turn();
    return bool(forms->childByName("FormSignIn"));
  };
  login(LoginRequest::New);
  play();
  EXPECT_TRUE(comes());
  rewards::FormSignIn::destroy();
  rewards::FormSignIn::remind(false);
  EXPECT_TRUE(comes());
}

// Whenever the game is restored, it offers the calendar again. The first offer may still be waiting then, behind the
// opening movie or another popup.
TEST_F(LoginTest, TheCalendarWaitsOnlyOnce) {
  auto hold = core::FuncOrderManager::hold();
  login(LoginRequest::New);
  play();
  turn(100);
  int waiting = core::FuncOrderManager::length();
  EXPECT_GT(waiting, 0);
  rewards::FormSignIn::remind(true);
  turn(100);
  EXPECT_EQ(core::FuncOrderManager::length(), waiting);
}
