/*
 * Opens the popups and pages for medals, daily tasks, the sign-in calendar and help, and checks
 * what they leave behind: callbacks, gifts, texture memory and a stage that accepts input. `SetUp`
 * installs the game's data, and `TearDown` announces the end of the game before the stage is taken
 * down. Tests that need a profile open a `Player` first and destroy it at the end.
 */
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
  // Counts how often a popup reports that it is closed. The three that take this callback also
  // increase `opened`, and both counts must agree however early the popup is closed.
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

TEST_F(Rewards, MedalGivesItsGiftsOnceAndShowsTheNextLevel) {
  profile::Player::open();
  // Level 0 of type 13 is earned, but its gifts haven't been collected. The tap brings 2 gifts,
  // and the box goes on to level 1, whose button must not react. If the gifts were given twice,
  // there would be 4.
  profile::Statistics::addAchievementInfo(AchievementManager::getAchievementStorageKey(13, 0), false);
  resources::FormAchievementResourceManager.initResource(base::Scope::program(), [] {});
  run(500);
  std::vector<tables::AchievementData> levels(2, {.type = 13, .awardsGifts = 2});
  levels[1].level = 1;  // isn't earned yet
  forms::Layers::add(
      forms::Layer::Base,
      base::make<AchievementBox>(tables::AchievementDataSet{.type = 13, .achievementDatas = levels}));
  tap("BtnGetAward");
  run(500);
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
  // Starting from page 0, three taps lead to 1, 2 and back to 0. The set compares the pixels, so
  // it reaches 3 entries only if the arrow shows a different picture each time.
  for (int i = 0; i < 3; ++i) {
    tap("IconIndexArrow");
    run(1500);
    auto* help = dynamic_cast<platform::Container*>(find(stage, "FormHelp"));
    ASSERT_TRUE(help);
    pages.insert(platform::Renderer::picture(*help->childAt(0)).pixels);
  }
  EXPECT_EQ(pages.size(), 3u);
  // The limit is one and a half times the memory with the first page open. Pages of similar size
  // that stayed loaded would exceed it.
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
  // The server answers in real time, so the test runs the stage in small steps until the download
  // bar is gone.
  waitUntil([this] {
    run(20);
    return log.find("gone") != log.npos;
  });
  EXPECT_TRUE(log.starts_with("bar gone ")) << log;
  run(1500);
  EXPECT_TRUE(find(stage, "FormHelp"));
  EXPECT_TRUE(stage->input());
  FormHelp::destroy();
  // The address and the bar are shared by the whole program, and the bar's functions refer to this
  // test, so both are reset.
  config::ConfigDynamic::HELP_RESOURCE_PACK_URL = "";
  scenes::services().downloadBar = {};
}
