// The save box on the title screen shows either the local game or the game of an online account, and starts it.
#include "Account.h"
#include "Forms.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "game/RunningGame.h"
#include "game/accounts/LoginSaveBox.h"
#include "game/scenes/Services.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"

using accounts::FormLogin, profile::Player;
using enum scenes::Title::Page;

// Starts the whole game and taps the parts of the save box on its title screen. The functions that
// ask for a difficulty and enter a game are replaced, so a started game only leaves its account
// and mode in `startedGame`. A test first puts an account into `Player::onlineUserData` or stores
// local data, and then calls `changeLocalOnlineTab`, so that the box shows this state. Parts are
// looked up by name each time, since the content of the box changes with the page and the account.
struct SaveBox : RunningGame {
  void SetUp() override {
    RunningGame::SetUp();
    install();
    ASSERT_TRUE(start());
    scenes::services().chooseDifficulty = [](bool, bool, auto chosen) { chosen(1); };
    // Account "anna" with mode 1 gives "anna 1". A game without an account gives " 1", with the
    // space in front.
    scenes::services().enterGame = [this](const scenes::Profile& request) {
      startedGame = request.account + " " + std::to_string(request.mode);
    };
  }
  void TearDown() override {
    // The account is static, so it would still be logged in when the next test starts.
    Player::onlineUserData = nullptr;
    RunningGame::TearDown();
  }

  // Finds a direct child of the box's first child. The result is null if the shown page has no
  // such part, which tests use to check that a button is absent. The title screen and its box must
  // exist.
  platform::DisplayObject* part(const char* name) {
    auto* box = dynamic_cast<platform::Container*>(FormLogin::getExistInstance()->childByName("save box"));
    return dynamic_cast<platform::Container*>(box->childAt(0))->childByName(name);
  }
  // Hides the `tap` of the base class, which takes an object. The part must be shown, since the
  // pointer is used without a check.
  void tap(const char* name) { RunningGame::tap(*part(name)); }

  std::string startedGame;
};

TEST_F(SaveBox, StartsTheShownGame) {
  struct Case {
    FormLogin::Page page;
    bool account;
    const char *button, *expectedGame, *absent;
  };
  // The cases without an account come first, because the loop sets `onlineUserData` but doesn't
  // reset it.
  for (const Case& c :
       {Case{Local, false, "play", " 1", "login"}, Case{Online, false, "btnGuestLogin", " 1", "play"},
        Case{Online, true, "play", "anna -1", "login"}, Case{OnlineAlone, true, "play", "anna -1", "loginout"},
        Case{OnlineAlone, true, "btnGuestLogin", "nothing", "register"},  // a question appears first
        Case{Online, true, "newGame", "anna -1", "newGame_Zi"}}) {
    auto account = base::make<Account>();
    account->records[Player::STORAGE_KEY_TYPE_LEVELINFOS] = profile::PlayerInitData::initDefaultLevelInfos();
    if (c.account) Player::onlineUserData = account;
    FormLogin::changeLocalOnlineTab(c.page);
    runFrames();
    startedGame = "nothing";
    tap(c.button);
    EXPECT_EQ(startedGame, c.expectedGame) << c.page << " " << c.button;
    EXPECT_FALSE(part(c.absent)) << c.page << " " << c.absent;
    // Closes the question of the guest login, which would otherwise still be open in the next
    // case.
    forms::FormConfirm::removeAllForm();
  }
  FormLogin::changeLocalOnlineTab(Local);
  // The left edge of the button must be the same on both pages, so that it doesn't jump when the
  // page changes.
  double middle = part("play")->stageBounds().x;
  FormLogin::changeLocalOnlineTab(OnlineAlone);
  EXPECT_EQ(part("play")->stageBounds().x, middle);

  auto undecided = base::make<Account>();
  // With -1, the account has no difficulty yet, so "play" has to ask for one before it can start.
  undecided->records[Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE] = -1;
  Player::onlineUserData = undecided;
  FormLogin::changeLocalOnlineTab(Online);
  scenes::services().chooseDifficulty = [](bool, bool, auto chosen) {
    Player::onlineUserData = nullptr;  // the player is logged out meanwhile
    chosen(1);
  };
  // The answer arrives when the account is already gone, so it must not start a game for it.
  startedGame = "nothing";
  tap("play");
  EXPECT_EQ(startedGame, "nothing");
}

// A guest has a game of their own, which would look like lost progress to a player who has one in an account.
TEST_F(SaveBox, GuestIsAskedBeforeANewGameIfAnAccountIsKnown) {
  enum Answer { None, Yes, No, Back, Connected };
  struct Case {
    const char* what;
    bool isAccountKnown, hasPlayedAsGuest;
    Answer answer;
    const char* expectedGame;
    bool isLoggedIn = false;
  };
  for (const Case& c :
       {Case{"nobody has played", false, false, None, " 1"}, Case{"only a guest has played", false, true, None, " -1"},
        Case{"yes", true, false, Yes, " 1"}, Case{"no", true, false, No, "nothing"},
        Case{"back key", true, false, Back, "nothing"}, Case{"login", true, false, Connected, "nothing"},
        Case{"both have played", true, true, None, " -1"}, Case{"logged in, yes", true, false, Yes, " 1", true},
        Case{"logged in, no", true, false, No, "nothing", true},
        Case{"logged in, both have played", true, true, None, " -1", true}}) {
    SCOPED_TRACE(c.what);
    // An account is known if its name is stored here, even while nobody is logged in.
    Player::setLocalLastOnlineUserInfo(c.isAccountKnown ? "anna" : "");
    // Removes the guest's game of the previous case. The stored name has to survive this, or the
    // cases that expect a question would fail.
    Player::clearLocal();
    // A stored difficulty is enough to count as a guest's game. Such a game goes on without a
    // question, and the request then has mode -1 instead of the newly chosen 1.
    if (c.hasPlayedAsGuest) Player::setLocalCurDifficultyMode(0);
    Player::onlineUserData = c.isLoggedIn ? base::make<Account>() : nullptr;
    FormLogin::changeLocalOnlineTab(Online);
    runFrames();
    startedGame = "nothing";
    tap("btnGuestLogin");
    runFrames(30);  // until the question accepts an answer
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), c.answer != None);
    if (c.answer != None) EXPECT_EQ(startedGame, "nothing");
    if (c.answer == Yes || c.answer == No)
      RunningGame::tap(*Forms::find(platform::Stage::current(), c.answer == Yes ? "btnYes" : "btnNo"));
    if (c.answer == Back) {
      platform::Keys::press({platform::key::kBack});
      platform::Keys::release(platform::key::kBack);
    }
    // A login that completes while the question is open closes it, but doesn't start a game.
    if (c.answer == Connected) {
      Player::onlineUserData = base::make<Account>();
      core::GlobalEventManager::dispatchEvent(profile::kConnected);
    }
    runFrames(20);  // until taps count again
    EXPECT_EQ(startedGame, c.expectedGame);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 0);
  }
}

TEST_F(SaveBox, VersusNeedsAWonLevel) {
  using base::Value;
  Value begun = profile::PlayerInitData::initDefaultLevelInfos(), won = begun;
  // The first level is won, and the second one is not.
  won.set("0", Value::list({Value::list({3, 1}), Value::list({0, 0})}));
  struct Case {
    FormLogin::Page page;
    int mode;
    const Value &easy, &hard;
    const char* expectedGame;
  };
  // The first two cases have won levels everywhere, but fail because of the local page or the
  // missing difficulty. In the last two, only one of the two tables has a won level, and the
  // battle starts in the account's current mode.
  for (const Case& c :
       {Case{Local, 0, won, won, "nothing"}, Case{Online, -1, won, won, "nothing"},
        Case{Online, 0, begun, begun, "nothing"}, Case{Online, 0, begun, won, "anna 0"},
        Case{Online, 1, won, begun, "anna 1"}}) {
    auto account = base::make<Account>();
    account->records[Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE] = c.mode;
    account->records[Player::STORAGE_KEY_TYPE_LEVELINFOS] = c.easy;
    // The table for the hard levels has a key that is 100 higher than the one for the easy levels.
    account->records[Player::STORAGE_KEY_TYPE_LEVELINFOS + 100] = c.hard;
    Player::onlineUserData = account;
    FormLogin::changeLocalOnlineTab(c.page);
    runFrames();
    startedGame = "nothing";
    tap("WordPVP");
    EXPECT_EQ(startedGame, c.expectedGame) << c.page << " " << c.mode;
  }
}

TEST_F(SaveBox, DifficultyCanBeChangedWithoutPlaying) {
  Player::onlineUserData = base::make<Account>();
  FormLogin::changeLocalOnlineTab(Online);
  runFrames();
  std::string asked;
  // This replacement never calls its third argument, so the test ends at the question. The
  // expected "false true" means that no game will start afterwards, and that the question is about
  // the online game.
  scenes::services().chooseDifficulty = [&](bool toPlay, bool isOnline, auto) {
    asked = fmt::format("{} {}", toPlay, isOnline);
  };
  tap("btn_select_difficulty");
  EXPECT_EQ(asked, "false true");
}

TEST_F(SaveBox, ShowsTheLastPlayer) {
  FormLogin::changeLocalOnlineTab(Online);
  runFrames();
  EXPECT_TRUE(part("newGame"));
  // Nobody is logged in here. The stored name and nickname alone make the box show a player
  // instead of the offer of a new game.
  Player::setLocalLastOnlineUserInfo("868f8c28e6597a08f02f_100");
  Player::setLocalLastNickname("Dr. Bee");
  FormLogin::changeLocalOnlineTab(Online);
  runFrames();
  EXPECT_EQ(dynamic_cast<platform::TextField*>(part("name"))->text(), "Dr. Bee");
  EXPECT_FALSE(part("newGame"));
}

TEST_F(SaveBox, ShowsTheLastPlayableLevel) {
  using base::Value;
  // Keys "0" to "2" have 15 won levels each, and key "3" has only an entry without a win. The last
  // won level is thus the 15th of key "2". The box counts stages from 1 and shows "3 - 15".
  Value won = Value::list({3, 1}), stage = Value::list(std::vector(15, won));
  auto account = base::make<Account>();
  account->records[Player::STORAGE_KEY_TYPE_LEVELINFOS] =
      Value::record({{"0", stage}, {"1", stage}, {"2", stage}, {"3", Value::list({Value::list({0, 0})})}});
  Player::onlineUserData = account;
  FormLogin::changeLocalOnlineTab(Online);
  auto* panel = dynamic_cast<platform::Container*>(part("newGame"));
  EXPECT_EQ(dynamic_cast<platform::TextField*>(panel->childByName("stage"))->text(), "3 - 15");
}

// Without an account, the player can look at the page for online games and return to the local game.
TEST_F(SaveBox, TabLeadsBackWhileNobodyIsLoggedIn) {
  FormLogin::changeLocalOnlineTab(Online);
  // The reset of the local data must not take the player away from the empty online slot.
  core::GlobalEventManager::dispatchEvent(accounts::kLocalDataReset);
  EXPECT_TRUE(part("btnLocalRight")) << "the box shows the empty slot";
  for (bool account : {false, true}) {
    SCOPED_TRACE(account);
    if (account) Player::onlineUserData = base::make<Account>();
    FormLogin::changeLocalOnlineTab(Local);
    runFrames(20);
    tap("btnLocalRight");
    tap("btnLocalLeft");
    EXPECT_TRUE(part("btnLocalLeft")) << "the second tap of a double tap doesn't count";
    // 20 frames of 20 ms are 400 ms, after which a tap counts again.
    runFrames(20);
    tap("btnLocalLeft");
    // Without an account, the tap returns to the local page, which has this button. With an
    // account, it doesn't lead there.
    EXPECT_EQ(bool(part("btnLocalRight")), !account);
  }
  core::GlobalEventManager::dispatchEvent(accounts::kLocalDataReset);
  EXPECT_FALSE(part("btnLocalRight"));  // the box still shows the account
}
