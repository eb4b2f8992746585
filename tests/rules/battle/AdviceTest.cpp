/*
 * Checks which advice adviseAfter() gives for a lost battle, depending on the player's gold and
 * research and on how the battle was played. The fixture joins the real game data to a profile in
 * a temporary folder. A test sets up the profile, starts a battle without a screen, plays or
 * changes it, lets the flower wilt and then asks for advice. The choice also depends on the advice
 * given before to the same profile, so the order of the defeats within a test matters.
 */
#include "rules/battle/Advice.h"

#include "Account.h"
#include "Profile.h"
#include "engine/config/Config.h"
#include "engine/texts/Text.h"
#include "rules/tables/DataTechLine.h"
#include "sim/Campaign.h"

using namespace battle;
using texts::Text;

namespace {

// Fixture for lost battles in the first stage of the real game.
struct Defeats : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    // The package is the real one, but what the player stores goes to the test's own folder. Both
    // must be set before the profile is opened.
    platform::Files::setFolders(VELBROOK_ROOT "/package", folder / "storage");
    config::Config::RES_ROOT = "./";
    Player::open();
  }
  void TearDown() override {
    // These tables are singletons and outlive the test, so they are emptied before the next one
    // sets its folders.
    tables::DataLanxScene::instance().dispose();
    tables::DataLanxUnit::instance().dispose();
    tables::DataTechLine::instance().dispose();
    ProfileTest::TearDown();
  }
  static base::Ref<Battle> startBattle(int level = 0) {
    auto battle = base::make<Battle>(sim::prepare(0, level));
    battle->resume(PauseReason::Start);
    return battle;
  }
  static void run(Battle& battle, int milliseconds) {
    // Time passes in whole ticks and is rounded up: 100 ms become 7 ticks, or 112 ms.
    for (int time = 0; time < milliseconds; time += 16) battle.tick(16);
  }
  static void wiltFlower(Battle& battle) { battle.lane->baseOf(Side::Right)->takeDamageDirectly(99999); }
};

}  // namespace

// Slow players read about the eye, then about research that they can pay for, and only then about Baby Mode.
TEST_F(Defeats, TellSlowPlayersWhatMakesTheGameEasier) {
  constexpr int kSlow = 8000, kQuick = 6000;  // thinking time in ms
  // Plays three moves, waiting before each as long as the player is said to think, and loses the
  // battle afterwards. A disturbance comes between the thinking and the move, so that it would
  // lengthen the thinking time if it were counted.
  auto adviceAfter = [](int thinkingTime, std::function<void(Battle&)> disturb = {}) {
    auto battle = startBattle();
    for (int move = 0; move < 3; ++move) {
      run(*battle, thinkingTime);
      if (disturb) disturb(*battle);
      // isMove() is asked again for each pair, because an earlier swap may have changed the board.
      for (auto [gem, other] : battle->board->swaps())
        if (battle->board->isMove(*gem, *other)) battle->board->changeGemPos(gem, other);
      while (!battle->board->clickEnable()) battle->tick(16);
    }
    wiltFlower(*battle);
    return adviseAfter(*battle);
  };
  // A minute in which only the board runs, as in a lesson. Added to 6 s of thinking it would make
  // a quick player look slow, which the first expectation below rules out.
  auto waitInLesson = [](Battle& battle) {
    battle.pause(PauseReason::Guide);
    battle.resume(PauseReason::Guide, Board);
    run(battle, 60000);
    battle.resume(PauseReason::Guide);
  };
  struct {
    const char* what;
    int gold, thinkingTime;
    bool canChoose, isGuestBesideAccount, isAdvised;
  } cases[] = {
      {"Baby Mode helps", 0, kSlow, true, false, true},
      {"research helps more", 60, kSlow, true, false, false},
      {"the player was quick", 0, kQuick, true, false, false},
      {"the title screen doesn't offer it", 0, kSlow, false, false, false},
      {"the title screen offers it only for the account", 0, kSlow, true, true, false},
  };
  // The first defeat must not bring advice about the eye, the second must, and the third shows
  // what comes after it. A new profile for each case makes this sequence start afresh.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    createProfile(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
    Player::setGold(c.gold);
    Player::setLocalIsDifficultySelectorBought(c.canChoose);
    EXPECT_NE(adviceAfter(kQuick, waitInLesson), Text::TEXT_LOSE_ADVICE_EYE);
    EXPECT_EQ(adviceAfter(kSlow), Text::TEXT_LOSE_ADVICE_EYE);
    if (c.isGuestBesideAccount) Player::onlineUserData = base::make<Account>();
    const std::string text = adviceAfter(c.thinkingTime);
    EXPECT_EQ(text == Text::TEXT_LOSE_ADVICE_BABY, c.isAdvised) << text;
    // The 60 gold of the second case are just the price of the first level of Adrenaline, so that
    // research is advised instead of Baby Mode.
    EXPECT_EQ(text == Text::TEXT_LOSE_ADVICE_FLOWER, c.gold > 0) << text;
    // The account is static and would turn the player of the next case into a guest, too.
    Player::onlineUserData = nullptr;
  }
}

TEST_F(Defeats, AdviseTheFreezerIfThePlayerCouldHaveUsedIt) {
  struct {
    bool isFreezerUsed;
    int manaLeft;
    bool isAdvised;
  } cases[] = {{false, 40, true}, {false, 39, false}, {true, 100, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{} mana left, freezer used: {}", c.manaLeft, c.isFreezerUsed));
    auto battle = startBattle();
    if (c.isFreezerUsed) battle->powers.use(Powers::Freezer);
    lane::MpManager& mana = battle->lane->mana;
    // Fills the mana and spends the surplus, so that exactly manaLeft remains. The full mana must
    // therefore be at least 100, as the last case needs. The limit lies between 39, which is too
    // little for the freezer, and 40.
    mana.recoverMp();
    mana.useMagic(mana.mp() - c.manaLeft);
    wiltFlower(*battle);
    const std::string text = adviseAfter(*battle);
    EXPECT_EQ(text == Text::TEXT_LOSE_ADVICE_MAGIC, c.isAdvised) << text;
  }
}

// The levels of The Family cost 60, 105, 175, 280 and 430 CP, and those of Adrenaline 60, 90, 130, 190, 280 and 400.
TEST_F(Defeats, AdviseResearchThatHelpsAndCanBePaid) {
  constexpr int kFamily = 0, kFlower = 10000;
  const std::string family = Text::TEXT_LOSE_ADVICE_RESEARCH, flower = Text::TEXT_LOSE_ADVICE_FLOWER,
                    antibiotic = Text::TEXT_LOSE_ADVICE_ANTIBIOTIC, none;
  enum Defeat { Wilted, WiltedDespiteMagic, OutOfMoves };
  // A stored level of n means that the price at position n + 1, counted from 0, comes next. With
  // levels 3 and 4, The Family costs 430 and Adrenaline 400, so 400 gold pay only for the flower.
  // With levels 0 and 1, the prices are 105 and 130, so 105 gold pay only for the soldiers.
  struct {
    const char* what;
    int level, gold, family, flower;  // the player's research counts from 0
    Defeat defeat;
    const std::string& advised;
  } cases[] = {
      {"the flower comes first", 6, 400, 0, 0, Wilted, flower},
      {"the flower's research is ahead", 6, 400, 0, 1, Wilted, family},
      {"only the flower's research can be paid, though it is ahead", 6, 400, 3, 4, Wilted, flower},
      {"only the soldiers' research can be paid", 6, 105, 0, 1, Wilted, family},
      {"there are no soldiers", 12, 400, 0, 1, Wilted, flower},
      {"there are no soldiers, and the flower's research is too expensive", 12, 120, 0, 2, Wilted, none},
      {"missing moves weren't the flower's fault", 9, 400, 1, 0, OutOfMoves, family},
      {"only the antibiotic's research can be paid", 11, 100, 1, 1, WiltedDespiteMagic, antibiotic},
      {"the player doesn't use magic", 11, 100, 1, 1, Wilted, none},
      {"the antibiotic isn't open yet", 2, 100, 1, 1, WiltedDespiteMagic, none},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // The profile stays the same for all cases, so the gold and both levels of research are set
    // anew each time.
    Player::setGold(c.gold);
    Progress::setTechLevel(kFamily, c.family);
    Progress::setTechLevel(kFlower, c.flower);
    auto battle = startBattle(c.level);
    if (c.defeat == WiltedDespiteMagic) battle->powers.use(Powers::Freezer);
    auto& steps = battle->board->steps;
    if (c.defeat == OutOfMoves) steps.decreaseGemSteps(steps.maxGemSteps());
    wiltFlower(*battle);
    const std::string text = adviseAfter(*battle);
    const bool isResearch = text == family || text == flower || text == antibiotic;
    // General advice may vary with the defeats before, so whatever isn't about research counts as
    // none.
    EXPECT_EQ(isResearch ? text : none, c.advised);
  }
}

// The player has no gold, so only general advice is left. An old level can be won for gold only if it still pays well.
TEST_F(Defeats, NeverBringTheSameAdviceTwiceInARow) {
  Player::setGold(0);
  for (int level : {1, 2}) Progress::openStageLevel(0, level);
  for (int wins : {0, 1, 3}) {
    // After one win the first level still pays 70 gold, after three only 10. Without a win it
    // isn't an old level. Hence the advice about gold is expected for one win alone.
    Progress::setStageLevel(0, 0, 1, wins);
    int advisedGold = 0;
    std::string last;
    for (int defeat = 0; defeat < 6; ++defeat) {
      auto battle = startBattle(1 + defeat % 2);
      wiltFlower(*battle);
      const std::string text = adviseAfter(*battle);
      EXPECT_NE(text, last);
      last = text;
      advisedGold += text == Text::TEXT_LOSE_ADVICE_GOLD;
    }
    EXPECT_EQ(advisedGold > 0, wins == 1) << wins;
    // Six defeats without the same advice twice in a row leave room for three at most.
    EXPECT_LE(advisedGold, 3);
  }
}

TEST_F(Defeats, StartTheAdviceAnewForEachPlayer) {
  std::string first;
  for (int player : {1, 2}) {
    createProfile();
    Player::setGold(0);
    auto battle = startBattle();
    wiltFlower(*battle);
    const std::string text = adviseAfter(*battle);
    if (player == 1) first = text;
    // The first player is compared with himself. The second would get different advice if the
    // memory of the last one were kept across profiles.
    EXPECT_EQ(text, first);
  }
}
