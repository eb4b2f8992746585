/*
 * Ends battles by victory, defeat or departure, and checks the offers, the result window, the
 * scenes that follow and the data that is stored. Most tests start a battle or build a finished
 * one, force the outcome through `judge`, and wait with `until` for a part of the stage or a
 * state. Tests replace entries of `scenes::services()` with simple scenes. These and other
 * callbacks call `note`, which appends words and a space to `log`, so that a test can compare what
 * happened and in which order.
 */
#include "Recording.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/battle/Battles.h"
#include "game/battleui/FormChallengeResult.h"
#include "game/challenge/ChallengeBehavior.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"

using namespace battleui;
using texts::Text;

// Plays turns until the battle has given out enough stars. A turn may leave no star on the board.
// If there is one, its gem is marked as if the player had removed it. The loop has no other end,
// so `count` must not exceed the stars that a battle can give.
static void collectStars(Battle& battle, int count) {
  while (battle.starsWon() < count) {
    battle.stars->onTurnEnded();
    if (auto* star = battle.stars->star()) star->gem->isRemoving = true;
  }
}

TEST_F(Battles, DefeatSaysWhy) {
  struct Case {
    int moves, damage;
    const std::string& reason;
  };
  // The order of the reasons matters: in the second case the flower has wilted too, but the
  // missing moves are named. If neither applies, the time must be over.
  for (const Case& c :
       {Case{1, 9999, Text::TEXT_LOSE_FLOWER_WILTED}, Case{0, 9999, Text::TEXT_LOSE_NO_MOVES},
        Case{1, 0, Text::TEXT_LOSE_TIME_OVER}}) {
    auto& steps = play(9).board->steps;
    // Leaves exactly `c.moves` moves. With a maximum of 20 and one move to keep, 19 are used up.
    steps.decreaseGemSteps(steps.maxGemSteps() - c.moves);
    Battle::current()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(c.damage);
    Battle::current()->judge->playerLoss();
    FormBattleResult::show(Battle::current(), [](auto...) {});
    until("reason");
    EXPECT_EQ(textOf("reason"), c.reason);
    EXPECT_NE(textOf("advice"), "");
    scenes::current()->dispose();
  }
}

TEST_F(Battles, DefeatShowsTheCollectedStarsInColor) {
  auto battle = makeBattle(battle::Result::Lost);
  collectStars(*battle, 1);
  FormBattleResult::show(battle, [](auto...) {});
  until("Purple");
  // All stars come from a larger image, so equal positions in it mean equal pictures. With one
  // collected star, only "Blue" has its color.
  auto pictureOf = [this](const char* star) {
    const base::Rect region = static_cast<media::Bitmap*>(find(stage, star))->bitmapData()->regionInRoot();
    return std::pair(region.x, region.y);
  };
  EXPECT_NE(pictureOf("Blue"), pictureOf("yellow"));
  EXPECT_EQ(pictureOf("yellow"), pictureOf("Purple")) << "both are gray";
  closeBattleForms();
}

// Between the end of the battle and the result window, all offers are closed, and the player can't pause or leave.
TEST_F(Battles, OffersCloseBeforeTheResult) {
  play();
  // Hurts the flower enough for the nurse to appear, but doesn't end the battle.
  Battle::current()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  until("nurse");
  pressKey(platform::key::kBack);
  run(500);
  Battle::current()->judge->playerWin();  // also ends the pause and the nurse's offer
  run(50);
  // The battle is already won, so this key press must not open the pause menu again and hold up
  // the result.
  pressKey(platform::key::kBack);
  run(50);
  EXPECT_FALSE(find(stage, "nurse"));
  until("FormBattleResult");
}

TEST_F(Battles, StarsLandOnTheBeatEvenIfTheMusicIsLate) {
  constexpr double kBeatMs = 60000. / 132, kTwoFramesMs = 40;
  auto& sounds = media::SoundManager::getInstance();
  sounds.setBgmVolume(0);  // the music plays silently, so that the stars can be heard
  bool loaded = false;
  sounds.initSoundEffects([&] { loaded = true; });
  until([&] { return loaded; });
  auto battle = makeBattle(battle::Result::Won);
  collectStars(*battle, 3);
  FormBattleResult::show(battle, [](auto...) {});
  until([&] { return sounds.positionOfBGM() > 0; });
  // Holds the music back by 200 ms. Stars that followed the clock instead of the position in the
  // music would now miss the beat.
  sounds.pauseBGM();
  run(200);
  sounds.resumeBGM();
  // Read just before the recording starts, so that times in the recording can be converted to
  // positions in the music.
  const double start = sounds.positionOfBGM();
  const std::string file = (folder / "stars.wav").string();
  platform::Mixer::record(file);
  run(2500);
  platform::Mixer::record("");
  const std::vector<int> onsets = Recording(file).onsets();
  ASSERT_FALSE(onsets.empty());
  // The signed distance to the nearest beat, with about 454.5 ms between beats. A star at 920 ms
  // is 10.9 ms late, which is fine. One at 900 ms gives -9.1, which is too early.
  const double late = std::remainder(start + onsets[0], kBeatMs);
  EXPECT_GE(late, -1);
  EXPECT_LE(late, kTwoFramesMs);
  closeBattleForms();
}

TEST_F(Battles, OfferToContinueWaitsWhileTheGameIsInTheBackground) {
  auto& clock = core::TickManager::instance();
  FormRebornGuide::show([] {}, [this] { note("given up"); });
  run(700);
  tap("btnCancelBack");  // ignored: the player may still be moving gems
  // 3 s of the offer's 10 s are over now. The 30 s in the background must not count, and the 11 s
  // after them are more than the remaining 7 s.
  run(2300);
  clock.pause(core::TickManager::Background);
  run(30000);
  EXPECT_EQ(log, "");
  clock.resume(core::TickManager::Background);
  run(11000);
  EXPECT_EQ(log, "given up ");
}

// Checks where each button of the result window leads, and that a lost battle costs a heart.
TEST_F(Battles, ResultButtonsLeadToTheirPages) {
  scenes::services().menu.make = [this](const scenes::Menu& request, const auto& built) {
    note(fmt::format("page {} stage {}", int(request.page), request.stage));
    if (request.detail >= 0) note(fmt::format("item {}", request.detail));
    built();
    return base::make<scenes::Scene>();
  };
  // Also notes the battle that each case starts with, which is why the log is cleared before the
  // battle ends.
  scenes::services().battle(arena::Mode::Campaign).make = [this](const scenes::Battle& request, const auto& built) {
    note(fmt::format("battle {}", request.level));
    return base::make<battle::GemScene>(request, built);
  };
  struct Case {
    bool won;
    const char* button;
    const char* log;
    int lostHearts;
  };
  for (const Case& c :
       {Case{true, "winOneMore", "battle 1 ", 0}, Case{true, "next", "page 0 stage 0 ", 0},
        Case{true, "upgrade", "page 2 stage 0 ", 0}, Case{false, "loseExit", "page 0 stage 0 ", 1},
        Case{false, "upgrade", "page 2 stage 0 ", 1}, Case{false, "loseShop", "page 1 stage 0 item 0 ", 1}}) {
    SCOPED_TRACE(c.button);
    scenes::enterGemSceneAction({.level = 1});
    until([] { return !scenes::isSwitching(); });
    auto& energy = profile::EnergyManager::getInstance();
    // Read when the battle is already running, so that the difference shows only what its end
    // costs.
    int before = energy.getEnergyPoints();
    log.clear();
    c.won ? Battle::current()->judge->playerWin() : wiltFlower();
    until([&] {
      // After a defeat, the offers to continue come before the result window. They are declined
      // until the button appears.
      if (find(stage, "btnCancelBack")) tap("btnCancelBack");
      return find(stage, c.button);
    });
    run(700);
    tap(c.button);
    until([&] { return !log.empty(); });
    EXPECT_EQ(log, c.log);
    EXPECT_EQ(energy.getEnergyPoints(), before - c.lostHearts);
    // The next case enters a new scene, which has to wait until this change is complete.
    until([] { return !scenes::isSwitching(); });
  }
}

TEST_F(Battles, ContinuedBattleResumesAfterTheBanner) {
  play();
  // Exactly the price of going on, so the offer can be accepted without a visit to the store.
  profile::Player::addDiamond(battle::WinLossManager::kRebornPrice);
  Battle::current()->judge->playerLoss();
  until("btnConfirmBack");
  run(1000);
  tap("btnConfirmBack");
  // The defeat is taken back first, while the battle is still paused. It only runs again when the
  // banner is gone.
  until([] { return Battle::current()->judge->result() == battle::Result::None; });
  EXPECT_TRUE(Battle::current()->isGamePaused());
  run(1000);
  EXPECT_TRUE(Battle::current()->runs(battle::Whole));
}

// The player looks at the diamond packs for a while, and closes them without buying any. The battle goes on after the
// nurse's offer, and the offers to play on are still there.
TEST_F(Battles, PlayersCanDeclineToBuyDiamonds) {
  // Replaces the store. The game passes a function to be called when the packs are closed, and the
  // test decides when that happens.
  std::function<void()> closePacks;
  profile::ui().sellDiamonds = [&](const auto& closed) { closePacks = closed; };
  auto browsePacks = [&](const char* button, double milliseconds) {
    profile::Player::setDiamond(99);  // without diamonds or a store, the game offers nothing
    until(button);
    run(1000);
    // The offer appeared because the player had diamonds. Now they are gone, so the tap leads to
    // the packs instead of a purchase.
    profile::Player::setDiamond(0);
    tap(button);
    run(milliseconds);
    closePacks();
    run(500);
  };
  play();
  // The nurse is free the first time.
  profile::Statistics::addItemPurchasedStatis(profile::ItemConst::ITEM_ID_ADD_BLOOD_DIRECTLY, 1);
  profile::Player::setDiamond(99);
  Battle::current()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  run(2000);
  tap("nurse");
  EXPECT_FALSE(Battle::current()->runs(battle::Lane)) << "her question pauses the battle";
  browsePacks("btnYes", 100);
  EXPECT_TRUE(Battle::current()->runs(battle::Whole));
  Battle::current()->judge->playerLoss();
  browsePacks("btnConfirmBack", 11000);  // the offer only lasts for 10 s
  tap("btnCancelBack");
  browsePacks("losePlayOn", 100);
  // With enough diamonds, the same button continues the battle without showing the packs.
  profile::Player::setDiamond(99);
  tap("losePlayOn");
  until([] { return Battle::current()->runs(battle::Whole); });
}

TEST_F(Battles, ChallengeRunCountsOnlyIfItEnds) {
  using profile::Challenge, profile::Player, ::challenge::TimeFragmentManager;
  auto makeEmptyScene = [](const auto&, const scenes::Done& built) {
    built();
    return base::make<scenes::Scene>();
  };
  scenes::services().menu.make = makeEmptyScene;
  scenes::services().title.make = makeEmptyScene;
  scenes::services().battle(arena::Mode::Challenge).make = [](const scenes::Battle& request, const auto& built) {
    return base::make<battle::GemScene>(request, built, challenge::challengeBehavior());
  };
  // The order matters, since the stored data is kept between the cases. The first run ends by
  // itself and is counted. The other three are abandoned, and the total has to stay at 1.
  const std::pair<const char*, std::function<void()>> kExits[] = {
      {"time is up", [] { Battle::current()->judge->increaseTimeRemain(-1'000'000); }},
      {"pause menu",
       [this] {
         tap("BtnLevelPause");
         run(500);
         tap("BtnMainMenu");
       }},
      {"menu", [] { scenes::gotoHudMenuMain({}); }},
      {"title", [] { scenes::exitGameView(); }}};
  for (const auto& [what, leave] : kExits) {
    SCOPED_TRACE(what);
    scenes::enterGemSceneAction({.stage = 100, .mode = arena::Mode::Challenge});
    until([] { return !scenes::isSwitching() && Battle::current()->runs(battle::Lane); });
    auto& shown = dynamic_cast<battle::GemScene&>(*scenes::current()).above();
    // Counted before the event, because the scene may already show other things in this layer.
    const int before = shown.numChildren();
    Battle::current()->send(TimeFragmentManager::EVENT_TIME_FRAGMENT_PLACED, *Battle::current()->board->gem(kFrom));
    EXPECT_EQ(shown.numChildren(), before + 1) << "the clock that the player has paid for";
    leave();
    run(6000);
    // Opens the player's data again before the checks, since the run has ended or been left by
    // now.
    Player::open();
    EXPECT_EQ(Challenge::getVSChallengeCountTotal(0), 1);
    EXPECT_EQ(Challenge::getVSChallengeExp(), Challenge::getVSChallengeExpObtainedAfterBattle(0));
    scenes::gotoHudMenuMain({});
    until([] { return !scenes::isSwitching(); });
  }
}

TEST_F(Battles, VersusBattlesDontCountForStatistics) {
  using enum arena::Mode::Kind;
  using profile::Player;
  Player::destroy();
  Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
  // The campaign comes last. Its 7 combos are stored as the highest value, and would spoil the
  // expected 0 of a mode after it.
  for (auto mode : {Online, Robot, Campaign}) {
    battle::BattleBehavior behavior;
    // Prepares the battle as requested, except that the mode comes from the loop.
    behavior.prepare = [mode](const auto& life, const auto& request, const auto& prepared) {
      Battle::prepare(life, request.stage, request.level, mode, prepared);
    };
    scenes::addScene(base::make<battle::GemScene>(scenes::Battle(), [] {}, behavior));
    until([] { return Battle::current(); });
    Battle::current()->statistics.highestCombos = 7;
    // Called directly, as this is the moment when the statistics are stored. No other scene is
    // needed.
    scenes::current()->leaving();
    EXPECT_EQ(profile::Statistics::getHighestCombos(), mode == Campaign ? 7 : 0);
    scenes::current()->dispose();
  }
}

using BattlesWithoutImages = Forms;
TEST_F(BattlesWithoutImages, StillEnd) {
  // Installs only this folder, so the windows don't find their usual images. Both must still
  // finish and call back, or the player would be stuck.
  install("assets/gemui_vexel");
  scenes::services().menu.make = [this](const auto&, const auto& built) {
    note("menu");
    built();
    return base::make<scenes::Scene>();
  };
  FormRebornGuide::show([] {}, [this] { note("given up"); });
  run(100);
  FormChallengeResult::show(battle::RunResult());
  // Together with the 100 ms above, this is much less than the 10 s of the normal offer. Without
  // its images, the offer gives up early.
  run(3000);
  EXPECT_EQ(log, "given up menu ");
  // The replaced function refers to this test and must not outlive it.
  scenes::services() = {};
}
