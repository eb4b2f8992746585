/*
 * Tests the research page, its upgrade movie, the lessons that lead to it and the offer of gold
 * for an upgrade that is too expensive. `SetUp` provides a table with one small line, which is
 * enough for tests of single objects; tests that tap through the whole page call `installAll`
 * first. They then open a `Player`, set gold, open the page and tap, with pauses in between
 * because the row of lines moves. Profile and tables are shared by the whole program, so
 * `TearDown` drops them.
 */
#include "Account.h"
#include "Forms.h"
#include "engine/config/Config.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/research/FormTech.h"
#include "game/research/TechUpgradeMovie.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Ui.h"
#include "rules/research/TechManager.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/DataTechLine.h"
#include "rules/tables/ShopDataManager.h"
#include "rules/tables/TechExcelDataManager.h"

using forms::Layer, forms::Layers;
using research::FormTech, research::TechUpgradeMovie;

struct Research : Forms {
  void SetUp() override {
    Forms::SetUp();
    profile::ui() = {};  // removes callbacks of earlier tests
    config::Config::RES_ROOT = "./";
    put("xml/xmlfile/TechXml/techLine_0.xml",
        "<T type='0' maxLevel='2'><l level='0' gold_required='1000'/><l level='1' gold_required='6000'/></T>");
    // The positions in a drawing are read only once, so they must be there from the first test on.
    constexpr const char* kPlaces = "package/assets/places";
    std::filesystem::create_directories(folder / "package/assets");
    std::filesystem::create_symlink(std::filesystem::absolute(VELBROOK_ROOT) / kPlaces, folder / kPlaces);
  }
  void installAll() {
    // Clears what `SetUp` has put there before the full data is installed. `remove_all` deletes
    // the symbolic link itself and doesn't follow it, so the real drawings stay untouched.
    for (const char* own : {"package/assets", "package/xml"}) std::filesystem::remove_all(folder / own);
    install();
  }
  void TearDown() override {
    profile::Player::destroy();
    profile::Player::onlineUserData = nullptr;
    // The tables outlive a test. Without this, the costs of the small table and of the installed
    // one could get mixed up between tests.
    tables::DataTechLine::instance().dispose();
    Forms::TearDown();
  }
  // Opens the research page and waits for its upgrade button. Some tests have no images, so the button gets a shape
  // that can be tapped.
  base::Ref<FormTech> open() {
    auto page = base::make<FormTech>();
    Layers::add(Layer::Base, page);
    platform::DisplayObject* button = nullptr;
    for (int tries = 0; tries < 1000 && !button; ++tries) {
      run(20);
      button = find(page.get(), "BtnUpgrade");
    }
    // Throws because the `ASSERT` macros can't be used in a function that returns a value. The
    // limit is 1000 steps of 20, so a page that doesn't open can't block the tests.
    if (!button) throw std::runtime_error("the page doesn't open");
    static_cast<platform::Container*>(button)->addChild(base::make<platform::Quad>(90, 90, 0));
    return page;
  }
  static bool canLeave(const base::Ref<FormTech>& page) { return page->buttons() != FormTech::Buttons::None; }
};

TEST_F(Research, EndAtAnyMoment) {
  putAtlas("assets/gemui_vexel/formtech/techUpgradeRes");
  int started = 0, ended = 0;
  // Returns a function that starts the movie for one line. `tech` is copied since it is gone when
  // that function runs, while the counters are shared by reference. A movie that is stopped early
  // must still call back exactly once, or `ended` would differ from `started`.
  auto playUpgrade = [&](int tech) {
    return [&, tech] {
      ++started;
      TechUpgradeMovie::play(tech, -1, [&] { ++ended; });
    };
  };
  auto stop = [] {
    // The movie may have ended by itself before it is stopped.
    if (auto* movie = TechUpgradeMovie::getExistInstance()) movie->dispose();
  };
  endAtAnyMoment({
      {"page", [] { Layers::add(Layer::Base, base::make<FormTech>()); }, [] { Layers::empty(Layer::Base); }},
      {"soldiers rise", playUpgrade(0), stop},
      {"the flower rises", playUpgrade(profile::TechConst::TECH_INDEX_ADRENALINE), stop},
      {"without a picture", playUpgrade(profile::TechConst::TECH_INDEX_PSI_ENERGY), stop},
  });
  EXPECT_EQ(ended, started);
}

TEST_F(Research, LessonsFollowTheFirstWinOfThreeLevels) {
  using research::Kind, research::lessonAfter, profile::Progress;
  profile::Player::open();
  std::string lessons;
  for (int stage = 0; stage < 2; ++stage)
    for (int level = 0; level < Progress::kLevelsPerStage; ++level)
      for (int wins : {1, 2}) {
        // `lessonAfter` gets no number of wins, so the result has to be in the profile before the
        // call. For level 3 of stage 0, one win gives the magic lesson and two wins give none.
        Progress::openStage(stage);
        Progress::setStageLevel(stage, level, 0, wins);
        if (auto kind = lessonAfter(stage, level))
          lessons += fmt::format("{}-{}/{}:{} ", stage, level, wins, *kind == Kind::Magic ? "magic" : "soldiers");
      }
  EXPECT_EQ(lessons, "0-0/1:soldiers 0-3/1:magic 0-8/1:magic ");
}

// The lesson is about the first line, and doesn't keep players who can't buy it. It is given only once.
TEST_F(Research, LessonEndsWithOneTapOnTheUpgrade) {
  using profile::Player, research::Kind;
  installAll();
  resources::HudMenuMainResourceManager.initResource(base::Scope::program(), [] {});
  for (auto [kind, line] : {std::pair{Kind::Soldiers, 0}, {Kind::Magic, 10000}})
    for (int gold : {0, 1000}) {
      SCOPED_TRACE(fmt::format("line {}, {} CP", line, gold));
      Player::clearLocal();
      Player::open();
      Player::setGold(gold);
      *research::nextLesson = kind;
      auto page = open();
      run(900);
      // The page opens on the tab of the soldiers. A tap on the upgrade there must not end the
      // magic lesson, so the test changes the tab first.
      if (kind == Kind::Magic) {
        tap("BtnUpgrade");
        EXPECT_FALSE(canLeave(page)) << "the lesson is about the other tab";
        tap("tab-magic");
        run(900);
      }
      EXPECT_FALSE(canLeave(page));
      tap("BtnUpgrade");
      EXPECT_TRUE(canLeave(page));
      run(6000);
      // A second tap must not buy another level. With 1000 gold the line stays at level 0, and
      // without gold it stays at -1, which means that nothing has been bought.
      tap("BtnUpgrade");
      run(100);
      EXPECT_EQ(profile::Progress::getTechLevel(line), gold > 0 ? 0 : -1);
      Layers::empty(Layer::Base);
      EXPECT_TRUE(canLeave(open()));
      Layers::empty(Layer::Base);
      Player::destroy();
    }
}

TEST_F(Research, TapsOnAMovingRowBuyNothing) {
  installAll();
  profile::Player::open();
  profile::Player::setGold(5000);
  open();
  // Drags the row to the left: down at 700, then moves to 650 and 600. After the release the row
  // is still moving, so the first tap on the upgrade must leave the gold at 5000. The same tap
  // works after a further 1500.
  for (int x = 700; x >= 600; x -= 50) {
    platform::App::touch(0, x == 700 ? platform::Finger::Down : platform::Finger::Move, {double(x), 200});
    run(10);
  }
  platform::App::touch(0, platform::Finger::Up, {600, 200});
  run(100);
  tap("BtnUpgrade");
  run(100);
  EXPECT_EQ(profile::Player::gold(), 5000);
  run(1500);
  tap("BtnUpgrade");
  run(100);
  EXPECT_LT(profile::Player::gold(), 5000);
  Layers::empty(Layer::Base);
}

TEST_F(Research, PageFollowsUpgradesAndTheRow) {
  installAll();
  resources::HudMenuMainResourceManager.initResource(base::Scope::program(), [] {});
  profile::Player::open();
  profile::Player::setGold(5000);
  profile::Progress::setTechLevel(1, 9);  // the second line is finished
  tables::TechExcelDataManager::readTechData({{"0", "", "first"}, {"1", "", "next"}});
  open();
  run(900);
  auto textOfFirst = [this](const char* name) {
    // Searches within the first row, since other rows could have texts of the same name.
    return dynamic_cast<platform::TextField&>(*find(find(stage, "tech-0"), name)).text();
  };
  const std::string level = textOfFirst("level"), cost = textOfFirst("cost");
  tap("BtnUpgrade");
  run(4000);
  EXPECT_NE(textOfFirst("level"), level);
  EXPECT_NE(textOfFirst("cost"), cost);
  EXPECT_EQ(textOf("description"), "first");
  tap("arrowRight");
  run(1500);
  EXPECT_EQ(textOf("description"), "next");
  tap("arrowRight");
  run(1500);
  tap("BtnUpgrade");
  run(100);
  EXPECT_EQ(profile::Progress::getTechLevel(2), 0) << "the button works again after a finished line";
  tables::TechExcelDataManager::recycle();
  Layers::empty(Layer::Base);
}

TEST_F(Research, OffersTheSmallestSufficientGoldPack) {
  using profile::Player;
  auto& goods = tables::ShopDataManager::GAME_ITEM_INFO_DETAILS;
  goods.assign(26, {.moneyType = tables::ShopData::Diamonds, .price = "1"});
  for (int i = 0; i < 5; ++i) goods[std::size_t(20 + i)].count = 1000 * (i + 1);
  research::TechManager::load(base::Scope::program(), [](auto&&) {});
  run(100);
  int offered = -1;
  // Records the offer and declines it, so that the purchase itself doesn't change gold or
  // diamonds.
  profile::ui().askToBuy = [&](int goodsID, const std::string&, auto, auto no) {
    offered = goodsID;
    no();
  };
  // The first level costs 1000 and the second 6000, and packs 20 to 24 hold 1000 to 5000. With 1
  // gold, 999 are missing and pack 20 is offered. With none, exactly 1000 are missing and the
  // offer is pack 21, so a pack has to hold more than the missing amount. From level 0, 6000 are
  // missing and the largest pack is offered.
  struct Case {
    const char* what;
    int gold, level;
    std::size_t rows;
    int pack;
  } cases[] = {
      {"less than the smallest pack is missing", 1, -1, 26, 20},
      {"exactly the smallest pack is missing", 0, -1, 26, 21},
      {"more than the largest pack is missing", 0, 0, 26, 24},
      {"the table lacks a pack", 0, 0, 25, 20},
      {"enough gold", 1000, -1, 26, -1},
      {"the highest level", 0, 1, 26, -1},
  };
  for (const auto& c : cases) {
    Player::open();
    Player::setGold(c.gold);
    Player::setDiamond(5);
    profile::Progress::setTechLevel(0, c.level);
    // Restores the last row after the case that runs with 25 rows.
    goods.resize(c.rows, goods[0]);
    offered = -1;
    auto box = base::make<research::TechBox>(0);
    run(100);
    box->upgradeTech(true);
    EXPECT_EQ(offered, c.pack) << c.what;
    box->dispose();
    Player::destroy();
  }
  tables::ShopDataManager::recycle();
}
