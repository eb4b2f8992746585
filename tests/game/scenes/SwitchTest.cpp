/*
 * Checks the order of steps when the game changes between title, menu and battle, and what happens
 * to requests, questions and popups that come in between. The scenes are replaced by ones that
 * write to `log`: "-" and a name for leaving, "+" and a name for being shown, "x" for being
 * disposed. A test requests a scene, runs the stage for a while and compares the log. The moments
 * at which tests interfere are spread over the closing of the curtain, the loading and the
 * opening.
 */
#include "Forms.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/SceneTransForm.h"
#include "game/scenes/Services.h"

using namespace scenes;

namespace {

// Replaces the title screen, the menu and the battle with scenes that log what happens to them.
struct SceneSwitches : Forms {
  struct TestScene : Scene {
    TestScene(SceneSwitches& test, const char* what) : test(test) { name = what; }
    void leaving() override { test.note("-" + name); }
    void shown() override { test.note("+" + name); }
    void interrupted() override { test.note("interrupted"); }
    void onDisposed() override { test.note("x"); }
    SceneSwitches& test;
  };
  template <class Request>
  SceneFactory<Request> loggingFactory(const char* name) {
    return {
        .load =
            [=, this](const Request&, const base::Life& life, Done done) {
              note("load");
              // Loading takes a while, so that tests can interfere while it is going on. The delay
              // is tied to `life`, the life that the switch passes in.
              core::Util::callFunctionDelay(life, 300, std::move(done));
            },
        .make =
            [=, this](const Request&, Done built) {
              built();
              return base::make<TestScene>(*this, name);
            }};
  }
  void SetUp() override {
    Forms::SetUp();
    services().title = loggingFactory<Title>("title");
    services().menu = loggingFactory<Menu>("menu");
    services().battle(arena::Mode::Campaign) = loggingFactory<Battle>("battle");
    gotoFormLogin({});
    run(100);
  }
  void TearDown() override {
    core::gameEnds().send();
    // The factories refer to this fixture, so they must be gone before it is destroyed.
    services() = {};
    Forms::TearDown();
  }
  SwitchCallbacks logCallbacks() {
    return {
        .first =
            [this](const Done& next) {
              // The switch waits until `next` is called; the old scene is left after that.
              note("first");
              next();
            },
        .covered = [this] { note("covered"); },
        .built = [this] { note("built"); },
        .shown = [this] { note("shown"); }};
  }
};

}  // namespace

TEST_F(SceneSwitches, RunInAFixedOrder) {
  gotoHudMenuMain({.music = false}, logCallbacks());
  gotoHudMenuMain({}, logCallbacks());  // ignored: the menu is already opening
  EXPECT_FALSE(isInHudMenu());
  run(4000);
  EXPECT_EQ(log, "first -title x covered load built +menu shown ");
  EXPECT_TRUE(isInHudMenu());
  log.clear();
  // Only the campaign has a factory for its battle. A request for another mode must not even call
  // `first` or close the curtain, since there would be no scene to show afterwards.
  enterGemSceneAction({.mode = arena::Mode::Online}, logCallbacks());  // ignored: nothing creates this scene
  run(4000);
  EXPECT_EQ(log, "");
}

// The player can be sent back to the title screen at any moment while a battle is opening.
TEST_F(SceneSwitches, RequestDuringASwitchIsDoneNext) {
  for (int moment : {0, 100, 700, 900, 1100, 2300, 3300}) {
    SCOPED_TRACE(moment);
    enterGemSceneAction({});
    run(moment);
    base::Weak<platform::DisplayObject> curtain(find(stage, "curtain"));
    // Up to moment 2300, the curtain of the first switch must still exist when the second switch
    // is covered, so it isn't opened in between. At 3300 that curtain is already gone and the weak
    // reference is empty.
    auto stillClosed = [&] { EXPECT_EQ(bool(curtain), moment < 3000); };
    exitGameView({.covered = stillClosed, .shown = [this] { note("out"); }});
    run(7000);
    // The log grows over the passes, so just its end is compared: "+title out " has 11 characters.
    EXPECT_EQ(log.substr(log.size() - 11), "+title out ") << log;
    EXPECT_EQ(current()->name, "title");
    EXPECT_FALSE(forms::SceneTransForm::isUp());
    EXPECT_TRUE(stage->input());
  }
}

// For example, the result of a versus match leads back to the lobby, but the player was logged out a moment before.
TEST_F(SceneSwitches, IgnoreOtherRequestsOnTheWayToTheTitle) {
  for (int moment : {0, 400, 900, 1500}) {
    SCOPED_TRACE(moment);
    gotoHudMenuMain({.music = false});
    run(4000);
    exitGameView();
    run(moment);
    gotoHudMenuMain({});
    enterGemSceneAction({});
    run(7000);
    EXPECT_EQ(current()->name, "title");
  }
}

TEST_F(SceneSwitches, BattleBehindAQuestionIsPaused) {
  enterGemSceneAction({});
  run(100);
  // The question opens before the battle is shown. The battle must therefore be interrupted right
  // after "+battle", while the stage accepts input so that the player can answer.
  forms::FormConfirm::show("You were logged out.");
  run(5000);
  EXPECT_EQ(log, "-title x load +battle interrupted ");
  EXPECT_TRUE(stage->input());
  forms::FormConfirm::removeAllForm();
}

TEST_F(SceneSwitches, BattleCanOpenTheCurtainItself) {
  services().battle(arena::Mode::Campaign).opensCurtain = false;
  enterGemSceneAction({});
  run(5000);
  EXPECT_TRUE(forms::SceneTransForm::isUp());
  openCurtain();
  run(1000);
  EXPECT_EQ(log, "-title x load +battle ");
}

TEST_F(SceneSwitches, PopupsWaitForTheMenu) {
  gotoHudMenuMain({.music = false});
  run(4000);
  log.clear();
  // Keeps the function that closes the first popup, so that the test can call it later, in the
  // battle. The second popup is next in the queue then, but has to wait until the menu is shown
  // again.
  core::FuncOrderManager::Next close;
  core::FuncOrderManager::push([&](auto next) {
    note("one");
    close = next;
  });
  core::FuncOrderManager::push([&](auto) { note("two"); });
  run(20);
  enterGemSceneAction({});
  run(5000);
  close();
  run(100);
  EXPECT_EQ(log, "one -menu x load +battle ");
  gotoHudMenuMain({.music = false});
  run(4000);
  EXPECT_EQ(log, "one -menu x load +battle -battle x load +menu two ");
}

TEST_F(SceneSwitches, QuestionsCloseBeforeTheTitleScreen) {
  gotoHudMenuMain({.music = false});
  run(4000);
  // Adds something to the layer that isn't a question. The way to the title must remove it, too,
  // along with the open question and the one still waiting.
  forms::Layers::add(forms::Layer::Confirm, base::make<platform::Container>());
  for (const char* question : {"shown", "waiting"}) forms::FormConfirm::show(question);
  exitGameView();
  run(4000);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 0);
  EXPECT_EQ(forms::Layers::of(forms::Layer::Confirm)->numChildren(), 0);
}

TEST_F(SceneSwitches, EndAtAnyMoment) {
  for (int moment : {0, 400, 800, 1200, 2000, 3000}) {
    gotoHudMenuMain({.music = false}, logCallbacks());
    run(moment);
    // Ends the game in the middle of the switch. No object may remain and input must work again,
    // even if the curtain was closed. The next pass starts another switch from this state.
    core::gameEnds().send();
    forms::SceneTransForm::clear();
    forms::Layers::empty(forms::Layer::Base);
    run(5000);
    EXPECT_TRUE(stage->input());
    EXPECT_EQ(countShownObjects(), 0);
  }
}
