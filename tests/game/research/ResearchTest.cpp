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
#include "rules/tables/ShopDataManager.h"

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
    for (const char* own : {"package/assets", "package/xml"}) std::filesystem::remove_all(folder / own);
    install();
  }
  void TearDown() override {
    profile::Player::destroy();
    profile::Player::onlineUserData = nullptr;
    tables::DataTechLine::instance().dispose();
    Forms::TearDown();
  }
  // Opens the research page and waits for its upgrade button. Some tests have no images, so the button gets a shape
  // that can be tapped.
  base::Ref<FormTech> open(int line = -1) {
    auto page = base::make<FormTech>(line);
    Layers::add(Layer::Base, page);
    platform::DisplayObject* button = nullptr;
    for (int tries = 0; tries < 1000 && !button; ++tries) {
      run(20);
      button = find(page.get(), "BtnUpgrade");
    }
    if (!button) throw std::runtime_error("the page doesn't open");
    static_cast<platform::Container*>(button)->addChild(base::make<platform::Quad>(90, 90, 0));
    return page;
  }
  static bool canLeave(const base::Ref<FormTech>& page) { return page->buttons() != FormTech::Buttons::None; }
};

TEST_F(Research, EndAtAnyMoment) {
  putAtlas("assets/gemui_vexel/formtech/techUpgradeRes");
  int started = 0, ended = 0;
  auto playUpgrade = [&](int tech) {
    return [&, tech] {
      ++started;
      TechUpgradeMovie::play(tech, -1, [&] { ++ended; });
    };
  };
  auto stop = [] {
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

TEST_F(Research, FastTapsDontSkipTheAnimation) {
  putAtlas("assets/gemui_vexel/formtech/techUpgradeRes");
  int ended = 0;
  TechUpgradeMovie::play(0, -1, [&] { ++ended; });
  run(100);
  for (int taps = 0; taps < 5; ++taps) {
    tap("techUpgradeRes");
    run(80);
  }
  EXPECT_EQ(ended, 0);
  run(300);
  tap("techUpgradeRes");
  run(40);
  EXPECT_EQ(ended, 1);
}

// The lesson is still due if the game is closed after the won battle, or on the research page.
TEST_F(Research, LessonIsDueUntilThePlayerTapsTheUpgrade) {
  using profile::Player;
  Player::open();
  Player::setGold(1000);
  research::scheduleLesson(0, 0);
  for (int times : {1, 2}) {
    Player::destroy();
    Player::open();
    EXPECT_FALSE(canLeave(open())) << times;
    EXPECT_EQ(research::lineToTeach(), 0);
    if (times == 2) tap("BtnUpgrade");
    Layers::empty(Layer::Base);
  }
  Player::setGold(6000);
  research::scheduleLesson(0, 0);
  EXPECT_EQ(research::lineToTeach(), -1);
}

// Players who have bought research on their own may be saving gold, so a lesson must not make them buy more. It doesn't
// matter in which difficulty mode they bought it.
TEST_F(Research, LessonsDontUseUpSavings) {
  using profile::Player;
  installAll();
  constexpr int kNone = -1, kFamily = 0, kFlower = 10000;
  constexpr int kFirst = 0, kSecond = 3, kThird = 8;  // the levels that bring the lessons
  struct {
    const char* what;
    int level, gold, family, flower;  // `family`, `flower`: how often these two were researched
    int taught;
  } cases[] = {
      {"nothing was bought", kFirst, 60, 0, 0, kFamily},
      {"the player has only followed the hand", kSecond, 360, 1, 0, kFlower},
      {"the player has only followed the hand", kThird, 360, 1, 1, kFlower},
      {"the player can't pay for anything", kThird, 50, 1, 1, kNone},
      {"the player has only bought soldiers, and doesn't know the page for magic", kSecond, 360, 3, 0, kFlower},
      {"the player has found the magic", kSecond, 360, 1, 1, kNone},
      {"the player has bought soldiers without the hand", kThird, 360, 2, 1, kNone},
      {"the player has bought magic without the hand", kThird, 360, 1, 2, kNone},
  };
  for (const auto& c : cases)
    for (int mode : {Player::PLAYER_DIFFICULTY_MODE_BABY, Player::PLAYER_DIFFICULTY_MODE_MUSTACHE}) {
      SCOPED_TRACE(fmt::format("{}, level {}, mode {}", c.what, c.level, mode));
      Player::clearLocal();
      Player::open(mode);
      profile::Progress::setTechLevel(kFamily, c.family - 1);
      profile::Progress::setTechLevel(kFlower, c.flower - 1);
      Player::destroy();
      Player::open(Player::PLAYER_DIFFICULTY_MODE_BABY);
      Player::setGold(c.gold);
      research::scheduleLesson(0, c.level);
      EXPECT_EQ(canLeave(open()), c.taught == kNone);
      EXPECT_EQ(research::lineToTeach(), c.taught);
      Layers::empty(Layer::Base);
      Player::destroy();
    }
}

// After a defeat, the page begins with the line that the player was advised to research.
TEST_F(Research, LessonIsAboutTheAdvisedLineIfThePlayerCanPayForIt) {
  installAll();
  constexpr int kFlower = 10000, kPrice = 60;
  profile::Player::open();
  research::scheduleLesson(0, 0);
  profile::Player::setGold(kPrice - 1);
  EXPECT_TRUE(canLeave(open(kFlower)));
  Layers::empty(Layer::Base);
  profile::Player::setGold(kPrice);
  EXPECT_FALSE(canLeave(open(kFlower)));
  tap("BtnUpgrade");
  run(6000);
  EXPECT_EQ(profile::Progress::getTechLevel(kFlower), 0);
  profile::Player::setGold(1000);
  EXPECT_EQ(research::lineToTeach(), -1) << "the lesson was given";
  Layers::empty(Layer::Base);
}

TEST_F(Research, LessonPointsAtAffordableResearch) {
  put("xml/xmlfile/TechXml/techLine_2.xml", "<T type='2' maxLevel='1'><l level='0' gold_required='70'/></T>");
  profile::Player::open();
  profile::Player::setGold(80);
  research::scheduleLesson(0, 0);
  open();
  tap("BtnUpgrade");
  run(100);
  EXPECT_EQ(profile::Progress::getTechLevel(2), 0);
  Layers::empty(Layer::Base);
}

TEST_F(Research, TapsOnAMovingRowBuyNothing) {
  installAll();
  profile::Player::open();
  profile::Player::setGold(5000);
  open();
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
  open();
  run(900);
  auto textOfFirst = [this](const char* name) {
    return dynamic_cast<platform::TextField&>(*find(find(stage, "tech-0"), name)).text();
  };
  const std::string level = textOfFirst("level"), cost = textOfFirst("cost");
  tap("BtnUpgrade");
  run(4000);
  EXPECT_NE(textOfFirst("level"), level);
  EXPECT_NE(textOfFirst("cost"), cost);
  const std::string gain = textOf("gain");
  tap("arrowRight");
  run(1500);
  EXPECT_NE(textOf("gain"), gain);
  tap("arrowRight");
  run(1500);
  tap("BtnUpgrade");
  run(100);
  EXPECT_EQ(profile::Progress::getTechLevel(2), 0) << "the button works again after a finished line";
  Layers::empty(Layer::Base);
}

// While the player is offline, each upgrade fails. So the lesson must let the player leave the page without one.
TEST_F(Research, PlayerCanLeaveTheLessonIfTheUpgradeFails) {
  using profile::Player;
  auto account = base::make<Account>();
  Player::onlineUserData = account;
  Player::open(0, "anna");
  Player::setGold(1000);
  research::scheduleLesson(0, 0);
  auto page = open();
  for (bool isAccepted : {false, true}) {
    EXPECT_EQ(canLeave(page), isAccepted);
    tap("BtnUpgrade");
    ASSERT_EQ(account->batches.size(), 1u);
    account->answer(isAccepted);
    EXPECT_TRUE(canLeave(page));
  }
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
  profile::ui().askToBuy = [&](int goodsID, const std::string&, auto, auto no) {
    offered = goodsID;
    no();
  };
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
