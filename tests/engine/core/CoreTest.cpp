#include "Sandbox.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "platform/time/Timers.h"

using namespace core;

namespace {

constexpr Event<int> kTestEvent{"x"};

struct Core : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    TickManager::instance().clear();  // earlier tests may have left it running
  }
  void TearDown() override {
    MasterEventManager::clearAll();
    TickManager::instance().clear();
    TickTimerManager::clear();
    Sandbox::TearDown();
  }
  void advance(double ms) {
    platform::Clock::step(ms);
    platform::Timers::runDue();
    OEFManager::frame();
  }
  base::Scope scope;
  std::string log;
};

struct Listener : base::Object {
  Listener(std::string& l, char n) : log(l), name(n) {}
  void handle(int value) { log += name + std::to_string(value); }
  void removeSelf() {
    log += name;
    MasterEventManager::clearHeap(this);
  }
  void tick(const TickEvent& event) { log += name + std::to_string(event.interval) + " "; }
  void handleTimer() { log += name; }
  void removeOther() {
    log += name;
    TickTimerManager::remove(base::handler(other, &Listener::handleTimer));
  }
  void fail() { throw std::runtime_error("broken"); }
  std::string& log;
  char name;
  Listener* other = nullptr;
};

}  // namespace

TEST_F(Core, OwnersCanRemoveThemselvesDuringADispatch) {
  auto a = base::make<Listener>(log, 'a'), b = base::make<Listener>(log, 'b'), c = base::make<Listener>(log, 'c');
  GlobalEventManager::add(a.get(), kTestEvent, base::handler(a.get(), &Listener::handle));
  // Ignored: each owner can have only one handler for an event.
  GlobalEventManager::add(a.get(), kTestEvent, base::handler(a.get(), &Listener::removeSelf));
  GlobalEventManager::add(b.get(), kTestEvent, base::handler(b.get(), &Listener::removeSelf));
  GlobalEventManager::add(c.get(), kTestEvent, base::handler(c.get(), &Listener::handle));
  GlobalEventManager::dispatchEvent(kTestEvent, 0);
  a = nullptr;
  GlobalEventManager::dispatchEvent(kTestEvent, 1);
  EXPECT_EQ(log, "a0bc0c1");
}

TEST_F(Core, FailingCallbackDoesntStopTheOthers) {
  auto a = base::make<Listener>(log, 'a'), b = base::make<Listener>(log, 'b');
  OEFManager::add(a.get(), base::handler(a.get(), &Listener::fail));
  OEFManager::add(b.get(), base::handler(b.get(), &Listener::handleTimer));
  TickManager::instance().addEventListener(base::handler(b.get(), &Listener::tick));
  advance(10);
  advance(10);
  EXPECT_EQ(log, "bbb10 ");
}

TEST_F(Core, TickLengthIsLimitedAndExcludesPauses) {
  auto a = base::make<Listener>(log, ' ');
  TickManager& clock = TickManager::instance();
  clock.addEventListener(base::handler(a.get(), &Listener::tick));
  advance(500);  // the first frame only starts the clock
  advance(16);
  advance(5000);
  clock.pause(TickManager::Background);
  clock.pause(TickManager::Restore);
  advance(700);
  clock.resume(TickManager::Background);
  advance(700);  // still paused because of `Restore`
  clock.resume(TickManager::Restore);
  advance(20);
  EXPECT_EQ(log, " 16  3000  20 ");
}

TEST_F(Core, TimersCatchUpWithOneCallPerTick) {
  auto a = base::make<Listener>(log, '.');
  TickTimerManager::add(base::handler(a.get(), &Listener::handleTimer), 1000);
  TickTimerManager::add(base::handler(a.get(), &Listener::handleTimer), 1);
  advance(10);
  advance(999);
  EXPECT_EQ(log, "");
  advance(2500);
  EXPECT_EQ(log, ".");
  advance(1);
  advance(1);
  EXPECT_EQ(log, "...");
  advance(1);
  EXPECT_EQ(log, "...");
}

TEST_F(Core, TimerCanRemoveAnotherDuringATick) {
  auto a = base::make<Listener>(log, 'a'), b = base::make<Listener>(log, 'b');
  a->other = b.get();
  TickTimerManager::add(base::handler(a.get(), &Listener::removeOther), 10);
  TickTimerManager::add(base::handler(b.get(), &Listener::handleTimer), 10);
  advance(10);
  advance(10);
  EXPECT_EQ(log, "a");
}

TEST_F(Core, WaitDoChecksTheTimeoutBeforeTheCondition) {
  bool ready = false;
  auto wait = [&](double timeout) {
    Util::waitDo(
        scope, 100,
        [&] {
          log += '?';
          return ready;
        },
        [&] { log += '!'; }, timeout, [&] { log += 't'; });
  };
  wait(0);
  EXPECT_EQ(log, "t");
  wait(250);
  advance(100);
  advance(100);
  advance(100);
  EXPECT_EQ(log, "t???t");
  log.clear();
  wait(Util::kNoTimeout);
  ready = true;
  advance(100);
  advance(100);
  EXPECT_EQ(
      log,
      "?"
      "?!");
}

TEST_F(Core, PopupsOpenOneByOneEvenIfOneIsDropped) {
  FuncOrderManager::Next next;
  FuncOrderManager::push([&](FuncOrderManager::Next n) {
    log += 'a';
    next = std::move(n);
  });
  FuncOrderManager::push([&](FuncOrderManager::Next) { log += 'b'; });  // destroys its `Next` without calling it
  FuncOrderManager::push([&](FuncOrderManager::Next n) {
    log += 'c';
    n();
    n();
  });
  EXPECT_EQ(log, "") << "popups open in the next pass of the main loop";
  advance(0);
  EXPECT_EQ(log, "a");
  next();
  advance(0);
  EXPECT_EQ(log, "ab");
  advance(0);
  EXPECT_EQ(log, "abc");
  next();
  advance(0);
  EXPECT_FALSE(FuncOrderManager::isRunning());
}

TEST_F(Core, PopupsWaitWhileTheyAreHeld) {
  FuncOrderManager::Next next;
  FuncOrderManager::push([&](FuncOrderManager::Next n) { log += 'a', next = std::move(n); });
  FuncOrderManager::push([&](FuncOrderManager::Next n) { log += 'b', n(); });
  advance(0);
  auto hold = FuncOrderManager::hold(), another = FuncOrderManager::hold();
  next();
  hold = nullptr;
  advance(0);
  EXPECT_EQ(log, "a");
  another = nullptr;
  hold = FuncOrderManager::hold();  // holds the popups again, before the next one has opened
  advance(0);
  EXPECT_EQ(log, "a");
  hold = nullptr;
  advance(0);
  EXPECT_EQ(log, "ab");
}
