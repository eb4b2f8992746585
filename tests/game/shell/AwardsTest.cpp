// Opens gifts and uses hammers in the whole game, with its real tables and screens.
#include "Forms.h"
#include "game/RunningGame.h"
#include "game/social/FormGifts.h"
#include "platform/files/Store.h"
#include "rules/profile/Items.h"
#include "rules/tables/ItemPropertyManager.h"

using profile::Items, profile::Player;

struct Awards : RunningGame {};

TEST_F(Awards, ComeFromGiftsAndFromEveryHammerBlow) {
  install();
  ASSERT_TRUE(start());
  Player::open();
  Player::setGifts(1);
  social::FormGifts::getInstance({});
  runFrames(100);
  tap(*Forms::find(social::FormGifts::getExistInstance(), "BtnOpenGift"));
  EXPECT_EQ(Player::gifts(), 0);
  EXPECT_FALSE(platform::Stage::current()->input());  // blocked while the award flies
  runFrames(150);
  EXPECT_TRUE(platform::Stage::current()->input());

  platform::Store::BatchWrite batch;
  Items::addItem(100, 300);
  Items::addItem(101, 300);
  int wins = 0;
  for (int strike = 0; strike < 300; ++strike)
    for (int hammer : {Items::IRON_HAMMER, Items::SILVER_HAMMER})
      Items::hammerTheKabiThenGetShow(hammer, Items::PAY_HAMMER, [&wins](const auto& won) { wins += !won.empty(); });
  EXPECT_EQ(wins, 600);
}
