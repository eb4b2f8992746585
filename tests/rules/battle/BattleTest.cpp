/*
 * Runs whole battles without a screen and checks their rules: how they end, what powers, hazards
 * and items do, and what reaches the profile. The fixture combines the real game data with a fresh
 * profile, loads levels, starts battles and lets time pass in ticks of 16 ms. Tests either cause
 * events directly, such as a blow at a base or the end of a turn, or leave the playing to a
 * simulated player. A battle has to be resumed from its start pause before ticks have their
 * effect, and with the same seeds and settings it runs the same way again, which several tests
 * rely on.
 */
#include "Profile.h"
#include "base/Join.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "platform/files/Request.h"
#include "rules/battle/Preparation.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Ui.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/rewards/DailyAwardsManager.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataTechLine.h"
#include "rules/tables/ExcelFileDataManager.h"
#include "rules/versus/Vary.h"
#include "sim/Campaign.h"

using namespace battle;

namespace {

// Fixture for battles in the levels of the real game.
struct Battles : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    // Game data is read from the real package, while the profile is written below the test's
    // folder. The profile is opened last, since it needs both.
    platform::Files::setFolders(VELBROOK_ROOT "/package", folder / "storage");
    config::Config::RES_ROOT = "./";
    Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
  }
  void TearDown() override {
    // The tables keep what they have read. Without this, a test with a package of its own would
    // find units that an earlier test had loaded from the real one.
    tables::DataLanxScene::instance().dispose();
    tables::DataLanxUnit::instance().dispose();
    tables::DataTechLine::instance().dispose();
    ProfileTest::TearDown();
  }

  // Loads a level and waits for it by hand, as no main loop delivers the requests here. The result
  // is null if loading fails, so callers have to check it where that matters.
  LevelData load(int stage, int level) {
    LevelData found;
    int answers = 0;
    loadLevel(base::Scope::program(), stage, level, [&](LevelData scene) {
      found = scene;
      ++answers;
    });
    // A delivered file can lead to requests for others, hence the repeated turns. The loop doesn't
    // stop at the first answer, so that a second one would be noticed below.
    for (int turn = 0; turn < 12; ++turn) {
      platform::Request::finishBackgroundWork();
      platform::Request::deliver();
    }
    EXPECT_EQ(answers, 1);
    return found;
  }
  static base::Ref<Battle> startBattle(
      LevelData scene, std::uint64_t seed = 1, base::Ref<Career> career = {}, arena::Difficulty difficulty = {}) {
    Battle::Options options;
    options.difficulty = difficulty;
    options.seed = seed;
    options.scene = std::move(scene);
    options.career = career;
    // Nothing is drawn, so a battle needs no scene and runs as fast as it can be ticked.
    options.isShown = false;
    auto battle = base::make<Battle>(std::move(options));
    battle->resume(PauseReason::Start);
    return battle;
  }
  static void run(Battle& battle, int milliseconds) {
    // Rounds up to whole ticks: 2100 ms become 132 ticks, or 2112 ms. Where a test compares times
    // exactly, it uses a multiple of 16.
    for (int time = 0; time < milliseconds; time += 16) battle.tick(16);
  }
  // A battle together with the simulated player who plays it. It can be advanced one tick at a
  // time, which allows two of them to run side by side. The battle is only referred to and must
  // live longer.
  struct PlayedBattle {
    explicit PlayedBattle(Battle& played, std::uint64_t seed = 1)
        : battle(played), player(played, sim::Skill::average, seed) {}
    bool tick() {
      // 75000 ticks, or 20 minutes of play. A battle that doesn't end by then stops with the
      // result None, which the tests treat as a failure.
      constexpr int kMaxTicks = 20 * 60 * 1000 / 16;
      if (++ticks > kMaxTicks || battle.judge->result() != Result::None) return false;
      player.tick(16);
      battle.tick(16);
      // Older ticks fade by a thousandth each time, so the order of events matters and not just
      // their total. The fading also bounds the sum: a steady value of 500 approaches 500000.
      sum = sum * .999 + battle.lane->getFrontUnit(Side::Left)->x() + battle.lane->baseOf(Side::Left)->hp();
      return true;
    }
    Battle& battle;
    sim::Player player;
    int ticks = 0;
    double sum = 0;  // a checksum of the whole battle, for comparing it with others
  };
  static double play(Battle& battle, std::uint64_t seed = 1) {
    PlayedBattle playedBattle(battle, seed);
    while (playedBattle.tick()) {
    }
    return playedBattle.sum;
  }
};

}  // namespace

TEST_F(Battles, DontLoadWithoutTheUnitOfABase) {
  install("xml/xmlfile/LanxUnitXml/Unit_50001.xml");
  // From here on, files are looked up in the test's own package. load() still insists on one
  // answer, so a failure has to be reported, not passed over in silence.
  platform::Files::setFolders(folder / "package", folder / "storage");
  EXPECT_FALSE(load(0, 0));
}

TEST_F(Battles, CanAllBeWonStartingWithAnEmptyProfile) {
  auto journey = sim::playThrough(sim::Skill::average, 1);
  // The last step is the level at which the journey stopped, so the message names the one that
  // couldn't be won.
  EXPECT_TRUE(journey.isWon) << journey.steps.back().level << ", after so many tries: " << journey.steps.back().tries;
  EXPECT_EQ(int(journey.steps.size()), Progress::kPlayableLevels);
  EXPECT_LT(journey.minutes, 8 * 60);
  int stars = 0;
  for (auto& step : journey.steps) stars += step.stars;
  // Each of the 45 levels has three stars, which makes 135. An average player should get more than
  // 60 of them without research bought elsewhere.
  EXPECT_GT(stars, 60) << "of 135 stars";
  EXPECT_GT(Statistics::getHighestCombos(), 3);
  EXPECT_GT(Statistics::getCellsCancelTotalCount(), Statistics::getCellsGenerationTotalCount());
  EXPECT_GT(Statistics::getCellsGenerationTotalCount(), 45);
}

// The stored profile may be damaged, or edited by the player. Whatever it holds, the game must start, and the player
// must be able to win battles, which are recorded.
TEST_F(Battles, CanBeWonWithAnyStoredProfile) {
  sim::await([](auto over) {
    base::Join join(base::Scope::program(), "tables", over);
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
  // Takes a profile through much of what the game does with it: items, challenges, awards, and a
  // battle in each of two modes. Afterwards it opens the profile again a day later. Stored values
  // may be absurd, so most checks ask for sensible ranges instead of exact numbers.
  auto playBriefly = [](const std::string& stored) {
    using rewards::AchievementManager;
    SCOPED_TRACE(stored);
    // Kept for the comparison near the end, where the victories must have brought gold.
    int gold = Player::gold();
    EXPECT_GE(std::min({gold, Player::diamond(), Player::gifts(), Items::getItemCount(1)}), 0);
    Items::addItem(3, 1);
    EXPECT_GT(Items::getItemCount(3), 0);
    Items::openGift();
    strikeKabi(Items::IRON_HAMMER, Items::PAY_HAMMER);
    Items::useItem(1);
    Challenge::setVSChallengeResultInfos(0, 5000);
    Challenge::calculatePlayerChallengeLevel();
    Versus::calculatePlayerPVPLevel();
    Versus::wearDefaultShows();
    profile::EnergyManager::getInstance().reduceEnergyPoints();
    rewards::DailyAwardsManager::isAnyDailyAwardsComplete();
    PlayerCareer::recallOpened();
    for (auto check :
         {AchievementManager::checkAchievementAfterTechUpgrade, AchievementManager::checkAchievementAfterElixirRecharge,
          AchievementManager::checkAchievementAfterFriendsInvite, AchievementManager::checkAchievementAfterPVPLevelUp})
      check();
    Progress::openHelp(7);
    Statistics::addTodayShareInfo(profile::SNS_FACEBOOK);
    Statistics::addInvitedFriend(9);
    for (auto mode : {Mode::Campaign, Mode::Challenge}) {
      auto options = sim::prepare(mode == Mode::Challenge ? 100 : 0, 0, mode);
      auto battle = base::make<Battle>(std::move(options));
      battle->resume(PauseReason::Start);
      run(*battle, 320);
      for (int power = 0; power < Powers::Count; ++power) {
        EXPECT_GE(battle->powers.cost(Powers::Power(power)), 0);
        EXPECT_GE(battle->powers.coolDown(Powers::Power(power)), 0);
        // The hammer is left out because holding it stops the lane, and the run that follows would
        // stand still.
        if (power != Powers::KnockHammer) battle->powers.use(Powers::Power(power));
      }
      run(*battle, 320);
      EXPECT_GT(battle->lane->baseOf(Side::Right)->hp(), 0);
      // Winning and leaving are separate calls: the first settles the result, and the career hears
      // of the battle's statistics with the second.
      battle->judge->playerWin();
      battle->career->onBattleLeft(battle->statistics);
    }
    auto level = Progress::getStageLevelInfo(0, 0);
    EXPECT_TRUE(level && level->second > 0);
    EXPECT_TRUE(Progress::isHelpOpen(7) && Statistics::hasFriendInvited(9));
    EXPECT_GT(Challenge::getVSChallengeCountToday(0), 0);
    // A stored amount can already be the largest int. It can't grow then, so it only has to stay
    // positive.
    EXPECT_GT(Player::gold(), gold == std::numeric_limits<int>::max() ? 0 : gold);
    // The clock moves on by a day before the profile is opened again, which gives the energy time
    // to recover. Afterwards it is set back, so that the next variation starts on the same day.
    setClock({2031, 3, 8, 10});
    Player::destroy();
    Player::open();
    EXPECT_GE(profile::EnergyManager::getInstance().getEnergyPoints(), 6);
    setClock({2031, 3, 7, 10});
  };

  Player::setLocalCurDifficultyMode(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
  restart();
  // Fills the profile with entries of many kinds, because the loop below can only damage entries
  // that exist.
  for (int tech : {0, 3, 10000, 10001, 10002, 10003, 10004, 10005, 10006, 10008}) Progress::setTechLevel(tech, 2);
  for (int item : {3, 100, 10001}) Items::addItem(item, 2);
  Player::addGifts(3);
  Challenge::setVSChallengeItemSelected({1000});
  Progress::setFlag("hpGuide");
  Statistics::addElixirConsumeDateStatis(30, 4);
  Statistics::addElixirRechargeDateStatis(5);
  Statistics::addPromotionActivityRewardsDateStatis(1);
  Statistics::setSignInAwardGetStatis(2031, 3, 2);
  playBriefly("a good one");
  auto store = platform::Store::open(Player::DEFAULT_PLAYER_ACCOUNT_NAME);
  // This copy is taken after the first round of play, so it also holds what that round has stored.
  const base::Value validProfile = store->all();
  // Each variation starts from the valid copy and replaces a single entry, so a failure can be
  // traced to the key and value in its message. The player is destroyed before the store is
  // rewritten, and opened again only when the damaged entry is in place.
  for (const auto& [key, entry] : validProfile.fields())
    vary(entry, [&, &key = key](const base::Value& other) {
      platform::Store::BatchWrite batch;
      Player::destroy();
      for (const auto& [name, value] : validProfile.fields()) store->set(name, value);
      store->set(key, other);
      Player::open();
      auto text = platform::writeJson(other);
      playBriefly(key + ": " + text.value_or("?"));
    });
}

TEST_F(Battles, EndOnceAndLeaveNothingBehind) {
  for (int stage = 0; stage < Progress::kPlayableStages; ++stage)
    for (int level = 0; level < Progress::kLevelsPerStage; ++level) {
      SCOPED_TRACE(testing::Message() << stage + 1 << "-" << level + 1);
      LevelData scene = load(stage, level);
      ASSERT_TRUE(scene);
      // Counted after the level is loaded and before the battle is made. The battle lives in the
      // block below, so its objects must be gone when they are counted again.
      int objectCount = base::countLivingObjects();
      {
        auto battle = startBattle(scene);
        play(*battle);
        Result result = battle->judge->result();
        EXPECT_NE(result, Result::None);
        // The result comes before the pause, since the lane goes on for a moment. After this
        // second the battle must have stopped.
        run(*battle, 1000);
        // Late calls for a victory and a defeat must both leave the result as it is. One of them
        // contradicts it, whichever way the battle went.
        battle->judge->playerWin();
        battle->judge->playerLoss();
        EXPECT_EQ(battle->judge->result(), result);
        EXPECT_TRUE(battle->isGamePaused());
      }
      EXPECT_EQ(base::countLivingObjects(), objectCount);
    }
}

// The player has done research for months, and uses three items. Even so, the enemy's base must not fall during the
// run.
TEST_F(Battles, OfCleanSweepDontBreakTheEnemysBase) {
  auto options = sim::readChallenge(VELBROOK_ROOT "/content/data/balance.md", 14, {1000, 1003, 1004}).back().options;
  for (std::uint64_t seed = 1; seed <= 3; ++seed) {
    // The options are copied into each battle, not moved, because the next seed needs them again.
    options.seed = seed;
    auto battle = base::make<Battle>(options);
    battle->resume(PauseReason::Start);
    sim::playOut(*battle, sim::Skill::good, seed);
    EXPECT_GT(battle->lane->baseOf(Side::Left)->hp(), 0) << "the enemy's base has fallen with seed " << seed;
  }
}

// The player has the research that fits the level, and doesn't touch the screen.
TEST_F(Battles, AreLostWithoutAMove) {
  constexpr int kSeconds = 600;
  for (const sim::Level& level : sim::readCampaign(VELBROOK_ROOT "/content/data/balance.md"))
    for (bool babyMode : {true, false}) {
      auto options = level.options;
      options.seed = 1;
      options.difficulty = arena::Difficulty::campaign(babyMode);
      auto battle = base::make<Battle>(std::move(options));
      battle->resume(PauseReason::Start);
      // Ticks of 100 ms, so 6000 of them make up the 600 s. A battle that is still undecided by
      // then has the result None and fails the test just as a victory would.
      for (int time = 0; time < kSeconds * 10 && battle->judge->result() == Result::None; ++time) battle->tick(100);
      EXPECT_EQ(battle->judge->result(), Result::Lost) << level.name << (babyMode ? " in Baby Mode" : "");
    }
}

// The player does nothing here. Still, each germ of the Fun Book appears in some level, and suns fall from level 1-7
// on.
TEST_F(Battles, BringGermsAndSunsWithoutThePlayersActions) {
  constexpr int kSeconds = 400, kWithoutSuns = 6;
  for (int stage = 0; stage < Progress::kPlayableStages; ++stage)
    for (int level = 0; level < Progress::kLevelsPerStage; ++level) {
      auto options = sim::prepare(stage, level);
      // With so much health the flower outlasts the 400 s, and the level can show what it brings
      // later on.
      options.playerHp = 1000000;
      options.seed = 1;
      auto battle = base::make<Battle>(options);
      battle->resume(PauseReason::Start);
      std::size_t suns = 0;
      for (int time = 0; time < kSeconds * 10; ++time) {
        battle->tick(100);
        // Keeps the largest number seen at one time, because suns can be gone again when the loop
        // ends.
        suns = std::max(suns, battle->board->suns.suns().size());
      }
      // Levels are counted through from 0 here. The first six have no suns, and number 6 is level
      // 1-7.
      EXPECT_EQ(suns > 0, stage * 15 + level >= kWithoutSuns) << stage + 1 << "-" << level + 1;
      // This has to be checked right after level 1-5, since a later level can unlock the unit.
      if (stage == 0 && level == 4) {
        EXPECT_FALSE(Progress::isBattleUnitUnlock(10005)) << "only its stronger variant has appeared";
      }
    }
  // The loops above share one profile, so by now it has collected the germs of all levels.
  for (const auto& germ : texts::Text::FUNBOOK_UNIT_INFO_ARR)
    EXPECT_TRUE(Progress::isBattleUnitUnlock(germ.id)) << germ.name;
}

// Some hazards come after a number of turns, others after some time, so the test advances both.
TEST_F(Battles, BringTheHazardsOfTheirLevels) {
  using hazards::CancelRequire, hazards::Affliction;
  for (int stage = 1; stage < Progress::kPlayableStages; ++stage)
    for (int level = 0; level < Progress::kLevelsPerStage; ++level) {
      LevelData scene = load(stage, level);
      auto battle = startBattle(scene);
      std::set<std::string> expected, appeared;
      // The first stage is left out of the loop above. For the others, the comparison of both sets
      // finds a hazard that doesn't come as well as one that the level doesn't mention.
      for (const auto& [element, hazard] : scene->hazards) expected.insert(element);
      for (int turn = 0; turn < 60; ++turn) {
        // Just the hazards are advanced, by 2 s a turn and 2 minutes in all, while the lane and
        // the board stand still. Wishes are looked at after the time has passed and the rest after
        // the turn, because a hazard may be gone again later.
        battle->hazards->tick(2000);
        for (const auto& wish : battle->hazards->wishes.wishes())
          appeared.insert(
              wish->kind == CancelRequire::Need     ? "PrincessObj"
              : wish->kind == CancelRequire::Forbid ? "LovesicknessObj"
                                                    : "ObsessionObj");
        battle->onTurnEnded();
        for (const auto& affliction : battle->hazards->afflictions.active())
          appeared.insert(affliction->kind == Affliction::Mirage ? "MirageObj" : "InfluenzaObj");
        if (!battle->hazards->backBoards.boards().empty()) appeared.insert("BackBoardObj");
      }
      EXPECT_EQ(appeared, expected) << stage + 1 << "-" << level + 1;
    }
}

// The board notifies the hazards of combos, matches and cleared gems, and hazards can lock cells of the board.
TEST_F(Battles, ConnectTheBoardAndItsHazards) {
  auto battle = startBattle(load(0, 0));
  const hazards::Outcome none{0, {}, 0};
  auto& wishes = battle->hazards->wishes;
  // A wish for two combos within a minute. It must survive the first combo and disappear with the
  // second, which shows that the board passes on each of them.
  wishes.needCombos(2, 60000, none);
  battle->board->combos.addCombos();
  EXPECT_EQ(wishes.wishes().size(), 1u);
  battle->board->combos.addCombos();
  EXPECT_TRUE(wishes.wishes().empty());
  for (auto [shape, match] : {std::pair{"4", arena::Four}, {"T", arena::Crossing}, {"5", arena::Five}}) {
    wishes.needCancelMode(shape, 60000, none);
    battle->board->gemToLanx.statisCancelSet(match, 0, {});
    EXPECT_TRUE(wishes.wishes().empty()) << shape;
  }

  auto& boards = battle->hazards->backBoards;
  boards.makeBackBoardDirectly({3, 3}, hazards::ModelBackBoard::BACKBOARD_WARDROBE, 1, 9, none);
  // The reference keeps the gem alive after the knock has removed it from the board.
  base::Ref<board::ModelGem> gem = battle->board->gem({3, 3});
  EXPECT_FALSE(battle->board->isMovable(*gem));
  // One gem of this type is wanted, so the single knock below has to break the clutter and fulfil
  // the wish together.
  wishes.needCancelGemByType(gem->type(), 60000, 1, none);
  battle->board->knock(*gem);
  EXPECT_TRUE(boards.boards().empty());
  EXPECT_TRUE(wishes.wishes().empty());
}

// Lessons and the code can name units that no level mentions.
TEST_F(Battles, KnowEachUnitAndMagicOfTheGame) {
  // No level is given, so a unit or magic found below can't come from a level's own list.
  auto battle = startBattle({});
  auto idsOf = [](const char* kind) {
    std::vector<int> ids;
    // The number follows the underscore: "Unit_50001" gives 50001. Without an underscore, npos + 1
    // wraps to 0 and the whole name is read.
    for (const auto& entry :
         std::filesystem::directory_iterator(VELBROOK_ROOT "/package/xml/xmlfile/" + std::string(kind)))
      ids.push_back(std::stoi(entry.path().stem().string().substr(entry.path().stem().string().find('_') + 1)));
    // Guards against an empty folder, with which the loops below would pass without testing
    // anything.
    EXPECT_GT(ids.size(), 50u);
    return ids;
  };
  for (int id : idsOf("LanxUnitXml")) EXPECT_TRUE(battle->kind(id)) << id;
  for (int id : idsOf("MagicXml")) EXPECT_TRUE(battle->magic(id)) << id;
}

TEST_F(Battles, SendAnEnemyAsAPunishment) {
  constexpr int kOctopus = 10006;
  const hazards::Outcome outcome{0, hazards::defaultFailureEnemies(1), 0};
  // Each entry sets up a hazard with the shortest term, one turn or 100 ms, and lets that term end
  // without a cure. The wish asks for nine gems, of which none is cleared.
  const std::pair<const char*, std::function<void(Battle&)>> kFailures[] = {
      {"a flu",
       [&](Battle& battle) {
         battle.hazards->afflictions.addInfluenzaDirectly({2, 2}, 1, outcome);
         battle.onTurnEnded();
       }},
      {"clutter",
       [&](Battle& battle) {
         battle.hazards->backBoards.makeBackBoardDirectly(
             {2, 2}, hazards::ModelBackBoard::BACKBOARD_WARDROBE, 1, 1, outcome);
         battle.onTurnEnded();
       }},
      {"a wish", [&](Battle& battle) {
         battle.hazards->wishes.needCancelGemByType(1, 100, 9, outcome);
         battle.hazards->tick(100);
       }}};
  LevelData scene = load(0, 0);
  for (const auto& [what, fail] : kFailures) {
    auto battle = startBattle(scene);
    auto countOctopuses = [&] {
      return std::ranges::count_if(
          battle->lane->units(Side::Left), [](const auto& unit) { return unit->data->type == kOctopus; });
    };
    fail(*battle);
    // The enemy is still on its way at this moment. It has to arrive within the next 600 ms, and
    // it has to be a single one.
    EXPECT_EQ(countOctopuses(), 0) << what;
    run(*battle, 600);
    EXPECT_EQ(countOctopuses(), 1) << what;
  }
}

TEST_F(Battles, HaveWeakerGermsInTheChallenge) {
  auto germ = [](int stage, Mode::Kind mode) {
    // The battle isn't resumed, as summoning a unit works without any time passing.
    auto battle = base::make<Battle>(sim::prepare(stage, 0, mode));
    int hp = battle->lane->summonEnemySoldier(10001, {})->hp();
    return hp;
  };
  // Stage 100 is Clean Sweep. The same kind of germ has less than half the health there that it
  // has in the first level.
  EXPECT_LT(germ(100, Mode::Challenge), germ(0, Mode::Campaign) / 2);
  auto battle = base::make<Battle>(sim::prepare(100, 0, Mode::Challenge));
  // Taken before the research is raised, since the new level applies to the germs summoned
  // afterwards.
  const double before = battle->lane->summonEnemySoldier(10001)->hp();
  battle->hazards->setEnemyTech({{21000, 5}});
  EXPECT_GT(battle->lane->summonEnemySoldier(10001)->hp(), before) << "the germs' research goes on during the battle";
}

// Battles outside the campaign come to an end, too. Stage 80 is the versus match against the robot, 90 has the old
// challenges, and 100 is Clean Sweep. All levels of the stages 90 and 100 have special rules.
TEST_F(Battles, EndInEveryMode) {
  struct Case {
    int stage, levels;
    Mode::Kind mode;
  };
  for (const Case& test : {Case{80, 1, Mode::Robot}, Case{90, 8, Mode::Campaign}, Case{100, 1, Mode::Challenge}})
    for (int level = 0; level < test.levels; ++level) {
      SCOPED_TRACE(testing::Message() << test.stage << "-" << level);
      // This has to come before the objects are counted. Otherwise the data that it leaves in
      // memory would look like a leak.
      ASSERT_TRUE(sim::prepare(test.stage, level, test.mode).scene);  // loads data that stays in memory
      int objectCount = base::countLivingObjects();
      {
        auto options = sim::prepare(test.stage, level, test.mode);
        options.career = nullptr;
        auto battle = base::make<Battle>(std::move(options));
        battle->resume(PauseReason::Start);
        play(*battle);
        EXPECT_NE(battle->judge->result(), Result::None);
        // The match against the robot, at stage 80, is the one without special rules.
        EXPECT_EQ(battle->hazards->special.has_value(), test.stage >= 90);
      }
      EXPECT_EQ(base::countLivingObjects(), objectCount);
    }
}

TEST_F(Battles, RepeatExactlyFromTheirSeed) {
  LevelData scene = load(2, 14);
  // The temporary reference holds the battle until the whole expression is done, so play() can
  // work with it. The player's own seed is 1 in all three calls, which leaves the battle's seed as
  // the difference.
  double first = play(*startBattle(scene, 5));
  EXPECT_EQ(play(*startBattle(scene, 5)), first);
  EXPECT_NE(play(*startBattle(scene, 6)), first);
}

// Two battles at the same time, such as those of a host and a guest, run as they would alone.
TEST_F(Battles, DontAffectEachOther) {
  LevelData scene = load(2, 14);
  // The two battles differ in seed and difficulty, so a value shared between them would change at
  // least one checksum.
  auto babyBattle = [&] { return startBattle(scene, 5, {}, arena::Difficulty::campaign(true)); };
  auto mustacheBattle = [&] { return startBattle(scene, 6, {}, arena::Difficulty::campaign(false, 1.5)); };
  double babyAlone = play(*babyBattle()), mustacheAlone = play(*mustacheBattle());
  auto first = babyBattle(), second = mustacheBattle();
  PlayedBattle one(*first), other(*second);
  for (bool goesOn = true; goesOn;) {
    // Both ticks are called before their results are joined. With one.tick() || other.tick(), the
    // second battle would stand still until the first was over. A battle that has ended returns
    // false and adds nothing more to its checksum.
    const bool first = one.tick(), second = other.tick();
    goesOn = first || second;
  }
  EXPECT_EQ(one.sum, babyAlone);
  EXPECT_EQ(other.sum, mustacheAlone);
  // Equal checksums would make the two comparisons above meaningless.
  EXPECT_NE(babyAlone, mustacheAlone);
}

TEST_F(Battles, StayPausedWhileAReasonIsLeft) {
  auto battle = startBattle(load(0, 0));
  battle->pause(PauseReason::Menu);
  battle->pause(PauseReason::Guide);
  // The reasons are kept apart: lifting the one for the menu doesn't lift the one for the guide.
  battle->resume(PauseReason::Menu);
  EXPECT_TRUE(battle->isGamePaused());
  battle->resume(PauseReason::Guide, Board);  // for example in a lesson, where only the board goes on
  EXPECT_FALSE(battle->isGamePaused());
  int turns = battle->board->totalTurnCount();
  // Knocking a gem out of the board sets off a turn, so the growing count shows that the board
  // runs. The two clocks at the end show that the lane and the time limit don't.
  battle->board->knock(*battle->board->gem({5, 5}));
  run(*battle, 20000);
  EXPECT_GT(battle->board->totalTurnCount(), turns);
  EXPECT_EQ(battle->lane->totalMissionTime, 0);
  EXPECT_EQ(battle->judge->curTimeTotal(), 0);
}

TEST_F(Battles, AreJudgedByTheirGoals) {
  using Judge = WinLossManager;
  struct Case {
    const char* what;
    int type, seconds;
    void (*play)(Battle&);
    Result result;
  };
  const Case cases[] = {
      {"gate", Judge::BreakBase, 0, [](Battle& b) { b.lane->baseOf(Side::Left)->takeDamageDirectly(1 << 30); },
       Result::Won},
      {"flower", Judge::HoldOut, 9, [](Battle& b) { b.lane->baseOf(Side::Right)->takeDamageDirectly(1 << 30); },
       Result::Lost},
      {"too late", Judge::BreakBase, 2, [](Battle& b) { run(b, 2100); }, Result::Lost},
      {"held out", Judge::HoldOut, 2, [](Battle& b) { run(b, 2100); }, Result::Won},
      {"cells", Judge::CancelCells, 0,
       [](Battle& b) {
         // Two gems of type 1 are wanted. The result is read after onTurnEnded(), so both the
         // clearing and the end of the turn are needed here, and the next case shows that one gem
         // isn't enough.
         b.onGemCleared(1, 3);
         b.onGemCleared(1, 0);
         b.onTurnEnded();
       },
       Result::Won},
      {"not yet", Judge::CancelCells, 0,
       [](Battle& b) {
         b.onGemCleared(1, 3);
         b.onTurnEnded();
       },
       Result::None},
      {"boards", Judge::BreakBoards, 0,
       [](Battle& b) {
         b.onBackBoardBroken(2);
         b.onTurnEnded();
       },
       Result::Won}};
  for (const Case& test : cases) {
    SCOPED_TRACE(test.what);
    auto scene = base::make<tables::XmlLanxSceneData>();
    scene->enemyBaseHP = 100;
    scene->sceneAIType = -1;
    // The goals for cells and for boards are filled in for all cases, so it is the type alone that
    // decides which of them counts.
    scene->winRequirementData = {test.type, test.seconds, {{.type = 1, .countRequire = 2}}, {{2, 1}}};
    auto battle = startBattle(scene);
    test.play(*battle);
    EXPECT_EQ(battle->judge->result(), test.result);
  }
}

// However a run of Clean Sweep ends, it counts once. Units that are still on the lane give points, too. The bonuses are
// those of the level that the player had before the run.
TEST_F(Battles, CountEachRunOnce) {
  const std::pair<const char*, void (*)(Battle&)> kEnds[] = {
      {"gate", [](Battle& b) { b.lane->baseOf(Side::Left)->takeDamageDirectly(1 << 30); }},
      {"flower", [](Battle& b) { b.lane->baseOf(Side::Right)->takeDamageDirectly(1 << 30); }},
      {"time",
       [](Battle& b) {
         // Takes 150 s off the time that remains. The short run afterwards lets the judge notice
         // it.
         b.judge->increaseTimeRemain(-150000);
         run(b, 100);
       }},
      {"given up", [](Battle& b) {
         b.judge->playerLoss();
         // A second verdict must not turn the defeat into a victory, or count the run again.
         b.judge->playerWin();
       }}};
  LevelData scene = load(100, 0);
  tables::ChallengeLevelDataManager::CHALLENGE_LEVEL_DATA_DICT = {
      {0, {{.awardsCP = 10}, 0}}, {1, {{.awardsCP = 160}, 1}}, {2, {{.awardsCP = 200}, 2}}};
  auto& levels = tables::ChallengeLevelDataManager::CHALLENGE_LEVEL_DATA_DICT;
  // The first two runs bring 50 points of experience each. That makes 50, then 100, which is past
  // the 80 needed for level 1. The last two bring 60 each, far from the 5000 for level 2. So the
  // player ends at level 1 and has received its 160 gold once.
  levels[0].expLevelBonus = 50;
  levels[1].needExperience = 80;
  levels[2].needExperience = 5000;
  levels[1].scoreGainRatio = .5;
  levels[1].soldierStrengthenRatio = .2;
  levels[1].expLevelBonus = 60;
  int runs = 0;
  for (auto& [what, end] : kEnds) {
    SCOPED_TRACE(what);
    auto options = sim::prepare(100, 0, Mode::Challenge);
    auto battle = base::make<Battle>(std::move(options));
    battle->resume(PauseReason::Start);
    run(*battle, 5000);
    // The level is read before the end of the run, because the end can raise it while the bonuses
    // still follow the old one.
    int level = Challenge::getVSChallengeLevel(), points = battle->hazards->special->score.score();
    const auto& baby = *battle->lane->summonSelfSoldier(profile::Soldier::Baby);
    // At level 1 the ratio of .2 makes soldiers 1.2 times as strong, and at level 0 they have
    // their plain health.
    EXPECT_DOUBLE_EQ(baby.hp(), baby.data->maxHp * (level ? 1.2 : 1));
    end(*battle);
    // Comes on top of whatever has ended the run, and must not add another one to the count.
    battle->judge->playerWin();
    run(*battle, 1000);
    EXPECT_TRUE(battle->isGamePaused());
    EXPECT_EQ(Challenge::getVSChallengeCountTotal(0), ++runs);
    auto recorded = battle->judge->run();
    EXPECT_GT(battle->hazards->special->score.score(), points);
    // The recorded score contains the bonus of the level and is cut to a whole number: 101 points
    // at level 1 become 151.
    EXPECT_EQ(recorded.score, int(battle->hazards->special->score.score() * (level ? 1.5 : 1)));
    EXPECT_EQ(recorded.expGained, level ? 60 : 50);
    EXPECT_GE(Challenge::getVSChallengeScoreWeek(0), recorded.score);
  }
  EXPECT_EQ(Challenge::getVSChallengeLevel(), 1);
  EXPECT_EQ(Player::gold(), 160);
}

TEST_F(Battles, UseTheItemsChosenForARun) {
  using Item = profile::ItemConst;
  LevelData scene = load(100, 0);
  // Hides the fixture's method of the same name. The seed is fixed, so the items are what
  // distinguishes the two battles.
  auto startBattle = [&](std::vector<int> items) {
    auto options = sim::prepare(100, 0, Mode::Challenge, items);
    options.seed = 3;
    auto battle = base::make<Battle>(std::move(options));
    battle->resume(PauseReason::Start);
    return battle;
  };
  auto plain = startBattle({});
  auto packed = startBattle(
      {Item::CHALLENGE_ITEM_ID_BOMB_GUY, Item::CHALLENGE_ITEM_ID_TIME_FRAG, Item::CHALLENGE_ITEM_ID_COMBOS_SUPER,
       Item::CHALLENGE_ITEM_ID_SCORE_UP_1, Item::CHALLENGE_ITEM_ID_GHOST_DANCER});
  for (auto& battle : {plain, packed}) {
    // A dead germ gives 150 points, and the item for the score adds a tenth: 165.
    battle->hazards->special->onUnitDied(10001, -1, {});
    run(*battle, 10100);
  }
  EXPECT_EQ(plain->hazards->special->score.score(), 150);
  EXPECT_EQ(packed->hazards->special->score.score(), 165);
  EXPECT_TRUE(plain->hazards->wishes.wishes().empty());
  ASSERT_FALSE(packed->hazards->wishes.wishes().empty());
  EXPECT_EQ(packed->hazards->wishes.wishes().front()->requireCount, 3);
  run(*packed, 20000);
  EXPECT_TRUE(packed->hazards->wishes.wishes().empty()) << "the time for this wish is over";

  // The next clock comes only after the last one was collected, and there are fifteen in all.
  const int timeBefore = packed->judge->curTimeTotal();
  std::vector<board::Gem> gems;
  // 200 batches of 100 gems, far more than fifteen clocks need. All gems made so far are marked as
  // being removed after each batch, which collects the clock among them and allows the next.
  for (int i = 0; i < 20000; ++i) {
    gems.push_back(base::make<board::ModelGem>(i % 6, 0, Cell{0, 0}));
    packed->onGemAdded(*gems.back());
    if (i % 100 == 99) {
      for (auto& gem : gems) gem->isRemoving = true;
      for (int time = 0; time < 2; ++time) packed->onMatchesFound();
    }
  }
  // 800 ms are exactly 50 ticks, which the exact comparison below requires.
  constexpr int kFlight = 800;
  run(*packed, kFlight);
  // Fifteen clocks of 2 s turn the time back by 30000 ms, while 800 ms pass. The total is
  // therefore 29200 ms lower than before.
  EXPECT_EQ(timeBefore + kFlight - packed->judge->curTimeTotal(), 15 * 2000);

  // Twenty blows are what the joker of this stage puts up with, so he gets angry once. The
  // difference in units is the number of germs that he sends.
  auto germsOfAngryJoker = [](Battle& battle) {
    const auto before = battle.lane->getForceAllUnits(Side::Left).size();
    for (int blow = 0; blow < 20; ++blow) battle.lane->baseOf(Side::Left)->takeDamageDirectly(1);
    return battle.lane->getForceAllUnits(Side::Left).size() - before;
  };
  EXPECT_EQ(germsOfAngryJoker(*plain), 1);
  EXPECT_EQ(germsOfAngryJoker(*packed), 2);

  // Reports a match and a series of four combos without touching the board, then closes the round.
  // One tick later the new soldier is the foremost unit on the player's side.
  auto soldierForFourCombos = [](Battle& battle) {
    battle.board->gemToLanx.statisCancelSet(arena::Three, 0, {});
    battle.board->gemToLanx.onCombosChanged(4);
    battle.board->gemToLanx.roundHandler();
    run(battle, 16);
    return battle.lane->getFrontUnit(Side::Right)->data->type;
  };
  EXPECT_NE(soldierForFourCombos(*plain), profile::Soldier::SuperCell);
  EXPECT_EQ(soldierForFourCombos(*packed), profile::Soldier::SuperCell);
}

// A stage special decides what gives points, whether its level rises with time, and how many blows make the joker
// angry.
TEST_F(Battles, FollowTheRulesOfTheirStageSpecial) {
  using Special = hazards::AISpecialManager;
  struct Case {
    // Patience is the number of blows after which the joker gets angry, and 0 means that he
    // doesn't. byMatches tells whether matches count as blows, instead of damage to the base.
    int type, score, level, patience;
    bool byMatches = false;
  };
  const Case cases[] = {{0, 150, 1, 20}, {1, 400, 1, 3, true}, {2, 600, 1, 0},  {3, 750, 1, 0},
                        {4, 1200, 1, 0}, {5, 1500, 1, 0},      {6, 1800, 1, 0}, {7, 2250, 1, 0},
                        {55, 0, 1, 0},   {100, 150, 0, 20},    {999, 0, 0, 10}};
  for (const Case& test : cases) {
    SCOPED_TRACE(test.type);
    auto scene = base::make<tables::XmlLanxSceneData>();
    scene->sceneAIType = test.type;
    scene->enemyBaseHP = 100;
    auto battle = startBattle(scene);
    auto germs = [&] {
      int count = 0;
      // Counts just the enemies that were pushed in, as the joker's germs are. Others would blur
      // the comparison before and after a blow.
      battle->lane->eachUnit([&](lane::ModelLanx& unit) { count += unit.side() == Side::Left && unit.isPushIn; });
      return count;
    };
    Special& special = *battle->hazards->special;
    for (int what = 0; what < 4; ++what) special.onMastered(hazards::Success(what), 1, base::Point{});
    special.onUnitDied(10001, -1, {});
    special.onUnitDied(12003, 4, {});
    EXPECT_EQ(special.score.score(), test.score);
    // The level rises after more than a minute: at 60000 ms it is still 0, and one more
    // millisecond raises it where the special allows that.
    battle->hazards->tick(60000);
    EXPECT_EQ(special.curChallengeLevel(), 0);
    battle->hazards->tick(1);
    EXPECT_EQ(special.curChallengeLevel(), test.level);
    for (int blow = 1; blow <= 25; ++blow) {
      int before = germs();
      // The blows do a single point of damage, or none as matches, so 25 of them leave the base of
      // 100 hp standing.
      test.byMatches ? battle->hurtMarked(-1, 0, {}) : battle->lane->baseOf(Side::Left)->takeDamageDirectly(1);
      // Patience is tested first, which also avoids a division by zero. A patience of 10 means
      // anger at blows 10 and 20.
      bool isAngry = test.patience && blow % test.patience == 0;
      EXPECT_EQ(germs() > before, isAngry) << blow;
    }
    for (int mark : {2, -1}) {  // a match hurts the foremost germ with the mark of its color, or all germs
      battle->lane->summonEnemySoldier(10001, {.specialFlag = 2});
      // Holding a reference allows the health to be read even if the unit leaves the lane.
      base::Ref<lane::ModelLanx> germ = battle->lane->getFrontSpecialFlagUnit(2);
      const double health = germ->hp();
      battle->hurtMarked(mark, 10, {});
      run(*battle, 520);
      EXPECT_EQ(germ->hp(), health - 10) << mark;
    }
  }
}

TEST_F(Battles, GiveEachPowerItsEffect) {
  constexpr int kPrice = 20, kBeetle = 10007;
  auto power = [](Powers::Power which) {
    return [which](Battle& b) { return b.powers.use(which) == Powers::Answer::Done; };
  };
  struct Case {
    const char* what;
    std::function<bool(Battle&)> use;
    // Checked before and after the use, so it must be false on an untouched battle. It is a plain
    // function pointer, which is why the helpers below are static: lambdas can use them without a
    // capture.
    bool (*hasWorked)(Battle&);
  };
  static auto special = [](Battle& b) {  // numbers of striped cells, bombs and rainbow flowers
    std::array<int, 3> cells{};
    for (const auto& gem : b.board->getMapData()) {
      cells[0] += gem->isGemStripe();
      cells[1] += gem->isGemLType();
      cells[2] += gem->isGemColorful();
    }
    return cells;
  };
  static auto germ = [](Battle& b) { return b.lane->getFrontUnit(Side::Left); };
  const Case cases[] = {
      {"freezer", power(Powers::Freezer), [](Battle& b) { return germ(b)->buffs.isStunned(); }},
      {"antibiotic", power(Powers::Antibiotic), [](Battle& b) { return germ(b)->hp() < germ(b)->data->maxHp_final(); }},
      {"catalyst", power(Powers::Catalyzer), [](Battle& b) { return special(b) != std::array{0, 0, 0}; }},
      {"cell generator", power(Powers::CellGenerator), [](Battle& b) { return special(b) == std::array{3, 2, 1}; }},
      {"hammer",
       [](Battle& b) {
         // Taking the hammer stops the lane until the blow. Afterwards everything must run again,
         // and the gem that was hit must appear in the statistics.
         return b.powers.use(Powers::KnockHammer) == Powers::Answer::Done && !b.runs(Lane) && b.powers.knock({2, 2});
       },
       [](Battle& b) { return b.runs(Whole) && !b.statistics.cancelled.empty(); }},
      {"super time", power(Powers::SuperTime),
       [](Battle& b) {
         // Before the use this answers no at once. Afterwards it lets the full duration pass, so
         // that the end of the super time is tested along with its start.
         if (!b.isSuperManTime()) return false;
         run(b, TickSuperManTimeManager::TOTAL_SUPER_MAN_TIME);
         return !b.isSuperManTime();
       }},
      {"bottle", power(Powers::MagicBottle), [](Battle& b) { return b.lane->mana.isMpFull(); }},
      {"hint", [](Battle& b) { return b.board->eyeTips.doEyeTips(); },
       [](Battle& b) { return b.lane->mana.mp() == b.lane->mana.maxMp() / 2 - kPrice; }}};
  LevelData scene = load(0, 8);
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = kPrice;
  for (const Case& test : cases) {
    SCOPED_TRACE(test.what);
    auto battle = startBattle(scene);
    // One free use stands in for the items, as the battle has no career to supply them. The germ
    // at column 300 gives the powers that work on the lane something to hit.
    battle->powers.freeItemUses = 1;
    battle->lane->summonEnemySoldier(kBeetle, {.column = 300});
    run(*battle, 100);
    EXPECT_FALSE(test.hasWorked(*battle));
    EXPECT_TRUE(test.use(*battle));
    run(*battle, 2500);  // a germ that was knocked back has landed by then
    EXPECT_TRUE(test.hasWorked(*battle));
  }
  // The price is a global setting, so it is put back for the tests that follow.
  config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
}

// The antibiotic aims 30 columns in front of a unit. At a base, the lane ends before that.
TEST_F(Battles, HitUnitsAtEitherBaseWithTheAntibiotic) {
  constexpr int kSoldier = 1, kAntibiotic = profile::MagicConst::MAGIC_ID_ANTIBIOTIC;
  auto battle = startBattle(load(0, 8));
  lane::LanxManager& lane = *battle->lane;
  for (Side caster : {Side::Left, Side::Right}) {
    // The attacker stands 10 columns in front of the caster's base, so aiming 30 columns ahead of
    // it would miss the lane by 20.
    int edge = lane.baseOf(caster)->column();
    base::Ref<lane::ModelLanx> attacker = caster == Side::Left
                                              ? lane.summonSelfSoldier(kSoldier, {.column = edge + 10})
                                              : lane.summonEnemySoldier(kSoldier, {.column = edge - 10});
    run(*battle, 100);
    // Still unhurt, so the loss of health below must come from the antibiotic and not from the
    // base or another unit.
    EXPECT_EQ(attacker->hp(), attacker->data->maxHp_final());
    battle->cast({.magic = kAntibiotic, .side = caster, .target = Cell{0, lane.columnBeforeFront(caster)}});
    run(*battle, 1000);
    EXPECT_LT(attacker->hp(), attacker->data->maxHp_final());
  }
}

// It is the first germ that bites the flower. If it survived, the antibiotic would seem useless to new players.
TEST_F(Battles, BeatAHungryLongTongueWithOneAntibiotic) {
  constexpr int kHungryLongTongue = 11002;
  auto battle = startBattle(load(0, 8));
  // The germ may be removed when it dies. The reference keeps it, so its health can be read at the
  // end.
  const base::Ref<lane::ModelLanx> germ(battle->lane->summonEnemySoldier(kHungryLongTongue, {.column = 648}));
  run(*battle, 100);
  EXPECT_EQ(battle->powers.use(Powers::Antibiotic), Powers::Answer::Done);
  run(*battle, 1000);
  EXPECT_LE(germ->hp(), 0);
}

TEST_F(Battles, RefuseUselessPowersBeforeSellingThem) {
  using Answer = Powers::Answer;
  struct Bag : Career {
    int itemCount(int item) const override { return item == profile::ItemConst::ITEM_ID_HAMMER ? hammers : 0; }
    // The test keeps its own reference to the bag and changes this number while the battle is
    // running.
    int hammers = 0;
  };
  auto bag = base::make<Bag>();
  auto battle = startBattle(load(2, 2), 1, bag);
  // With full mana, a lack of it can't be the reason for a refusal.
  battle->lane->mana.recoverMp();
  // While moves are left, the missing item is reported. Once they are used up, the same power
  // answers NoMovesLeft, so that no item is offered that wouldn't help.
  EXPECT_EQ(battle->powers.use(Powers::SuperTime), Answer::ItemLacking);
  battle->board->steps.decreaseGemSteps(battle->board->steps.maxGemSteps());
  for (auto power : {Powers::Catalyzer, Powers::CellGenerator, Powers::SuperTime})
    EXPECT_EQ(battle->powers.use(power), Answer::NoMovesLeft) << power;
  bag->hammers = 1;
  EXPECT_EQ(battle->powers.use(Powers::Catalyzer), Answer::Done)
      << "useful without moves, since the hammer can hit the special gems";
  EXPECT_EQ(battle->powers.use(Powers::KnockHammer), Answer::Done);
  EXPECT_EQ(battle->powers.use(Powers::Freezer), Answer::Busy) << "this only puts the hammer away";
  EXPECT_FALSE(battle->powers.isHoldingHammer());
  // This level refuses the power because of its own rules, although the player doesn't own the
  // item either.
  EXPECT_EQ(startBattle(load(0, 12))->powers.use(Powers::SuperTime), Answer::SummonForbidden);
}

// Nothing is sold there, so it matters more that the item is missing. The trumpet also works on an empty lane.
TEST_F(Battles, LimitItemsInVersusPlay) {
  struct Bag : Career {
    int itemCount(int) const override { return count; }
    void useItem(int) override { --count; }
    int count = 1;
  };
  auto options = sim::prepare(80, 0, Mode::Robot);
  auto bag = base::make<Bag>();
  options.career = bag;
  auto battle = base::make<Battle>(std::move(options));
  battle->resume(PauseReason::Start);
  // The single item is used up by this. The second try has two reasons to fail, and the missing
  // item comes before the cooling down.
  EXPECT_EQ(battle->powers.use(Powers::CellTrumpet), Powers::Answer::Done);
  EXPECT_EQ(battle->powers.use(Powers::CellTrumpet), Powers::Answer::ItemLacking) << "it is also cooling down";
  const base::Ref<lane::ModelLanx> soldier(battle->lane->summonSelfSoldier(1));
  run(*battle, 1000);
  // The soldier came after the trumpet was blown and is strengthened all the same.
  EXPECT_EQ(soldier->buffs.buffAtk(), 2);
  // With a new item and the cooling down over, the limit for one battle is the reason that is
  // left.
  bag->count = 1;
  run(*battle, battle->powers.coolDown(Powers::CellTrumpet));
  EXPECT_EQ(battle->powers.use(Powers::CellTrumpet), Powers::Answer::UsedUp);
}

TEST_F(Battles, ChangeGemsByOnePowerAtATime) {
  auto battle = startBattle(load(0, 8));
  battle->lane->mana.recoverMp();
  battle->powers.freeItemUses = 1;
  EXPECT_EQ(battle->powers.use(Powers::Catalyzer), Powers::Answer::Done);
  // The free use replaces the item, but the 20 points of mana are still paid.
  EXPECT_EQ(battle->lane->mana.mp(), battle->lane->mana.maxMp() - 20);
  // Half of the flight is over, so the first power still has gems to change and the second is
  // refused. One and a half flights are enough to finish it.
  run(*battle, Powers::kFlightMs / 2);
  EXPECT_EQ(battle->powers.use(Powers::CellGenerator), Powers::Answer::Busy);
  run(*battle, Powers::kFlightMs);
  EXPECT_TRUE(battle->powers.targets().empty());
  EXPECT_EQ(battle->powers.use(Powers::Catalyzer), Powers::Answer::CoolingDown);
  run(*battle, 5000);
  EXPECT_EQ(battle->powers.use(Powers::Catalyzer), Powers::Answer::Done);
}

TEST_F(Battles, EndEvenWithAHammerInHand) {
  auto battle = startBattle(load(0, 0));
  battle->powers.freeItemUses = 1;
  // Taking the hammer stops the lane, and the verdict needs the lane to play out the victory.
  EXPECT_EQ(battle->powers.use(Powers::KnockHammer), Powers::Answer::Done);
  battle->judge->playerWin();
  EXPECT_TRUE(battle->runs(Lane)) << "otherwise the result would never come";
  EXPECT_EQ(battle->powers.freeItemUses, 1) << "the hammer hasn't struck, so it isn't used up";
}

TEST_F(Battles, ContinueOnlyTheLaneAfterAVictory) {
  auto battle = startBattle(load(0, 0));
  battle->powers.freeItemUses = 1;
  // Leaves a gap in the board and a sun in the air at the moment of victory. Both need more time
  // although the board is about to stop, and the end of the test checks that neither is left
  // hanging.
  battle->board->blasts.remove(*battle->board->gem({5, 3}));
  battle->board->suns.makeSlowFallSunshine();
  battle->judge->playerWin();
  battle->tick(16);
  EXPECT_TRUE(battle->runs(Lane));
  EXPECT_FALSE(battle->runs(Board) || battle->runs(Rest));
  // The free use is still there, so the refusal comes from the end of the battle.
  EXPECT_EQ(battle->powers.use(Powers::SuperTime), Powers::Answer::Busy);
  run(*battle, 1000);
  for (const auto& gem : battle->board->getMapData())
    EXPECT_TRUE(gem->isValid() && gem->isViewPosMatched()) << "the gap must close all the same";
  EXPECT_TRUE(battle->board->suns.suns().empty());
}

TEST_F(Battles, CountStarsAndCuresOfExplodedGems) {
  auto scene = base::make<tables::XmlLanxSceneData>();
  scene->enemyBaseHP = 100;
  scene->sceneAIType = -1;
  scene->Star1ContinueRound = scene->Star2ContinueRound = 5;
  auto battle = startBattle(scene);
  auto& afflictions = battle->hazards->afflictions;
  int cured = 0;
  // Replaces the handler that was there, so a cure is merely counted here.
  afflictions.onMastered = [&](auto&&...) { ++cured; };
  battle->onTurnEnded();
  // The reference keeps the star readable after it has been collected and the battle has moved on
  // to the next one.
  base::Ref<const StarModel> star(battle->stars->star());
  ASSERT_TRUE(star);
  // Picks a row other than the star's: a star in row 0 gives row 5, and any other gives row 0. So
  // the two explosions below hit different cells.
  Cell affliction{star->gem->cell.row ? 0 : 5, 3};
  afflictions.addInfluenzaDirectly(affliction, 5, {0, {}, 0});
  for (auto* gem : {star->gem.get(), battle->board->gem(affliction)}) battle->board->blasts.remove(*gem);
  EXPECT_EQ(battle->starsWon(), 1) << "the star counts even if the battle is won now";
  battle->onTurnEnded();
  EXPECT_TRUE(star->isCollected);
  EXPECT_EQ(cured, 1);
  // Runs one turn more than the interval, after which the second star must have come.
  for (int turn = 0; turn <= JudgeStarManager::STAR_ROUND_INTERVAL; ++turn) battle->onTurnEnded();
  ASSERT_TRUE(battle->stars->star());
  EXPECT_EQ(battle->stars->star()->starNum, 2);
}

TEST_F(Battles, BringTwoMovesWithEachStar) {
  auto scene = load(0, 0);
  scene->canHandleStep = 10;
  auto battle = startBattle(scene);
  battle->board->steps.decreaseGemSteps(5);
  battle->onTurnEnded();
  ASSERT_TRUE(battle->stars->star());
  battle->board->blasts.remove(*battle->stars->star()->gem);
  battle->onTurnEnded();
  run(*battle, 1000);
  // Of 10 moves 5 are spent, and the star gives 2 back.
  EXPECT_EQ(battle->board->steps.curGemSteps(), 7);
}

TEST_F(Battles, KeepTheStarOfALesson) {
  auto battle = startBattle(load(0, 0));
  battle->stars->placeStarOn({3, 1});
  for (int turn = 0; turn < 3; ++turn) battle->onTurnEnded();
  // A star is already on the board after three turns, so this second request must change nothing.
  battle->stars->placeStarOn({0, 0});
  ASSERT_TRUE(battle->stars->star());
  EXPECT_EQ(battle->stars->star()->gem.get(), battle->board->gem({3, 1}));
}

TEST_F(Battles, OffersForSpendingCountRevivalsButNotTheNurse) {
  using profile::ItemConst;
  Player::setDiamond(60);
  auto career = base::make<PlayerCareer>();
  EXPECT_TRUE(career->pay(20, ItemConst::ITEM_ID_ADD_BLOOD_DIRECTLY));
  EXPECT_TRUE(career->pay(40, ItemConst::ITEM_ID_PLAYER_REVIVE));
  EXPECT_EQ(Player::diamond(), 0);
  // Both payments together use up the 60 diamonds, but just the 40 for the revival are recorded.
  // The range reaches a little past the present, so that the payment made right now falls within
  // it.
  EXPECT_EQ(Statistics::getElixirConsumeDateRangeStatis(0, profile::Calendar::getServerTime() + 9), 40);
}

TEST_F(Battles, ContinueForDiamondsOnce) {
  int shownDiamonds = 0, sounds = 0;
  // These handlers refer to local variables and are therefore removed at the end of the test.
  profile::ui().flyCost = [&](int, int diamonds) { shownDiamonds += diamonds; };
  profile::ui().sound = [&](const char*) { ++sounds; };
  Player::setDiamond(70);
  auto battle = startBattle(load(0, 0), 1, base::make<PlayerCareer>());
  // Before a defeat there is nothing to continue, and no diamonds may be taken.
  EXPECT_FALSE(battle->judge->doRebornHandle());
  const base::Ref<lane::ModelLanx> germ(battle->lane->summonEnemySoldier(10001, {.column = 600}));
  battle->lane->baseOf(Side::Right)->takeDamageDirectly(1 << 30);
  run(*battle, 100);
  EXPECT_TRUE(battle->judge->doRebornHandle());
  // The second call comes while the battle is running again, so it is refused and leaves 30 of the
  // 70 diamonds.
  EXPECT_FALSE(battle->judge->doRebornHandle());
  EXPECT_EQ(Player::diamond(), 30);
  run(*battle, 200);
  EXPECT_LE(germ->hp(), 0) << "the lane in front of the flower isn't clear";
  // The flower has its full health again, and the germ that stood close to it has been removed.
  EXPECT_EQ(battle->lane->baseOf(Side::Right)->hp(), 1000);
  battle->lane->baseOf(Side::Right)->takeDamageDirectly(1 << 30);
  run(*battle, 100);
  EXPECT_EQ(battle->judge->result(), Result::Lost);
  EXPECT_FALSE(battle->judge->doRebornHandle());
  EXPECT_EQ(Player::diamond(), 30);
  // One payment of 40 and one sound: the refused attempts have shown nothing.
  EXPECT_EQ(std::pair(shownDiamonds, sounds), std::pair(40, 1));
  profile::ui() = {};
}

TEST_F(Battles, GiveNewTimeAndMovesAfterPayingToContinue) {
  Player::setDiamond(WinLossManager::kRebornPrice);
  auto scene = load(0, 9);
  scene->winRequirementData.time = 1;  // s
  auto battle = startBattle(scene, 1, base::make<PlayerCareer>());
  auto& steps = battle->board->steps;
  steps.decreaseGemSteps(steps.maxGemSteps());
  run(*battle, 1100);
  EXPECT_EQ(battle->judge->result(), Result::Lost);
  ASSERT_TRUE(battle->judge->doRebornHandle());
  EXPECT_EQ(steps.curGemSteps(), steps.maxGemSteps());
  // 900 ms round up to 912, still within the new second. The next 200 ms bring the total to 1120
  // and the time is up again.
  run(*battle, 900);
  EXPECT_EQ(battle->judge->result(), Result::None);
  run(*battle, 200);
  EXPECT_EQ(battle->judge->result(), Result::Lost);
}

// The player's base falls, and then the enemy's as well before the battle is paused. If the player pays to go on,
// another blow wins the battle.
TEST_F(Battles, CanBeWonAfterPayingToContinue) {
  Player::setDiamond(WinLossManager::kRebornPrice);
  auto battle = startBattle(load(0, 0), 1, base::make<PlayerCareer>());
  // The first blow decides the battle, and the second leaves the enemy's base without health but
  // unjudged. After the payment a single point of damage is enough, although that base had fallen
  // already.
  for (Side side : {Side::Right, Side::Left}) battle->lane->baseOf(side)->takeDamageDirectly(1 << 30);
  run(*battle, 100);
  ASSERT_TRUE(battle->judge->doRebornHandle());
  battle->lane->baseOf(Side::Left)->takeDamageDirectly(1);
  EXPECT_EQ(battle->judge->result(), Result::Won);
}

// After the victory, no enemy may appear: neither by schedule, nor from the coat of a dying enemy, nor as a punishment
// that was already on its way.
TEST_F(Battles, AdmitNoEnemiesOnceTheyAreWon) {
  constexpr int kBaby = 10001, kThreeInACoat = 10016;
  auto scene = base::make<tables::XmlLanxSceneData>();
  scene->enemyBaseHP = 100;
  scene->sceneAIType = -1;
  // Prepares three sources of enemies or hazards: a schedule that would send a germ every 100 ms,
  // clutter that would come with the turns, and below them a unit in a coat and a summoned germ
  // that is still on its way.
  scene->randomTimeArr = {{.types = {{.type = kBaby, .ratio = 1}}, .lowerTime = 900000, .interval = 100}};
  scene->hazards = {{"BackBoardObj", {.interval = 1, .ratio = 10000, .type = 1, .hp = 1, .numMin = 1, .numMax = 1}}};
  scene->winRequirementData = {WinLossManager::CancelCells, 0, {{.type = 1, .countRequire = 1}}};
  auto battle = startBattle(scene);
  battle->lane->summonEnemySoldier(kThreeInACoat, {.column = 200});
  battle->summon({.kind = kBaby, .side = Side::Left, .from = base::Point{}});
  // Clears the one gem that the goal asks for. The victory follows at the end of the turn, while
  // the summoned germ hasn't landed.
  battle->onGemCleared(1, 0);
  battle->onTurnEnded();
  run(*battle, 1000);
  EXPECT_EQ(battle->judge->result(), Result::Won);
  EXPECT_EQ(battle->lane->units(Side::Left).size(), 1u) << "only the base is left";
  EXPECT_TRUE(battle->hazards->backBoards.boards().empty());
}

// The lane still runs for a moment after a victory. A blow and a sneeze bug that are on their way then do no harm.
TEST_F(Battles, SpareTheFlowerOnceTheyAreWon) {
  constexpr int kGerm = 10001, kAtTheFlower = 640;
  LevelData scene = load(0, 0);
  // The first pass, without a victory, proves that the blow and the bug would really do harm.
  // Otherwise the second pass could succeed for the wrong reason.
  for (bool isWon : {false, true}) {
    auto battle = startBattle(scene);
    auto* flower = battle->lane->baseOf(Side::Right);
    bool strikes = false;
    auto watch = [&](lane::UnitEvent event) { strikes |= event == lane::UnitEvent::Strikes; };
    // Ends the subscription before the flag that it writes to is gone, since the battle lives
    // longer than both.
    base::Scope scope;
    battle->lane->summonEnemySoldier(kGerm, {.column = kAtTheFlower})->events.add({scope, watch});
    // Stops at the tick in which the germ begins to strike, so that its blow is still to come.
    for (int time = 0; time < 3000 && !strikes; time += 16) run(*battle, 16);
    battle->hurtBase(Side::Right, 100, arena::Spot::Patient);
    run(*battle, 200);
    const double hp = flower->hp();
    if (isWon) battle->judge->playerWin();
    run(*battle, 1000);
    // The bug alone does 100, so more than that means that the blow has landed, too.
    EXPECT_EQ(hp - flower->hp() > 100, !isWon);
    if (isWon) EXPECT_EQ(flower->hp(), hp);
  }
}

TEST_F(Battles, GiveGoldAndOpenTheNextLevel) {
  PlayerCareer career;
  EXPECT_EQ(career.saveWin(0, 5, 3, 100).gold, 0);  // not open yet
  // The reward falls by 30 with each win and stays at 10 from the fourth on: 100 + 70 + 40 + 10 +
  // 10 = 230.
  for (int gold : {100, 70, 40, 10, 10}) EXPECT_EQ(career.saveWin(0, 0, 2, 100).gold, gold);
  EXPECT_EQ(Player::gold(), 230);
  EXPECT_EQ(*Progress::getStageLevelInfo(0, 0), (Progress::Level{2, 5}));
  EXPECT_TRUE(Progress::isStageLevelOpen(0, 1));
  for (int level = 1; level < Progress::kLevelsPerStage; ++level) {
    WinAward winAward = career.saveWin(0, level, 1, 0);
    // Winning the last level of a stage, number 14, opens the first one of the next stage. The
    // challenge opens with level number 9 and with no other.
    EXPECT_EQ(*winAward.opened, level < 14 ? std::pair(0, level + 1) : std::pair(1, 0));
    EXPECT_EQ(winAward.challengeOpened, level == 9);
  }
  for (int stage = 1; stage < 5; ++stage)
    for (int level = 0; level < Progress::kLevelsPerStage; ++level) career.saveWin(stage, level, 1, 0);
  EXPECT_TRUE(Progress::isStageOpen(4));
  EXPECT_FALSE(Progress::isStageOpen(5));
}

// Even if the file of a level is full of nonsense, the battle comes to an end.
TEST_F(Battles, SurviveNonsenseInALevelFile) {
  auto scene = base::make<tables::XmlLanxSceneData>();
  scene->sceneAIType = 12345;
  scene->enemyBaseHP = 0;
  // The values are wrong in different ways: an unknown unit, a chance and an interval of 0, an
  // empty entry, cells outside the board, an unknown hazard and numbers far larger than the board.
  scene->randomTimeArr = {{.types = {{.type = 77777, .ratio = 0}}, .lowerTime = 900000, .interval = 0}, {}};
  scene->opening = {{.row = 99, .col = -3, .type = 4}, {.row = 1, .col = 1, .type = 88}};
  scene->hazards = {
      {"ObsessionObj", {.ratio = 10000}},
      {"BackBoardObj", {.ratio = 10000, .type = 42, .numMax = 500}},
      {"InfluenzaObj", {.ratio = 10000, .failureEnemies = {{.type = -5}}, .numMax = 500}},
      {"NobodyObj", {.ratio = 10000}}};
  auto battle = startBattle(scene);
  // play() gives up after 20 minutes, so a battle that can't end shows up as the result None and
  // doesn't block the tests.
  play(*battle);
  EXPECT_NE(battle->judge->result(), Result::None);
}
