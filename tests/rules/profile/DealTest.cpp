#include "Account.h"
#include "Profile.h"

namespace {

struct Deals : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    Player::onlineUserData = account;
    Player::open(0, "anna");
    Player::setDiamond(100);
    account->uploads = 0;
  }
  // Buys an item for diamonds. Then adds "y" to `answers` if that succeeded, otherwise "n".
  void buy(int price, int item = 7) {
    Player::deal(
        scope,
        [=] {
          Items::payDiamonds(price, 0, item);
          Items::addItem(item, 1);
        },
        [this](bool made) { answers += made ? "y" : "n"; });
  }
  int uploadedValue(int key) { return profile::toInt(account->records[key]); }

  base::Ref<Account> account = base::make<Account>();
  base::Scope scope;
  std::string answers;
};

}  // namespace

TEST_F(Deals, SucceedImmediatelyForAGuestWhoCanPay) {
  Player::destroy();
  Player::open();
  Player::setDiamond(50);
  int events = 0;
  auto listener = base::make<Account>();
  core::GlobalEventManager::add(listener.get(), Player::EVENT_ITEM_COUNT_CHANGED, {scope, [&] { ++events; }});
  buy(30);
  buy(30);
  buy(20);
  EXPECT_EQ(answers, "yny");
  EXPECT_EQ(Player::diamond(), 0);
  EXPECT_EQ(Items::getItemCount(7), 2);
  EXPECT_EQ(Statistics::getElixirConsumeStatis(), 50);
  EXPECT_EQ(events, 2);
  Player::deal(scope, [] { throw std::runtime_error("broken"); }, [&](bool made) { answers += made ? "y" : "n"; });
  EXPECT_EQ(answers, "ynyn");
}

TEST_F(Deals, OfAnAccountNeedTheServicesConsent) {
  buy(30);
  buy(80);
  buy(70);
  // The other deals wait until the first one is answered, since they depend on how much money it leaves.
  EXPECT_EQ(account->batches.size(), 1u);
  EXPECT_EQ(Player::diamond(), 100);
  auto& batch = account->batches[0].first;
  EXPECT_EQ(batch.size(), 3u);
  EXPECT_EQ(profile::toInt(batch.at(Player::STORAGE_KEY_TYPE_DIAMOND)), 70);

  Player::addDiamond(5);  // added before the answer, and must not be lost
  setClock({2031, 3, 7, 11});
  account->uploads = 0;
  account->answer(true);
  EXPECT_EQ(answers, "yn");
  EXPECT_EQ(Player::diamond(), 75);
  EXPECT_EQ(uploadedValue(Player::STORAGE_KEY_TYPE_DIAMOND), 75);
  // Only the diamonds are uploaded again. The times in the batch stay those of the purchase.
  EXPECT_EQ(account->uploads, 1);

  account->answer(false);
  EXPECT_EQ(answers, "ynn");
  EXPECT_EQ(Player::diamond(), 75);
  EXPECT_EQ(Items::getItemCount(7), 1);
}

TEST_F(Deals, CallBackEvenIfTheProfileIsClosed) {
  buy(30);
  buy(30);
  Player::destroy();
  EXPECT_EQ(answers, "n");
  Player::open();
  account->answer(true);
  EXPECT_EQ(answers, "ny");
  EXPECT_EQ(Items::getItemCount(7), 0);  // the deal belonged to the closed profile
}

// The player may have closed the screen before the service answers.
TEST_F(Deals, SucceedWithoutACallbackOnceTheirScreenIsGone) {
  buy(30);
  scope.end();
  account->answer(true);
  EXPECT_EQ(answers, "");
  EXPECT_EQ(Player::diamond(), 70);
  EXPECT_EQ(Items::getItemCount(7), 1);
}

// A deal runs twice, so one that begins another deal would make that twice, and one that counts would count too far.
TEST_F(Deals, ReportMistakesInTheirChange) {
  Player::destroy();
  Player::open();
  Player::setDiamond(100);
  auto deal = [this](const std::function<void()>& change) {
    Player::deal(scope, change, [this](bool made) { answers += made ? "y" : "n"; });
    return base::recentLog().back();
  };
  EXPECT_EQ(deal([this] { buy(30); }), "deal: a deal can't begin another one, which would be made twice");
  EXPECT_EQ(answers, "n");
  EXPECT_EQ(Player::diamond(), 100);
  EXPECT_EQ(
      deal([gifts = 0]() mutable { Player::addGifts(++gifts); }),
      "a deal has made other changes than in its trial; `change` must not modify captured variables");
  EXPECT_EQ(answers, "ny");
}
