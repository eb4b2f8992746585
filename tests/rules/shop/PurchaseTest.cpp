/*
 * Exercises purchases for gold, for diamonds and for real money, with a fake store, account,
 * server and advertiser. `Shop` fills the goods table, and its `buy` runs one purchase to its
 * single answer. For real money, `openStore` connects a `FakeStore`: the store takes the payment,
 * the server checks it, the player gets the diamonds, and the store finishes the product. The
 * later tests break that path at different places and check that a payment is neither lost nor
 * granted twice. The shop's settings are static, so `TearDown` resets them.
 */
#include "rules/shop/Purchase.h"

#include "Account.h"
#include "Profile.h"
#include "Server.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/Text.h"
#include "rules/online/Client.h"
#include "rules/profile/ExternalServices.h"
#include "rules/shop/OfferWall.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ShopDataManager.h"

using config::ConfigDynamic;
using shop::StoreManager;
using tables::ShopData, tables::ShopDataManager;

namespace {

constexpr std::int64_t kForever = std::numeric_limits<std::int64_t>::max();

// The values are the positions of the rows that `SetUp` puts into the table, so both have to keep
// the same order.
enum Goods { Badge, Crate, Coins, Selector, Diamonds, Broken };

// A fake app store. Like a real one, it keeps a paid product until `consume` succeeds. `killStep` is the step at which
// the program is killed: from then on, no answer arrives.
struct FakeStore : shop::IProductStore {
  enum Step { None, Asking, Paying, Finishing, Finished };
  void initialize(const std::string& publicKey, std::function<void(bool)> answer) override {
    // A new start forgets the restored products, so `purchaseProduct` refuses a product until the
    // game has called `restore` again.
    restored.clear();
    answer(publicKey == "key");
  }
  void restore(const std::vector<std::string>& products) override { restored = {products.begin(), products.end()}; }
  void getProductInfo(const std::string&, std::function<void(const ProductInfo&)> answer) override {
    if (!reachesKill(Asking)) answer(info);
  }
  void purchaseProduct(const std::string& product, std::function<void(const Receipt&)> answer) override {
    ++requests;
    if (!error.empty()) return answer({.error = error});
    if (!restored.contains(product)) return answer({.error = "not restored"});
    // A new entry is an empty string, which means not yet paid. If there is a receipt, it is
    // handed out again and `payments` stays the same, so a repeated purchase costs nothing. The
    // receipt is stored before the kill at `Paying`: the money is taken, though the game hears
    // nothing.
    std::string& receipt = paidProducts[product];
    if (receipt.empty()) receipt = "paid " + std::to_string(++payments);
    if (!reachesKill(Paying)) answer({receipt, "signed", ""});
  }
  void consume(const std::string& product, std::function<void(bool)> answer) override {
    if (reachesKill(Finishing)) return;
    if (canFinish) paidProducts.erase(product);
    if (!reachesKill(Finished)) answer(canFinish);
  }
  // Assigns as well as compares: once the step is reached, `isKilled` stays true and later steps
  // stay unanswered too, until a test clears it. No method passes `None`, so that value kills
  // nothing.
  bool reachesKill(Step step) { return isKilled = isKilled || killStep == step; }
  std::map<std::string, std::string> paidProducts;
  std::set<std::string> restored;
  ProductInfo info;
  int requests = 0, payments = 0;
  bool canFinish = true;
  std::string error;
  Step killStep = None;
  bool isKilled = false;
};

struct Shop : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    using enum ShopData::Money;
    auto& goods = ShopDataManager::GAME_ITEM_INFO_DETAILS;
    goods = {
        {.itemID = 3, .moneyType = Diamonds, .price = "3", .name = "badge", .count = 1},
        {.itemID = 9, .moneyType = Gold, .price = "1200", .name = "heart crate", .count = 3},
        {.moneyType = Diamonds, .price = "25", .name = "coins", .count = 850, .goodsType = ShopData::GoldPack},
        {.isOnceOnly = 1, .moneyType = Diamonds, .price = "30", .goodsType = ShopData::DifficultySelector},
        // Diamonds are sold for real money. The price of 5 is an error in the table, and must not be charged.
        {.moneyType = Diamonds, .price = "5", .count = 60, .productID = "pack1", .goodsType = ShopData::DiamondPack},
        {.itemID = 3, .moneyType = Diamonds, .price = "-9", .count = 1}};
    ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT = true;
    Player::open();
  }
  void TearDown() override {
    StoreManager::store = nullptr;
    StoreManager::publicKey = "";
    ShopDataManager::recycle();
    ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT = false;
    ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = "";
    online::Client::destroy();  // created when an order was checked
    ProfileTest::TearDown();
  }

  base::Ref<FakeStore> openStore() {
    auto store = base::make<FakeStore>();
    StoreManager::store = store;
    StoreManager::publicKey = "key";
    // Comes last, as the store and the key have to be in place when the manager starts.
    // `FakeStore` accepts no other key than "key".
    StoreManager::begin();
    return store;
  }
  // A list of answers, unlike a flag, also shows a second one. An order is checked by the server,
  // so the answer may come after the call has returned. No answer counts as not bought.
  bool buy(int goods) {
    std::vector<bool> answers;
    shop::purchaseInShop(base::Scope::program(), goods, [&](bool bought) { answers.push_back(bought); });
    waitUntil([&] { return !answers.empty(); });
    EXPECT_EQ(answers.size(), 1u);
    return !answers.empty() && answers[0];
  }
};

}  // namespace

TEST_F(Shop, EachPurchaseHasOneAnswer) {
  struct Case {
    int goods, gold, diamonds;
    bool bought;
    int goldAfter, diamondsAfter, badges, bottles;
    const char* toast;
  };
  // Prices are tested at their limits: 3 diamonds are enough for the badge and 2 are not, just as
  // 1200 and 1199 gold for the crate. The price of -9 is refused without a toast, as charging it
  // would add 9 diamonds. No store is open here, so the diamond pack is refused and the 9 diamonds
  // stay.
  for (const Case& c : {
           Case{Badge, 0, 3, true, 0, 0, 1, 0, "badge * 1 received"},
           Case{Badge, 0, 2, false, 0, 2, 0, 0, "Not Enough Elixir"},
           Case{Crate, 1199, 9, false, 1199, 9, 0, 0, "Not Enough CP"},
           Case{Crate, 1200, 0, true, 0, 0, 0, 3, "heart crate * 3 received"},
           Case{Coins, 0, 25, true, 850, 0, 0, 0, "coins * 850 received"},
           Case{Broken, 0, 0, false, 0, 0, 0, 0, ""},
           Case{99, 0, 0, false, 0, 0, 0, 0, ""},
           Case{Diamonds, 0, 9, false, 0, 9, 0, 0, "does not support"},
       }) {
    createProfile();
    Player::setGold(c.gold);
    Player::setDiamond(c.diamonds);
    toast = "";
    EXPECT_EQ(buy(c.goods), c.bought) << c.goods;
    EXPECT_EQ(Player::gold(), c.goldAfter) << c.goods;
    EXPECT_EQ(Player::diamond(), c.diamondsAfter) << c.goods;
    EXPECT_EQ(Items::getItemCount(3), c.badges) << c.goods;
    EXPECT_EQ(Items::getItemCount(9), c.bottles) << c.goods;
    EXPECT_EQ(Statistics::getElixirConsumeStatis(), c.diamonds - c.diamondsAfter) << c.goods;
    EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(0, kForever), c.diamonds - c.diamondsAfter) << c.goods;
    EXPECT_EQ(Statistics::getItemPurchasedStatis(3), c.badges) << c.goods;
    if (*c.toast)
      EXPECT_NE(toast.find(c.toast), toast.npos) << toast;
    else
      EXPECT_EQ(toast, "") << c.goods;
  }
}

// Players see the price before the message that they have too little money, and can try again.
TEST_F(Shop, QuestionStaysOpenUntilItIsSettled) {
  struct Case {
    const char* what;
    bool isOffer;
    int goods, money;
    const char *answers, *log;  // the player's answers: yes or no
  };
  std::string log;
  texts::Text::TEXT_ASK_PURCHASE_ITEMS = "Buy '[%name%]' for [%count%] [%money%]?";
  std::function<void()> yes, no;
  // Gives no answer itself but keeps both replies, so that the loop below can use them one by one
  // while the question is open.
  profile::ui().askToBuy = [&](int, const std::string& question, auto agree, auto refuse) {
    log += question + ' ';
    yes = agree;
    no = refuse;
  };
  profile::ui().endQuestion = [&] { log += "closed "; };
  profile::ui().flyCost = [&](int, int price) { log += fmt::format("-{} ", price); };
  profile::ui().toast = [&](const std::string& text) {
    log += text == texts::Text::TEXT_GOLD_NOT_ENOUGH ? "poor " : "thanks ";
  };
  // The two diamonds bring 1 up to 3, the price of the badge. After the packs, `purchaseInShop`
  // closes the question and ends without buying; `offerInShop` keeps it open, and the second yes
  // buys.
  profile::ui().sellDiamonds = [&](auto closed) {
    log += "packs ";
    Player::addDiamond(2);
    closed();
  };
  ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = true;
  for (const Case& c : {
           Case{"enough", false, Badge, 3, "y", "Buy 'badge' for 3 Elixir? closed -3 thanks bought "},
           Case{"no", false, Badge, 3, "n", "Buy 'badge' for 3 Elixir? "},
           Case{"too few diamonds", false, Badge, 1, "y", "Buy 'badge' for 3 Elixir? packs closed "},
           Case{
               "the same for an offer", true, Badge, 1, "yy",
               "Buy 'badge' for 3 Elixir? packs closed -3 thanks bought "},
           Case{"too little gold", false, Crate, 1, "yyn", "Buy 'heart crate' for 1200 CP? poor poor "},
       }) {
    createProfile();
    Player::setGold(c.money);
    Player::setDiamond(c.money);
    log.clear();
    int answers = 0;
    (c.isOffer ? shop::offerInShop : shop::purchaseInShop)(base::Scope::program(), c.goods, [&](bool bought) {
      ++answers;
      if (bought) log += "bought ";
    });
    // The caller must hear nothing while the question is open, so `answers` is 0 before each reply
    // and 1 after the last.
    for (const char* answer = c.answers; *answer; ++answer) {
      EXPECT_EQ(answers, 0) << c.what;
      (*answer == 'y' ? yes : no)();
    }
    EXPECT_EQ(answers, 1) << c.what;
    EXPECT_EQ(log, c.log) << c.what;
  }
}

TEST_F(Shop, DifficultySelectorIsSoldOnceEvenOnline) {
  auto account = base::make<Account>();
  Player::destroy();
  Player::onlineUserData = account;
  Player::open(0, "anna");
  // Enough for two at 30 each, so the second purchase is not refused for a lack of diamonds.
  Player::setDiamond(60);
  std::vector<bool> answers;
  auto note = [&](bool bought) { answers.push_back(bought); };
  shop::purchaseInShop(base::Scope::program(), Selector, note);
  EXPECT_FALSE(Player::localIsDifficultySelectorBought());
  account->answer(true);
  EXPECT_TRUE(Player::localIsDifficultySelectorBought());
  shop::purchaseInShop(base::Scope::program(), Selector, note);
  EXPECT_EQ(answers, (std::vector{true, false}));
  EXPECT_EQ(Player::diamond(), 30);
  // Clears the flag on the device, so that after `open` it has to come from what the account has
  // stored.
  Player::setLocalIsDifficultySelectorBought(false);
  Player::destroy();
  Player::open(0, "anna");  // on another device
  EXPECT_TRUE(Player::localIsDifficultySelectorBought());
  Player::setLocalIsDifficultySelectorBought(false);
}

TEST_F(Shop, PointsOfAnAdvertiserBecomeGoldOnce) {
  struct Advertiser : profile::IAdvertise {
    bool isPointsSupported() override { return true; }
    void getPoints(Balance callback) override { callback(points, "points", ""); }
    bool isOfferWallSupported() override { return hasWall; }
    void showOfferWall(Earned closed) override { earn(25, closed); }
    void showFullscreenAd(Earned closed) override { earn(3, closed); }
    // The callback hears what was earned now, while `points` also holds the older ones. The gold
    // follows the balance: 7 + 25 = 32 points turn 97 into 129.
    void earn(int count, const Earned& closed) {
      points += count;
      closed(count);
    }
    void spendPoints(int spent, Balance callback) override {
      bool good = spent <= points;
      if (good) points -= spent;
      callback(points, "points", good ? "" : "too few");
    }
    int points = 7;
    bool hasWall = true;
  };
  auto advertiser = std::make_unique<Advertiser>();
  // The reference survives the move, which passes on the pointer and not the object. It is invalid
  // once `advert` is replaced below.
  bool& hasWall = advertiser->hasWall;
  profile::externalServices().advert = std::move(advertiser);
  Player::setGold(97);
  shop::openOfferWall();
  EXPECT_EQ(Player::gold(), 129);
  hasWall = false;
  // The 32 points were spent, so just the 3 of the ad are added: 132. Had they stayed, it would be
  // 129 + 35 = 164.
  shop::openOfferWall();
  EXPECT_EQ(Player::gold(), 132);
  profile::externalServices().advert = std::make_unique<profile::IAdvertise>();
  shop::openOfferWall();
  EXPECT_EQ(Player::gold(), 132);
}

TEST_F(Shop, PaidProductIsGivenExactlyOnce) {
  Server server;
  server.put("/check", R"({"result":true,"recordID":"r1"})");
  auto store = openStore();
  Player::setDiamond(10);

  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/missing";  // the check fails
  EXPECT_FALSE(buy(Diamonds));
  EXPECT_EQ(Player::diamond(), 10);

  server.put("/nameless", R"({"result":"good"})");  // accepted, but without the ID of the order
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/nameless";
  EXPECT_FALSE(buy(Diamonds));
  EXPECT_EQ(Player::diamond(), 10);

  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/check";
  // The payment is still there although two checks have failed. After the restart,
  // `deliverPaidOrders` grants it without a new purchase: 10 + 60 = 70.
  restart();
  ConfigDynamic::PAYMENT_VERIFY_RECEIPT = server.url + "/receipt";
  server.takeRequests();
  StoreManager::deliverPaidOrders();
  std::string requested;
  waitUntil([&] {
    for (const std::string& request : server.takeRequests()) requested += request + ' ';
    return requested.find("/receipt") != requested.npos;
  });
  EXPECT_NE(requested.find("/receipt|id=r1"), requested.npos) << requested;
  ConfigDynamic::PAYMENT_VERIFY_RECEIPT = "";
  EXPECT_EQ(Player::diamond(), 70);  // 60 more, and the price of 5 wasn't charged
  EXPECT_EQ(Statistics::getElixirRechargeStatis(), 60);
  EXPECT_EQ(Statistics::getElixirRechargeDateRangeStatis(0, kForever), 60);

  server.put("/check", R"({"result":true,"recordID":"r2"})");
  store->canFinish = false;
  EXPECT_TRUE(buy(Diamonds));
  // The player already has the diamonds of the last order, but the store can't finish it. Until then, the game buys no
  // more of this product.
  int requests = store->requests;
  server.takeRequests();
  EXPECT_FALSE(buy(Diamonds));
  EXPECT_EQ(store->requests, requests);
  EXPECT_TRUE(server.takeRequests().empty()) << "the order has already been checked";
  EXPECT_EQ(Player::diamond(), 130);
  store->canFinish = true;
  store->error = "no card";
  EXPECT_FALSE(buy(Diamonds));
  EXPECT_EQ(toast, texts::Text::TEXT_RECHARGE_CANCEL + ": no card");
  store->error = "";
  // A check that answers no is final, unlike one that fails: the order is gone from `paid_orders`,
  // and the toast shows no reason.
  server.put("/check", R"({"result":false})");
  EXPECT_FALSE(buy(Diamonds));
  EXPECT_EQ(toast, texts::Text::TEXT_RECHARGE_CANCEL);
  EXPECT_EQ(platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME)->get("paid_orders").size(), 0u);
  EXPECT_EQ(Player::diamond(), 130);
}

TEST_F(Shop, SecondPurchaseUsesTheFirstPayment) {
  Server server;
  server.put("/check", R"({"result":true,"recordID":"r1"})");
  auto store = openStore();
  int before = Player::diamond();
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/missing";
  // The unchecked payment is used again at each press, so `payments` is 1 even after the third
  // purchase, the one that succeeds.
  for (int presses = 0; presses < 2; ++presses) {
    EXPECT_FALSE(buy(Diamonds));
    EXPECT_EQ(toast, texts::Text::TEXT_RECHARGE_UNCHECKED);
  }
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/check";
  EXPECT_TRUE(buy(Diamonds));
  EXPECT_EQ(store->payments, 1);
  EXPECT_EQ(Player::diamond(), before + 60);

  // A guest pays, but the order can't be checked. Another account must not get the diamonds.
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/missing";
  // The result does not matter here; the call leaves a paid order of the guest behind for the
  // account below.
  buy(Diamonds);
  Player::destroy();
  Player::onlineUserData = base::make<Account>();
  Player::open(0, "anna");
  EXPECT_FALSE(buy(Diamonds));
  EXPECT_EQ(toast, texts::Text::TEXT_RECHARGE_OTHER_ACCOUNT);
}

TEST_F(Shop, TrackingServiceLearnsThePriceInTheStore) {
  struct Tracking : profile::ITracking {
    explicit Tracking(std::string& log) : log(log) {}
    void trackEvent(const std::string& name, const std::string& price, const std::string& currency) override {
      log = name + " " + price + " " + currency;
    }
    std::string& log;
  };
  std::string log;
  // `Tracking` writes to the local `log`, so the usual service has to be put back before the test
  // ends and the string is gone.
  auto usual = std::exchange(profile::externalServices().track, std::make_unique<Tracking>(log));
  Server server;
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/check";
  auto store = openStore();
  const std::pair<shop::IProductStore::ProductInfo, const char*> cases[] = {
      {{"$0.99"}, "purchase 0.99 $"},
      {{"¥6.00"}, "purchase 6 ¥"},
      {{"6,99 €", 6'990'000, "EUR"}, "purchase 6.99 EUR"},
      {{""}, "purchase ?? ??"}};
  for (const auto& [info, expected] : cases) {
    store->info = info;
    server.put("/check", fmt::format(R"({{"result":true,"recordID":"for {}"}})", info.price));
    EXPECT_TRUE(buy(Diamonds));
    EXPECT_EQ(log, expected);
  }
  profile::externalServices().track = std::move(usual);
}

TEST_F(Shop, PurchaseIsGrantedOnceDespiteAKillAtAnyStep) {
  Server server;
  auto store = openStore();
  // The ID depends on the receipt: a repeated check of one payment gives the same ID, while a new
  // payment has a new number in its receipt and so an ID of its own.
  server.put("/check", [](const std::string& receipt) {
    return fmt::format(R"({{"result":true,"recordID":"{}"}})", std::hash<std::string>()(receipt));
  });
  base::Ref<Account> account;
  // Starts the program anew. The player and the open stores go first, so that what follows is read
  // from what was saved. `store` and `account` live on, as they are outside the device.
  auto start = [&] {
    Player::destroy();
    platform::Store::closeAll();
    StoreManager::begin();
    Player::onlineUserData = account;
    Player::open(0, account ? "anna" : "");
  };
  // Starts a purchase, and returns when it has ended or has reached the step at which the program is killed.
  auto buyOne = [&](bool answers, bool agrees = true) {
    // This scope is the life of the program: it ends when the function returns, and the purchase
    // with it, whose callback refers to the local `over`.
    base::Scope program;
    bool over = false;
    shop::purchaseInShop(program, Diamonds, [&](bool) { over = true; });
    if (ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL.ends_with("/silent")) return;
    // Stops at the answer, at a kill in the store or, if the account is to stay silent, as soon as
    // a batch waits there. Otherwise a waiting batch is answered here.
    waitUntil([&] {
      bool waits = account && !account->batches.empty();
      if (waits && answers) account->answer(agrees);
      return over || store->isKilled || (waits && !answers);
    });
  };
  struct Case {
    const char* what;
    FakeStore::Step killStep;
    const char* check = "/check";
    // `answers`: the account's service answers. `agrees`: the answer is that it accepts the batch. `isSaved`: without
    // an answer, it has nevertheless saved the batch.
    bool answers = true, isSaved = true, agrees = true;
  } cases[] = {
      {"before the player pays", FakeStore::Asking},
      {"while the store takes the money", FakeStore::Paying},
      {"before the check has answered", FakeStore::None, "/silent"},
      {"before the account has the diamonds", FakeStore::None, "/check", false, false},
      {"before the game learns that the account has them", FakeStore::None, "/check", false, true},
      {"after the account has refused them", FakeStore::None, "/check", true, false, false},
      {"before the store finishes the product", FakeStore::Finishing},
      {"before the device forgets the order", FakeStore::Finished},
      {"not at all", FakeStore::None},
  };
  for (const Case& c : cases)
    for (bool online : {false, true}) {
      SCOPED_TRACE(fmt::format("{}, {}", c.what, online ? "an account" : "a guest"));
      account = online ? base::make<Account>() : nullptr;
      Player::clearLocal();
      start();
      int diamonds = Player::diamond(), payments = store->payments;
      ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + c.check;
      store->killStep = c.killStep;
      buyOne(c.answers, c.agrees);
      // A batch is left over if the account gave no answer. With `isSaved` its records are stored,
      // as if just the reply was lost; without it they are gone. The list is emptied before the
      // restart, or the old batch would still wait there beside new ones.
      if (account && !account->batches.empty()) {
        auto batch = std::move(account->batches.front().first);
        if (c.isSaved)
          for (auto& [key, record] : batch) account->records[key] = record;
        account->batches.clear();
      }

      ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = server.url + "/check";
      store->killStep = FakeStore::None;
      store->isKilled = false;
      start();
      StoreManager::deliverPaidOrders();
      buyOne(true);
      // Each payment is worth 60, whichever run delivers it. Killed at `Asking`, the first run
      // pays nothing and the second pays once, so 60 are expected.
      EXPECT_EQ(Player::diamond(), diamonds + 60 * (store->payments - payments));
      EXPECT_TRUE(store->paidProducts.empty());
      EXPECT_EQ(platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME)->get("paid_orders").size(), 0u);
    }
}
