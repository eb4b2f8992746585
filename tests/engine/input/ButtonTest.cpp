/*
 * Plays fingers on a small stage and checks how buttons look, which object gets a touch and when a
 * tap counts. Finger changes are collected by one touch source and then delivered to the stage.
 * Listeners and the sound player write into one shared log, so a single string comparison covers
 * what happened and in which order. The last two tests advance frames by hand to check shaking
 * objects.
 */
#include "Sandbox.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/input/DisplayUtil.h"
#include "engine/media/Bitmap.h"
#include "platform/display/Image.h"
#include "platform/input/Touches.h"

using namespace platform;
using input::Press;
namespace DisplayUtil = input::DisplayUtil;

namespace {

struct Buttons : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    stage = base::make<Stage>();
    stage->becomeCurrent();
    touches = base::make<Touches>(stage.get());
    owner = base::make<Container>();
    // A name with fewer than four characters would make substr throw. The lambda points to this
    // fixture, so TearDown must take the player away before the fixture dies.
    DisplayUtil::setSoundPlayer([this](const std::string& name) { log += name.substr(4) + " "; });
  }
  void TearDown() override {
    core::MasterEventManager::clearAll();
    DisplayUtil::setSoundPlayer(nullptr);
    Sandbox::TearDown();
  }
  base::Ref<Quad> button(double x, double y, Press press = Press::Shrink) {
    auto quad = base::make<Quad>(100, 50, 0);
    quad->setPosition(x, y);
    stage->addChild(quad);
    DisplayUtil::registerTouchClick(owner.get(), quad.get(), {scope, [this] { log += "tap "; }}, press);
    return quad;
  }
  void down(double x, double y) {
    touches->change(0, Finger::Down, {x, y});
    touches->deliver();
  }
  void move(double x, double y) {
    touches->change(0, Finger::Move, {x, y});
    touches->deliver();
  }
  void up(double x, double y) {
    touches->change(0, Finger::Up, {x, y});
    touches->deliver();
  }

  base::Ref<Stage> stage;
  base::Ref<Touches> touches;
  base::Ref<Container> owner;
  base::Scope scope;
  std::string log;
};

}  // namespace

TEST_F(Buttons, SlidingMoreThanFiftyUnitsCancelsTheTap) {
  // A pressed button spans 105 to 195, so a slide of 50 releases at 245 and still taps, while 51
  // releases at 246 and cancels. The empty log for 51 also shows that the sound comes with the
  // tap, not with the press.
  struct Case {
    double slide;
    const char* log;
  } cases[] = {{0, "btn_pressed tap "}, {50, "btn_pressed tap "}, {51, ""}};
  auto quad = button(100, 100);
  for (auto& c : cases) {
    log.clear();
    down(150, 125);
    // Scaled to 0.9, the width of 100 loses 10, and moving x by half of that keeps the center at
    // 150.
    EXPECT_EQ(quad->scaleX(), 0.9);
    EXPECT_EQ(quad->x(), 105);
    if (c.slide) move(195 + c.slide, 125);  // 195 is the right edge of the pressed button
    EXPECT_EQ(quad->isDown, c.slide <= 50);
    up(195 + c.slide, 125);
    EXPECT_EQ(log, c.log) << c.slide;
    EXPECT_EQ(quad->scaleX(), 1);
    EXPECT_EQ(quad->x(), 100);
  }
}

// Checks a mirrored button, and one whose content doesn't begin at its origin.
TEST_F(Buttons, ButtonShrinksAroundItsCenterAndReturns) {
  auto mirrored = base::make<Quad>(100, 50, 0), inner = base::make<Quad>(100, 50, 0);
  mirrored->setPosition(100, 100);
  media::VexelUtil::mirror(*mirrored);
  auto offsetButton = base::make<Container>();
  offsetButton->addChild(inner);
  // The container stays at (0, 0) while its content starts at (100, 300), so scaling without a
  // matching shift would pull the picture towards the origin.
  inner->setPosition(100, 300);
  for (const auto& each : std::initializer_list<base::Ref<DisplayObject>>{mirrored, offsetButton}) {
    stage->addChild(each);
    DisplayUtil::registerTouchClick(owner.get(), each.get(), {scope, [] {}}, Press::Shrink);
    base::Rect box = each->stageBounds();
    base::Point origin = each->toStage({0, 0});
    down(box.x + 50, box.y + 25);
    base::Rect pressed = each->stageBounds();
    // Each side gives way by 5 of the 100 units. Rounding is tolerated here, but after the release
    // the bounds and the origin must be exactly the old ones.
    EXPECT_NEAR(pressed.x, box.x + 5, 1e-9);
    EXPECT_NEAR(pressed.right(), box.right() - 5, 1e-9);
    up(box.x + 50, box.y + 25);
    EXPECT_EQ(each->stageBounds(), box);
    EXPECT_EQ(each->toStage({0, 0}), origin);
  }
}

// The rest of a bar is hidden, so it doesn't take touches either.
TEST_F(Buttons, BarsKeepTheirShapeAndFillFromTheLeftUnlessMirrored) {
  // A quarter of 100 units leaves 100 to 125 visible, or 175 to 200 when mirrored, and a share of
  // 7 is limited to 1.
  struct Case {
    double share, shown;
    bool isMirrored;
    double from, to;
  } cases[] = {{0.25, 0.25, false, 100, 125}, {0.25, 0.25, true, 175, 200}, {7, 1, false, 100, 200}};
  for (auto& c : cases) {
    auto bar = button(100, 100);
    EXPECT_EQ(media::VexelUtil::filledShare(*bar), 1);
    if (c.isMirrored) media::VexelUtil::mirror(*bar);
    media::VexelUtil::fillBar(*bar, c.share);
    EXPECT_EQ(media::VexelUtil::filledShare(*bar), c.shown);
    // The probes at 102, 107 and so on never land on 125 or 175, so the result doesn't depend on
    // which side an edge belongs to.
    for (double x = 102; x < 200; x += 5) EXPECT_EQ(stage->hit({x, 110}) == bar.get(), x > c.from && x < c.to) << x;
    bar->removeFromParent(true);
  }
}

TEST_F(Buttons, DisabledInputEndsAPressWithoutATap) {
  auto quad = button(0, 0, Press::Fade);
  down(10, 10);
  EXPECT_EQ(quad->alpha(), 0.85);
  stage->setInput(false);
  EXPECT_EQ(quad->alpha(), 1);
  EXPECT_FALSE(quad->isDown);
  stage->setInput(true);
  // This release belongs to a press that has already ended, so turning input on again must not
  // revive it.
  up(10, 10);
  EXPECT_EQ(log, "");
  down(10, 10);
  up(10, 10);
  EXPECT_EQ(log, "btn_pressed tap ");
}

TEST_F(Buttons, RestingFingerDoesntBlockAButton) {
  auto quad = button(0, 0);
  auto finger = [&](Finger change) {
    touches->change(1, change, {90, 40});
    touches->deliver();
  };
  finger(Finger::Down);
  for (int taps = 0; taps < 2; ++taps) {
    down(10, 10);
    up(10, 10);
  }
  finger(Finger::Up);
  EXPECT_EQ(log, "btn_pressed tap btn_pressed tap ");
}

TEST_F(Buttons, SecondTapIsIgnoredIfTheFirstDisablesIt) {
  auto firstButton = button(0, 0), secondButton = button(200, 0);
  auto firstOwner = base::make<Container>();
  std::function<void()> action;
  DisplayUtil::registerTouchClick(
      firstOwner.get(), firstButton.get(),
      {scope,
       [&] {
         log += "opens ";
         action();
       }},
      Press::Shrink, "");
  auto tapBoth = [&] {
    log.clear();
    // Both fingers go into the same delivery. By the time the second release is handled, the first
    // button's listener has already run and may have disabled the second button.
    for (auto change : {Finger::Down, Finger::Up}) {
      touches->change(0, change, {10, 10});
      touches->change(1, change, {210, 10});
      touches->deliver();
    }
    return log;
  };
  action = [] {};
  EXPECT_EQ(tapBoth(), "opens btn_pressed tap ");
  action = [&] { stage->setInput(false); };
  EXPECT_EQ(tapBoth(), "opens ");
  EXPECT_FALSE(secondButton->isDown);
  stage->setInput(true);
  action = [&] { secondButton->setTouchable(false); };
  EXPECT_EQ(tapBoth(), "opens ");
  secondButton->setTouchable(true);
  action = [&] { secondButton->setVisible(false); };
  EXPECT_EQ(tapBoth(), "opens ");
}

TEST_F(Buttons, LatestOwnerIsCalled) {
  auto quad = button(0, 0);
  auto later = base::make<Container>();
  DisplayUtil::registerTouchClick(later.get(), quad.get(), {scope, [this] { log += "later "; }});
  down(10, 10);
  up(10, 10);
  later = nullptr;
  down(10, 10);
  up(10, 10);
  EXPECT_EQ(log, "btn_pressed later btn_pressed tap ");
  DisplayUtil::unregisterTouchClick(owner.get(), quad.get());
  down(10, 10);
  up(10, 10);
  EXPECT_EQ(log, "btn_pressed later btn_pressed tap ");
}

TEST_F(Buttons, ListenerCanCloseItsOwnScreen) {
  button(0, 0);
  auto close = base::make<Quad>(40, 40, 0);
  close->setPosition(300, 0);
  stage->addChild(close);
  DisplayUtil::registerTouchClick(
      owner.get(), close.get(),
      {scope,
       [&] {
         log += "close ";
         // Removes the listener that is running right now along with that of the other button,
         // since both belong to the same owner.
         core::MasterEventManager::clearHeap(owner.get());
         stage->removeChild(close.get(), true);
       }},
      Press::Shrink);
  down(310, 10);
  up(310, 10);
  EXPECT_EQ(log, "btn_pressed close ");
  down(10, 10);  // the other button is still visible, but its listener was removed
  up(10, 10);
  EXPECT_EQ(log, "btn_pressed close ");
}

// The topmost object gets the touch, even if it is transparent, but not if it is hidden, untouchable or clipped there.
TEST_F(Buttons, TopmostObjectGetsTheTouch) {
  auto below = button(0, 0), above = button(0, 0);
  // Each entry switches one state on and off again. With the clip, only x from 50 to 100 remains,
  // so the touch at (10, 10) passes through to the button below.
  std::pair<std::function<void(bool)>, const char*> changes[] = {
      {[&](bool on) { above->setVisible(!on); }, "hidden"},
      {[&](bool on) { above->setTouchable(!on); }, "untouchable"},
      {[&](bool on) { above->setClip(on ? std::optional(base::Rect{50, 0, 50, 50}) : std::nullopt); }, "clipped"},
      {[&](bool on) { above->setAlpha(on ? 0 : 1); }, "transparent"}};
  for (auto& [set, name] : changes) {
    set(true);
    down(10, 10);
    EXPECT_EQ(below->isDown, name != std::string("transparent")) << name;
    up(10, 10);
    set(false);
  }
}

// Whatever is placed beside a shaking object, or moves the object itself, must be right once it has come to rest.
TEST_F(Buttons, ShakeMovesOnlyWhatIsDrawn) {
  auto quad = button(100, 100);
  auto drawnAt = [&] { return quad->drawnMatrix().apply({0, 0}); };
  int ended = 0;
  DisplayUtil::shakeObj(scope, quad.get(), {.times = 5, .amp = 10, .alternates = true, .y = false}, [&] { ++ended; });
  DisplayUtil::shakeObj(quad.get(), {.times = 50});  // ignored: it is already shaking
  // The drawn position is off for four frames and at rest on the fifth, while toStage never shows
  // the shake.
  for (int i = 1; i <= 5; ++i) {
    core::OEFManager::frame();
    EXPECT_EQ(drawnAt().x == quad->x(), i == 5);
    EXPECT_EQ(drawnAt().y, 100);
    EXPECT_EQ(quad->toStage({0, 0}), (base::Point{i > 3 ? 130. : 100, 100}));
    // Takes effect for frames 4 and 5: the shake must come to rest at 130 and not put back the 100
    // it started from.
    if (i == 3) quad->setX(130);
  }
  EXPECT_EQ(ended, 1);
}

TEST_F(Buttons, ObjectCanShakeAgainAfterTheShakeWasCleared) {
  auto quad = button(100, 100);
  int ended = 0;
  DisplayUtil::shakeObj(quad.get(), {.times = 5});
  // Clearing drops the running shake before it can end by itself. If the object still counted as
  // shaking, the next call would be ignored and its callback would never run.
  core::MasterEventManager::clearHeap(quad.get());
  DisplayUtil::shakeObj(scope, quad.get(), {.times = 1}, [&] { ++ended; });
  core::OEFManager::frame();
  EXPECT_EQ(ended, 1);
}
