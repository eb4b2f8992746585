// Tests the opening movie, which is shown between the title screen and the menu. An empty scene replaces the menu.
#include "Recording.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/media/SoundManager.h"
#include "game/RunningGame.h"
#include "game/accounts/FormCredits.h"
#include "game/accounts/FormSetting.h"
#include "game/scenes/Services.h"
#include "game/shell/Game.h"
#include "game/shell/OpeningMovie2.h"
#include "platform/input/Keys.h"
#include "rules/profile/Player.h"

using profile::Player, shell::Game, shell::OpeningMovie2;

struct OpeningMovieTest : RunningGame {
  void SetUp() override {
    RunningGame::SetUp();
    install();
    ASSERT_TRUE(start());
    // Set after the start, because that loads settings into ConfigDynamic.
    config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = true;
    // An empty scene replaces the menu. It counts the visit and reports at once that it is built.
    scenes::services().menu.make = [this](const scenes::Menu&, const scenes::Done& built) {
      ++menuVisits;
      built();
      return base::make<scenes::Scene>();
    };
  }
  // The replaced menu captures this fixture, and the switch for the movie is static, so both are
  // reset before the next test. The visits are compared last, so that a menu entered while the
  // game closes counts as well.
  void TearDown() override {
    RunningGame::TearDown();
    config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = false;
    scenes::services() = {};
    EXPECT_EQ(menuVisits, expectedVisits);
  }
  void enterMenu() {
    Game::initPlayer({.mode = Player::PLAYER_DIFFICULTY_MODE_MUSTACHE});
    runFrames(20);
  }

  // Tests that leave expectedVisits at 0 also check that the menu was never entered.
  int menuVisits = 0, expectedVisits = 0;
};

TEST_F(OpeningMovieTest, IsShownBeforeTheFirstMenu) {
  enterMenu();
  EXPECT_FALSE(OpeningMovie2::isShown());  // the curtain must close first
  runFrames(100);
  ASSERT_TRUE(OpeningMovie2::isShown());
  platform::Keys::press({platform::key::kBack});
  platform::Keys::release(platform::key::kBack);
  runFrames(200);
  EXPECT_TRUE(platform::Stage::current()->input());
  EXPECT_GT(media::SoundManager::getInstance().positionOfBGM(), 0) << "the music is back";
  Player::setGold(70);
  scenes::exitGameView();
  ASSERT_TRUE(waitForTitle("en"));
  EXPECT_EQ(Player::localGold(), 70);

  enterMenu();
  EXPECT_FALSE(OpeningMovie2::isShown());
  // Both calls together may enter the menu only once: one visit before and one now make the 2
  // expected below.
  enterMenu();  // the player has tapped twice
  runFrames(200);
  expectedVisits = 2;
}

TEST_F(OpeningMovieTest, CallsBackForEachRequest) {
  int ended = 0;
  // The second request comes before the movie of the first has ended. One press of the key must
  // answer both.
  for (int i = 0; i < 2; ++i) OpeningMovie2::show([&] { ++ended; });
  runFrames(100);
  platform::Keys::press({platform::key::kBack});
  platform::Keys::release(platform::key::kBack);
  EXPECT_EQ(ended, 2);
}

TEST_F(OpeningMovieTest, UsesTheVolumeOfTheGame) {
  std::string file = (folder / "heard.wav").string();
  for (bool loud : {false, true}) {
    Player::setBgMusicVolume(loud);
    Player::setEffectMusicVolume(loud);
    OpeningMovie2::show();
    runFrames(10);
    // Recording starts after the movie was requested and stops before the key closes it, so the
    // file covers the movie alone.
    platform::Mixer::record(file);
    runFrames(100);
    platform::Mixer::record("");
    EXPECT_EQ(!Recording(file).onsets().empty(), loud);
    platform::Keys::press({platform::key::kBack});
    platform::Keys::release(platform::key::kBack);
    runFrames(10);
    EXPECT_FALSE(OpeningMovie2::isShown());
  }
}

TEST_F(OpeningMovieTest, GameCanBeClosedDuringTheMovie) {
  enterMenu();
  runFrames(100);
  EXPECT_TRUE(OpeningMovie2::isShown());
}

TEST_F(OpeningMovieTest, GameCanBeClosedWhileImagesLoad) {
  accounts::FormSetting::show();
  accounts::FormCredits::show();
  // No frame runs between these calls and the closing, so all three are closed while they still
  // wait for their images.
  OpeningMovie2::show();
  platform::App::close();
  EXPECT_FALSE(accounts::FormSetting::getExistInstance());
  EXPECT_FALSE(OpeningMovie2::isShown());
}
