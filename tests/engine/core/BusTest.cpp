#include "Sandbox.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "platform/time/Timers.h"

using namespace core;

namespace {

constexpr Event<int> kX{"x"};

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
  void after(double ms) {
    platform::Clock::step(ms);
    platform::Timers::runDue();
    OEFManager::frame();
  }
  base::Scope scope;
  std::string log;
};

struct Screen : base::Object {
  Screen(std::string& l, char n) : log(l), name(n) {}
  void hear(int value) { log += name + std::to_string(value); }
  void leave() {
    log += name;
    MasterEventManager::clearHeap(this);
  }
  void tick(const TickEvent& event) { log += name + std::to_string(event.interval) + " "; }
  void period() { log += name; }
  void endOther() {
    log += name;
    TickTimerManager::remove(base::handler(other, &Screen::period));
  }
  void fail() { throw std::runtime_error("broken"); }
  std::string& log;
  char name;
  Screen* other = nullptr;
};

}  // namespace

TEST_F(Core, OwnersClearThemselvesInTheMiddleOfADispatch) {
  auto a = base::make<Screen>(log, 'a'), b = base::make<Screen>(log, 'b'), c = base::make<Screen>(log, 'c');
  GlobalEventManager::add(a.get(), kX, base::handler(a.get(), &Screen::hear));
  // Ignored: each owner can have only one handler for an event.
  GlobalEventManager::add(a.get(), kX, base::handler(a.get(), &Screen::leave));
  GlobalEventManager::add(b.get(), kX, base::handler(b.get(), &Screen::leave));
  GlobalEventManager::add(c.get(), kX, base::handler(c.get(), &Screen::hear));
  GlobalEventManager::dispatchEvent(kX, 0);
  a = nullptr;
  GlobalEventManager::dispatchEvent(kX, 1);
  EXPECT_EQ(log, "a0bc0c1");
}

TEST_F(Core, AFailingCallbackSilencesNobody) {
  auto a = base::make<Screen>(log, 'a'), b = base::make<Screen>(log, 'b');
  OEFManager::add(a.get(), base::handler(a.get(), &Screen::fail));
  OEFManager::add(b.get(), base::handler(b.get(), &Screen::period));
  TickManager::instance().addEventListener(base::handler(b.get(), &Screen::tick));
  after(10);
  after(10);
  EXPECT_EQ(log, "bbb10 ");
}

TEST_F(Core, TheClockCapsItsTicksAndForgetsPauses) {
  auto a = base::make<Screen>(log, ' ');
  TickManager& clock = TickManager::instance();
  clock.addEventListener(base::handler(a.get(), &Screen::tick));
  after(500);  // the first frame only starts the clock
  after(16);
  after(5000);
  clock.pause(TickManager::Background);
  clock.pause(TickManager::Restore);
  after(700);
  clock.resume(TickManager::Background);
  after(700);  // still paused for the other reason
  clock.resume(TickManager::Restore);
  after(20);
  EXPECT_EQ(log, " 16  3000  20 ");
}

TEST_F(Core, IntervalTimersCatchUpOneCallATick) {
  auto a = base::make<Screen>(log, '.');
  TickTimerManager::add(base::handler(a.get(), &Screen::period), 1000);
  TickTimerManager::add(base::handler(a.get(), &Screen::period), 1);
  after(10);
  after(999);
  EXPECT_EQ(log, "");
  after(2500);
  EXPECT_EQ(log, ".");
  after(1);
  after(1);
  EXPECT_EQ(log, "...");
  after(1);
  EXPECT_EQ(log, "...");
}

TEST_F(Core, ATimerMayEndAnotherOfTheSameTick) {
  auto a = base::make<Screen>(log, 'a'), b = base::make<Screen>(log, 'b');
  a->other = b.get();
  TickTimerManager::add(base::handler(a.get(), &Screen::endOther), 10);
  TickTimerManager::add(base::handler(b.get(), &Screen::period), 10);
  after(10);
  after(10);
  EXPECT_EQ(log, "a");
}

TEST_F(Core, WaitsTestAtOnceAndTimeOutFirst) {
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
  after(100);
  after(100);
  after(100);
  EXPECT_EQ(log, "t???t");
  log.clear();
  wait(Util::kNoTimeout);
  ready = true;
  after(100);
  after(100);
  EXPECT_EQ(
      log,
      "?"
      "?!");
}

TEST_F(Core, PopupsComeOneAfterAnotherAndADroppedOneGoesOn) {
  FuncOrderManager::Next next;
  FuncOrderManager::push([&](FuncOrderManager::Next n) {
    log += 'a';
    next = std::move(n);
  });
  FuncOrderManager::push([&](FuncOrderManager::Next) { log += 'b'; });  // drops its `Next` without a call
  FuncOrderManager::push([&](FuncOrderManager::Next n) {
    log += 'c';
    n();
    n();
  });
  EXPECT_EQ(log, "") << "popups open in the next pass of the main loop";
  after(0);
  EXPECT_EQ(log, "a");
  next();
  after(0);
  EXPECT_EQ(log, "ab");
  after(0);
  EXPECT_EQ(log, "abc");
  next();
  after(0);
  EXPECT_FALSE(FuncOrderManager::isRunning());
}

TEST_F(Core, PopupsWaitForWhoeverHoldsThem) {
  FuncOrderManager::Next next;
  FuncOrderManager::push([&](FuncOrderManager::Next n) { log += 'a', next = std::move(n); });
  FuncOrderManager::push([&](FuncOrderManager::Next n) { log += 'b', n(); });
  after(0);
  auto hold = FuncOrderManager::hold(), another = FuncOrderManager::hold();
  next();
  hold = nullptr;
  after(0);
  EXPECT_EQ(log, "a");
  another = nullptr;
  hold = FuncOrderManager::hold();  // before the next popup could open
  after(0);
  EXPECT_EQ(log, "a");
  hold = nullptr;
  after(0);
  EXPECT_EQ(log, "ab");
}
