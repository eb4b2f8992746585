#include "platform/input/Touches.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "platform/display/Image.h"
#include "platform/time/Clock.h"

using namespace platform;

namespace {

// Three objects side by side in a list, each 100 wide: `a` and `b` take touches, the third one doesn't.
struct Fingers : testing::Test {
  void SetUp() override {
    stage = base::make<Stage>();
    list = base::make<Container>();
    stage->addChild(list);
    a = add('a', 0);
    b = add('b', 100);
    add('u', 200)->setTouchable(false);
    touches = base::make<Touches>(stage.get());
    listen(stage.get(), '*');
    listen(list.get(), 'L');
  }
  base::Ref<Quad> add(char name, double x) {
    auto quad = base::make<Quad>(100, 100, 0);
    quad->setX(x);
    list->addChild(quad);
    listen(quad.get(), name);
    return quad;
  }
  void listen(DisplayObject* object, char name) {
    auto touched = [this, name](const TouchEvent& event) {
      log += name;
      for (const Touch& touch : event.touches)
        log += std::to_string(touch.id) + "bmesh"[int(touch.phase)] + (touch.cancelled ? "!" : "");
      log += ' ';
      if (name == 'a' && whenTouched) whenTouched();
    };
    object->touched().add({scope, touched});
  }
  // Moves fingers as the script says, and returns the log. "0da" puts finger 0 down at `a`. The first letter is d
  // (down), m (move) or u (up), and the second one is a, b, u (the untouchable object) or n (no object). Changes with a
  // comma between them happen in the same iteration.
  std::string play(const std::string& script) {
    log.clear();
    for (std::size_t i = 0; i < script.size(); i += 4) {
      double x = 50 + 100. * double(std::string("abun").find(script[i + 2]));
      auto change = script[i + 1] == 'd' ? Finger::Down : script[i + 1] == 'm' ? Finger::Move : Finger::Up;
      touches->change(script[i] - '0', change, {x, 50});
      if (i + 3 == script.size() || script[i + 3] == ' ') {
        touches->deliver();
        log += "| ";
      }
    }
    return log;
  }

  base::Ref<Stage> stage;
  base::Ref<Container> list;
  base::Ref<Quad> a, b;
  base::Ref<Touches> touches;
  std::function<void()> whenTouched;
  std::string log;
  base::Scope scope;
};

}  // namespace

// In the logs, "a0b" means that `a` was notified of finger 0 in the phase `began`. The letters of the other phases are
// m (moved), e (ended), s (stationary) and h (hover). L is the list, * the stage, ! a canceled touch, and | the end of
// an iteration.
TEST_F(Fingers, TouchesReachEachListenerOnceFromInsideOut) {
  struct Case {
    const char *what, *script, *log;
  } cases[] = {
      {"a tap", "0da 0ua", "a0b L0b *0b | a0e L0e *0e | "},
      {"a tap within an iteration", "0da,0ua", "a0b L0b *0b a0e L0e *0e | "},
      {"movements of an iteration add up", "0da 0mb,0ma 0ua", "a0b L0b *0b | a0m L0m *0m | a0e L0e *0e | "},
      {"a touch stays with its object", "0da 0mn 0ub", "a0b L0b *0b | a0m L0m *0m | a0e L0e *0e | "},
      {"a mouse hovers", "0ma 0mn", "a0h L0h *0h | *0h | "},
      {"untouchable things are passed through", "0du 0uu", "*0b | *0e | "},
      {"two fingers", "0da 1db 0ua 1ub",
       "a0b L0b *0b | a0s1b b0s1b L0s1b *0s1b | a0e1s b0e1s L0e1s *0e1s | b1e L1e *1e | "},
      {"lifted and moved on in an iteration", "0da 0ua,0mb 0db 0ub",
       "a0b L0b *0b | a0e L0e *0e b0h L0h *0h | b0b L0b *0b | b0e L0e *0e | "},
      {"a double tap in an iteration", "0da,0ua,0da,0ua", "a0b L0b *0b a0e L0e *0e a0b L0b *0b a0e L0e *0e | "},
      {"a lift without a press", "0ua 0ua", "| | "},
      {"a press whose end was lost", "0da 0db 0ub", "a0b L0b *0b | a0e! L0e! *0e! b0b L0b *0b | b0e L0e *0e | "},
      {"the same within one iteration", "0da,0db 0ub", "a0b L0b *0b a0e! L0e! *0e! b0b L0b *0b | b0e L0e *0e | "},
  };
  for (auto& c : cases) EXPECT_EQ(play(c.script), c.log) << c.what;
}

TEST_F(Fingers, TouchesEndOnceWhenInputIsDisabled) {
  play("0da 1db");
  log.clear();
  stage->setInput(false);
  EXPECT_EQ(log, "a0e!1e! b0e!1e! L0e!1e! *0e!1e! ");
  EXPECT_EQ(play("0ma 0ua 1da"), "| | | ");
  stage->setInput(true);
  EXPECT_EQ(play("1ma 1ua"), "a1h L1h *1h | | ");  // the finger went down while input was off

  // Input goes off while an event is being sent. All listeners still get this event.
  whenTouched = [this] { stage->setInput(false); };
  EXPECT_EQ(play("0da,0ma 0ua"), "a0b L0b *0b a0e! L0e! *0e! | | ");

  // Input goes off and immediately on again. The touch has still ended.
  stage->setInput(true);
  whenTouched = [this] {
    whenTouched = nullptr;
    stage->setInput(false);
    stage->setInput(true);
  };
  EXPECT_EQ(play("0da,0ma 0ua"), "a0b L0b *0b a0e! L0e! *0e! a0h L0h *0h | | ");
}

TEST_F(Fingers, SecondTapFollowsSoonInTheSamePlace) {
  struct Tap {
    double pause, x;  // ms since the last tap
    bool isSecond;
    bool isForgotten = false;
  };
  Clock::stepByHand();
  bool isSecond = false;
  stage->touched().add({scope, [&](const TouchEvent& event) { isSecond = event.touches[0].isSecondTap; }});
  for (const Tap& tap :
       {Tap{1000, 50, false},
        {80, 65, true},
        {80, 65, false},
        {350, 50, true},
        {400, 50, false},
        {400, 50, false},
        {80, 80, false},
        {80, 80, true},
        {400, 50, false, true},
        {80, 50, false},
        {80, 50, true}}) {
    SCOPED_TRACE(fmt::format("{} {}", tap.pause, tap.x));
    Clock::step(tap.pause);
    for (auto change : {Finger::Down, Finger::Up}) {
      touches->change(0, change, {tap.x, 50});
      touches->deliver();
      EXPECT_EQ(isSecond, tap.isSecond);
      if (tap.isForgotten && change == Finger::Down) touches->forget(0);
    }
  }
  Clock::runByItself();
}

// After a tap has ended something, its second tap must not hit what is below. Everything else works immediately.
TEST_F(Fingers, DoubleTapCanBeIgnored) {
  struct Case {
    const char* what;
    double pause, x, end;
    const char* log;
  } cases[] = {
      {"a second tap", 80, 65, 70, ""},
      {"another place", 80, 90, 90, "a0b L0b *0b a0e L0e *0e "},
      {"a swipe", 80, 50, 70, "a0b L0b *0b a0m L0m *0m a0e L0e *0e "},
      {"a later tap", kDoubleTapMs, 50, 50, "a0b L0b *0b a0e L0e *0e "},
  };
  Clock::stepByHand();
  for (const auto& c : cases) {
    Clock::step(1000);
    play("0da 0ua");
    touches->ignoreDoubleTap();
    Clock::step(c.pause);
    log.clear();
    touches->change(0, Finger::Down, {c.x, 50});
    if (c.end != c.x) touches->change(0, Finger::Move, {c.end, 50});
    touches->change(0, Finger::Up, {c.end, 50});
    touches->deliver();
    EXPECT_EQ(log, c.log) << c.what;
  }
  Clock::runByItself();
}

TEST_F(Fingers, RemovedObjectLeavesItsTouchToTheStage) {
  whenTouched = [this] { a->removeFromParent(true); };
  EXPECT_EQ(play("0da 0ma 0ua"), "a0b L0b *0b | *0m | *0e | ");
  whenTouched = nullptr;
  play("0db");
  log.clear();
  b->removeFromParent(true);
  stage->setInput(false);
  EXPECT_EQ(log, "*0e! ");
}

TEST_F(Fingers, PositionsAreInUnitsOfTheStage) {
  touches->setViewPort({40, 0, 1200, 800});  // in a window of 1280 x 800
  std::vector<Touch> seen;
  stage->touched().add({scope, [&](const TouchEvent& event) { seen.push_back(event.touches[0]); }});
  touches->change(0, Finger::Down, {40, 0});
  touches->deliver();
  touches->change(0, Finger::Move, {100, 50});
  touches->change(0, Finger::Move, {1240, 800});
  touches->deliver();
  ASSERT_EQ(seen.size(), 2u);
  EXPECT_EQ(seen[0].position, (base::Point{0, 0}));
  EXPECT_EQ(seen[1].position, (base::Point{960, 640}));
  EXPECT_EQ(seen[1].movement, (base::Point{960, 640}));
  EXPECT_EQ(seen[1].previous, (base::Point{0, 0}));
}
