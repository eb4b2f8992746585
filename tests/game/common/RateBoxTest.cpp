/*
 * Tests when the game asks for a rating, with counters of launches and won battles, a clock set by
 * hand and the answers of the player. Each call of asksForRating counts one more won battle, so
 * the number and order of these calls matter. The limits are lowered to two launches and three
 * events.
 */
#include "Forms.h"
#include "engine/config/Config.h"
#include "engine/core/FuncOrderManager.h"
#include "game/common/RateBox.h"
#include "platform/files/Store.h"
#include "rules/profile/Player.h"

using common::RateBox, config::ConfigRateBox;

struct Rating : Forms {
  void SetUp() override {
    Forms::SetUp();
    // A fixed time lets the test move on by exactly one day, whatever the real date is.
    platform::Clock::stepByHand(1767225600000);
    ConfigRateBox::MIN_LAUNCHES_TIL_PROMPT = 2;
    ConfigRateBox::MIN_EVENTS_TIL_PROMPT = 3;
    ConfigRateBox::RATE_PAGE_URL = "none";
    RateBox::init();
  }
  void TearDown() override {
    ConfigRateBox::RATE_PAGE_URL.clear();
    Forms::TearDown();
  }
  bool asksForRating() {  // whether the game asks for a rating after a won battle
    RateBox::increaseEventCount();
    run(1000);
    return find(stage, "rate");
  }
};

TEST_F(Rating, IsRequestedUntilThePlayerRefuses) {
  // Each call returns false, so all three run and reach the limit of events. One launch is still
  // missing, and coming back from the background provides it.
  EXPECT_FALSE(asksForRating() || asksForRating() || asksForRating());  // the game was only started once
  platform::App::minimize();
  platform::App::restore();
  ASSERT_TRUE(asksForRating());
  tap("later");
  run(1000);
  EXPECT_FALSE(asksForRating());
  // The answer "later" holds for the same day. After "now", the question returns with another
  // version, and after "never" it doesn't return.
  platform::Clock::setWall(platform::Clock::wall() + 24 * 60 * 60 * 1000);
  ASSERT_TRUE(asksForRating());
  tap("now");
  run(1000);
  EXPECT_FALSE(asksForRating());
  config::ConfigVersion::GAME_VERSION = "next";
  ASSERT_TRUE(asksForRating());
  tap("never");
  run(1000);
  config::ConfigVersion::GAME_VERSION = "";
  EXPECT_FALSE(asksForRating());
  EXPECT_EQ(core::FuncOrderManager::length(), 0);
}

TEST_F(Rating, SurvivesDamagedCounters) {
  using Limits = std::numeric_limits<std::int64_t>;
  auto store = platform::Store::open(profile::Player::DEFAULT_SYSTEM_CACHE_NAME);
  // Adding one to the largest launch count would overflow, the events aren't a number and the
  // first day is the smallest possible value. The events must start again at zero, so the third
  // battle leads to the question.
  store->set(
      "rating", base::Value::record({{"launches", Limits::max()}, {"events", "x"}, {"firstDay", Limits::min()}}));
  RateBox::init();
  EXPECT_FALSE(asksForRating() || asksForRating());
  EXPECT_TRUE(asksForRating());
}
