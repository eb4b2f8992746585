/*
 * Plays battles through their real scenes and checks what the player would see, hear or be able to
 * tap. The tests run on the `Battles` fixture, which opens a level, moves the clock forward and
 * sends taps and keys. Typically a test changes the model directly, for example by damaging the
 * flower or adding a hazard, lets some time run, and then looks up views by name or position on
 * the stage. Stored player data and the static lesson switch outlive a single battle, so tests
 * that play several in a row depend on their order and on switching lessons off again before the
 * next `play`.
 */
#include "Recording.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/battle/Battles.h"
#include "game/battle/HazardViews.h"
#include "game/battle/ModelGemView.h"
#include "game/battle/ModelLanxView.h"
#include "game/guide/GuideManager.h"
#include "rules/profile/Statistics.h"

using namespace battleui;
using texts::Text;

TEST_F(Battles, EndAtAnyMoment) {
  auto end = [] { scenes::current()->dispose(); };
  auto none = [](auto...) {};
  // Each entry goes from a way to open something to the way it is closed: forms by
  // `closeBattleForms`, scenes by disposing the current one.
  endAtAnyMoment({
      {"banner", [&] { FormStageStart::show(makeBattle(), none); }, closeBattleForms},
      {"play on?", [&] { FormRebornGuide::show(none, none); }, closeBattleForms},
      {"result", [&] { FormBattleResult::show(makeBattle(battle::Result::Won), none); }, closeBattleForms},
      {"scene", [&] { openLevel(); }, end},
      {"lesson",
       [&] {
         // The switch is on only while the level opens, because that is when the lesson is
         // started. The battle must already be paused then, or it would go on behind a lesson that
         // is still loading.
         config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
         openLevel();
         config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
         EXPECT_TRUE(Battle::current()->isGamePaused()) << "while the lesson loads";
       },
       end},
      {"won scene",
       [&] {
         openLevel();
         Battle::current()->judge->playerWin();
       },
       end},
      {"lost scene",
       [&] {
         openLevel();
         Battle::current()->judge->playerLoss();
         // The back key is pressed only after the defeat has had 1.5 seconds to play out, so the
         // scene is ended in a later state than in the case of the victory.
         run(1500);
         pressKey(platform::key::kBack);
       },
       end},
      {"heroes",
       [&] {
         openLevel();
         dynamic_cast<battle::GemScene&>(*scenes::current()).placeHeroes();
       },
       end},
  });
}

TEST_F(Battles, BannerShowsTheGoalAndBlocksAllInput) {
  // Not `play`, which would wait until the board takes moves, and by then the banner would have
  // gone.
  openLevel(3);
  until("formStageStart");
  run(600);
  const int required = Battle::current()->scene().winRequirementData.appointCellTypes.at(0).countRequire;
  // Nothing has been collected yet, so the same number stands on both sides: a goal of 12 would
  // read "12/12".
  EXPECT_EQ(textOf("goalCount0"), fmt::format("{0}/{0}", required));
  const auto& pause = dynamic_cast<platform::Image&>(*find(stage, "BtnLevelPause"));
  EXPECT_NE(pause.tint(), 0xFFFFFFu) << "the button is dark";
  // Neither input may have an effect. What shows this is that the board still becomes ready
  // afterwards and that the button gets its full brightness back.
  tap("BtnLevelPause");
  pressKey(platform::key::kBack);
  waitForBoard();
  run(50);
  EXPECT_EQ(pause.tint(), 0xFFFFFFu);
}

// In levels with different goals, the player pauses the battle, and then matches three cells, one of which has a star.
// Meanwhile, a germ bites the flower.
TEST_F(Battles, ScreenShowsWhatAMoveDoes) {
  using board::Cell;
  // Each level is paired with the name of the text that has to change in it.
  for (const auto& [level, number] : {std::pair{0, "hpOwn"}, {3, "goalCount0"}, {9, "moves"}, {11, "clock"}}) {
    SCOPED_TRACE(number);
    Battle& battle = play(level);
    // The back key toggles the pause, so the first press pauses the battle and the second resumes
    // it.
    for (bool isPaused : {true, false}) {
      pressKey(platform::key::kBack);
      EXPECT_EQ(battle.isGamePaused(), isPaused);
    }
    board::GemMapData& board = *battle.board;
    const auto& wanted = battle.scene().winRequirementData.appointCellTypes;
    // A level that wants no particular cells can use any color, so 0 will do. Otherwise the match
    // must have the wanted color, or the goal wouldn't count down.
    const int color = wanted.empty() ? 0 : wanted[0].type;
    const Cell above{3, 2}, dragged{4, 2};
    // Once the gem from {4, 2} has moved up to {3, 2}, row 3 has the same color in columns 0, 1
    // and 2.
    for (Cell cell : {Cell{3, 0}, {3, 1}, dragged}) board.resetGemType(*board.gem(cell), color, 0);
    // These two get a different color, 1 if the match uses 0 and otherwise 0. So the row doesn't
    // match before the swap, and the match ends before column 3 after it.
    for (Cell cell : {above, {3, 3}}) board.resetGemType(*board.gem(cell), color ? 0 : 1, 0);
    battle.stars->placeStarOn({3, 0});
    EXPECT_TRUE(findAt<battle::ModelGemView>(board.gem({3, 0})->position(), stage)->overlay().numChildren());
    const std::string before = textOf(number);
    EXPECT_NE(before, "");
    battle.lane->baseOf(arena::Side::Right)->takeDamageDirectly(10);
    drag(middleOf(dragged), middleOf(above));
    until([&] { return textOf(number) != before; });
    until("Blue");  // the star is on the shelf
    until([&] { return board.clickEnable() && battle.lane->hasSoldiers(); });
    run(1000);
    // By now the gems have fallen and new ones have come in. For each gem of the model, a view of
    // the same color must stand at its position.
    for (const auto& gem : board.getMapData()) {
      const auto* view = findAt<battle::ModelGemView>(gem->position(), stage);
      EXPECT_TRUE(view && view->color() == gem->type()) << gem->cell.row << ' ' << gem->cell.col;
    }
    // Makes sure that the left side has a front unit too, since the loop below dereferences one
    // for each side.
    battle.lane->summonEnemySoldier(10001);
    run(100);
    for (auto side : {arena::Side::Left, arena::Side::Right})
      EXPECT_TRUE(findAt<battle::ModelLanxView>(battle.lane->getFrontUnit(side)->position(), stage));
    scenes::current()->dispose();
  }
}

TEST_F(Battles, CombosAndWishesComeAndGo) {
  auto& board = *play().board;
  // The first combo isn't checked. The counter is read from the second one on, hence "2" and "3"
  // below.
  board.combos.addCombos();
  for (const char* count : {"2", "3"}) {
    board.combos.addCombos();
    run(300);
    EXPECT_EQ(textOf("combos"), count);
  }
  Battle::current()->hazards->wishes.needCombos(9, 1000, {0, {}, 0});
  // The request is looked for after 500 ms and again after 2000 ms, which is before and after the
  // 1000 given to it.
  run(500);
  EXPECT_TRUE(find(stage, "requestTime"));
  run(1500);
  EXPECT_FALSE(find(stage, "requestTime"));
}

// The flu on a gem and a back board show how many turns are left. The number disappears with the back board.
TEST_F(Battles, TurnsThatAreLeftAreCountedDown) {
  auto& hazards = *play().hazards;
  const hazards::Outcome none(0, {}, 0);
  hazards.afflictions.addInfluenzaDirectly({2, 3}, 9, none);
  hazards.backBoards.makeBackBoardDirectly({5, 4}, hazards::ModelBackBoard::BACKBOARD_WARDROBE, 1, 5, none);
  // A `std::function` because the lambda calls itself. It joins the texts of the round counters in
  // the order of the display tree, so 9 turns of flu and 5 of the back board give "95".
  std::function<std::string(platform::DisplayObject*)> numbers = [&](auto* object) {
    if (auto* number = dynamic_cast<battle::RoundsView*>(object)) return number->text();
    std::string all;
    if (auto* container = dynamic_cast<platform::Container*>(object))
      for (int i = 0; i < container->numChildren(); ++i) all += numbers(container->childAt(i));
    return all;
  };
  for (const char* shown : {"95", "84"}) {
    run(100);
    EXPECT_EQ(numbers(stage), shown);
    hazards.afflictions.onTurnEnded();
    hazards.backBoards.onTurnEnded();
  }
  // After two turns, 7 and 3 are left. The strike removes the back board and its 3, so only "7"
  // remains.
  hazards.backBoards.strike(std::array{board::Cell{5, 4}});
  run(1000);
  EXPECT_EQ(numbers(stage), "7");
}

// Padlocks and calls for help belong to cells, so they don't fall with the gems.
TEST_F(Battles, HazardsMarkOnlyTheGemsInTheirCells) {
  using board::Cell, hazards::ModelBackBoard;
  Battle& battle = play();
  battle.stars.reset();     // their views would count as marks
  std::map<int, int> most;  // for each cell, the largest number of marks that were visible at the same time
  // Takes one sample of the screen. A gem that isn't valid, or whose view isn't at its position,
  // counts as having no marks. The maximum is kept because marks may come and go between samples.
  auto look = [&] {
    run(20);
    for (const auto& gem : battle.board->getMapData()) {
      auto* view = gem->isValid() ? findAt<battle::ModelGemView>(gem->position(), stage) : nullptr;
      int marks = 0;
      for (int i = 0; view && i < view->overlay().numChildren(); ++i) marks += view->overlay().childAt(i)->visible();
      // Cells are numbered row by row with 7 columns, so {3, 3} is 24 and {2, 5} is 19. The access
      // also creates an entry of 0 for cells without marks, which the last loop then checks.
      int& mostHere = most[int(board::Patterns::index(gem->cell))];
      mostHere = std::max(mostHere, marks);
    }
  };
  const std::pair<int, Cell> kBoards[] = {
      {ModelBackBoard::BACKBOARD_WARDROBE, {3, 3}},
      {ModelBackBoard::BACKBOARD_GOLD_PLATE, {2, 5}},
      {ModelBackBoard::BACKBOARD_SOFA, {3, 5}}};
  battle.pause(battle::PauseReason::Guide);  // lessons talk about them while the battle is paused
  run(20);
  for (const auto& [type, cell] : kBoards)
    battle.hazards->backBoards.makeBackBoardDirectly(cell, type, 2, 99, hazards::Outcome(0, {}, 0));
  look();
  EXPECT_EQ(most[3 * 7 + 3], 1) << "the padlock";
  EXPECT_TRUE(findAt<battle::ModelGemView>(middleOf({3, 3}), stage)->isFrozen());
  // The reason must be the one that was given to `pause`.
  battle.resume(battle::PauseReason::Guide);
  for (int time = 0; time < 100; ++time) look();
  // Takes gems out of the bottom row in columns 3 and 5, so that the gems in the cells with back
  // boards fall. A mark that moved along with its gem would be counted in a wrong cell.
  for (Cell cell : {Cell{5, 3}, Cell{5, 5}}) battle.board->blasts.cancelAsNormal(*battle.board->gem(cell));
  while (!battle.board->clickEnable()) look();
  for (const auto& [cell, marks] : most)
    EXPECT_EQ(marks, cell == 3 * 7 + 3 ? 2 : cell == 2 * 7 + 5 ? 1 : 0) << cell / 7 << ' ' << cell % 7;
}

TEST_F(Battles, PauseMenuLowersTheMusicAndSilencesTheGame) {
  using profile::Player;
  Player::initCommonSystemInfo({});
  play();
  // The recordings compare loudness, so the music must already be playing when the first one
  // starts.
  until([] { return media::SoundManager::getInstance().positionOfBGM() > 0; });
  // Returns the highest sample of a recording of three seconds.
  auto loudness = [this] {
    const std::string file = (folder / "music.wav").string();
    run(1000);  // until the volume has changed
    platform::Mixer::record(file);
    run(3000);
    platform::Mixer::record("");
    return std::ranges::max(Recording(file).samples);
  };
  scenes::current()->interrupted();  // by a question, for example because the player has been logged out
  EXPECT_TRUE(Battle::current()->isGamePaused());
  const int paused = loudness();
  pressKey(platform::key::kBack);
  // The margin of a half keeps small differences between two passages of the music from passing as
  // a change: after a peak of 1000, more than 1500 is needed.
  EXPECT_GT(loudness(), paused * 1.5);
  pressKey(platform::key::kBack);
  run(500);
  for (int volume : {0, 1}) {
    tap("BtnMusicOpen");
    tap("BtnMusicOpen");  // the second tap of a double tap doesn't count
    run(500);
    // One button switches both music and effects, first off and then on again.
    EXPECT_EQ(std::pair(Player::bgMusicVolume(), Player::effectMusicVolume()), std::pair(1. * volume, 1. * volume));
  }
}

TEST_F(Battles, SayThatNoMovesAreLeftWhenThePlayerTriesOne) {
  auto& steps = play(9).board->steps;
  // Using up the moves must not bring up the message by itself. It belongs to the attempt that
  // follows.
  steps.decreaseGemSteps(steps.maxGemSteps());
  run(500);
  EXPECT_FALSE(find(stage, "toast"));
  // With this layout the swap makes a match, so a lack of moves is the only reason to refuse it.
  layGems();
  makeTheMove();
  run(500);
  EXPECT_EQ(textOf("toast"), Text::TEXT_CELL_MOVES_NOT_ENOUGH);
}

TEST_F(Battles, MagicFlashesOnceItHasCooledDown) {
  Battle& battle = play(3);
  auto& box = dynamic_cast<platform::Container&>(*find(stage, "IconMagic_0"));
  auto& button = dynamic_cast<platform::Container&>(*box.childAt(0));
  // The flash is recognized as one additional child of the button, so the count is taken before
  // the magic is used.
  const int partCount = button.numChildren();
  battle.powers.use(battle::Powers::Freezer);
  run(50);
  EXPECT_EQ(button.numChildren(), partCount);
  battle.powers.refund(battle::Powers::Freezer);
  run(50);
  EXPECT_EQ(button.numChildren(), partCount + 1);
}

TEST_F(Battles, KeepTheFlaskWhileTheEnergyIsFull) {
  Battle& battle = play();
  battle.lane->mana.recoverMp();
  // With a free use at hand, a tap that took effect would bring this down to 0.
  battle.powers.freeItemUses = 1;
  tap("Action_00");
  EXPECT_EQ(battle.powers.freeItemUses, 1);
}

TEST_F(Battles, BringTheNurseOnlyIfThePlayerCanUseHer) {
  struct {
    int newUses, diamonds;
    // The cases build on each other, because the uses are added up in the player's data. The third
    // adds one, and the fourth adds none but still has that one. So she comes without diamonds as
    // long as she hasn't been used, and after that 19 diamonds are too few and 20 are enough.
    bool areGoalsMet, comes;
  } cases[] = {{0, 0, false, true}, {0, 0, true, false}, {1, 19, false, false}, {0, 20, false, true}};
  constexpr int kLevelWithGoals = 3, kNurse = profile::ItemConst::ITEM_ID_ADD_BLOOD_DIRECTLY;
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{} diamonds, goals met: {}", c.diamonds, c.areGoalsMet));
    play(kLevelWithGoals);
    profile::Statistics::addItemPurchasedStatis(kNurse, c.newUses);
    profile::Player::setDiamond(c.diamonds);
    // Counts far more cleared gems of each color than needed, so that the goals are met without a
    // single move.
    if (c.areGoalsMet)
      for (int color = 0; color < board::ModelGem::kColors; ++color)
        Battle::current()->statistics.cancelled[board::ModelGem::getGemKey(color, 0)] = 99;
    Battle::current()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
    EXPECT_EQ(find(stage, "nurse") != nullptr, c.comes);
    scenes::current()->dispose();
  }
}

TEST_F(Battles, NurseStaysAwayIfOnlyADefeatCanFollow) {
  Battle& battle = play(9);
  battle.board->steps.decreaseGemSteps(battle.board->steps.maxGemSteps());
  // Both passes share one battle without moves. Only the soldier in the second pass leaves a
  // chance to win, and the damage from the first is still there, so 10 points are enough.
  for (bool hasSoldiers : {false, true}) {
    if (hasSoldiers) battle.summon({.kind = 1, .from = arena::Spot::Patient});
    run(1000);
    battle.lane->baseOf(arena::Side::Right)->takeDamageDirectly(hasSoldiers ? 10 : 2000);
    EXPECT_EQ(find(stage, "nurse") != nullptr, hasSoldiers);
  }
}

TEST_F(Battles, NurseIsIntroducedOnceInEachDifficultyMode) {
  using profile::Player;
  for (auto mode : {Player::PLAYER_DIFFICULTY_MODE_BABY, Player::PLAYER_DIFFICULTY_MODE_MUSTACHE})
    for (bool isFirst : {true, false}) {
      SCOPED_TRACE(fmt::format("mode {}, first: {}", mode, isFirst));
      Player::change(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, [&](base::Value& value) { value = mode; });
      // The battle opens while lessons are off, so that the only lesson that can start afterwards
      // is the one about the nurse.
      Battle& battle = play();
      config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
      auto* flower = battle.lane->baseOf(arena::Side::Right);
      flower->setHp(battle.playerBaseHp() / 2);
      // The event is sent by hand after `setHp`, so that the battle reacts to the new value.
      flower->dispatchBaseHpEvent();
      // Checks 150 steps of 20 ms, or three seconds, so that even a short gap between the pause
      // and the lesson is noticed.
      for (int frame = 0; frame < 150; ++frame) {
        run(20);
        ASSERT_EQ(battle.isGamePaused(), guide::GuideManager::getExistInstance() != nullptr) << "also while it loads";
      }
      EXPECT_EQ(guide::GuideManager::getExistInstance() != nullptr, isFirst);
      tap({480, 600});
      run(500);
      config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
      scenes::current()->dispose();
    }
}

// If she took an earlier tap, the page would stay behind her offer.
TEST_F(Battles, NurseCanBeTappedAsSoonAsTheFirstPageCanBeTurned) {
  using guide::GuideManager, profile::Player;
  // Finds the shortest wait, in steps of 10 ms, after which a tap on this object turns the page.
  // Each attempt needs a new battle, since a tap that came too early may have changed something.
  // There is no upper limit: the loop ends only when a page turns.
  auto earliestTap = [this](int mode, const char* name) {
    Player::change(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, [&](base::Value& value) { value = mode; });
    for (int milliseconds = 300;; milliseconds += 10) {
      Battle& battle = play();
      config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = true;
      battle.lane->baseOf(arena::Side::Right)->setHp(battle.playerBaseHp() / 2);
      battle.lane->baseOf(arena::Side::Right)->dispatchBaseHpEvent();
      until([] { return GuideManager::IS_GUIDING; });
      run(milliseconds);
      tap(name);
      const bool isTurned = !GuideManager::getExistInstance();
      // The offer may open only with the tap that also turns the page. `std::string` makes this
      // compare the characters and not the pointers.
      EXPECT_EQ(forms::FormConfirm::curConfirmNum() > 0, isTurned && name == std::string("nurse"));
      forms::FormConfirm::removeAllForm();
      config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
      scenes::current()->dispose();
      if (isTurned) return milliseconds;
    }
  };
  // The two measurements use different modes because the introduction comes once in each. If the
  // page can first be turned after 450 ms, the nurse must also react at 450.
  EXPECT_EQ(
      earliestTap(Player::PLAYER_DIFFICULTY_MODE_BABY, "nurse"),
      earliestTap(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE, "said"));
}

TEST_F(Battles, LessonsCanDisableANurseWhoComesLater) {
  play();
  auto lesson = base::make<guide::GuideManager>(6);
  // Runs before the damage brings the nurse, so the lesson's setting has to be remembered until
  // she exists.
  lesson->runScript("this.setAddBloodMouseEnable(false, 0).addPause();");
  Battle::current()->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  until("nurse");
  run(2000);
  auto opensOffer = [this] {
    tap("nurse");
    run(500);
    return forms::FormConfirm::curConfirmNum() > 0;
  };
  EXPECT_FALSE(opensOffer());
  // The end of the lesson must lift the ban, and the same tap then opens the offer.
  lesson->dispose();
  EXPECT_TRUE(opensOffer());
}

// `leaving` is called twice if the program is closed while the curtain hides the battle.
TEST_F(Battles, ClearedGemsAreCountedOnce) {
  using profile::Player;
  Player::change(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, [](base::Value& mode) { mode = 1; });
  play();
  Battle::current()->statistics.cancelled[1] = 5;
  // The second call must not add the 5 gems again, which would make 10.
  for (int time = 0; time < 2; ++time) scenes::current()->leaving();
  EXPECT_EQ(profile::Statistics::getCellsCancelTotalCount(), 5);
}
