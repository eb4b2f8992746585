// Opens gifts, uses hammers and delivers diamonds in the whole game, with its real tables and screens.
#include <algorithm>

#include "Forms.h"
#include "game/RunningGame.h"
#include "game/shell/Game.h"
#include "game/social/FormGifts.h"
#include "platform/files/Store.h"
#include "rules/profile/Items.h"
#include "rules/tables/ItemPropertyManager.h"
#include "rules/tables/ShopDataManager.h"

using profile::Items, profile::Player;

struct Awards : RunningGame {};

TEST_F(Awards, ComeFromGiftsAndFromEveryHammerBlow) {
  install();
  ASSERT_TRUE(start());
  Player::open();
  Player::setGifts(1);
  social::FormGifts::getInstance({});
  // The wait gives the form time to open, since the result of the search for its button is
  // dereferenced at once.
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
  // Each of the 300 rounds strikes once with either hammer, which makes 600 blows. A single empty
  // result would leave the count at 599.
  for (int strike = 0; strike < 300; ++strike)
    for (int hammer : {Items::IRON_HAMMER, Items::SILVER_HAMMER})
      Items::hammerTheKabiThenGetShow(hammer, Items::PAY_HAMMER, [&wins](const auto& won) { wins += !won.empty(); });
  EXPECT_EQ(wins, 600);
}

TEST_F(Awards, IncludeDiamondsThatWerePaidBeforeACrash) {
  using base::Value;
  install();
  ASSERT_TRUE(start());
  const auto& goods = tables::ShopDataManager::GAME_ITEM_INFO_DETAILS;
  auto pack = std::ranges::find(goods, tables::ShopData::DiamondPack, &tables::ShopData::goodsType);
  ASSERT_NE(pack, goods.end());
  auto order = Value::record({{"id", "1"}, {"product", pack->productID}, {"account", ""}});
  // Must be stored before the player is opened and the game starts, as an order left over from an
  // earlier run would be.
  platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME)->set("paid_orders", Value::list({order}));
  Player::open(1);
  // Read just before the game starts for this player. A pack that was delivered earlier would
  // already be in this number, and one delivered twice would add its count twice. Either fails the
  // comparison below.
  const int before = Player::diamond();
  shell::Game::initPlayer({.mode = 1});
  runFrames(300);
  EXPECT_EQ(Player::diamond(), before + pack->count);
}
