/*
 * Tests the guides, which are lessons written as small scripts. readScript parses a script into
 * calls, queueSteps turns the calls into steps or an error, and GuideManager plays the steps over
 * the stage and the current battle. The tests with the fixture write or load a script, let time
 * pass with run, touch the stage and compare the shown text and the log, where the callback notes
 * "over". A battle must be current before a script that acts on it starts. Guide and battle share
 * the pauses and the swap limits, which must be gone when the guide ends.
 */
#include "Forms.h"
#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/core/GuideEvents.h"
#include "engine/forms/FormConfirm.h"
#include "game/guide/GuideManager.h"
#include "game/guide/Script.h"
#include "game/scenes/Services.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"

using guide::GuideManager, guide::readScript, battle::Battle, battle::PauseReason;

namespace {

// Writes the error first and then each call as name(arguments), with null for an empty value. A
// comma is left out if the text ends with an opening parenthesis, which is how the first argument
// is recognized.
std::string describe(const guide::Script& script) {
  std::string text = script.error;
  for (const auto& call : script.calls) {
    text += call.name + "(";
    for (const auto& value : call.arguments) text += (text.back() == '(' ? "" : ",") + (value ? value.text() : "null");
    text += ")";
  }
  return text;
}

// The path is relative to the root of the project. A file that can't be opened gives an empty
// string and no error.
std::string readFile(const std::filesystem::path& path) {
  std::ifstream file(VELBROOK_ROOT / path);
  return std::string(std::istreambuf_iterator<char>(file), {});
}

// Installs the packed content except for its guide scripts, since the tests write their own.
struct Guides : Forms {
  void SetUp() override {
    Forms::SetUp();
    install("language_en_desktop/script/guide");
    config::Config::RES_ROOT = "./";
  }
  void TearDown() override {
    // The guide goes first, while the battle that it may have paused still exists.
    GuideManager::destroy();
    battle_ = nullptr;
    Forms::TearDown();
  }

  void writeScript(int id, const std::string& script) {
    put(fmt::format("language_en_desktop/script/guide/guide_{:04}.as.txt", id), "\xEF\xBB\xBFvar g = this;\n" + script);
  }
  // Starts the guide without letting time pass, for tests that look at its first moments. The
  // callback is set after getInstance has returned, so it reports an end that comes later.
  void loadScript(int id, const std::string& script) {
    writeScript(id, script);
    GuideManager::getInstance(id).overCallBack = [this] { note("over"); };
  }
  void playScript(int id, const std::string& script) {
    loadScript(id, script);
    run(1000);
  }
  // Returns a lesson whose first text waits for the swap event, since that is the target of its
  // mask. The extra steps run when the mask is up but before the text appears. The page 'on' shows
  // that the swap was accepted, and one more tap would end the lesson.
  static std::string swapLesson(const std::string& extraSteps = "") {
    return "g.pauseBattle(true, 0); g.setAllGemLimtType(9).setUnitGemLmitType(1, 4, 1); g.pauseGemMap(false, 0, false);"
           "g.addMask('m').addHole('m', 441, 294, 90, 158).addTarget('m', 'sync_guide_gem_moved');" +
           extraSteps +
           "g.setTalkMan(0, 'Doctor', 'swap', false); g.removeMask('m'); g.setTalkContent('on', false); g.over();";
  }
  // setCurrent gets a plain pointer, so battle_ has to own the battle for as long as it is
  // current. The battle is still paused for its start until the test resumes it.
  Battle& startBattle() {
    battle_ = base::make<Battle>(Battle::Options{});
    Battle::setCurrent(battle_.get());
    return *battle_;
  }
  // Presses and releases one finger, 20 ms each, and then waits. The default wait of 400 ms is
  // long enough for the next touch to count as a new tap. After a wait of 100 ms, it would be
  // ignored as part of a double tap.
  void touch(double x = 480, double y = 600, int waitMs = 400) {
    for (auto change : {platform::Finger::Down, platform::Finger::Up}) {
      platform::App::touch(0, change, {x, y});
      run(20);
    }
    run(waitMs);
  }
  // Returns an empty text if no speech is shown, so tests can also use it to check that nothing is
  // said.
  std::string shownText() {
    return find(stage, "said") ? dynamic_cast<platform::TextField*>(find(stage, "said"))->text() : "";
  }

  base::Ref<Battle> battle_;
};

}  // namespace

TEST(GuideScripts, AreParsedIntoCallsOrAnError) {
  // Numbers and sums are calculated while reading: 0x10 becomes 16, and 2 + 3 * (4 - 1) becomes
  // 11. The list [1, 2] has an empty text, so describe writes neither the list nor a comma after
  // it.
  const std::pair<const char*, const char*> kCases[] = {
      {"var g = this;\nvar a:String = 'x';\ng.b(a, 0x10, -1.5, true, null).c();", "b(x,16,-1.5,true,null)c()"},
      {"this.a(2 + 3 * (4 - 1), \"n\" + 1) // b\n/* c */", "a(11,n1)"},
      {"this.a([1, 2], \"say \\\"hi\\\"\\n\")", "a(say \"hi\"\n)"},
      {"", ""},
      {"var g = this;\ng.a(b);", "line 2: unknown name: b"},
      {"this.a(\"b);", "line 1: a string has no closing quotation mark"},
      {"this.a(1;", "line 1: missing )"},
      {"if (1) this.a();", "line 1: unknown name: if"},
      {"\"a\".b();", "line 1: only functions of `this` can be called"},
  };
  for (auto [text, calls] : kCases) EXPECT_EQ(describe(readScript(text)), calls) << text;
  // Each parenthesis nests one level deeper. The reader must give up with an error before it
  // exhausts the stack.
  EXPECT_NE(readScript("this.a(" + std::string(100000, '(')).error, "");
}

// Checks each call in the guide scripts of the game.
TEST(GuideScripts, CallOnlyExistingFunctions) {
  int count = 0;
  for (auto& entry : std::filesystem::directory_iterator(VELBROOK_ROOT "/content/guide")) {
    if (entry.path().extension() != ".txt") continue;
    guide::Script script = readScript(readFile(entry.path()));
    // Starts with the error of the reader, so a script that can't be parsed fails with its own
    // message and not just for its missing steps.
    std::string error = script.error;
    EXPECT_FALSE(queueSteps(script.calls, error).empty());
    EXPECT_EQ(error, "") << entry.path();
    ++count;
  }
  // Without this, a folder with no scripts would pass without a single check.
  EXPECT_GT(count, 40);
  const std::pair<const char*, const char*> kWrong[] = {
      {"this.over();\nthis.fly()", "line 2: fly: unknown function"},
      {"this.addHole('a', 1)", "line 1: addHole: argument 3 should be a number"},
      {"this.over(true, 1)", "line 1: over: too many arguments, at most 1 allowed"},
      {"this.addHole2('a', 1, 2, 3)", "line 1: addHole2: argument 2 should be a point [x, y]"},
      {"this.addInfluenza(2, 3, 5, 0, [10006], 0)",
       "line 1: addInfluenza: argument 5 should be a list of enemies, each with its type and its weight"},
      {"this.addTarget('a', 'sync_typo')", "line 1: addTarget: argument 2 should be an event listed in GuideEvents.h"},
  };
  for (auto [script, expected] : kWrong) {
    std::string error;
    // One wrong call discards all steps, even the valid over() before fly(), so a guide doesn't
    // start a script that it can't finish.
    EXPECT_TRUE(queueSteps(readScript(script).calls, error).empty());
    EXPECT_EQ(error, expected);
  }
}

TEST_F(Guides, ContinueWithEachTapAndEndOnce) {
  playScript(6, "g.setTalkMan(0, 'Doctor', 'one', false); g.setTalkContent('two', false); g.over();");
  EXPECT_TRUE(GuideManager::IS_GUIDING);
  EXPECT_EQ(shownText(), "one");
  // A hidden guide still reacts to touches: the tap turns page one, and page two is there when the
  // guide is shown again.
  GuideManager::toTempHide();
  touch(480, 600, 100);
  EXPECT_FALSE(GuideManager::isSeen());
  GuideManager::toRecoverTempHide();
  EXPECT_TRUE(GuideManager::isSeen());
  EXPECT_EQ(shownText(), "two");
  touch();  // ignored as the second tap of a double tap
  EXPECT_EQ(log, "");
  using platform::App, platform::Finger;
  App::touch(0, Finger::Down, {480, 600}), run(20);
  // The second finger goes down in the moment when the first one ends the guide. Its release must
  // neither end the guide again nor fail because the guide is gone.
  App::touch(0, Finger::Up, {480, 600}), App::touch(1, Finger::Down, {480, 300}), run(400);  // at the same time
  App::touch(1, Finger::Up, {480, 300}), run(20);
  EXPECT_EQ(log, "over ");
  EXPECT_FALSE(GuideManager::IS_GUIDING);
  EXPECT_EQ(countShownObjects(), 0);
}

// Players who have seen a lesson to its end can skip it, also in the other difficulty mode.
TEST_F(Guides, CanBeSkippedOnceTheyWereSeen) {
  using profile::Player;
  writeScript(2, "g.addCellItemGuide(0); g.setTalkContent('one', false); g.over();");  // 2 is one of the first lessons
  // The columns are the difficulty mode, whether the lesson can be skipped and the number of
  // badges owned afterwards. The first play is left early, so the second still can't be skipped.
  // It brings no new badges either, as the mode is the same. The third is in the other mode and
  // adds 5 to the 5.
  const std::tuple<int, bool, int> kPlays[] = {
      {Player::PLAYER_DIFFICULTY_MODE_BABY, false, 5},  // the player leaves it
      {Player::PLAYER_DIFFICULTY_MODE_BABY, false, 5},
      {Player::PLAYER_DIFFICULTY_MODE_MUSTACHE, true, 10}};
  for (int play = 0; auto [mode, canSkip, badges] : kPlays) {
    Player::setLocalCurDifficultyMode(mode);
    Player::open();
    EXPECT_TRUE(GuideManager::play(2, [this] { note("over"); }));
    run(500);
    EXPECT_EQ(find(stage, "skip") != nullptr, canSkip);
    constexpr int kBadge = 3;
    EXPECT_EQ(profile::Items::getItemCount(kBadge), badges) << "they are given once in each mode";
    // The first play is destroyed and the other two are tapped to their end. Destroying doesn't
    // call the callback, so the log has two entries for three plays.
    play++ ? touch() : GuideManager::destroy();
    Player::destroy();
  }
  EXPECT_EQ(log, "over over ");
}

// Only a lesson that was really played counts as seen.
TEST_F(Guides, WaitForTheRunningOne) {
  writeScript(6, "g.setTalkContent('one', false); g.over();");
  writeScript(7, "g.setTalkContent('two', false); g.over();");
  profile::Player::open();
  // The second call is accepted while lesson 6 is still running. Lesson 7 then has to wait, which
  // the text "one" shows after two seconds.
  for (int id : {6, 7}) EXPECT_TRUE(GuideManager::play(id, [this, id] { note(std::to_string(id)); }));
  run(2000);
  EXPECT_EQ(shownText(), "one");
  touch();
  EXPECT_EQ(log, "6 ");
  EXPECT_FALSE(profile::Progress::isKnown("script7"));
  run(500);
  EXPECT_EQ(shownText(), "two");
  touch();
  EXPECT_EQ(log, "6 7 ");
  EXPECT_TRUE(profile::Progress::isKnown("script7"));
  profile::Player::destroy();
}

// If the script is missing or damaged, or waits for something that can't happen, the battle continues within seconds.
TEST_F(Guides, EndDespiteBrokenScripts) {
  Battle& battle = startBattle();
  // The first two scripts can't be read or queued, the third has no over, and the fourth names
  // images that don't exist. The remaining ones are valid but stop at a step that the player can't
  // complete.
  const std::pair<const char*, const char*> kCases[] = {
      {"a syntax error", "g.pauseBattle(true, 0); g.setTalkMan(0, ;"},
      {"an unknown function", "g.pauseBattle(true, 0); g.fly();"},
      {"no last step", "g.pauseBattle(true, 0);"},
      {"missing images", "g.pauseBattle(true, 0); g.addMovie(9, 'm', 1, 1); g.addSpineMovie(7777, 's', 1, 1, 'a');"},
      {"nothing to tap", "g.pauseBattle(true, 0); g.addMask('m').addHole('m', 50, 50, 20, 20).addPause(); g.over();"},
      {"no possible swap",
       "g.pauseBattle(true, 0); g.setAllGemLimtType(9); g.pauseGemMap(false, 0, false); g.addMask('m')"
       ".addHole('m', 300, 300, 900, 900).addTarget('m', 'sync_guide_gem_moved').addPause(); g.over();"},
      {"ignored touches", "g.pauseBattle(true, 0); g.setTalkMan(0, 'Doctor', 'no', false, true); g.over();"},
      {"blocked input", "g.pauseBattle(true, 0); g.setStageMouse(false, 0); g.addPause(); g.over();"},
  };
  for (auto [what, script] : kCases) {
    SCOPED_TRACE(what);
    log.clear();
    // The battle has to run before each script. Otherwise the check at the end couldn't tell a
    // pause left by the guide from the pause before the start.
    battle.resume(PauseReason::Start);
    playScript(7, script);
    // Together with the second in playScript, the guide has 6 s to notice that it can't go on.
    run(5000);
    EXPECT_EQ(log, "over ");
    EXPECT_FALSE(GuideManager::getExistInstance());
    EXPECT_TRUE(battle.runs(battle::Whole));
    EXPECT_TRUE(stage->input());
    EXPECT_EQ(countShownObjects(), 0);
  }
  log.clear();
  // There is no script with this number, so the guide must end almost at once.
  GuideManager::getInstance(99).overCallBack = [this] { note("over"); };
  run(200);
  EXPECT_EQ(log, "over ");
}

// Plays a lesson like those of the game: only the two gems that the mask leaves open can be swapped. The swap leads to
// the next page.
TEST_F(Guides, WaitForTheRequestedSwap) {
  Battle& battle = startBattle();
  battle.resume(PauseReason::Start);
  playScript(8, R"(
    g.pauseBattle(true, 0); g.setAllGemLimtType(9).setUnitGemLmitType(1, 4, 1).setUnitGemLmitType(2, 4, 0);
    g.addMask('m').addHole('m', 441, 294, 90, 158).addTarget('m', 'sync_guide_gem_moved');
    g.pauseGemMap(false, 0, false); g.setTalkMan(0, 'Doctor', 'swap', false);
    g.removeMask('m'); g.setTalkContent('well done', false); g.over();)");
  // The battle isn't driven by run, so both have to advance by the same 16 ms. 60 steps are almost
  // one second, enough for a swap to finish.
  auto tick = [&](int times) {
    for (int i = 0; i < times; ++i) {
      battle.tick(16);
      run(16);
    }
  };
  auto& board = *battle.board;
  touch();
  EXPECT_EQ(shownText(), "swap");
  // A tap can't turn this page, so the sign that invites one must not be shown.
  EXPECT_FALSE(find(stage, "TurnPage"));
  forms::FormConfirm::show("Leave?");
  // An open question lasts as long here as a stuck guide is given above. The guide must not take
  // it for being stuck and end behind it.
  run(6000);
  forms::FormConfirm::removeAllForm();
  EXPECT_EQ(shownText(), "swap");
  core::GlobalEventManager::dispatchEvent(GuideManager::SYNC_GUIDE_WAITING_STATUS, true);
  // The right event arrives while the guide is paused and must be lost, or the lesson would go on
  // without the swap.
  battle.send(core::kGuideActionDone, core::GuideEvent::SYNC_GUIDE_GEM_MOVED);
  core::GlobalEventManager::dispatchEvent(GuideManager::SYNC_GUIDE_WAITING_STATUS, false);
  EXPECT_EQ(shownText(), "swap") << "nothing counts during a pause";
  // These two gems lie outside the hole. The limit on all gems must refuse their swap, while the
  // next pair has limits of its own that allow it.
  board.changeGemPos(board.gem({3, 3}), board.gem({3, 4}));
  tick(60);
  EXPECT_EQ(shownText(), "swap");
  board.changeGemPos(board.gem({1, 4}), board.gem({2, 4}));
  tick(60);
  EXPECT_EQ(shownText(), "well done");
  run(400);
  EXPECT_TRUE(find(stage, "TurnPage")) << "now a tap turns the page";
  // The gem map had to run for the swap, but the lane must have stood still, so no time has passed
  // there.
  EXPECT_EQ(battle.lane->totalMissionTime, 0);
  touch();
  EXPECT_EQ(log, "over ");
  EXPECT_TRUE(battle.runs(battle::Whole));
  // The swap that was refused during the lesson is allowed again, which shows that the limits
  // ended with the guide.
  EXPECT_FALSE(board.isSwapForbidden(*board.gem({3, 3}), *board.gem({3, 4})));
}

TEST_F(Guides, ExplainAMoveOnceTheGemsAreAtRest) {
  Battle& battle = startBattle();
  battle.resume(PauseReason::Start);
  board::GemMapData& board = *battle.board;
  // The removed gem leaves a gap, so others have to fall before the board is at rest and accepts
  // clicks.
  board.blasts.remove(*board.gem({5, 6}));
  playScript(
      3,
      "g.pauseBattle(true, 0); g.pauseGemMap(false, 0, false); g.wait(100); g.setTalkContent('on', false); g.over();");
  // The limit of 1000 steps, 16 s, keeps the test from hanging if the board doesn't come to rest.
  for (int i = 0; i < 1000 && !board.clickEnable(); ++i) {
    EXPECT_EQ(shownText(), "");
    battle.tick(16);
    run(16);
  }
  run(300);
  EXPECT_EQ(shownText(), "on");
}

// Touches don't cut this short, since players may still be swiping.
TEST_F(Guides, ShowWhatAMoveDoesBeforeTheyExplainIt) {
  playScript(
      6, "g.setTalkContent('try', false); g.hideUI().wait(2000).show(); g.setTalkContent('on', false); g.over();");
  // This tap starts the wait of 2000 ms. The next tap comes about 1.4 s later and ends before 1.9
  // s, so the text must still be hidden. One second later the wait is over.
  touch();
  run(1000);
  touch();
  EXPECT_FALSE(find(stage, "talk"));
  EXPECT_EQ(shownText(), "");
  run(1000);
  EXPECT_EQ(shownText(), "on");
  run(500);
  touch();
  EXPECT_EQ(log, "over ");
}

// An example is a login on another device, which asks a question, and also pauses a battle that isn't over.
TEST_F(Guides, LetThePlayerAnswerAQuestionThatInterruptsAWait) {
  using core::GlobalEventManager;
  for (bool pausesBattle : {false, true}) {
    SCOPED_TRACE(pausesBattle);
    log.clear();
    loadScript(6, "g.hideUI().wait(1000).show(); g.setTalkContent('on', false); g.over();");
    // 400 of the 1000 ms have passed, so the guide is in the middle of its wait and blocks input.
    // The question must make its button usable nevertheless.
    run(400);
    EXPECT_FALSE(stage->input());
    forms::FormConfirm::show("You have been logged out.", {.yes = [this] { note("yes"); }});
    if (pausesBattle) GlobalEventManager::dispatchEvent(GuideManager::SYNC_GUIDE_WAITING_STATUS, true);
    run(30'000);
    tap("btnYes");
    EXPECT_EQ(log, "yes ");
    // Without a pause the wait ends behind the open question, and the text is already there. With
    // a pause the remaining 600 ms stand still until the battle goes on, so the text comes after
    // the run below.
    EXPECT_EQ(shownText(), pausesBattle ? "" : "on");
    if (pausesBattle) GlobalEventManager::dispatchEvent(GuideManager::SYNC_GUIDE_WAITING_STATUS, false);
    run(600);
    EXPECT_EQ(shownText(), "on");
    touch();
    EXPECT_EQ(log, "yes over ");
  }
}

TEST_F(Guides, IgnoreTouchesIfTheirScriptWantsThatEvenAfterAPause) {
  playScript(6, "g.setTalkMan(0, 'Doctor', 'one', false, true); g.setTalkContent('two', false); g.over();");
  // The end of a pause makes the stage usable again. It must not also lift the block that the
  // script itself has set.
  for (bool paused : {true, false})
    core::GlobalEventManager::dispatchEvent(GuideManager::SYNC_GUIDE_WAITING_STATUS, paused);
  touch();
  EXPECT_EQ(shownText(), "one");
}

// The fighters of a swap have 5 s to enter the lane before the next text speaks of them.
TEST_F(Guides, LetTheLaneRunForItsFullTimeIfThePlayerLeavesTheGame) {
  Battle& battle = startBattle();
  battle.resume(PauseReason::Start);
  playScript(
      6,
      "g.pauseBattle(true, 0); g.pauseLanxManager(false, 0).pauseLanxManager(true, 5000);"
      "g.setTalkContent('on', false); g.over();");
  auto& clock = core::TickManager::instance();
  // Pausing for the background is what happens when the player leaves the game. The minute that
  // follows must not count towards the 5 s of the lane.
  clock.pause(core::TickManager::Background);
  run(60'000);
  clock.resume(core::TickManager::Background);
  // With the second in playScript the lane has now run for 4.5 s and must still be running. One
  // more second passes the limit of 5 s.
  run(3500);
  EXPECT_TRUE(battle.runs(battle::Lane));
  run(1000);
  EXPECT_FALSE(battle.runs(battle::Lane));
}

TEST_F(Guides, BringTheFirstStarAndPayForAnItemUntilTheyEnd) {
  const Battle& battle = startBattle();
  playScript(6, "g.addStar(3, 1).setGudieUseItemFreeCount(1).addPause(); g.over();");
  // The next line follows this pointer, so the test can't continue without a star.
  ASSERT_TRUE(battle.stars->star());
  EXPECT_EQ(battle.stars->star()->gem->cell, (board::Cell{3, 1}));
  EXPECT_EQ(battle.powers.freeItemUses, 1);
  touch();
  // The free use belongs to the lesson. It disappears with the guide even if the player hasn't
  // used it.
  EXPECT_EQ(battle.powers.freeItemUses, 0);
}

TEST_F(Guides, ShowAnExplosionOnlyOnRequest) {
  const Battle& battle = startBattle();
  int units = 0, explosions = 0;
  // The listeners belong to this scope and refer to the counters. It is declared after them and so
  // is destroyed before them.
  base::Scope life;
  // The script adds its units while playScript runs, so the listener has to be there first. It
  // then listens to each new unit itself to catch its bursting.
  core::GlobalEventManager::add(
      &battle, lane::SYNC_MODEL_PLANT_VIEW_ADDED,
      {life, [&](lane::ModelLanx& unit) {
         ++units;
         unit.events.add({life, [&](lane::UnitEvent event) { explosions += event == lane::UnitEvent::Bursts; }});
       }});
  playScript(6, "g.AddBattleModel(true, 10001, 0, 200, false).AddBattleModel(true, 10001, 0, 300, true); g.over();");
  EXPECT_EQ(std::pair(units, explosions), std::pair(2, 1));
}

TEST_F(Guides, SupportCallsThatTheGamesScriptsDontUse) {
  std::string helpPages;
  scenes::services().lessonHelp = [&](int page) { helpPages += std::to_string(page); };
  GuideManager::subGuideStatus = 4;
  playScript(
      6, R"(g.addMask('m').addHole2('m', [100, 200], 40, 50, 10, -20).addHintMovie2('h', [300, 300], 5, 6, 50, 60);
              g.openFormHelp(7, 500).closeFormHelp(900).removeMask('m', true, 1500); g.setGuideStatus(-1, 2);
              g.toLocation(400, 300);
              g.setTalkContent(playerName + subGuideStatus, true); g.setGuideStatus(8, 3); g.toTrace('never');)");
  // The text shows the 4 from before the script, although an earlier step sets the status to 2.
  // Names such as subGuideStatus are replaced when the script is read, not when its step runs.
  EXPECT_EQ(shownText(), "default_player_name_velbrook4");
  const base::Rect text = find(stage, "said")->stageBounds();
  // The script moves the speech to the right and downwards, and the whole text must still fit on
  // the stage.
  EXPECT_TRUE(text.right() <= platform::kStageWidth && text.bottom() <= platform::kStageHeight);
  auto holes = GuideManager::getExistInstance()->masks().find("m")->holes();
  // The offset is added to the point: 100 + 10 and 200 - 20 give 110 and 180. The hint below is
  // moved by 5 and 6 in the same way.
  EXPECT_EQ(std::pair(holes[0].x, holes[0].y), std::pair(110., 180.));
  auto* hint = GuideManager::getExistInstance()->movie("h");
  EXPECT_EQ(std::pair(hint->x(), hint->y()), std::pair(305., 306.));
  // Opening the help sends page 7 and closing it sends -1. Both are due within the second that
  // playScript waits.
  EXPECT_EQ(helpPages, "7-1");
  EXPECT_EQ(GuideManager::subGuideStatus, 2);
  // The mask is removed after 1500 ms, so this touch at about 1000 ms comes too early. The second
  // one comes at about 1900 ms and turns the page.
  touch();
  EXPECT_EQ(GuideManager::subGuideStatus, 2) << "the mask still blocks touches";
  run(500);
  touch();
  EXPECT_EQ(GuideManager::subGuideStatus, 3);
  EXPECT_EQ(log, "over ");
  // The help function refers to the local helpPages, so it must not stay installed after this
  // test.
  scenes::services() = {};
}

// The lessons about magic cost the player nothing, whether they are played to their end or skipped.
TEST_F(Guides, GiveBackTheMagic) {
  using battle::Powers;
  constexpr int kMana = 45;
  struct Case {
    const char* what;
    int script;
    Powers::Power magic;
    bool usesMagic = true, refillsMana = false;
    // The last case expects 100 because a refill during the lesson belongs to the player. Giving
    // back the magic must not lower the mana to what it was before.
    int manaAfterwards = kMana;
  };
  for (const Case& c :
       {Case{"freezer", 7, Powers::Freezer},
        {"antibiotic", 8, Powers::Antibiotic},
        {"catalyst", 9, Powers::Catalyzer},
        {"unused", 7, Powers::Freezer, false},
        {"refilled", 7, Powers::Freezer, true, true, 100}})
    for (bool skips : {false, true}) {
      SCOPED_TRACE(fmt::format("{}, skips: {}", c.what, skips));
      Battle::Options options;
      options.scene = base::make<tables::XmlLanxSceneData>();
      // The scene gets the number of the lesson, so the battle belongs to the level for which the
      // script was written.
      options.scene->ID = c.script;
      battle_ = base::make<Battle>(options);
      Battle::setCurrent(battle_.get());
      lane::MpManager& mana = battle_->lane->mana;
      // Spends all mana above 45, so the bar isn't full and a wrong amount given back can't be
      // hidden by its upper limit.
      mana.useMagic(mana.mp() - kMana);
      playScript(c.script, readFile(fmt::format("content/guide/guide_{:04}.txt", c.script)));
      for (int page = 0; page < 2; ++page) touch(), run(600);
      // After two pages the lesson waits for the magic. The mask has to block other touches here,
      // or the test would use the magic at the wrong step.
      EXPECT_TRUE(GuideManager::getExistInstance()->masks().isBlocking());
      if (c.usesMagic) EXPECT_EQ(battle_->powers.use(c.magic), Powers::Answer::Done);
      if (c.refillsMana) mana.recoverMp();
      // Waits in steps of 100 ms, at most 20 s, until the stage accepts input again. Neither the
      // skip key nor a tap is tried before that.
      for (int tries = 0; tries < 200 && !stage->input(); ++tries) run(100);  // the magic is being shown
      if (skips) {
        pressKey('Q');
        run(300);
        tap("btnYes");
      }
      // Nine taps are the limit for a lesson that doesn't end. After a skip the guide is already
      // gone and the loop does nothing.
      for (int taps = 0; taps < 9 && GuideManager::getExistInstance(); ++taps) touch();
      EXPECT_FALSE(GuideManager::getExistInstance());
      EXPECT_EQ(mana.mp(), c.manaAfterwards);
      // The cool-down has to be given back as well as the mana, or the player couldn't use the
      // magic right after the lesson.
      EXPECT_EQ(battle_->powers.coolDownLeft(c.magic), 0);
    }
}

TEST_F(Guides, BringNoHazardsIfTheyAreSkippedBeforeThat) {
  const Battle& battle = startBattle();
  auto countUnits = [&] {
    return std::pair(battle.lane->units(arena::Side::Left).size(), battle.lane->units(arena::Side::Right).size());
  };
  auto [germs, fighters] = countUnits();
  // The skipped run comes first, since hazards from a played run would stay in the same battle and
  // spoil its zeros.
  for (bool skips : {true, false}) {
    playScript(
        7,
        "g.setTalkContent('one', false); g.AddBattleModel(true, 10001, 0, 200).AddBattleModel(false, 1, 0, 520);"
        "g.needCanelGemByType(4, 30000, 3, 0, null, 3).forbiddenCancelGemByType(0, 20000, 6, 0, null, 3);"
        "g.needCancelMode('4', 32000, 0, null, 3).addInfluenza(2, 3, 5, 0, null, 3).addMirages(2, 4, 9, 0, null, 3);"
        "g.addBackBoard(2, 2, 2, 1, 6, 0, null, 3, null); g.over();");
    if (skips) {
      pressKey('Q');
      run(300);
      tap("btnYes");
    } else {
      touch();
    }
    EXPECT_EQ(log, "over ");
    log.clear();
    const auto& hazards = *battle.hazards;
    // The three wishes come from the two calls about gem types and the one about the cancel mode.
    // The influenza and the mirages are the two afflictions.
    EXPECT_EQ(hazards.wishes.wishes().size(), skips ? 0 : 3);
    EXPECT_EQ(hazards.afflictions.active().size(), skips ? 0 : 2);
    EXPECT_EQ(hazards.backBoards.isLocked({2, 2}), !skips);
    // The counts grow by one on each side per run, as the battle keeps the units of the first run.
    EXPECT_EQ(countUnits(), std::pair(++germs, ++fighters)) << "both come in any case";
  }
}

TEST_F(Guides, ChooseTheEnemiesThatMayComeIfThePlayerFails) {
  const Battle& battle = startBattle();
  playScript(
      7,
      "g.needCanelGemByType(4, 30000, 3, 0, [[10001, 70], [10006, 30, 0, 6]], 0);"
      "g.addBackBoard(2, 2, 2, 1, 6, 0, null, 3, [[0, 1]]).addHintMovie('h', 9, 9, 9, 9, 1, 1, 1, [0, 1, 0.5, 1]);"
      "g.addPause();");
  // The loop below reads the first wish, which must exist.
  ASSERT_EQ(battle.hazards->wishes.wishes().size(), 1);
  std::string enemies;
  for (const auto& enemy : battle.hazards->wishes.wishes()[0]->outcome.failureEnemies)
    enemies += fmt::format("{}: {}, {} to {}; ", enemy.type, enemy.ratio, enemy.flagUpper, enemy.flagLower);
  // An enemy given as type and weight has -1 for both flags. With four numbers, the last two are
  // its flags, here 0 and 6.
  EXPECT_EQ(enemies, "10001: 70, -1 to -1; 10006: 30, 0 to 6; ");
  EXPECT_TRUE(battle.hazards->backBoards.isLocked({2, 2}));
  EXPECT_TRUE(GuideManager::getExistInstance()->movie("h"));
}

// Each page is replaced so soon that it can't be turned whenever the guide checks whether it is stuck.
TEST_F(Guides, FollowQuickReadersToTheEnd) {
  constexpr int kPages = 12;
  std::string script;
  for (int page = 0; page < kPages; ++page) script += fmt::format("g.setTalkContent('{}', false);", page);
  playScript(6, script + "g.over();");
  run(200);
  for (int page = 0; page < kPages; ++page) {
    EXPECT_EQ(shownText(), std::to_string(page));
    // Each turn takes 20 + 20 + 460 = 500 ms, so the twelve pages last 6 s. That is as long as a
    // stuck guide may take to end, but here the pages keep changing.
    touch(480, 600, 460);
  }
  EXPECT_EQ(log, "over ");
}

// Touches elsewhere don't help until the mask has disappeared. Even then, the player can still do the task.
TEST_F(Guides, WaitForSlowPlayersButShutNobodyIn) {
  Battle& battle = startBattle();
  const std::pair<const char*, std::function<void()>> kActions[] = {
      {"the swap", [&] { battle.send(core::kGuideActionDone, core::GuideEvent::SYNC_GUIDE_GEM_MOVED); }},
      {"a tap elsewhere", [&] { touch(100, 100); }},
      {"the swap, while another finger rests elsewhere", [&] {
         // The finger is already down when the event opens the next page. Its release belongs to
         // the old page and must not turn the new one.
         platform::App::touch(1, platform::Finger::Down, {100, 100});
         run(20);
         battle.send(core::kGuideActionDone, core::GuideEvent::SYNC_GUIDE_GEM_MOVED);
         platform::App::touch(1, platform::Finger::Up, {100, 100});
         run(20);
       }}};
  for (const auto& [what, act] : kActions) {
    SCOPED_TRACE(what);
    battle.resume(PauseReason::Start);
    playScript(6, swapLesson());
    // 50 touches of 440 ms take 22 s. A slow player who taps outside the hole must not be moved on
    // in this time.
    for (int taps = 0; taps < 50; ++taps) touch(100, 100);
    EXPECT_EQ(shownText(), "swap");
    run(20000);
    // Even after the long wait, taps on the gems could be attempts at the swap, so they must not
    // turn the page.
    for (int taps = 0; taps < 5; ++taps) touch(441, 294);  // on the gems
    EXPECT_EQ(shownText(), "swap");
    act();
    EXPECT_EQ(shownText(), "on");
    // The page 'on' is the last one, so a touch that both opened and turned it would have ended
    // the guide and noted "over".
    EXPECT_EQ(log, "") << "the page was turned unread";
    GuideManager::destroy();
  }
}

// A guide can be skipped or removed at any moment. Then the battle continues, and nothing is left on the stage.
TEST_F(Guides, EndAtAnyMoment) {
  Battle& battle = startBattle();
  battle.resume(PauseReason::Start);
  const char* kScript =
      "g.pauseBattle(true, 0).addMovie(1, 'f', 9, 9).addMask('m').addHole('m', 300, 300, 90, 90).setAllGemLimtType(9);"
      "g.setTalkMan(1, 'Zevad', 'ha', true); g.over();";
  // Replaces the function of the fixture within this test. It lets no time pass, so that the guide
  // can also be ended in its first moments.
  auto playScript = [&] {
    EXPECT_TRUE(battle.runs(battle::Whole));  // the previous guide no longer pauses it
    loadScript(9, kScript);
  };
  endAtAnyMoment({
      {"torn down", playScript, GuideManager::destroy},
      {"skipped", playScript,
       [&] {
         pressKey('Q');
         run(300);
         // The question whether to skip doesn't appear at each moment, for example if the guide
         // isn't ready yet. The call after it then removes the guide.
         if (find(stage, "btnYes")) tap("btnYes");
         GuideManager::destroy();
       }},
      {"layer emptied", playScript, [] { forms::Layers::empty(forms::Layer::Form); }},
  });
  // The check in playScript covers the guide before it, so the last one needs a check of its own.
  EXPECT_TRUE(battle.runs(battle::Whole));
}
