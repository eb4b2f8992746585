/*
 * Takes the online game through logins, lost sessions, failed logouts and restarts while the
 * connection is cut or loses replies. The fixture's `connection` decides what happens to the next
 * requests, `runFrames` lets the game react, and the tests then look at `Player`, the open forms
 * and `requestedPaths`. Most tests first register an account with `login(LoginRequest::New)`, so
 * that a plain `login()` can come back to it. A restart consists of closing `platform::App`,
 * opening it and calling `start()`, in that order.
 */
#include <atomic>

#include "Forms.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Layers.h"
#include "engine/forms/LoadingAction.h"
#include "game/OnlineGame.h"
#include "game/accounts/FormOnlineLogin.h"
#include "game/accounts/FormSetting.h"
#include "game/rewards/FormSignIn.h"
#include "platform/files/CredentialStore.h"
#include "platform/input/Keys.h"
#include "platform/input/TextInput.h"
#include "rules/online/OnlineProfile.h"

using namespace online;

struct LoginTest : OnlineGame {};

TEST_F(LoginTest, LoginSurvivesConnectionFailures) {
  using enum Connection::State;
  EXPECT_EQ(login(LoginRequest::New), 1);
  EXPECT_TRUE(logout());
  struct Case {
    const char* what;
    std::deque<Connection::State> next;
    Connection::State finalState;
    bool isLoggedIn;
    int countedLogins = 1;  // logins that the service counts until the player is logged in
  };
  // The listed states are used up first, and then `finalState` holds. In "the request for the
  // profile is lost", the login gets Whole, the profile request gets Cut and its repetition gets
  // Whole. The last two cases count 2 because the service has already counted the first login when
  // the profile fails to arrive, and the player has to log in again.
  const Case cases[] = {
      {"a good connection", {}, Whole, true},
      {"the login request is lost", {Cut, Cut}, Whole, true},
      {"the answer to the login is lost",
       {RepliesLost, RepliesLost, RepliesLost, RepliesLost, RepliesLost},
       Whole,
       true},
      {"offline", {}, Cut, false},
      {"no answers", {}, RepliesLost, false},
      {"the request for the profile is lost", {Whole, Cut}, Whole, true},
      {"the profile is lost", {Whole, RepliesLost, RepliesLost}, Whole, true},
      {"offline after the login", {Whole}, Cut, false, 2},
      {"no answers after the login", {Whole}, RepliesLost, false, 2}};
  // The count carries over from case to case, starting with the registration above. Seven cases
  // add 1 and the last two add 2, so the last login has the number 1 + 7 + 4 = 12. A repeated
  // request that was counted twice would break this sum.
  int before = 1;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    connection = {c.finalState, c.next};
    int logins = login();
    EXPECT_EQ(logins > 0, c.isLoggedIn);
    connection = {};
    if (!logins) logins = login();  // the same name and password work immediately
    EXPECT_EQ(logins, before + c.countedLogins);
    before = logins;
    // A logout without a connection has to report its failure and must be repeatable. The
    // repetition also leaves the player logged out for the next case.
    connection = {Cut};
    EXPECT_FALSE(logout());
    connection = {};
    EXPECT_TRUE(logout());
  }
}

// The session ends in two ways: in the first pass because requests fail, in the second because
// another device logs in to the same account. Both lead to one message and the title screen, but
// different gold survives: 60 from this device if it was just offline, 70 if the tablet has saved
// in the meantime.
TEST_F(LoginTest, LostSessionLeadsToTheTitleScreen) {
  login(LoginRequest::New);
  for (bool isElsewhere : {false, true}) {
    SCOPED_TRACE(isElsewhere);
    play();
    Player::setGold(50);
    runFrames(100);
    base::Scope scope;
    auto tablet = base::make<Client>(Client::gameTransport());
    if (isElsewhere) {
      // The tablet takes the revision from the login reply before it saves. The 50 frames below
      // give that reply time to arrive, so `saveData` must stay behind them.
      auto handleLogin = [&](int, const base::Value& reply) {
        tablet->setRevision(reply["game_info"]["login_words"].at(1).text());
      };
      tablet->login("anna", "secret", {scope, handleLogin});
      runFrames(50);
      tablet->saveData(100, "70", {});
    } else {
      Client::getInstance().requestConfig(5, 5, 1000);  // by default, failed requests never end the session
      connection = {Connection::Cut};
    }
    Player::setGold(60);
    runFrames(500);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 1);
    EXPECT_EQ(std::exchange(interruptions, 0), 1);
    connection = {};
    // Emptied after the session has ended, so that a login found below must come from the way back
    // to the title screen.
    requestedPaths.clear();
    platform::Keys::press({platform::key::kBack});
    platform::Keys::release(platform::key::kBack);
    ASSERT_TRUE(waitForTitle("en"));
    runFrames(200);
    EXPECT_FALSE(Player::onlineUserData);
    // There is no automatic login, or two devices would log each other out in turn.
    EXPECT_EQ(requestedPaths.find("login"), requestedPaths.npos) << requestedPaths;
    EXPECT_GT(login(), 1);
    play();
    EXPECT_EQ(Player::gold(), isElsewhere ? 70 : 60);
    runFrames(200);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), int(isElsewhere)) << "the player is told if changes were lost";
    scenes::exitGameView();
    ASSERT_TRUE(waitForTitle("en"));
  }
}

TEST_F(LoginTest, NewNicknameReachesTheService) {
  login(LoginRequest::New);
  // The logout and the new login that follow show that the nickname was stored by the service, not
  // just kept in the running game.
  Login::login({.name = "anna", .password = "secret", .nickname = "Ann", .updatesNickname = true}, [](int) {});
  runFrames(100);
  EXPECT_TRUE(logout());
  login();
  EXPECT_EQ(Player::onlineUserData->nickName(), "Ann");
  runFrames(200);  // until the message about the login has disappeared
  Login::rename(" ", [](int) {});
  runFrames(10);
  EXPECT_TRUE(Forms::find(platform::Stage::current(), "toast")) << "the player must learn why the name is refused";
}

TEST_F(LoginTest, LogoutWaitsForAllUploads) {
  login(LoginRequest::New);
  play();
  runFrames(200);
  Player::setGold(90);
  // The next request is cut and later ones get through. The new gold may still be waiting for its
  // upload, so the first logout has to fail rather than drop it, and the second can finish the
  // work.
  connection = {Connection::Whole, {Connection::Cut}};
  EXPECT_FALSE(logout());
  EXPECT_TRUE(logout());
}

// The message only opens when the player can close it. While a versus match shows its result, the stage blocks input.
TEST_F(LoginTest, MessageAboutALostSessionWaitsForInput) {
  login(LoginRequest::New);
  play();
  runFrames(200);
  platform::Stage::current()->setInput(false);
  Client::getInstance().loggedOut().send(true);
  runFrames(100);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 0);
  platform::Stage::current()->setInput(true);
  runFrames(10);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 1);
}

TEST_F(LoginTest, PlayerIsToldIfTheServiceRefusesChanges) {
  login(LoginRequest::New);
  play();
  runFrames(200);
  // Sends the event itself instead of making the service refuse an upload. The test therefore
  // covers the way from the event to the message, not how a refusal is noticed.
  core::GlobalEventManager::dispatchEvent(OnlineProfile::SYNC_SAVE_FAILED_LOGOUT, std::string("refused"));
  runFrames(10);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 1);
}

// The password of a device account is generated, so the player can't type it. The next start of the game logs in
// automatically, unless the player has asked to log out. Playing on after a failed logout withdraws that request.
TEST_F(LoginTest, DeviceAccountLogsInAutomatically) {
  Login::loginByDevice("", [](int) {});
  runFrames(100);
  ASSERT_TRUE(Player::onlineUserData);
  std::string name = Player::onlineUserData->accountName(), device = Client::getInstance().device();
  EXPECT_NE(device, "");
  // LogsOut has to come last: after it, nobody is logged in at the next start, but the other
  // scenarios need the account.
  enum { StaysLoggedIn, PlaysOnAfterwards, LogsOut };
  for (auto scenario : {StaysLoggedIn, PlaysOnAfterwards, LogsOut}) {
    SCOPED_TRACE(scenario);
    if (scenario != StaysLoggedIn) {
      connection = {Connection::Cut};  // the player asks to log out, but that fails
      EXPECT_FALSE(logout());
      if (scenario == PlaysOnAfterwards) play();
      // The network works again before the restart, so a missing login is due to the player's
      // request and not to the connection.
      connection = {};
    }
    platform::App::close();
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
    ASSERT_TRUE(start());
    runFrames(100);
    EXPECT_EQ(Client::getInstance().device(), device);
    ASSERT_EQ(bool(Player::onlineUserData), scenario != LogsOut);
    if (scenario != LogsOut) EXPECT_EQ(Player::onlineUserData->accountName(), name);
  }
}

// Meanwhile, the player may have begun something else, which the login form doesn't interrupt.
TEST_F(LoginTest, AutomaticLoginWaitsForASlowNetwork) {
  enum { IsIdle, IsBusy, IsAsked, HasAccount };
  std::function<void()> answer;
  // Holds back the first request for the time and passes other requests on. `send` is a copy of
  // the previous transport, made before the assignment replaces it; calling
  // `Client::gameTransport()` in here would recurse without end. The request and its fields come
  // by reference and are copied, because `answer` runs after this call has returned.
  Client::gameTransport() = [&, send = Client::gameTransport()](auto& request, auto& fields, const auto& callback) {
    if (answer || request.path != kTime.path) return send(request, fields, callback);
    answer = [=, request = Request(request), fields = Fields(fields)] { send(request, fields, callback); };
  };
  // HasAccount comes last because its account would also log in at later starts. By then `answer`
  // is still set from the pass before, so the login at the top of the pass isn't held back.
  for (auto scenario : {IsIdle, IsBusy, IsAsked, HasAccount}) {
    SCOPED_TRACE(scenario);
    if (scenario == HasAccount) Login::loginByDevice("", [](int) {});
    runFrames(100);
    platform::App::close();
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
    // Cleared after the old program has been closed, so that the request held back is the one that
    // the new start sends.
    answer = nullptr;
    ASSERT_TRUE(start());
    runFrames(100);
    EXPECT_FALSE(Player::onlineUserData || accounts::FormOnlineLogin::getExistInstance());
    auto wait = scenario == IsBusy ? forms::LoadingAction::start() : forms::LoadingAction();
    if (scenario == IsAsked) forms::FormConfirm::show("", {.type = forms::FormConfirm::Type::GuestGame});
    // The reply must arrive while the game is still busy or asking, so the loading indicator and
    // the question are removed after the 100 frames.
    answer();
    runFrames(100);
    wait.end();
    forms::FormConfirm::removeAllForm();
    EXPECT_EQ(bool(Player::onlineUserData), scenario == HasAccount);
    EXPECT_EQ(bool(accounts::FormOnlineLogin::getExistInstance()), scenario == IsIdle);
  }
}

TEST_F(LoginTest, AutomaticLoginWaitsForTheKeyringUpToThreeSeconds) {
  // Blocks in `read()` until `answer()` sets the flag and wakes the waiting thread, so `read()`
  // can't run in the thread that runs the frames. `cancel()` also releases it, otherwise a read
  // that is given up would wait forever. `write()` refuses, so the keyring keeps the password it
  // was created with.
  struct SlowKeyring : platform::Keyring {
    std::optional<std::string> read() override {
      hasAnswered.wait(false);
      return password;
    }
    bool write(const std::string&) override { return false; }
    void cancel() override { answer(); }
    void answer() {
      hasAnswered = true;
      hasAnswered.notify_all();
    }
    // Read at construction, so the keyring must be created before the stored file is removed
    // below.
    std::string password = Player::localLastOnlineUserPassword();
    std::atomic<bool> hasAnswered = false;
  };
  using platform::CredentialStore;
  login(LoginRequest::New);
  for (bool answers : {false, true}) {
    SCOPED_TRACE(answers);
    auto keyring = std::make_unique<SlowKeyring>();
    auto& slow = *keyring;
    platform::Files::remove(platform::Files::Place::Storage, "secret");
    platform::App::close();
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
    CredentialStore::useKeyring(std::move(keyring));
    ASSERT_TRUE(start());
    runFrames(100);
    EXPECT_FALSE(Player::onlineUserData || accounts::FormOnlineLogin::getExistInstance());
    // `answer()` merely wakes the reading thread. The loop below waits in real time until the
    // store has the result, since frames could run faster than that.
    if (answers) slow.answer();
    while (answers && !CredentialStore::isLoaded()) usleep(1000);
    runFrames(100);
    EXPECT_EQ(bool(Player::onlineUserData), answers);
    EXPECT_EQ(bool(accounts::FormOnlineLogin::getExistInstance()), !answers);
    // The keyring of the next pass copies this password when it is created.
    if (!answers) login();  // stores the password again
  }
  CredentialStore::useKeyring(nullptr);
}

// While the login form is open, the invite code in its field counts, even if the field is empty. Otherwise it is the
// code with which the game was started. Only a wrong code in the field is rejected, since the player can correct that.
TEST_F(LoginTest, InviteCodeAlsoCountsForDeviceAccounts) {
  using accounts::FormOnlineLogin;
  const std::string friendsCode = "a friend's", invalidCode = "nobodys";
  struct Case {
    std::string startedWith;
    std::vector<std::string> typed;  // the codes that are typed, one per attempt; empty: the form isn't open
    bool isInvited;
  };
  // In the second case, the wrong code comes with the start of the game, so the login works
  // without an invitation. In the third, the same code is typed and rejected, and the second
  // attempt with the friend's code counts. `friendsCode` is a placeholder that is replaced by the
  // code carl gets when he registers.
  for (const Case& c :
       {Case{friendsCode, {}, true}, Case{invalidCode, {}, false}, Case{invalidCode, {invalidCode, friendsCode}, true},
        Case{friendsCode, {invalidCode, ""}, false}}) {
    SCOPED_TRACE(c.startedWith + std::to_string(c.typed.size()));
    // A new service doesn't know the accounts of the previous case, so carl can register again and
    // the device starts without an account.
    service = std::make_unique<service::Service>(service::Service::Options{.tables = tables()});
    std::string code;
    auto carl = base::make<Client>(Client::gameTransport());
    auto registered = [&](int, const base::Value& reply) { code = reply["account_info"]["invite_code"].text(); };
    carl->registerAccount("carl", "secret", "", "", "", {base::Scope::program(), registered});
    runFrames(50);
    auto canLogin = [&] {
      Login::loginByDevice(c.startedWith == friendsCode ? code : c.startedWith, [](int) {});
      runFrames(100);
      return bool(Player::onlineUserData);
    };
    if (c.typed.empty()) EXPECT_TRUE(canLogin());
    if (!c.typed.empty()) FormOnlineLogin::show(FormOnlineLogin::Register);
    runFrames(100);
    for (const std::string& typed : c.typed) {
      auto* field = platform::NativeStage::overlay()->childByName("InviteCode");
      dynamic_cast<platform::TextInput&>(*field).setText(typed == friendsCode ? code : typed);
      EXPECT_EQ(canLogin(), typed != invalidCode);
    }
    bool isInvited = false;
    auto readAwards = [&](int, const base::Value& reply) { isInvited = reply["regist_awards"].integer() > 0; };
    Client::getInstance().getInviteAwardsInfo({base::Scope::program(), readAwards});
    runFrames(50);
    EXPECT_EQ(isInvited, c.isInvited);
    if (auto* form = FormOnlineLogin::getExistInstance()) form->dispose();
    EXPECT_TRUE(logout());
  }
}

// The form clears a wrong password, but keeps the password if the service can't be reached. While the game is busy, the
// key does nothing.
TEST_F(LoginTest, EnterKeySubmitsTheForm) {
  using enum Connection::State;
  login(LoginRequest::New);
  EXPECT_TRUE(logout());
  accounts::FormOnlineLogin::show();
  runFrames(100);
  auto typed = [](const char* name) -> platform::TextInput& {
    return dynamic_cast<platform::TextInput&>(*platform::NativeStage::overlay()->childByName(name));
  };
  // Tells whether the key led to a login request. The path is recorded even if the connection is
  // cut, so the result says nothing about the success of the login.
  auto pressEnter = [&] {
    requestedPaths.clear();
    platform::Keys::press({platform::key::kEnter});
    platform::Keys::release(platform::key::kEnter);
    runFrames(500);
    return requestedPaths.find("login") != requestedPaths.npos;
  };
  typed("userName").setText("anna");
  typed("password").setText("wrong");
  auto wait = forms::LoadingAction::start();
  EXPECT_FALSE(pressEnter());
  wait.end();
  for (auto state : {Cut, Whole}) {
    connection = {state};
    EXPECT_TRUE(pressEnter());
    EXPECT_EQ(typed("password").text(), "wrong");
  }
}

TEST_F(LoginTest, GuestDoesntLogOutTheAccount) {
  using accounts::FormSetting;
  login(LoginRequest::New);
  play(true);
  FormSetting::show(FormSetting::Menu);
  runFrames(100);
  auto* title = FormSetting::getExistInstance()->childByName("title");
  ASSERT_TRUE(title);
  // While `popups` holds the queue, the guest's popup keeps waiting as the guest's game ends. The
  // queue is released before the account plays, so a popup that had been kept would then run and
  // fail the test.
  auto popups = core::FuncOrderManager::hold();
  core::FuncOrderManager::push([](auto) { ADD_FAILURE() << "this popup was for the guest"; });
  tap(*title);
  ASSERT_TRUE(waitForTitle("en"));
  runFrames(100);
  EXPECT_TRUE(Player::onlineUserData && Client::getInstance().isLogin());
  popups = nullptr;
  play();
  runFrames(100);
  scenes::exitGameView();
  ASSERT_TRUE(waitForTitle("en"));
  play(true);
  Client::getInstance().loggedOut().send(true);
  runFrames(100);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 0) << "the guest's game goes on when the account's session ends";
}

// The game remembers the password until the player asks to log out, or the service refuses it. It is never sent to
// another service. Without a password, the next start opens the login form. If a logout has failed and the player has
// played on, the password is remembered again.
TEST_F(LoginTest, PasswordIsRememberedUntilLogout) {
  // The order is used in comparisons: from LogsOut on, the player asks to log out, and from
  // LogoutFails on, the connection is cut. So `logout()` is expected to succeed for LogsOut alone.
  // PlaysOnAfterwards is last and leaves anna logged in for the checks after the loop.
  enum { StaysLoggedIn, ChangesPassword, ChangesService, LogsOut, LogoutFails, PlaysOnAfterwards };
  login(LoginRequest::New);
  for (auto scenario : {StaysLoggedIn, ChangesPassword, ChangesService, LogsOut, LogoutFails, PlaysOnAfterwards}) {
    SCOPED_TRACE(scenario);
    const std::string service = config::ConfigDynamic::GAME_SERVICE_URL;
    // The stored text consists of the address of the service, a space and the password.
    // ChangesPassword keeps the address, so the old password is tried and refused. ChangesService
    // changes the address, which must prevent the login request.
    if (scenario == ChangesPassword) Player::setLocalLastOnlineUserPassword(service + " older");
    if (scenario == ChangesService) Player::setLocalLastOnlineUserPassword("https://velbrook.example secret");
    if (scenario >= LogoutFails) connection = {Connection::Cut};
    if (scenario >= LogsOut) EXPECT_EQ(logout(), scenario < LogoutFails);
    if (scenario == PlaysOnAfterwards) play();
    connection = {};
    requestedPaths.clear();
    platform::App::close();
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
    ASSERT_TRUE(start());
    runFrames(500);
    bool isKnown = scenario == StaysLoggedIn || scenario == PlaysOnAfterwards;
    EXPECT_EQ(bool(Player::onlineUserData), isKnown);
    EXPECT_EQ(bool(accounts::FormOnlineLogin::getExistInstance()), !isKnown);
    EXPECT_EQ(Login::storedPassword(), isKnown ? "secret" : "");
    if (scenario == ChangesService) EXPECT_EQ(requestedPaths.find("login"), requestedPaths.npos) << requestedPaths;
    if (!isKnown) login();
  }
  // The name "all" can't be registered, and "bee" doesn't exist. Neither error means that anna's password is wrong.
  for (auto [kind, name] : {std::pair(LoginRequest::New, "all"), std::pair(LoginRequest::Existing, "bee")}) {
    Login::login({.kind = kind, .name = name, .password = "secret"}, [](int) {});
    runFrames(100);
    EXPECT_EQ(Login::storedPassword(), "secret") << name;
    EXPECT_TRUE(Forms::find(platform::Stage::current(), "toast")) << "the player is told what is wrong";
  }
}

TEST_F(LoginTest, ProgramUploadsEverythingBeforeItIsHiddenOrExits) {
  login(LoginRequest::New);
  play();
  runFrames(200);
  // Changes the gold so that there is something to upload, then looks for the save request. Right
  // after `leave`, the program must not be exiting yet, or the upload would have no time to run.
  auto uploadsWhen = [this](const std::function<void()>& leave) {
    Player::setGold(Player::gold() + 10);
    requestedPaths.clear();
    leave();
    EXPECT_FALSE(platform::App::exiting());
    runFrames(10);
    return requestedPaths.find("/storage/save") != requestedPaths.npos;
  };
  EXPECT_TRUE(uploadsWhen([] { platform::App::deactivated().send(); }));
  platform::App::activated().send();
  runFrames(200);
  EXPECT_TRUE(uploadsWhen([] { platform::App::exit(); }));
  EXPECT_TRUE(platform::App::exiting());
  EXPECT_EQ(departures, 1);
}

TEST_F(LoginTest, CalendarIsOfferedOnceForEachDate) {
  constexpr double kDay = 24 * 60 * 60 * 1000;
  // A held queue keeps the offers instead of opening them, so they can be counted by its length.
  auto hold = core::FuncOrderManager::hold();
  login(LoginRequest::New);
  play();
  auto countOffers = [this] {
    int before = core::FuncOrderManager::length();
    for (int times = 0; times < 2; ++times) rewards::FormSignIn::offer();
    runFrames(1000);
    return core::FuncOrderManager::length() - before;
  };
  // An attempt without a connection must not use up the date: it gives 0 offers, and the next
  // attempt on the same date still gives 1. After that it is 0 until the clock moves on by a day.
  connection = {Connection::Cut};
  EXPECT_EQ(countOffers(), 0);
  connection = {};
  EXPECT_EQ(countOffers(), 1);
  EXPECT_EQ(countOffers(), 0);
  platform::Clock::step(kDay);  // the game is left open
  EXPECT_EQ(countOffers(), 1);
}
