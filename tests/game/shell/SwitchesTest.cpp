// The way from the title screen to the menu and back, with the opening movie. An empty scene replaces the menu.
#include "Recording.h"
#include "engine/config/ConfigDynamic.h"
#include "game/RunningGame.h"
#include "game/accounts/FormCredits.h"
#include "game/accounts/FormSetting.h"
#include "game/scenes/Services.h"
#include "game/shell/Game.h"
#include "game/shell/OpeningMovie2.h"
#include "platform/input/Keys.h"
#include "rules/profile/Player.h"

using profile::Player, shell::Game, shell::OpeningMovie2;

struct Switches : RunningGame {
  void SetUp() override {
    RunningGame::SetUp();
    install();
    ASSERT_TRUE(start());
    config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = true;
    // Takes the place of the menu: it counts the call, reports the scene as built without any
    // delay and returns an empty one.
    scenes::services().menu.make = [this](const scenes::Menu&, const scenes::Done& built) {
      ++entered;
      built();
      return base::make<scenes::Scene>();
    };
  }
  // The count is checked after the base class has finished, so a late call isn't missed. The
  // lambda in the services holds a pointer to this fixture and must be gone before the fixture is.
  void TearDown() override {
    RunningGame::TearDown();
    config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = false;
    scenes::services() = {};
    EXPECT_EQ(entered, expected);
  }
  // Runs only 20 turns, too few for the curtain to close, so the movie can't be on screen yet when
  // this returns.
  void enter() {
    Game::initPlayer({.mode = Player::PLAYER_DIFFICULTY_MODE_MUSTACHE});
    turn(20);
  }

  int entered = 0, expected = 0;
};

TEST_F(Switches, TheMovieComesBeforeTheFirstMenu) {
  enter();
  EXPECT_FALSE(OpeningMovie2::isShown());  // the curtain must close first
  turn(100);
  ASSERT_TRUE(OpeningMovie2::isShown());
  // The back key ends the movie. The 200 turns after it take the game into the menu, where input
  // works again.
  platform::Keys::press({platform::key::kBack});
  platform::Keys::release(platform::key::kBack);
  turn(200);
  EXPECT_TRUE(platform::Stage::current()->input());
  Player::setGold(70);
  scenes::exitGameView();
  ASSERT_TRUE(titleIn("en"));
  EXPECT_EQ(Player::localGold(), 70);

  enter();
  EXPECT_FALSE(OpeningMovie2::isShown());
  enter();  // as if tapped twice
  turn(200);
  // The first visit and the double tap count once each. A double tap that was handled twice would
  // give 3.
  expected = 2;
}

TEST_F(Switches, WhoAsksForTheMovieTwiceIsAnsweredTwice) {
  int ended = 0;
  for (int i = 0; i < 2; ++i) OpeningMovie2::show([&] { ++ended; });
  turn(100);
  platform::Keys::press({platform::key::kBack});
  platform::Keys::release(platform::key::kBack);
  // Both callbacks have run by the time the key is released, without another turn.
  EXPECT_EQ(ended, 2);
}

TEST_F(Switches, TheMovieIsAsLoudAsTheGame) {
  std::string file = (folder / "heard.wav").string();
  // The silent round expects no onsets at all, the loud one at least one.
  for (bool loud : {false, true}) {
    Player::setBgMusicVolume(loud);
    Player::setEffectMusicVolume(loud);
    OpeningMovie2::show();
    turn(10);
    platform::Mixer::record(file);
    turn(100);
    platform::Mixer::record("");
    EXPECT_EQ(!Recording(file).onsets().empty(), loud);
    platform::Keys::press({platform::key::kBack});
    platform::Keys::release(platform::key::kBack);
    turn(10);
    EXPECT_FALSE(OpeningMovie2::isShown());
  }
}

TEST_F(Switches, ClosedDuringTheMovie) {
  enter();
  turn(100);
  // The test ends with the movie on screen. As expected stays 0, TearDown fails if closing the
  // game now leads to the menu.
  EXPECT_TRUE(OpeningMovie2::isShown());
}

TEST_F(Switches, ClosedWhilePicturesLoad) {
  accounts::FormSetting::show();
  accounts::FormCredits::show();
  OpeningMovie2::show();
  platform::App::close();
  EXPECT_FALSE(accounts::FormSetting::getExistInstance());
  EXPECT_FALSE(OpeningMovie2::isShown());
}
