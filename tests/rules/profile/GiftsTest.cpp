// Gifts, hammers and research: what they cost, and what the player gets.
#include <map>

#include "Account.h"
#include "Profile.h"
#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/tables/AchievementDataManager.h"

using profile::EnergyManager;
using profile::StatisConst;

namespace {

// Fills the tables by hand, so that draws have known outcomes: item 3, the hammer 100, and eight
// costumes from each of five first numbers, such as 10001 to 10008. Gold and diamonds start at 0,
// which lets the tests compare totals directly.
struct Gifts : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    tables::Rows items = {{"3", "0", "Troy", "d", "0", "1"}, {"100", "0", "Iron hammer", "d", "0", "0"}};
    for (int first : {10001, 11001, 11101, 11200, 12002})
      for (int show = first; show < first + 8; ++show)
        items.push_back({std::to_string(show), "0", "look", "d", "10", "0"});
    tables::ItemPropertyManager::readItemAndShowData(items);
    tables::ShopDataManager::GAME_ITEM_INFO_DETAILS = {{.price = "30"}};  // the costume draw
    Player::open();
    Player::setDiamond(0);
  }
};

}  // namespace

TEST_F(Gifts, GiftOfAFriendHoldsOneAward) {
  constexpr int kGifts = 4000;
  platform::Store::BatchWrite batch;
  Player::setGifts(kGifts);
  std::map<int, int> awards;
  // There are exactly as many gifts as openings, so the result can be dereferenced. The next call
  // finds none left and returns nothing.
  for (int i = 0; i < kGifts; ++i) ++awards[Items::openGift()->award];
  EXPECT_FALSE(Items::openGift());
  EXPECT_EQ(Player::gifts(), 0);
  // Negative awards are money: -2 is 300 gold and -1 is one diamond. Other awards are item
  // numbers, and item 8 comes in twos.
  EXPECT_EQ(Player::gold(), 300 * awards[-2]);
  EXPECT_EQ(Player::diamond(), awards[-1]);
  EXPECT_EQ(Items::getItemCount(8), 2 * awards[8]);
  // Of 4000 gifts, about 660 should hold gold. The share varies by about 0.006 (one standard
  // deviation), so a tolerance of 0.02 leaves room for chance.
  EXPECT_NEAR(double(awards[-2]) / kGifts, 0.165, 0.02);
  EXPECT_NEAR(double(awards[3]) / kGifts, 0.11, 0.02);
  EXPECT_LT(awards[2], 10);
}

TEST_F(Gifts, GiftCanBeOpenedForAHeart) {
  EnergyManager& energy = EnergyManager::getInstance();
  Player::setGifts(9);
  // Hearts rise from 6 to 10 with four gifts. At 10 the other two attempts are refused and keep
  // their gifts, so 5 of 9 remain.
  for (int i = 0; i < 6; ++i) EXPECT_EQ(Items::openGift(true).has_value(), i < 4);
  EXPECT_EQ(energy.getEnergyPoints(), 10);
  EXPECT_EQ(Player::gifts(), 5);
}

TEST_F(Gifts, MedalGiftNeedsTheMedal) {
  tables::AchievementData medal;
  medal.type = 3;
  medal.level = 2;
  std::string answers;
  auto note = [&](bool taken) { answers += taken ? 'y' : 'n'; };
  // Type 3 and level 2 form the number 30002. The medal hasn't been earned yet, so the answer is
  // no, as it is for a null medal.
  Items::getAchievementGift(&medal, note);
  Items::getAchievementGift(nullptr, note);
  EXPECT_FALSE(Statistics::isAchievementAwardGotten(30002));
  medal.awardsGifts = 4;
  // Records the medal as earned, with its award still to be taken.
  Statistics::addAchievementInfo(30002, false);
  Items::getAchievementGift(&medal, note);
  EXPECT_TRUE(Statistics::isAchievementAwardGotten(30002));
  EXPECT_EQ(Player::gifts(), 4);
  EXPECT_EQ(answers, "nny");
}

TEST_F(Gifts, StrikeCostsAHammerOrDiamonds) {
  struct Case {
    int hammers, diamonds, payment;
    std::size_t won;
    int hammersLeft, diamondsLeft;
  };
  // The second strike with the last hammer wins nothing, for example.
  for (const Case& c :
       {Case{2, 0, Items::PAY_HAMMER, 1, 1, 0}, Case{0, 30, Items::PAY_HAMMER, 0, 0, 30},
        Case{0, 30, Items::PAY_DIAMONDS, 1, 0, 0}, Case{0, 29, Items::PAY_DIAMONDS, 0, 0, 29}}) {
    // A new profile for each case, as the statistics checked below would otherwise add up.
    createProfile();
    Items::addItem(100, c.hammers);
    Player::setDiamond(c.diamonds);
    auto won = strikeKabi(Items::IRON_HAMMER, c.payment);
    EXPECT_EQ(won.size(), c.won);
    for (auto& pack : won) EXPECT_GE(Items::getItemCount(pack.ID), 1);
    EXPECT_EQ(Items::getItemCount(100), c.hammersLeft);
    EXPECT_EQ(Player::diamond(), c.diamondsLeft);
    // A strike paid with diamonds counts as a purchase of hammer 100 for 30, but not as the use of
    // one. With 29 diamonds nothing is taken or counted.
    bool bought = c.diamondsLeft < c.diamonds;
    EXPECT_EQ(Statistics::getElixirConsumeStatis(), bought ? 30 : 0);
    EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(0, profile::Calendar::getServerTime()), bought ? 30 : 0);
    EXPECT_EQ(Statistics::getItemPurchasedStatis(100), bought);
    EXPECT_EQ(Statistics::getItemUsedStatis(100), c.hammers - c.hammersLeft);
  }
}

TEST_F(Gifts, ResultIsShownOnlyAfterThePayment) {
  auto account = base::make<Account>();
  // `SetUp` has opened a guest's profile. It must be closed and the account set before "anna" is
  // opened.
  Player::destroy();
  Player::onlineUserData = account;
  Player::open(0, "anna");
  Items::addItem(100, 1);
  // The refusal has to come first: it leaves the hammer for the second round, which uses it up.
  for (bool taken : {false, true}) {
    std::vector<std::size_t> won;
    Items::hammerTheKabiThenGetShow(
        Items::IRON_HAMMER, Items::PAY_HAMMER, [&](const auto& shows) { won.push_back(shows.size()); });
    EXPECT_TRUE(won.empty());
    account->answer(taken);
    // The callback runs once in either case, with no costume after a refusal and one after
    // consent.
    EXPECT_EQ(won, std::vector<std::size_t>{taken});
    EXPECT_EQ(Items::getItemCount(100), !taken);
  }
}

TEST_F(Gifts, SilverHammerWinsMoreThanIron) {
  platform::Store::BatchWrite batch;
  constexpr int kStrikes = 2000, kRemovedCostume = 10001;
  // A costume that is no longer in the tables can't be worn, so the default one takes its place
  // and belongs to the player.
  tables::ItemPropertyManager::ITEM_PROPERTY_DICT.erase(kRemovedCostume);
  profile::Versus::setPVPSceneShowID(kRemovedCostume);
  EXPECT_EQ(profile::Versus::getPVPSceneShowID(), profile::Versus::PVP_DEFAULT_SCENE_SHOW_ID);
  EXPECT_EQ(Items::getItemCount(profile::Versus::PVP_DEFAULT_SCENE_SHOW_ID), 1) << "it can be chosen again";
  Items::addItem(100, kStrikes);
  Items::addItem(101, kStrikes);
  std::map<int, int> iron, silver;
  int costumes = 0;
  for (int i = 0; i < kStrikes; ++i) {
    auto won = strikeKabi(Items::IRON_HAMMER, 0);
    ASSERT_EQ(won.size(), 1u);
    ++iron[won[0].ID];
    for (auto& pack : strikeKabi(Items::SILVER_HAMMER, 0)) {
      ++silver[pack.ID];
      ++costumes;
    }
  }
  EXPECT_EQ(iron.size(), 14u);
  EXPECT_EQ(silver.size(), 27u);
  // A silver hammer may win several costumes, 1.2 on average, so about 2400 in all. Costume 11204
  // should be one in 16 of them, about 150.
  EXPECT_NEAR(double(costumes) / kStrikes, 1.2, 0.05);
  EXPECT_NEAR(double(silver[11204]) / costumes, 1. / 16, 0.02);
  // This costume is in the tables, but an iron hammer never wins it.
  EXPECT_FALSE(iron.contains(10004));
}

TEST_F(Gifts, GoldBuysResearchLevels) {
  struct Case {
    int level, gold, price, result, levelAfter;
  };
  // Level -1 means not researched yet, and the first purchase leads to level 0. One gold too few
  // changes nothing, and level 9 is the top whatever the gold.
  for (const Case& c :
       {Case{-1, 50, 50, Progress::UPGRADED, 0}, Case{3, 60, 50, Progress::UPGRADED, 4},
        Case{3, 49, 50, Progress::GOLD_LACKING, 3}, Case{9, 60, -1, Progress::TOP_LEVEL, 9}}) {
    createProfile();
    if (c.level >= 0) Progress::setTechLevel(10001, c.level);
    Player::setGold(c.gold);
    EXPECT_EQ(Progress::upgradeTech(10001, c.price), c.result) << c.level;
    EXPECT_EQ(Progress::getTechLevel(10001), c.levelAfter);
    EXPECT_EQ(Player::gold(), c.result == Progress::UPGRADED ? c.gold - c.price : c.gold);
  }
}
