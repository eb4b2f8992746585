/*
 * Runs the main menu and its windows on a test stage, taps buttons and keys, and reads the result
 * from named parts, the profile and a log. The fixture registers functions that build the real
 * menu but replace its pages with empty ones that carry their number as a name. Tests set up the
 * profile first, then open the menu, then let time run so that changes of pages and queued popups
 * can finish. Profile, services, popup queue and the last opened level are shared by the whole
 * program, so they are reset between tests or cases.
 */
#include "Account.h"
#include "Forms.h"
#include "base/Random.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/common/BoxCellShow.h"
#include "game/common/MenuPage.h"
#include "game/menu/FormBattleInfo.h"
#include "game/menu/FormChoiceDifficulty.h"
#include "game/menu/FormStageOpenLimit.h"
#include "game/menu/HudMenuMain.h"
#include "game/menu/StageBox.h"
#include "game/shop/FormShop.h"
#include "rules/battle/Career.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"
#include "rules/tables/ShopDataManager.h"

using namespace menu;
using profile::Player;

struct Menu : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
    battle::PlayerCareer::lastOpened = {};  // another test may have won a battle
  }
  // The end of the game is announced while the services and the profile still exist. The services
  // are then emptied, because functions stored in them may refer to this fixture. Without the last
  // reset, the next test would start with an account logged in.
  void TearDown() override {
    core::gameEnds().send();
    scenes::services() = {};
    profile::ui() = {};
    Player::destroy();
    Player::onlineUserData = nullptr;
    Forms::TearDown();
  }
  // The number of the page becomes its name, by which find() tells the pages apart.
  struct TestPage : common::MenuPage {
    explicit TestPage(scenes::Page page) { name = std::to_string(int(page)); }
  };
  // Stage -1 opens the list of stages, and a number from 0 on opens the levels of that stage. The
  // profile has to be open already. Only the pages given here get a function that builds them.
  void openMenu(std::initializer_list<scenes::Page> pages, int stage) {
    scenes::services().menu.make = [](const scenes::Menu& request, const scenes::Done& built) {
      auto menu = base::make<HudMenuMain>(request);
      built();
      return menu;
    };
    for (scenes::Page page : pages) scenes::services().pages[page] = [page](int) { return base::make<TestPage>(page); };
    resources::HudMenuMainResourceManager.initResource(scope, [] {});
    run(500);
    // The long run that follows lets the menu be built, the curtain open and waiting popups start.
    scenes::gotoHudMenuMain({.stage = stage});
    run(6000);
  }
  base::Scope scope;
};

TEST_F(Menu, EndAtAnyMoment) {
  endAtAnyMoment({
      {"difficulty", [] { FormChoiceDifficulty::show(false, nullptr); },
       [] { FormChoiceDifficulty::getExistInstance()->dispose(); }},
      {"stage limit", [] { FormStageOpenLimit::show(1, [] {}); },
       [] { FormStageOpenLimit::getExistInstance()->dispose(); }},
      {"battle information", [this] { FormBattleInfo::showLevel(scope, 0, 0); },
       [this] {
         scope.restart();
         // The end may come before the window exists, so there may be nothing to dispose of. The
         // other two windows exist as soon as show() returns.
         if (auto* form = FormBattleInfo::getExistInstance()) form->dispose();
       }},
  });
}

// Buttons and keys that are pressed during a change of pages are ignored, so only one page is shown. From each page the
// back key leads to the levels.
TEST_F(Menu, ShowsOnePageAtATimeAndReturnsFromEach) {
  using scenes::Page;
  // Levels that were won in one difficulty mode unlock the pages in both.
  Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
  for (int level : {1, 10}) profile::Progress::openStageLevel(0, level);
  Player::destroy();
  Player::setLocalCurDifficultyMode(Player::PLAYER_DIFFICULTY_MODE_BABY);
  Player::open();
  openMenu({Page::Shop, Page::Bestiary, Page::Versus, Page::Challenges}, 1);
  // Joins the names of all that is visible. Two pages at once would give a longer text than
  // expected, so one comparison also proves that nothing else is shown.
  auto shownPages = [this] {
    std::string all;
    for (Page page : {Page::Shop, Page::Bestiary, Page::Versus, Page::Challenges})
      if (find(stage, std::to_string(int(page)))) all += std::to_string(int(page));
    return all + (find(stage, "stage-1") ? "stages" : "") + (find(stage, "level-1") ? "levels" : "");
  };
  ASSERT_EQ(shownPages(), "levels");
  auto* menu = HudMenuMain::getExistInstance();
  // Opens a page, then presses another button and the back key after 200, while the change is
  // still going on. If either had an effect, the page returned wouldn't be the one asked for.
  auto visit = [&](Page page) {
    menu->open(page);
    core::FuncOrderManager::push(
        [](auto) { EXPECT_FALSE(forms::SceneTransForm::isUp()) << "popups wait until the curtain has opened"; });
    run(200);
    menu->open(Page::Stages);
    pressKey(platform::key::kBack);
    run(4000);
    return shownPages();
  };
  auto account = base::make<Account>();
  // The account is set while the open profile is still the guest's. The check below needs just
  // this mix: the profile decides, not the login.
  Player::onlineUserData = account;
  profile::Progress::openStage(1);
  EXPECT_EQ(visit(Page::Versus), "stages") << "a guest can't play versus, even if an account is logged in";
  EXPECT_TRUE(find(stage, "stage-1")->touchable()) << "no hand points at the versus button";
  menu->open(Page::Levels, 1);
  run(1500);
  // Copies the guest's progress to the account. This must come before destroy(), as the records
  // are read from the open profile.
  for (auto& definition : profile::PlayerInitData::records())
    account->records[definition.key] = Player::record(definition.key);
  Player::destroy();
  Player::open(0, "anna");  // the same profile as the guest's, but of an account
  for (Page page : {Page::Shop, Page::Bestiary, Page::Versus, Page::Challenges}) {
    EXPECT_EQ(visit(page), std::to_string(int(page)));
    pressKey(platform::key::kBack);
    run(4000);
    EXPECT_EQ(shownPages(), "levels");
  }
  pressKey(platform::key::kBack);
  run(4000);
  EXPECT_EQ(shownPages(), "stages");
  // Input is blocked during changes, and the last one must have turned it on again.
  EXPECT_TRUE(stage->input());
}

// Until the player has tried versus play, a hand points at it. Only once, and only if the player has a heart, all other
// cards are off.
TEST_F(Menu, HandAtVersusPlayShutsNobodyIn) {
  using scenes::Page, profile::Versus;
  Player::onlineUserData = base::make<Account>();
  Player::open(0, "anna");
  profile::Progress::openStage(1);
  openMenu({Page::Shop, Page::Versus}, 0);
  struct Visit {
    int hearts, matches;
    bool hand, others;
  };
  // Without a heart the hand shows but the other cards stay on, as the player couldn't play a
  // match anyway. The first visit with 5 hearts turns them off, and the second with the same 5
  // doesn't. After one match the hand is gone.
  for (const Visit& visit :
       {Visit{0, 0, true, true}, Visit{5, 0, true, false}, Visit{5, 0, true, true}, Visit{5, 1, false, true}}) {
    SCOPED_TRACE(fmt::format("{} hearts, {} matches", visit.hearts, visit.matches));
    Versus::set(Versus::ActionPoints, visit.hearts);
    Versus::set(Versus::BattleCountTotal, visit.matches);
    // Going back from the levels shows the cards anew, with the hearts and matches just set. Each
    // round ends by returning to the levels, so that the next one can do the same.
    pressKey(platform::key::kBack);
    run(2000);
    EXPECT_EQ(bool(find(find(stage, "BtnEnterPVP"), "hand")), visit.hand);
    EXPECT_EQ(find(stage, "stage-1")->touchable(), visit.others);
    HudMenuMain::getExistInstance()->open(Page::Levels, 0);
    run(2000);
  }
}

// The player knows the menu, and has just reached the second stage.
TEST_F(Menu, CountersAndButtonsWork) {
  using scenes::Page;
  Player::open();
  profile::Progress::openStageLevel(0, 1);
  battle::PlayerCareer::lastOpened = {1, 0};
  Player::setGold(700);
  Player::setDiamond(60);
  openMenu({Page::Shop}, -1);
  EXPECT_EQ(textOf("gold") + ' ' + textOf("diamonds"), "700 60");
  EXPECT_GT(media::SoundManager::getInstance().positionOfBGM(), 0) << "the menu has music";
  Player::setGold(500);
  Player::setDiamond(20);
  // The menu stays open while the amounts change, so its counters have to follow by themselves.
  run(1500);
  EXPECT_EQ(textOf("gold") + ' ' + textOf("diamonds"), "500 20");
  tap("shop");
  run(1500);
  EXPECT_TRUE(find(stage, std::to_string(int(Page::Shop)))) << "only new players have to open the new stage first";
  battle::PlayerCareer::lastOpened = {};

  auto& energy = profile::EnergyManager::getInstance();
  HudMenuMain::getExistInstance()->open(Page::Levels, 0);
  run(1500);
  for (int times : {1, 2}) {
    // No time runs between the reduction and the next check, so the counter must change at once.
    EXPECT_EQ(textOf("energy"), std::to_string(energy.getEnergyPoints())) << times;
    energy.reduceEnergyPoints();
  }
}

TEST_F(Menu, EachPageDecidesWhichButtonsWork) {
  using scenes::Page;
  using Buttons = common::MenuPage::Buttons;
  // Sets its buttons while it is built, so they are known before the page is shown.
  struct StrictPage : TestPage {
    explicit StrictPage(Buttons buttons) : TestPage(Page::Shop) { setButtons(buttons); }
  };
  // A part can be tapped only if everything above it is touchable too. This climbs from the button
  // towards the root and stops at the first part that isn't. Passing the root means that nothing
  // blocks it.
  auto works = [this](const char* name) {
    auto* button = find(stage, name);
    while (button && button->touchable()) button = button->parent();
    return !button;
  };
  Player::open();
  profile::Progress::openStageLevel(0, 1);
  openMenu({}, 0);
  for (Buttons buttons : {Buttons::OnlyBack, Buttons::None, Buttons::All}) {
    SCOPED_TRACE(int(buttons));
    // Replaces the function of the previous round. It keeps its own copy of the value, since it
    // runs later.
    scenes::services().pages[Page::Shop] = [=](int) { return base::make<StrictPage>(buttons); };
    HudMenuMain::getExistInstance()->open(Page::Shop);
    run(1000);
    // OnlyBack leaves just the return button on, None turns off both, and All leaves both on.
    EXPECT_EQ(works("BtnReturn"), buttons != Buttons::None);
    EXPECT_EQ(works("IconCPPlus"), buttons == Buttons::All);
    // The key has to leave the page even with Buttons::None. After that, the page's choice must no
    // longer hold for the menu.
    pressKey(platform::key::kBack);
    run(1000);
    EXPECT_TRUE(works("BtnReturn") && works("IconCPPlus") && works("shop"));
  }
}

TEST_F(Menu, StageCardsHangAtEqualDistances) {
  Player::open();
  openMenu({}, -1);
  // Measures the frame in the coordinates of the stage, because the frame's place inside a card
  // can depend on its style. Styles count from 0 and names from 1, so style 0 is PhotoFrame_1.
  auto x = [this](int stageNumber) {
    const int style = resources::VELBROOK_STAGE_INFOS[stageNumber].frameStyle;
    auto* card = find(stage, fmt::format("stage-{}", stageNumber));
    return find(card, fmt::format("PhotoFrame_{}", style + 1))->stageBounds().x;
  };
  for (int i = 1; i < StageBox::kStages; ++i) EXPECT_EQ(x(i) - x(i - 1), 315) << i;
}

TEST_F(Menu, BackKeyLeavesForTheTitleOnlyAfterTheLastPopup) {
  using core::FuncOrderManager;
  Player::open();
  openMenu({}, -1);
  FuncOrderManager::Next close;
  // Keeps the function that ends this popup's turn, so the popup stays open until the test calls
  // it.
  FuncOrderManager::push([&](auto next) { close = next; });
  FuncOrderManager::push([this](auto) { note("second"); });
  run(20);
  pressKey(platform::key::kBack);  // the first popup is still loading
  EXPECT_TRUE(scenes::isInHudMenu());
  close();
  // No time has run since close(), so no popup is open, but one still waits. The key must respect
  // the queue, not only what is visible.
  platform::Keys::press({platform::key::kBack});  // before the second one has started
  EXPECT_TRUE(scenes::isInHudMenu());
  platform::Keys::release(platform::key::kBack);
  run(20);
  EXPECT_EQ(log, "second ");
  // The second popup didn't keep its function, so its turn is over and the queue is empty. Now the
  // key may leave.
  pressKey(platform::key::kBack);
  EXPECT_FALSE(scenes::isInHudMenu());
}

// A new level is unlocked only after all popups, even if they are delayed. Here a lesson on research delays them.
TEST_F(Menu, LevelUnlocksAfterAllPopups) {
  using core::FuncOrderManager, battle::PlayerCareer;
  Player::open();
  profile::Progress::openStageLevel(0, 1);
  PlayerCareer::lastOpened = {0, 1};
  FuncOrderManager::Next close;
  FuncOrderManager::push([&](auto next) { close = next; });
  // Stops the queue before the menu opens. The popup above must not start, and the level must wait
  // for it all the same.
  auto lesson = FuncOrderManager::hold();
  openMenu({scenes::Page::Shop}, 0);
  EXPECT_FALSE(close);
  lesson = nullptr;
  run(1000);
  ASSERT_TRUE(close);
  // The level stays marked as new while the popup is open, which shows that its unlocking hasn't
  // begun.
  EXPECT_TRUE(PlayerCareer::lastOpened);
  close();
  run(1);
  // After a single step the unlocking has already taken its turn, so a popup that comes now has to
  // wait until the level's window is closed.
  FuncOrderManager::push([&](auto) { note("late popup"); });
  run(3000);
  // The mark is removed once the level is unlocked. This is why the visit to the shop at the end
  // doesn't bring the window back.
  EXPECT_FALSE(PlayerCareer::lastOpened);
  EXPECT_TRUE(FormBattleInfo::getExistInstance());
  EXPECT_TRUE(profile::Progress::isHelpOpen(1) && profile::Progress::isPatientUnlock(0)) << "both are in the Fun Book";
  EXPECT_EQ(log, "") << "the popup would cover the level's window";
  pressKey(platform::key::kBack);
  run(1000);
  EXPECT_EQ(log, "late popup ");
  HudMenuMain::getExistInstance()->open(scenes::Page::Shop);
  run(1500);
  pressKey(platform::key::kBack);
  run(3000);
  EXPECT_FALSE(FormBattleInfo::getExistInstance()) << "the level's window opens only once";
}

TEST_F(Menu, NewStageUnlocksAgainUntilTheNextWin) {
  using battle::PlayerCareer;
  Player::open();
  profile::Progress::openStage(1);
  // This is the first level of a stage. Unlike the level in the test above, it keeps its mark, so
  // each return from the shop unlocks it again.
  PlayerCareer::lastOpened = {1, 0};
  openMenu({scenes::Page::Shop}, 1);
  for (int visit : {1, 2}) {
    run(3000);
    EXPECT_TRUE(FormBattleInfo::getExistInstance()) << visit;
    pressKey(platform::key::kBack);
    run(1000);
    HudMenuMain::getExistInstance()->open(scenes::Page::Shop);
    run(1000);
    pressKey(platform::key::kBack);
  }
  PlayerCareer::lastOpened = {};
}

// A battle gets its seed from the rules' random numbers. With the same numbers it must be the same battle, no matter
// how long the player has been in the menu.
TEST_F(Menu, UsesNoRandomNumbersOfTheRules) {
  auto& goods = tables::ShopDataManager::GAME_ITEM_INFO_DETAILS;
  // All goods are alike and cost 3 diamonds, which is enough for the shop to have something to
  // show.
  goods.assign(26, {.moneyType = tables::ShopData::Diamonds, .price = "3", .count = 1});
  Player::open();
  openMenu({}, 0);
  forms::Layers::add(forms::Layer::Base, base::make<common::BoxCellShow>());
  forms::Layers::add(forms::Layer::Base, base::make<shop::FormShop>());
  // The seed is set after everything was built, so only what runs from here on is checked: the
  // idle animations and the change of tabs.
  base::Random::main().seed(7);
  run(10000);
  tap("tab-treasure");
  // Compares with a fresh generator of the same seed. A single number drawn by the menu would
  // shift the sequence, and the next ones would differ.
  EXPECT_EQ(base::Random::main().next(), base::Random(7).next());
  tables::ShopDataManager::recycle();
}

TEST_F(Menu, DifficultyOfTheProfileChangesImmediately) {
  auto account = base::make<Account>();
  Player::onlineUserData = account;
  for (bool isOnline : {true, false}) {
    FormChoiceDifficulty::show(isOnline, [this](int mode) { note(std::to_string(mode)); });
    run(1000);
    tap("hard");
    tap("btnConfirm");
    run(1000);
    // The choice must be in the right place: with the account in the first round, on the device in
    // the second. The hard mode is number 1.
    EXPECT_EQ(isOnline ? account->curDifficultyMode() : Player::localCurDifficultyMode(), 1);
  }
  EXPECT_EQ(log, "1 1 ");
  // Changing the mode must not count as playing.
  EXPECT_EQ(account->plays, 0);
}

TEST_F(Menu, StageOpensForAnyOfThreeConditions) {
  constexpr int kGuest = -1;  // can't play versus matches
  struct Case {
    const char* what;
    int versusMatches, diamonds, challenges;
    const char *firstTap, *secondTap;  // names of the two buttons that are tapped
    int diamondsLeft;
    const char* log;
  };
  // The cases lie on both sides of each limit: 4 and 5 versus matches, 14 and 15 challenges, 59
  // and 60 diamonds. Tapping box0 stands for versus play, box1 for challenges and box2 for
  // diamonds. Only a purchase takes diamonds, so 100 stay 100 while exactly 60 become 0.
  for (const Case& c : {
           Case{"enough versus matches", 5, 100, 0, "box0", "", 100, "open "},
           Case{"the large button needs only one condition", 5, 100, 0, "btnUnLockBack", "", 100, "open "},
           Case{"too few versus matches", 4, 100, 0, "box0", "", 100, "leads away "},
           Case{"enough challenges", kGuest, 100, 15, "box1", "", 100, "open "},
           Case{"no purchase if there were enough challenges", kGuest, 100, 15, "box2", "btnYes", 100, ""},
           Case{"exactly enough diamonds", kGuest, 60, 0, "box2", "btnYes", 0, "open "},
           Case{"too few diamonds", kGuest, 59, 14, "box2", "btnYes", 59, ""},
           Case{"no condition is met", kGuest, 100, 14, "btnUnLockBack", "", 100, ""},
           Case{"a guest is also sent to versus play", kGuest, 100, 14, "box0", "", 100, "leads away "},
       }) {
    SCOPED_TRACE(c.what);
    // Notes that the window wanted to open another page, without needing that page.
    scenes::services().openPage = [this](auto...) { note("leads away"); };
    log.clear();
    // Each case needs a new profile, or a stage opened by the case before would still be open.
    Player::clearLocal();
    const bool isGuest = c.versusMatches == kGuest;
    if (!isGuest) Player::onlineUserData = base::make<Account>();
    Player::open(0, isGuest ? "" : "anna");
    Player::setDiamond(c.diamonds);
    // For a guest this writes -1, which is below the limit of 5 like any number too small.
    profile::Versus::set(profile::Versus::BattleCountTotal, c.versusMatches);
    profile::Challenge::set(0, profile::Challenge::CountTotal, c.challenges);
    FormStageOpenLimit::show(1, [this] { note("open"); });
    run(1000);
    tap(c.firstTap);
    run(300);
    // The question about the purchase may rightly not appear. If it does, it is answered with yes,
    // so that a wrong purchase would show in the diamonds.
    if (*c.secondTap && find(stage, c.secondTap)) tap(c.secondTap);
    run(1000);
    EXPECT_EQ(log, c.log);
    EXPECT_EQ(Player::diamond(), c.diamondsLeft);
    // The view makes this compare the text. Two plain pointers would be compared by address.
    EXPECT_EQ(profile::Progress::getStageOpenIndex(), std::string_view(c.log) == "open " ? 1 : 0);
    if (auto* form = FormStageOpenLimit::getExistInstance()) form->dispose();
    Player::destroy();
    Player::onlineUserData = nullptr;
  }
}

TEST_F(Menu, OnlyChallengesCostAHeartAtTheStart) {
  using profile::Versus;
  // Notes the stage and returns an empty scene, so no battle has to be loaded.
  scenes::services().battle(arena::Mode::Campaign).make = [this](const scenes::Battle& request, const auto& built) {
    note(std::to_string(request.stage));
    built();
    return base::make<scenes::Scene>();
  };
  tables::ShopDataManager::GAME_ITEM_INFO_DETAILS.assign(10, {.price = "20"});
  Player::open();
  struct Case {
    int stage, hearts, bottles, diamonds, heartsLeft;
    const char* entered;
  };
  // Stage 0 needs a heart but keeps it: 1 stays 1. Stage 90 is a challenge and takes it: 1 becomes
  // 0. Without hearts, a bottle fills them to 5, and 20 diamonds buy one at the price set above.
  // With 19 the battle doesn't start.
  for (const Case& c :
       {Case{0, 1, 0, 0, 1, "0 "}, Case{90, 1, 0, 0, 0, "90 "}, Case{0, 0, 1, 0, 5, "0 "}, Case{0, 0, 0, 20, 5, "0 "},
        Case{0, 0, 0, 19, 0, ""}}) {
    SCOPED_TRACE(fmt::format("stage {}, {} points, {} bottles, {} diamonds", c.stage, c.hearts, c.bottles, c.diamonds));
    log.clear();
    Player::setDiamond(c.diamonds);
    Versus::set(Versus::ActionPoints, c.hearts);
    // This adds to what is left. The bottle of the third case is used up there, so the last two
    // cases start without one.
    profile::Items::addItem(profile::ItemConst::ITEM_ID_ENERGY_BOTTLE, c.bottles);
    FormBattleInfo::showLevel(scope, c.stage, 0);
    run(900);
    tap("play");
    run(500);
    // Exactly one question appears without hearts, and none with them: the condition counts as 1
    // or 0 here.
    EXPECT_EQ(forms::FormConfirm::curConfirmNum(), c.hearts == 0);
    if (c.hearts == 0) tap("btnYes");
    run(5000);
    EXPECT_EQ(log, c.entered);
    EXPECT_EQ(Versus::getPVPActionPoints(), c.heartsLeft);
  }
}
