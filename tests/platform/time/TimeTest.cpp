/*
 * Moves time by hand through timers, tweens and the animation clock. Callbacks append a character
 * to `log`, so one comparison shows which of them ran, how often and in what order. `advance`
 * plays the part of a frame for timers and tweens; the test of the animation clock steps that
 * clock directly.
 */
#include <gtest/gtest.h>

#include "platform/time/AnimationClock.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"
#include "platform/time/Tween.h"

using namespace platform;

namespace {

struct Time : testing::Test {
  void SetUp() override { Clock::stepByHand(); }
  // The clock moves before the timers look at it. Tweens take seconds, so 500 ms reach them as
  // 0.5.
  void advance(double ms) {
    Clock::step(ms);
    Timers::runDue();
    Tween::advance(ms / 1000);
  }
  void note(char what) { log += what; }
  std::string log;
  base::Scope scope;
};

struct Thing : base::Object {
  double x = 0, alpha = 1;
  double count() const { return shown; }
  // Cuts off the fraction, so a tween that stopped at 776.99 would show 776.
  void setCount(double value) { shown = int(value); }
  int shown = 0;
};
constexpr const Member& x = member<&Thing::x>;
constexpr const Member& alpha = member<&Thing::alpha>;
constexpr const Member& count = member<&Thing::count, &Thing::setCount>;

}  // namespace

TEST_F(Time, TimersFireByDueTimeThenByCreation) {
  Timers::set(scope, 20, [&] { note('c'); });
  Timers::set(scope, 10, [&] { note('b'); });
  Timers::set(scope, -5, [&] { note('a'); });
  Timers::set(scope, 20, [&] { note('d'); });
  EXPECT_EQ(log, "");  // no callback runs within `set`
  advance(0);
  EXPECT_EQ(log, "a");
  // Makes three timers due in one step. They still fire by due time, and 'c' before 'd', which was
  // set later for the same moment.
  advance(5000);
  EXPECT_EQ(log, "abcd");
}

TEST_F(Time, TimersSurviveChangesByCallbacks) {
  // Captured by reference, as the first callback needs an id that is known only after that
  // callback has been set.
  std::uint32_t second = 0;
  base::Scope other;
  Timers::set(scope, 1, [&] {
    note('1');
    EXPECT_TRUE(Timers::cancel(second));
    EXPECT_FALSE(Timers::cancel(second));
    other.end();
    Timers::set(scope, 0, [&] { note('n'); });  // not in the same iteration
    throw std::runtime_error("meant");          // the other timers still fire
  });
  second = Timers::set(scope, 2, [&] { note('2'); });
  Timers::set(other, 3, [&] { note('3'); });
  Timers::set(scope, 3, {});
  Timers::set(scope, 4, [&] { note('4'); });
  advance(10);
  EXPECT_EQ(log, "14");
  advance(0);
  EXPECT_EQ(log, "14n");
}

TEST_F(Time, RepeatingTimerRestartsWithAFullPeriod) {
  RepeatingTimer timer(100);
  timer.fired().add({scope, [&] { note('.'); }});
  timer.completed().add({scope, [&] { note('!'); }});
  timer.start(3);
  advance(60);
  timer.start(3);  // has no effect while the timer runs
  advance(40);
  // Had the second `start` begun anew, the first firing would come at 160 ms, not at 100.
  EXPECT_EQ(log, ".");
  advance(50);
  // Drops the 50 ms already waited and the two firings left. Two new ones follow, 100 and 200 ms
  // from here, the last of them with '!'.
  timer.restart(2);
  advance(99);
  EXPECT_EQ(log, ".");
  advance(1);
  advance(100);
  advance(100);
  EXPECT_EQ(log, "...!");
  EXPECT_FALSE(timer.running());
}

TEST_F(Time, NewTweenTakesItsMembersFromOlderOnes) {
  auto thing = base::make<Thing>();
  Tween::to(thing.get(), 1, {{x, 100}, {alpha, 0}}, ease::linear, {.completed = [&] { note('a'); }});
  advance(500);
  Tween::to(thing.get(), 1, {{x, 0}}, ease::linear, {.completed = [&] { note('b'); }});
  advance(500);
  // The first tween had brought x to 50 when the second took it over, and half the way from 50 to
  // 0 is 25.
  EXPECT_EQ(thing->x, 25);
  EXPECT_EQ(thing->alpha, 0);
  EXPECT_EQ(log, "a");  // the first tween still had `alpha`, so it ends as planned
  Tween::to(thing.get(), 1, {{x, 7}}, ease::linear, {.completed = [&] { note('c'); }});
  advance(2000);
  EXPECT_EQ(log, "ac");  // the second tween has lost its only member, so it never completes
}

TEST_F(Time, TweensEndAsRequested) {
  auto thing = base::make<Thing>();
  struct Case {
    const char* what;
    std::function<void()> end;
    double x;
    const char* log;
  } cases[] = {
      {"stop all", [&] { Tween::stopAll(thing.get()); }, 50, ""},
      {"complete all", [&] { Tween::completeAll(thing.get()); }, 100, "!"},
      {"end of the scope", [&] { scope.restart(); }, 50, ""},
      {"replaced", [&] { Tween::to(thing.get(), 1, {{alpha, 0}}, ease::linear, {.replaceAll = true}); }, 50, ""},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    log.clear();
    thing->x = 0;
    Tween::to(thing.get(), 1, {{x, 100}}, ease::linear, {.life = scope, .completed = [&] { note('!'); }});
    advance(500);
    c.end();
    EXPECT_EQ(log, c.log);
    // Time enough for the tween to reach 100 and write '!', had it not been ended.
    advance(2000);
    EXPECT_EQ(thing->x, c.x);
    EXPECT_EQ(log, c.log);
  }
}

TEST_F(Time, TweensRunFromGivenValuesAndChain) {
  auto thing = base::make<Thing>();
  thing->x = 40;
  auto next = [&] { Tween::to(thing.get(), 0.5, {{x, 60}}, ease::bounceOut); };
  Tween::to(thing.get(), 1, {{x, -400}}, ease::backOut, {.delay = 1, .from = true, .completed = next});
  // With `from`, the given value is set at once, even before the delay has passed; the tween then
  // runs back to the 40 that x had.
  EXPECT_EQ(thing->x, -400);
  advance(1000);
  advance(1000);
  EXPECT_EQ(thing->x, 40);
  advance(500);
  EXPECT_EQ(thing->x, 60);
}

TEST_F(Time, TruncatedCountsEndOnTheirTarget) {
  for (int rate : {12, 15, 60}) {
    auto thing = base::make<Thing>();
    Tween::to(thing.get(), 1, {{count, 777}});
    // One frame more than a second holds, since steps such as 1000 / 15 aren't exact and could add
    // up to slightly less.
    for (int i = 0; i <= rate; ++i) advance(1000. / rate);
    EXPECT_EQ(thing->shown, 777) << rate;
  }
}

TEST_F(Time, AnimationClockStopsRemovedObjects) {
  struct Member : Animated {
    void advanceTime(double seconds) override {
      time += seconds;
      if (leaves) AnimationClock::remove(leaves);
    }
    double time = 0;
    Animated* leaves = nullptr;
  };
  auto a = base::make<Member>(), b = base::make<Member>();
  AnimationClock::add(a.get());
  AnimationClock::add(a.get());
  AnimationClock::add(b.get());
  AnimationClock::advance(1);
  a->leaves = b.get();
  // `a` was added first, so it removes `b` while the clock is going through its objects. `b` keeps
  // the one second of the first step.
  AnimationClock::advance(1);
  a = nullptr;  // the clock holds its objects weakly
  AnimationClock::advance(1);
  EXPECT_EQ(b->time, 1);
}
