/*
 * Opens the shop and the windows around it on a bare stage, taps their buttons and compares
 * diamonds, items and messages with what a purchase should change. The fixture fills the tables
 * with its own goods and offers, so that prices and positions are known, and connects a store that
 * never answers. Purchases with diamonds therefore run to their end, while store packs only appear
 * or stay hidden. Tables, store and callbacks are static and outlive a test, so the fixture resets
 * them on both sides. Windows need time to load and move, hence the run calls between the steps.
 */
#include "Forms.h"
#include "engine/forms/FormConfirm.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/AssetsManager.h"
#include "game/common/FormConfirmShop.h"
#include "game/shop/FormFirstRechargeAwards.h"
#include "game/shop/FormPromotion.h"
#include "game/shop/FormRecharge.h"
#include "game/shop/FormShop.h"
#include "game/shop/FormShowPurchase.h"
#include "game/shop/HeartOffer.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ShopDataManager.h"

using config::ConfigDynamic;
using forms::Layer, forms::Layers;
using profile::Player;
using shop::FormFirstRechargeAwards, shop::FormPromotion, shop::FormRecharge, shop::FormShop, shop::FormShowPurchase;
using shop::StoreManager;
using tables::ShopData;

namespace {

// None of the callbacks is ever called, so no purchase or query completes. The tests only need a
// store that exists.
struct FakeStore : shop::IProductStore {
  void initialize(const std::string&, std::function<void(bool)>) override {}
  void restore(const std::vector<std::string>&) override {}
  void getProductInfo(const std::string&, std::function<void(const ProductInfo&)>) override {}
  void purchaseProduct(const std::string&, std::function<void(const Receipt&)>) override {}
  void consume(const std::string&, std::function<void(bool)>) override {}
};

struct ShopPages : Forms {
  void SetUp() override {
    Forms::SetUp();
    profile::ui() = {};
    install();
    // One offer of each type, with an end time so late that none expires during a test.
    for (int type : {0, 1, 2, 3})
      tables::PromotionDataManager::PROMOTION_DATA_DICT[type] = {
          .ID = type, .type = type, .awardEndTime = std::numeric_limits<std::int64_t>::max()};
    auto& goods = tables::ShopDataManager::GAME_ITEM_INFO_DETAILS;
    // All 26 goods first become the same article for 3 diamonds. Then place 0 turns into the
    // hammer draw and places 1 to 4 into diamond packs that are paid through the store. Tests that
    // need other goods change single entries or append some.
    goods.assign(26, {.itemID = 3, .moneyType = ShopData::Diamonds, .price = "3", .count = 1});
    goods[0].goodsType = ShopData::HammerDraw;
    for (std::size_t i = 1; i <= 4; ++i)
      goods[i] = {.moneyType = ShopData::Store, .productID = "pack", .goodsType = ShopData::DiamondPack};
    setStore(true);
    ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = false;  // an earlier test may have loaded the game's settings
    Player::open();
  }
  void TearDown() override {
    setStore(false);
    tables::ShopDataManager::recycle();
    tables::PromotionDataManager::recycle();
    Player::destroy();
    // Tests put lambdas here that capture the fixture, so they must not outlive it.
    profile::ui() = {};
    Forms::TearDown();
  }
  // Store and address for checking orders are switched together, so a closed store means that both
  // are missing.
  static void setStore(bool open) {
    StoreManager::store = open ? base::make<FakeStore>() : nullptr;
    ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = open ? "http://127.0.0.1:9/order" : "";
  }
};

}  // namespace

TEST_F(ShopPages, EndAtAnyMoment) {
  int started = 0, ended = 0;
  // Each entry has a name, a step that opens the window and a step that closes it. The two windows
  // that take a callback count their openings in started, and each opening must be answered once,
  // however early the window ends.
  endAtAnyMoment({
      {"goods", [] { Layers::add(Layer::Base, base::make<FormShop>()); }, [] { Layers::empty(Layer::Base); }},
      {"offers", [] { FormPromotion::show(); }, [] { FormPromotion::getExistInstance()->dispose(); }},
      {"first bonus",
       [&] {
         ++started;
         FormFirstRechargeAwards::show([&] { ++ended; });
       },
       [] {
         // This window may already be gone or may not have opened, so it is looked up before it is
         // closed.
         if (auto* form = FormFirstRechargeAwards::getExistInstance()) form->dispose();
       }},
      {"costumes", [] { FormShowPurchase::show(); }, [] { FormShowPurchase::getExistInstance()->dispose(); }},
      {"diamonds",
       [&] {
         ++started;
         FormRecharge::offer([&] { ++ended; });
       },
       [] { FormRecharge::getExistInstance()->dispose(); }},
  });
  EXPECT_EQ(ended, started);
}

TEST_F(ShopPages, TapsOnMovingGoodsBuyNothing) {
  constexpr int kPrice = 3;
  // Offers get the same price as the goods in the shop, so one calculation serves both windows.
  for (auto& [id, offer] : tables::PromotionDataManager::PROMOTION_DATA_DICT) offer.currentPrice = kPrice;
  int diamonds = 99;
  Player::setDiamond(diamonds);
  resources::HudMenuMainResourceManager.initResource(base::Scope::program(), [] {});
  run(500);
  Layers::add(Layer::Base, base::make<FormShop>(FormShop::kDiamondGoods));
  run(900);
  tap("tab-exchange");
  run(1500);
  // The first button belongs to the shop, the second to the window with offers, which is opened at
  // the end of the first round.
  for (const char* button : {"buy", "AnNiu"}) {
    for (bool isFlung : {true, false}) {
      // Drags the goods 60 to the right in three steps. Letting go right after the last step
      // leaves them gliding.
      for (double x : {500., 530., 560.}) {
        platform::App::touch(0, x == 500 ? platform::Finger::Down : platform::Finger::Move, {x, 300});
        run(20);
      }
      platform::App::touch(0, platform::Finger::Up, {560, 300});
      // After 60 the goods still move and the tap must be ignored. After 1500 they rest, and the
      // same tap buys.
      run(isFlung ? 60 : 1500);
      tap(button);
      run(500);
      // The expected balance is carried along: 99 after the tap on moving goods, 96 after the one
      // on resting goods, then 96 and 93 for the offers.
      EXPECT_EQ(Player::diamond(), diamonds -= isFlung ? 0 : kPrice) << button;
      if (button == std::string_view("buy")) EXPECT_EQ(textOf("owned"), isFlung ? "0" : "1");
    }
    FormPromotion::show();
    run(900);
  }
  FormPromotion::getExistInstance()->dispose();
  Layers::empty(Layer::Base);
}

TEST_F(ShopPages, GoodsThatThePlayerOwnsForGoodOnlyShowAMessage) {
  auto& goods = tables::ShopDataManager::GAME_ITEM_INFO_DETAILS[FormShop::kGoldGoods];
  goods.isOnceOnly = goods.logType = 1;
  Player::setDiamond(99);
  // Any message other than the warning counts as a purchase. Together with the usage entry, the
  // log reads "bought log " for the first tap and only "owned " for the second, so the refused
  // purchase isn't logged either.
  profile::ui().toast = [this](const std::string& text) {
    note(text == texts::Text::TEXT_GOODS_FOREVER_BOUGHT_WARNING ? "owned" : "bought");
  };
  profile::ui().usage = [this](auto...) { note("log"); };
  resources::HudMenuMainResourceManager.initResource(base::Scope::program(), [] {});
  run(500);
  Layers::add(Layer::Base, base::make<FormShop>(FormShop::kGoldGoods));
  run(900);
  EXPECT_EQ(textOf("price"), "3");
  for (const char* expected : {"bought log ", "owned "}) {
    log.clear();
    tap("buy");
    run(500);
    EXPECT_EQ(log, expected);
  }
  Layers::empty(Layer::Base);
}

// The choice of difficulty is sold once, unless all players have it. Then the shop skips it, and shows the next goods.
TEST_F(ShopPages, NewGoodsAreSold) {
  auto& goods = tables::ShopDataManager::GAME_ITEM_INFO_DETAILS;
  // Taken before the new goods are added, so it is 26, the place of the difficulty selector. The
  // goods after it are at 27.
  const int difficulty = int(goods.size());
  goods.push_back(
      {.isOnceOnly = 1, .moneyType = ShopData::Diamonds, .price = "30", .goodsType = ShopData::DifficultySelector});
  goods.push_back({.itemID = 4, .moneyType = ShopData::Diamonds, .price = "5", .count = 1});
  resources::HudMenuMainResourceManager.initResource(base::Scope::program(), [] {});
  run(500);
  for (bool isFree : {true, false}) {
    ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION = isFree;
    Player::setDiamond(99);
    Layers::add(Layer::Base, base::make<FormShop>(difficulty));
    run(900);
    for (int purchase : {1, 2}) {
      tap("buy");
      run(500);
      // If the selector is free, the shop opens at the goods for 5, which can be bought
      // repeatedly: 94, then 89. Otherwise the selector costs 30 once, and the second tap leaves
      // the balance at 69.
      EXPECT_EQ(Player::diamond(), isFree ? 99 - 5 * purchase : 69);
    }
    EXPECT_EQ(find(stage, "IconPurchased") != nullptr, !isFree);
    Layers::empty(Layer::Base);
  }
  // The purchase is remembered outside the tables, so TearDown's recycling would not undo it.
  Player::setLocalIsDifficultySelectorBought(false);
}

// Their images are loaded before the windows open. Otherwise, the first window in each battle would show empty boxes.
TEST_F(ShopPages, WindowsOpenWithTheImagesOfTheirGoods) {
  using common::FormConfirmShop, resources::FormConfirmShopResourceManager;
  for (ShopData& goods : tables::ShopDataManager::GAME_ITEM_INFO_DETAILS) goods.icon = "5";
  auto makeBox = [] {
    return base::make<shop::ShopBox>(5, resources::Drawing(FormConfirmShopResourceManager, "FormConfirmShop"));
  };
  const std::pair<std::function<void()>, std::function<void()>> windows[] = {
      {[&] { FormConfirmShop::show("?", {}, {}, {.box = makeBox}); }, FormConfirmShop::removeForm},
      {[] { FormRecharge::offer(); }, FormRecharge::destroy}};
  for (const auto& [open, close] : windows) {
    // Throws away images as at the start of a battle, so that the second window can't profit from
    // what the first one loaded.
    common::AssetsManager::disposeUnnecessaryResWhenEnterBattle();
    open();
    platform::DisplayObject* goods = nullptr;
    // Looks in small steps, to catch the goods in the moment they appear. Checking later would
    // also pass if the image arrived after the window.
    for (int i = 0; i < 600 && !goods; ++i) {
      run(10);
      goods = find(stage, "goods");
    }
    ASSERT_TRUE(goods);
    EXPECT_TRUE(static_cast<media::Bitmap*>(goods)->bitmapData());
    close();
  }
}

TEST_F(ShopPages, DiamondPacksNeedAStore) {
  for (bool open : {true, false}) {
    setStore(open);
    Layers::add(Layer::Base, base::make<FormShop>(FormShop::kDiamondGoods));
    run(900);
    EXPECT_EQ(find(stage, "tab-recharge") != nullptr, open);
    common::FormConfirmShop::show("?", {}, {}, {});
    run(900);
    // The callback must come in both cases: with a store once the packs are closed, without one
    // although no window opens. That gives "closed none " at the end.
    FormRecharge::offer([&] { note(open ? "closed" : "none"); });
    run(900);
    EXPECT_EQ(FormRecharge::getExistInstance() != nullptr, open);
    EXPECT_EQ(find(stage, "purchase") != nullptr, !open) << "the packs replace the question";
    if (open) {
      pressKey(platform::key::kBack);
      run(900);
    }
    EXPECT_TRUE(find(stage, "purchase")) << "the question must come back";
    common::FormConfirmShop::removeForm();
    FormPromotion::show();
    run(900);
    EXPECT_EQ(find(stage, "YaoPing") != nullptr, open);
    if (open) {
      tap("YaoPing");
      run(900);
      EXPECT_TRUE(FormRecharge::getExistInstance());
      EXPECT_FALSE(find(stage, "FormPromotion")) << "the packs replace the offers, too";
      FormRecharge::destroy();
    }
    FormPromotion::destroy();
    Layers::empty(Layer::Base);
  }
  EXPECT_EQ(log, "closed none ");
}

TEST_F(ShopPages, StrikeCostsAHammerOrDiamonds) {
  using profile::Items, profile::ItemConst;
  // The first three values are the state before the strike and the player's answer, the last two
  // the state after it. Without an answer, no question may appear.
  struct Case {
    int hammers, diamonds;
    const char* answer;
    int hammersAfter, diamondsAfter;
  };
  // With 2 hammers, one is used without a question. With none, "btnYes" pays 3 diamonds for a
  // hammer that is used at once, so the count stays 0. "btnNo" changes nothing, and neither does
  // "btnYes" with only 2 diamonds.
  for (const Case& c :
       {Case{2, 3, nullptr, 1, 3}, Case{0, 3, "btnYes", 0, 0}, Case{0, 3, "btnNo", 0, 3}, Case{0, 2, "btnYes", 0, 2}}) {
    setStore(false);
    Items::addItem(ItemConst::ITEM_ID_IRON_HAMMER, c.hammers);
    Player::setDiamond(c.diamonds);
    FormShowPurchase::show();
    run(900);
    tap("ironHammer");
    run(500);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), c.answer ? 1 : 0);
    if (c.answer) tap(c.answer);
    run(4000);
    EXPECT_EQ(Items::getItemCount(ItemConst::ITEM_ID_IRON_HAMMER), c.hammersAfter);
    EXPECT_EQ(textOf("ironHammer"), std::to_string(c.hammersAfter));
    EXPECT_EQ(Player::diamond(), c.diamondsAfter);
    FormShowPurchase::getExistInstance()->dispose();
    // Takes away what is left, such as the one hammer of the first case, so that the next case
    // starts with none.
    Items::useItem(ItemConst::ITEM_ID_IRON_HAMMER, c.hammers);
  }
}

TEST_F(ShopPages, HeartBottleIsUsedOrBoughtAfterAQuestion) {
  using profile::EnergyManager, profile::Items;
  struct Case {
    int hearts, bottles, diamonds;
    const char* answer;
    int heartsAfter, bottlesAfter, diamondsAfter;
  };
  constexpr int kBottle = profile::ItemConst::ITEM_ID_ENERGY_BOTTLE;
  // A bottle adds 5 hearts, so 3 become 8. With 10 hearts, no question comes and the bottle is
  // kept. Without a bottle, "btnYes" buys one for 3 diamonds and uses it at once; 2 diamonds are
  // too few and nothing changes.
  for (const Case& c :
       {Case{10, 1, 0, nullptr, 10, 1, 0}, Case{3, 1, 0, "btnYes", 8, 0, 0}, Case{3, 1, 0, "btnNo", 3, 1, 0},
        Case{3, 0, 3, "btnYes", 8, 0, 0}, Case{3, 0, 2, "btnYes", 3, 0, 2}}) {
    // Hearts are set here as action points and read below as energy points.
    profile::Versus::set(profile::Versus::ActionPoints, c.hearts);
    // Removes the bottle that a case without a purchase may have left over, before the bottles of
    // this case are added.
    Items::useItem(kBottle, 1);
    Items::addItem(kBottle, c.bottles);
    Player::setDiamond(c.diamonds);
    shop::useEnergyBottleWithConfirmBottleCount();
    run(500);
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), c.answer ? 1 : 0);
    if (c.answer) tap(c.answer);
    run(500);
    EXPECT_EQ(EnergyManager::getInstance().getEnergyPoints(), c.heartsAfter);
    EXPECT_EQ(Items::getItemCount(kBottle), c.bottlesAfter);
    EXPECT_EQ(Player::diamond(), c.diamondsAfter);
  }
}
