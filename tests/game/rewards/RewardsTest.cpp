#include "Forms.h"
#include "Server.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/rewards/AchievementBox.h"
#include "game/rewards/FormAchievement.h"
#include "game/rewards/FormAchievementNotice.h"
#include "game/rewards/FormDailyAward.h"
#include "game/rewards/FormFunBookNew.h"
#include "game/rewards/FormHelp.h"
#include "game/rewards/FormSignIn.h"
#include "game/scenes/Services.h"
#include "platform/display/Renderer.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/rewards/AchievementManager.h"

using namespace rewards;

struct Rewards : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
  }
  void TearDown() override {
    core::gameEnds().send();
    Forms::TearDown();
  }
  static void endPage() { forms::Layers::of(forms::Layer::Base)->removeChildren(true); }
};

TEST_F(Rewards, EndAtAnyMoment) {
  int opened = 0, closed = 0;
  auto next = [&] { ++closed; };
  auto month = [] { return base::make<SignInMonth>(core::TimeUtil::LocalDate{2031, 3, 7}, std::set{1, 2}); };
  endAtAnyMoment({
      {"medal",
       [&] {
         ++opened;
         FormAchievementNotice::show(tables::AchievementData(), next);
       },
       [] { FormAchievementNotice::getExistInstance()->dispose(); }},
      {"tasks",
       [&] {
         ++opened;
         FormDailyAward::show(next);
       },
       [] { FormDailyAward::getExistInstance()->dispose(); }},
      {"calendar",
       [&] {
         ++opened;
         FormSignIn::show(month(), next);
       },
       FormSignIn::destroy},
      {"medals", [] { forms::Layers::add(forms::Layer::Base, base::make<FormAchievement>()); }, endPage},
      {"help", [] { FormHelp::show(0); }, FormHelp::destroy},
      {"book", [] { forms::Layers::add(forms::Layer::Base, base::make<FormFunBookNew>()); }, endPage},
  });
  EXPECT_EQ(closed, opened);  // otherwise the next popup would never open
}

TEST_F(Rewards, CalendarAsksForATapUntilAllGiftsAreTaken) {
  tables::SignInAwardDataManager::readSignInAwardsData({{"7", "1", "7", "1000", "0", "0", "0", "0"}});
  profile::Player::open();
  struct {
    const char* what;
    int today, daysTaken;
    bool asks;
  } cases[] = {
      {"today's gift is waiting", 4, 3, true},
      {"the gift for a week is waiting", 7, 7, true},
      {"nothing is waiting", 3, 3, false},
  };
  for (const auto& c : cases) {
    std::set<int> days;
    for (int day = 1; day <= c.daysTaken; ++day) days.insert(day);
    FormSignIn::show(base::make<SignInMonth>(core::TimeUtil::LocalDate{2031, 3, c.today}, days), [] {});
    run(1500);
    EXPECT_EQ(bool(find(stage, "tapToday")), c.asks) << c.what;
    EXPECT_EQ(bool(find(stage, "seeYou")), !c.asks) << c.what;
    FormSignIn::destroy();
  }
  profile::Player::destroy();
  tables::SignInAwardDataManager::recycle();
}

// The player can earn the second level of a medal first, but can't take its gift until the first level is earned, too.
TEST_F(Rewards, GiftIsAnnouncedWhenItCanBeTaken) {
  profile::Player::open();
  for (bool hasFirst : {false, true}) {
    if (hasFirst) profile::Statistics::addAchievementInfo(AchievementManager::getAchievementStorageKey(13, 0), false);
    FormAchievementNotice::show(tables::AchievementData{.type = 13, .level = 1, .awardsGifts = 2}, [] {});
    run(1500);
    EXPECT_EQ(bool(find(stage, "gift")), hasFirst);
    FormAchievementNotice::getExistInstance()->dispose();
  }
  resources::FormAchievementResourceManager.initResource(base::Scope::program(), [] {});
  run(500);
  std::vector<tables::AchievementData> levels(2, {.type = 13, .awardsGifts = 2});
  levels[1].level = 2;  // isn't earned yet
  forms::Layers::add(
      forms::Layer::Base,
      base::make<AchievementBox>(tables::AchievementDataSet{.type = 13, .achievementDatas = levels}));
  tap("BtnGetAward");
  run(3000);
  EXPECT_EQ(profile::Player::gifts(), 2);
  EXPECT_FALSE(find(stage, "BtnGetAward")->touchable());
  endPage();
  profile::Player::destroy();
}

TEST_F(Rewards, HelpShowsEachPageAndKeepsOnlyThatInMemory) {
  profile::Player::open();
  for (int page : {0, 1, 2}) profile::Progress::openHelp(page);
  FormHelp::show(0);
  run(1500);
  std::size_t onePage = platform::TextureRoot::memory();
  std::set<std::vector<std::uint32_t>> pages;
  for (int i = 0; i < 3; ++i) {
    tap("IconIndexArrow");
    run(1500);
    auto* help = dynamic_cast<platform::Container*>(find(stage, "FormHelp"));
    ASSERT_TRUE(help);
    pages.insert(platform::Renderer::picture(*help->childAt(0)).pixels);
  }
  EXPECT_EQ(pages.size(), 3u);
  EXPECT_LT(platform::TextureRoot::memory(), onePage * 3 / 2);
  FormHelp::destroy();
  profile::Player::destroy();
}

TEST_F(Rewards, HelpOpensEvenIfItsUpdateFails) {
  Server server;
  scenes::services().downloadBar = {[this] { note("bar"); }, [this] { note("gone"); }, {}};
  server.put("/help_desktop_en.zip.md5", "newer");  // the archive itself is invalid
  config::ConfigDynamic::HELP_RESOURCE_PACK_URL = server.url + "/";
  FormHelp::show(0);
  waitUntil([this] {
    run(20);
    return log.find("gone") != log.npos;
  });
  EXPECT_TRUE(log.starts_with("bar gone ")) << log;
  run(1500);
  EXPECT_TRUE(find(stage, "FormHelp"));
  EXPECT_TRUE(stage->input());
  FormHelp::destroy();
  config::ConfigDynamic::HELP_RESOURCE_PACK_URL = "";
  scenes::services().downloadBar = {};
}
