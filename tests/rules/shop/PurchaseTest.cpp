#include "rules/shop/Purchase.h"

#include "Account.h"
#include "Profile.h"
#include "Server.h"
#include "engine/config/ConfigDynamic.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ShopDataManger.h"

using config::ConfigDynamic;
using shop::Outcome, shop::StoreManager;
using tables::ShopData, tables::ShopDataManger;

namespace {

enum Goods { Badge, Crate, Coins, Selector, Diamonds, Broken };

struct FakeStore : shop::IProductStore {
  void purchaseProduct(const std::string&, std::function<void(const Receipt&)> answer) override { answer(receipt); }
  void consume(const std::string&, std::function<void(bool)> answer) override { ++consumed, answer(consumes); }
  Receipt receipt{"paid 1", "signed", ""};
  bool consumes = true;
  int consumed = 0;
};

struct Shop : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    using enum ShopData::Money;
    auto& goods = ShopDataManger::GAME_ITEM_INFO_DETAILS;
    goods = {
        {.itemID = 3, .moneyType = Diamonds, .price = "3", .name = "badge", .count = 1},
        {.itemID = 9, .moneyType = Gold, .price = "1200", .name = "heart crate", .count = 3},
        {.moneyType = Diamonds, .price = "25", .name = "coins", .count = 850, .goodsType = ShopData::GoldPack},
        {.isOnceOnly = 1, .moneyType = Diamonds, .price = "30", .goodsType = ShopData::DifficultySelector},
        // A price that the player would pay besides, by the table's mistake.
        {.moneyType = Diamonds, .price = "5", .count = 60, .productID = "pack1", .goodsType = ShopData::DiamondPack},
        {.itemID = 3, .moneyType = Diamonds, .price = "-9", .count = 1}};
    tables::ItemPropertyManager::ITEM_PROPERTY_DICT[9].name = "Heart Bottle";
    ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT = true;
    shop::counter().ask = [this](int, const std::string&, auto yes, auto no) { (agrees ? yes : no)(); };
    Player::getInstance();
  }
  void TearDown() override {
    shop::counter() = {};
    StoreManager::store = nullptr;
    ShopDataManger::recycle();
    ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT = false;
    ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = "";
    ProfileTest::TearDown();
  }

  Outcome buy(int goods) {
    std::vector<Outcome> outcomes;
    shop::purchaseInShop(base::Scope::program(), goods, [&](Outcome outcome) { outcomes.push_back(outcome); });
    turnUntil([&] { return !outcomes.empty(); });
    EXPECT_EQ(outcomes.size(), 1u);
    return outcomes.empty() ? Outcome::Failed : outcomes[0];
  }
};

}  // namespace

TEST_F(Shop, AnswersOnceWhateverHappens) {
  struct Case {
    int goods, gold, diamonds;
    bool agrees;
    Outcome outcome;
    int goldAfter, diamondsAfter;
    const char* toast;
  };
  for (const Case& c : {
           Case{Badge, 0, 3, true, Outcome::Bought, 0, 0, "badge * 1"},
           Case{Badge, 0, 3, false, Outcome::Cancelled, 0, 3, ""},
           Case{Badge, 0, 2, true, Outcome::Poor, 0, 2, "Not enough elixir"},
           Case{Crate, 1199, 9, true, Outcome::Poor, 1199, 9, "Not enough CP"},
           Case{Crate, 1200, 0, true, Outcome::Bought, 0, 0, "Heart Bottle * 3"},
           Case{Coins, 0, 25, true, Outcome::Bought, 850, 0, "CP * 850"},
           Case{Broken, 0, 0, true, Outcome::Failed, 0, 0, ""},
           Case{99, 0, 0, true, Outcome::Failed, 0, 0, ""},
           Case{Diamonds, 0, 9, true, Outcome::Failed, 0, 9, "does not support"},
       }) {
    begin();
    Player::setGold(c.gold), Player::setDiamond(c.diamonds);
    agrees = c.agrees, toast = "";
    EXPECT_EQ(buy(c.goods), c.outcome) << c.goods;
    EXPECT_EQ(Player::gold(), c.goldAfter) << c.goods;
    EXPECT_EQ(Player::diamond(), c.diamondsAfter) << c.goods;
    EXPECT_NE(toast.find(c.toast), toast.npos) << toast;
  }
}

TEST_F(Shop, WhoBuysDiamondsInBetweenGoesOn) {
  shop::counter().recharge = [](auto closed) { Player::addDiamond(2), closed(); };
  Player::setDiamond(0);
  EXPECT_EQ(buy(Badge), Outcome::Poor);
  EXPECT_EQ(buy(Badge), Outcome::Bought);
  EXPECT_EQ(Player::diamond(), 1);
  EXPECT_EQ(Statistics::getElixirConsumeStatis(), 3);
  EXPECT_EQ(Statistics::getItemPurchasedStatis(3), 1);
}

TEST_F(Shop, TheDifficultySelectorIsSoldOnceAlsoOnline) {
  auto account = base::make<Account>();
  Player::destroy();
  Player::onlineUserData = account, Player::isOnlineUser = true;
  Player::getInstance();
  Player::setDiamond(60);
  std::vector<Outcome> outcomes;
  auto note = [&](Outcome outcome) { outcomes.push_back(outcome); };
  shop::purchaseInShop(base::Scope::program(), Selector, note);
  EXPECT_FALSE(Player::localIsDifficultySelectorBought());
  account->answer(true);
  EXPECT_TRUE(Player::localIsDifficultySelectorBought());
  shop::purchaseInShop(base::Scope::program(), Selector, note);
  EXPECT_EQ(outcomes, (std::vector{Outcome::Bought, Outcome::Cancelled}));
  EXPECT_EQ(Player::diamond(), 30);
  Player::setLocalIsDifficultySelectorBought(false);
}

TEST_F(Shop, WhatIsPaidForIsNeitherLostNorGivenTwice) {
  Server server;
  server.put("/check", R"({"result":true,"recordID":"r1"})");
  auto store = base::make<FakeStore>();
  StoreManager::store = store;
  Player::setDiamond(10);

  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/missing";  // the service is away
  EXPECT_EQ(buy(Diamonds), Outcome::Failed);
  EXPECT_EQ(store->consumed, 1);
  EXPECT_EQ(Player::diamond(), 10);

  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/check";
  restart();
  StoreManager::settle();
  turnUntil([] { return Player::diamond() != 10; });
  EXPECT_EQ(Player::diamond(), 70);  // and no price besides
  EXPECT_EQ(Statistics::getElixirRechargeStatis(), 60);
  EXPECT_EQ(buy(Diamonds), Outcome::Bought);  // the store offers the same purchase again
  EXPECT_EQ(Player::diamond(), 70);

  store->receipt.data = "paid 2", store->consumes = false;
  EXPECT_EQ(buy(Diamonds), Outcome::Failed);
  store->receipt = {"", "", "no card"};
  EXPECT_EQ(buy(Diamonds), Outcome::Failed);
  EXPECT_NE(toast.find(": no card"), toast.npos);
  store->receipt.data = "forged", store->consumes = true;
  server.put("/check", R"({"result":false})");
  EXPECT_EQ(buy(Diamonds), Outcome::Cancelled);
  EXPECT_EQ(platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME)->get("paid_orders").size(), 0u);
  EXPECT_EQ(Player::diamond(), 70);
}
