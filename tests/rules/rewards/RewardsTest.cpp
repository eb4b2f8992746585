#include "Account.h"
#include "Profile.h"
#include "engine/core/FuncOrderManager.h"
#include "rules/rewards/AchievementManager.h"

using rewards::AchievementManager;

namespace {

// A level of a medal; the type's first digits are its condition.
tables::Row medal(
    int type, int level, const std::string& p1, const std::string& p2 = "0", const std::string& p3 = "0",
    const std::string& list = "0") {
  return {
      "0", std::to_string(type), std::to_string(level), "0", "m", "d", "2", std::to_string(type / 10), p1, p2, p3, "0",
      list};
}

struct Medals : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    tables::AchievementDataManager::transformExcelInfosToUsableDatas(
        {medal(10, 0, "0", "0", "2"), medal(20, 0, "3"), medal(20, 1, "6"), medal(30, 0, "5", "0"), medal(40, 0, "5"),
         medal(50, 0, "10"), medal(60, 0, "10"), medal(70, 0, "1"), medal(90, 0, "30000", "100"), medal(100, 0, "60"),
         medal(110, 0, "0"), medal(120, 0, "4"), medal(80, 0, "0", "0", "0", "81,0,7"),
         medal(81, 0, "0", "0", "0", "20,0,20,1")});
    AchievementManager::notice = [this](const auto& medal, auto closed) {
      told += std::to_string(medal.type) + "." + std::to_string(medal.level) + " ";
      closed();
    };
  }
  void TearDown() override {
    AchievementManager::notice = nullptr;
    core::FuncOrderManager::recycle();
    tables::AchievementDataManager::recycle();
    ProfileTest::TearDown();
  }
  std::string toldBy(AchievementManager::Medals (*check)()) {
    told.clear();
    check();
    core::FuncOrderManager::run();
    return told;
  }
  std::string told;
};

}  // namespace

TEST_F(Medals, EachIsEarnedOnceByWhatItAsksFor) {
  using Manager = AchievementManager;
  struct Case {
    const char* what;
    void (*come)();
    Manager::Medals (*check)();
    const char *hard, *easy;  // what is told in each mode
  };
  for (const Case& c : {
           Case{"nothing done", [] {}, Manager::checkAchievementAfterStageClear, "", ""},
           Case{
               "one win of two", [] { Progress::setStageLevel(0, 0, 0, 1); }, Manager::checkAchievementAfterStageClear,
               "", ""},
           Case{
               "both", [] { Progress::setStageLevel(0, 0, 0, 2); }, Manager::checkAchievementAfterStageClear, "10.0 ",
               ""},
           Case{
               "both levels at once, with the medals for them",
               [] { Progress::setStageLevel(0, 0, 3, 1), Progress::setStageLevel(0, 1, 3, 1); },
               Manager::checkAchievementAfterStageClear, "20.0 20.1 81.0 80.0 ", ""},
           Case{
               "research", [] { Progress::setTechLevel(5, 0); }, Manager::checkAchievementAfterTechUpgrade, "30.0 ",
               ""},
           Case{
               "a battle's counts",
               [] {
                 Statistics::setHighestCombos(5);
                 Statistics::statisCellsCancelAfterBattle({{1, 6}, {2, 4}});
                 Statistics::statisCellsGenerationAfterBattle({{1, 9}});
               },
               Manager::checkAchievementAfterStageClear, "40.0 50.0 ", ""},
           Case{
               "a friend", [] { Statistics::addInvitedFriend(7); }, Manager::checkAchievementAfterFriendsInvite,
               "70.0 ", "70.0 "},
           Case{
               "a score", [] { Challenge::setVSChallengeResultInfos(0, 100); },
               Manager::checkAchievementAfterStageClear, "90.0 ", "90.0 "},
           Case{
               "diamonds", [] { Statistics::addElixirRechargeStatis(60); },
               Manager::checkAchievementAfterElixieRecharge, "100.0 ", "100.0 "},
           Case{
               "a rank", [] { Versus::setPVPScoreLevel(4); }, Manager::checkAchievementAfterPVPLevelUp, "120.0 ",
               "120.0 "},
       })
    for (int mode : {0, 1}) {
      SCOPED_TRACE(c.what + std::string(mode ? ", hard" : ", easy"));
      begin(mode);
      c.come();
      EXPECT_EQ(toldBy(c.check), mode ? c.hard : c.easy);
      EXPECT_EQ(toldBy(c.check), "");
      EXPECT_EQ(AchievementManager::isAnyAwardWaiting(), *(mode ? c.hard : c.easy) != 0);
    }
}

TEST_F(Medals, GiftsAreFetchedOnceWhateverTheServiceSays) {
  auto account = base::make<Account>();
  Player::onlineUserData = account;
  Player::isOnlineUser = true;
  Player::getInstance(1, "anna");
  const auto* medal = tables::AchievementDataManager::getAchievementData(20, 0);
  int before = Player::gifts();
  std::string answers;
  auto fetch = [&] { Items::getAchievementGift(medal, [&](bool taken) { answers += taken ? "y" : "n"; }); };
  fetch(), fetch();
  account->answer(false);
  account->answer(true);
  fetch();
  EXPECT_EQ(answers, "nyn");
  EXPECT_EQ(Player::gifts(), before + 2);
}
