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
    int counted = 1;  // sign-ins, once he is in
  };
  const Case cases[] = {
      {"whole", {}, Whole, true},
      {"the name doesn't arrive", {Cut, Cut}, Whole, true},
      {"its answer is lost", {Deaf, Deaf, Deaf, Deaf, Deaf}, Whole, true},
      {"no line", {}, Cut, false},
      {"no answers", {}, Deaf, false},
      {"the profile isn't asked for", {Whole, Cut}, Whole, true},
      {"the profile is lost", {Whole, Deaf, Deaf}, Whole, true},
      {"no line from then on", {Whole}, Cut, false, 2},
      {"no answers from then on", {Whole}, Deaf, false, 2}};
  int before = 1;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    connection = {c.then, c.next};
    int signIns = login();
    EXPECT_EQ(signIns > 0, c.in);
    connection = {};
    if (!signIns) signIns = login();  // at once, with the same words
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
      Client::getInstance().requestConfig(5, 5, 1000);  // as delivered, no silence ends it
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
    EXPECT_EQ(asked.find("login"), asked.npos) << asked;  // or the two would throw each other out for ever
    EXPECT_GT(login(), 1);
    play();
    EXPECT_EQ(Player::gold(), elsewhere ? 70 : 60);
    turn(200);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), int(elsewhere)) << "what is gone is told";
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

// While a match shows who has won, the stage takes no input.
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

// Nobody knows its password; so it isn't asked for on the second evening, unless he has logged out. If he
// couldn't, and has played on, he still finds his game.
TEST_F(LoginTest, WhoCameByThisDeviceComesBackByItself) {
  Login::loginByDevice("", [](int) {});
  turn(100);
  ASSERT_TRUE(Player::onlineUserData);
  std::string name = Player::onlineUserData->accountName();
  enum { Stays, PlaysOn, Leaves };
  for (auto then : {Stays, PlaysOn, Leaves}) {
    SCOPED_TRACE(then);
    if (then != Stays) {
      connection = {Connection::Cut};  // he can't be logged out, but has said that he wants to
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

// What stands in the field, or else the one with which the program was started. That can't be corrected, so nobody is
// refused for it.
TEST_F(LoginTest, AnInviteCodeCountsWhicheverButtonLeadsIn) {
  using accounts::FormOnlineLogin;
  const std::string friends = "a friend's", nobodys = "nobodys";
  struct Case {
    std::string startedWith;
    std::vector<std::string> typed;  // until he is in; none: he hasn't seen the field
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

// What the service has refused is typed anew; what it hasn't heard stays. While something else is under way, the key
// does nothing.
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

// Until he logs out, with a line or without, or the service no longer takes it. No other service gets it. He is asked
// for it, unless he has opened something else, which may still be loading. Who couldn't log out, and plays on, is still
// known.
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
  // Nobody can have the first name, and the second one is a slip: neither says that anna's password is wrong.
  for (auto [kind, name] : {std::pair(LoginRequest::New, "all"), std::pair(LoginRequest::Known, "bee")}) {
    Login::login({.kind = kind, .name = name, .password = "secret"}, [](int) {});
    turn(100);
    EXPECT_EQ(Login::keptPassword(), "secret") << name;
  }
}

// What is not up yet goes first when the program ends.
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

// When the line fails as the menu opens, the next menu has it.
TEST_F(LoginTest, TheCalendarComesOnceTheLineIsBack) {
  constexpr double kDay = 24 * 60 * 60 * 1000;
  platform::Clock::step(kDay);  // other tests have had theirs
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

// As when a versus match is found while it is open.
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

// As when the game is minimised during the opening movie, or another popup is open.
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
