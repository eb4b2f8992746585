// What gifts and hammers win, with the tables and screens of the game.
#include "game/RunningGame.h"
#include "platform/files/Store.h"
#include "rules/profile/Player.h"
#include "rules/tables/ItemPropertyManager.h"

using profile::Player;

struct Prizes : RunningGame {};

TEST_F(Prizes, AreSeenAndExist) {
  install();
  ASSERT_TRUE(start());
  Player::getInstance();
  Player::setGifts(1);
  Player::openGift();
  EXPECT_FALSE(platform::Stage::current()->input());  // the player watches the gift fly
  turn(150);
  EXPECT_TRUE(platform::Stage::current()->input());

  platform::Store::Together together;
  Player::addItem(100, 300), Player::addItem(101, 300);
  for (int strike = 0; strike < 300; ++strike)
    for (int hammer : {Player::IRON_HAMMER, Player::SILVER_HAMMER})
      EXPECT_FALSE(Player::hammerTheKabiThenGetShow(hammer, Player::PAY_HAMMER).empty());
}
