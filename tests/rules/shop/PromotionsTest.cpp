/*
 * Runs promotions, and the popup that offers used-up items, on tables which the tests fill
 * themselves. Each test puts rows into static tables, sets the player's balance, and then compares
 * what the callbacks report with what the player has or was offered. `Offers` opens a player
 * before a test and empties the shared tables after it. Within a test, what one case changes
 * carries over to the next, so the order of the cases matters.
 */
#include "rules/shop/Promotions.h"

#include "Account.h"
#include "Profile.h"
#include "engine/core/FuncOrderManager.h"
#include "rules/shop/Purchase.h"
#include "rules/shop/ShopItemGuideManager.h"
#include "rules/tables/ShopDataManager.h"

using shop::Promotions, shop::ShopItemGuideManager;
using tables::PromotionDataManager, tables::ShopDataManager;

struct Offers : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    Player::open();
  }
  // The tables and the guided item are static, so without this reset the next test would start
  // with the rows and the item of this one.
  void TearDown() override {
    PromotionDataManager::recycle();
    ShopDataManager::recycle();
    ShopItemGuideManager::GUIDE_ITEM_ID = -1;
    ProfileTest::TearDown();
  }
};

TEST_F(Offers, GiveTheirAwardsWithinTheirLimits) {
  enum { Set = 1, Spent, Little, Much, Other };
  auto offer = [](int id, int type, int neededDiamonds, int group) {
    // `oldPrice` is the number of diamonds that types 2 and 3 ask for. The set, of type 0, is
    // charged at `currentPrice`: 50, not 90.
    tables::PromotionData offer{.ID = id, .type = type, .oldPrice = neededDiamonds, .mutualExclusionType = group};
    offer.awardsCP = 10;
    offer.awardsStartTime = profile::Calendar::getServerTime();
    offer.awardEndTime = offer.awardsStartTime + 60;
    return PromotionDataManager::PROMOTION_DATA_DICT[id] = offer;
  };
  // The comma operator first adds the row and then yields its key. `set` refers to the row in the
  // table, so it has to stay valid while four more rows are added.
  auto& set = PromotionDataManager::PROMOTION_DATA_DICT[(offer(Set, 0, 90, 1), Set)];
  set.currentPrice = 50;
  set.awardsElixir = 20;
  set.limitCount = 2;
  offer(Spent, 3, 100, 1);
  offer(Little, 2, 50, 1);
  offer(Much, 2, 100, 1);
  offer(Other, 2, 100, 2);
  Player::setDiamond(79);
  Player::setGold(0);
  EXPECT_EQ(Promotions::offered().size(), 2u);  // without a store for diamonds, the others can't be earned
  base::Scope scope;
  int taken = 0, countInEvent = 0;
  core::GlobalEventManager::add(
      Player::getInstance(), Player::EVENT_PLAYER_DIAMOND_CHANGED,
      {scope, [&] { countInEvent = Statistics::getElixirRechargeStatis(); }});
  struct Step {
    const char* what;
    int offer, bought;  // `bought`: diamonds that the player buys just before this step
    Promotions::State state;
    bool taken;
    int diamonds;
  };
  // The two sets leave 79 - 50 + 20 = 49 and then 50 - 50 + 20 = 20 diamonds. That makes 100
  // spent, just what `Spent` needs. Bought diamonds come to 1 + 50, plus 2 * 20 from the sets: 91,
  // enough for `Little` but 9 short for `Other`. `Spent` and `Little` are both given although they
  // share group 1, as their types differ; `Much` has the type of `Little` and is refused.
  for (const Step& step : {
           Step{"a set", Set, 0, Promotions::Open, true, 49},
           Step{"one diamond short", Set, 0, Promotions::Open, false, 49},
           Step{"with the last one", Set, 1, Promotions::Open, true, 20},
           Step{"sold out", Set, 50, Promotions::Taken, false, 70},
           Step{"the player has spent enough diamonds", Spent, 0, Promotions::Open, true, 70},
           Step{"only once", Spent, 0, Promotions::Taken, false, 70},
           Step{"diamonds from sets count as bought", Little, 0, Promotions::Open, true, 70},
           Step{"not enough yet", Other, 0, Promotions::NotYet, false, 70},
           Step{"another offer of the same group was taken", Much, 9, Promotions::Taken, false, 79},
           Step{"another group", Other, 0, Promotions::Open, true, 79},
       }) {
    SCOPED_TRACE(step.what);
    if (step.bought) {
      // The statistic goes first, because `addDiamond` sends the event in which the listener reads
      // it.
      Statistics::addElixirRechargeDateStatis(step.bought);
      Player::addDiamond(step.bought);
    }
    const tables::PromotionData offered = PromotionDataManager::PROMOTION_DATA_DICT[step.offer];
    EXPECT_EQ(Promotions::stateOf(offered), step.state);
    std::vector<bool> answers;
    Promotions::take(offered, base::Scope::program(), [&](bool given) { answers.push_back(given); });
    EXPECT_EQ(answers, std::vector{step.taken});
    taken += step.taken;
    EXPECT_EQ(Player::gold(), taken * 10);
    EXPECT_EQ(Player::diamond(), step.diamonds);
    EXPECT_EQ(countInEvent, Statistics::getElixirRechargeStatis())
        << "the statistics are up to date when the event is sent";
  }
  EXPECT_EQ(Promotions::offered().size(), 5u);
  // A limit of 0 means no limit: the set was sold out after two, and is given again here.
  set.limitCount = 0;
  set.currentPrice = 0;
  for (bool open : {true, false}) {
    Promotions::take(set, base::Scope::program(), [&](bool given) { EXPECT_EQ(given, open); });
    setClock({2031, 3, 7, 10, 1, 1});  // a second too late
  }
}

TEST_F(Offers, ReturnInTheNextPeriodAndAcceptLateAnswers) {
  using Date = core::TimeUtil::LocalDate;
  auto addSet = [](int id, int firstDay, int lastDay) {
    tables::PromotionData set{.ID = id, .type = 0, .currentPrice = 10, .limitCount = 1};
    set.awardsStartTime = core::TimeUtil::fromLocal({2031, 3, firstDay}) / 1000;
    set.awardEndTime = core::TimeUtil::fromLocal({2031, 3, lastDay, 23, 59, 59}) / 1000;
    PromotionDataManager::PROMOTION_DATA_DICT[id] = set;
  };
  addSet(1310302, 2, 8);
  addSet(1310316, 16, 22);
  auto account = base::make<Account>();
  Player::destroy();
  Player::onlineUserData = account;
  Player::open(0, "anna");
  Player::setDiamond(100);
  struct Case {
    const char* what;
    int set;
    bool isRunning;
    Date beganAt, answeredAt;
  };
  for (const Case& c : {
           Case{
               "in the last second, and the service answers on the next day",
               1310302,
               true,
               {2031, 3, 8, 23, 59, 59},
               {2031, 3, 9, 0, 0, 3}},
           Case{"between two runs", 1310302, false, {2031, 3, 9}, {2031, 3, 9}},
           Case{"back again", 1310316, true, {2031, 3, 16}, {2031, 3, 16}},
       }) {
    SCOPED_TRACE(c.what);
    setClock(c.beganAt);
    auto offered = Promotions::offered();
    ASSERT_EQ(offered.size(), c.isRunning);
    if (c.isRunning) EXPECT_EQ(offered[0].ID, c.set);
    std::string answers;
    // The second `take` comes while the first still waits for the account. It is answered after
    // the first, so the result is "yn" and not "ny". One set is charged per running case: 100 - 2
    // * 10 = 80.
    for (int times = 0; times < 2; ++times)
      Promotions::take(PromotionDataManager::PROMOTION_DATA_DICT[c.set], base::Scope::program(), [&](bool taken) {
        answers += taken ? "y" : "n";
      });
    setClock(c.answeredAt);
    if (c.isRunning) account->answer(true);
    EXPECT_EQ(answers, c.isRunning ? "yn" : "nn");
  }
  EXPECT_EQ(Player::diamond(), 80);
}

TEST_F(Offers, IncludeItemsThatRanOutInTheBattle) {
  // The position of a row is the number of the goods. Rows 1 and 2 both sell item 12, and the
  // first of them is offered.
  ShopDataManager::GAME_ITEM_INFO_DETAILS = {
      {.moneyType = tables::ShopData::Gold, .price = "1"},
      {.itemID = 12, .moneyType = tables::ShopData::Gold, .price = "1"},
      {.itemID = 12, .moneyType = tables::ShopData::Gold, .price = "2"},
      {.itemID = 3, .moneyType = tables::ShopData::Gold, .price = "1"}};
  Player::setGold(9);
  int offered = -1;
  profile::ui().askToBuy = [&](int goods, const std::string&, auto, auto no) {
    offered = goods;
    no();
  };
  struct Case {
    const char* what;
    bool played;  // the player has won the first level
    std::vector<int> ranOut;
    int goods;
  };
  for (const Case& c :
       {Case{"too early", false, {12}, -1}, Case{"the first that sells it", true, {12}, 1},
        Case{"the last of several", true, {12, 3}, 3}, Case{"not sold", true, {7}, -1}}) {
    SCOPED_TRACE(c.what);
    // The level stays open for the cases that follow, so the case without it has to come first.
    if (c.played) Progress::openStageLevel(0, 1);
    offered = -1;
    for (int item : c.ranOut) ShopItemGuideManager::setGuideItem(item);
    bool next = false;
    // Stands for the next popup in the queue. It must get its turn whether the offer was refused
    // or there was none.
    core::FuncOrderManager::push([&](const auto& over) {
      next = true;
      over();
    });
    showPopups();
    EXPECT_EQ(offered, c.goods);
    EXPECT_TRUE(next);
  }
}
