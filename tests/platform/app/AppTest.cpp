/*
 * Runs the application one iteration at a time, with a hidden window and a clock that moves only
 * when a test steps it. Tests put in events through SDL or the app's own functions, and handlers
 * add words to a log whose order is then compared. A stage exists only after `show()` and one
 * `advance()`, and animations also need `DisplayPlatform::start()`. Where the program has to end,
 * a child process does so in place of the test. The tests at the end need no running app.
 */
#include "platform/app/App.h"
#include "platform/app/DisplayPlatform.h"

#include <SDL2/SDL.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>
#include <map>

#include "Sandbox.h"
#include "platform/app/Desktop.h"
#include "platform/app/Device.h"
#include "platform/display/Image.h"
#include "platform/display/Renderer.h"
#include "platform/files/Store.h"
#include "platform/input/Keys.h"
#include "platform/time/Timers.h"

#include <X11/Xlib.h>  // included last, since it defines common words as macros

using namespace platform;

namespace {

struct Loop : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    // The arguments are a parameter and a link, which the test of invocations looks for later.
    ASSERT_TRUE(App::open({.visible = false, .arguments = {"invite=abc", "velbrook://join?room=7"}}));
  }
  void TearDown() override {
    App::close();
    Sandbox::TearDown();
  }
  // Moves the clock first, so the iteration already sees the new time. A timer of 5 ms is due
  // after one default step.
  void advance(double ms = 10) {
    Clock::step(ms);
    App::runOnce();
  }
  void show() {  // the game's stage exists one iteration later
    // This is the centered area of a window of 1136 x 640.
    DisplayPlatform::create([] { return base::make<Quad>(960, 640, 0xFFFFFF); }, {88, 0, 960, 640});
  }
  // Runs an iteration as well, so the effects of the event are visible on return.
  void sendWindowEvent(int type) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = Uint8(type);
    SDL_PushEvent(&event);
    advance();
  }
  // The space after each word lets tests compare whole sequences.
  void note(const std::string& what) { log += what + ' '; }
  base::Handler<> logHandler(const char* what) {
    return {scope, [this, what] { note(what); }};
  }
  std::string log;
  // Declared after `log` and so destroyed before it, because the handlers tied to this scope write
  // there.
  base::Scope scope;
};

// Records the time that the animation clock gives it. `note` has to be set before the clock first
// runs, since calling an empty function throws.
struct Walker : Quad {
  Walker() : Quad(10, 10, 0) {}
  void advanceTime(double seconds) override {
    time += seconds;
    note("clock");
  }
  double time = 0;
  std::function<void(const char*)> note;
};

}  // namespace

TEST_F(Loop, SendsItsStartEventsInOrder) {
  NativeStage::resized().add(logHandler("resize"));
  DisplayPlatform::contextCreated().add(logHandler("context"));
  DisplayPlatform::rootCreated().add(logHandler("created"));
  DisplayPlatform::create(
      [this] {
        note("root");
        return base::make<Container>();
      },
      {88, 0, 960, 640});
  EXPECT_EQ(log, "");  // nothing is called before the next iteration
  advance();
  // Ignores what was logged before the context, but nothing may follow "created" in this
  // iteration.
  EXPECT_EQ(log.substr(log.find("context")), "context root created ");
  advance();
  EXPECT_NE(log.find("resize"), log.npos);  // sent at the start, even if the size stays the same
  log.clear();
  Renderer::recreateContext();
  // A new context is reported at once, and the root isn't created again.
  EXPECT_EQ(log, "context ");
}

TEST_F(Loop, IterationHasAFixedOrder) {
  show();
  advance();
  DisplayPlatform::start();
  auto walker = base::make<Walker>();
  walker->note = [this](const char* what) { note(what); };
  Stage::current()->addChild(walker);
  AnimationClock::add(walker.get());
  walker->frame().add(logHandler("object"));
  App::frame().add(logHandler("frame"));
  Keys::down().add({scope, [this] { note("key"); }});
  Stage::current()->touched().add({scope, [this] { note("touch"); }});
  Timers::set(scope, 5, [this] { note("timer"); });
  Tween::to(walker.get(), 1, {{prop::x, 9}}, ease::linear, {.life = scope, .updated = [this] { note("tween"); }});
  // The touch is put in before the key, and the handlers are added in yet another order. The
  // expected order therefore comes from the loop itself.
  App::touch(0, Finger::Down, {300, 300});
  SDL_Event event{};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = SDLK_a;
  SDL_PushEvent(&event);
  advance();
  EXPECT_EQ(log, "key timer touch frame tween clock object ");
}

TEST_F(Loop, AnimationsPauseWhileTheDisplayIsStopped) {
  show();
  advance();
  auto walker = base::make<Walker>();
  // Stays silent, because the log is meant to show the timer alone.
  walker->note = [](const char*) {};
  AnimationClock::add(walker.get());
  advance(100);
  EXPECT_EQ(walker->time, 0);  // animations only run after the first start
  DisplayPlatform::start();
  advance(100);
  DisplayPlatform::stop();
  Timers::set(scope, 5000, [this] { note("timer"); });
  Tween::to(walker.get(), 1, {{prop::x, 100}}, ease::linear);
  advance(10000);
  EXPECT_EQ(log, "timer ");  // timers go on
  DisplayPlatform::start();
  advance(100);  // animations go on as if no time had passed
  // The clock ran for 0.1 s before the stop and 0.1 s after it, and the 10 s between don't count.
  // The tween had only the last 0.1 s of its second, which is 10 of 100 pixels.
  EXPECT_NEAR(walker->time, 0.2, 1e-9);
  EXPECT_NEAR(walker->x(), 10, 1e-9);
}

TEST_F(Loop, OnlyAHiddenWindowIsInactive) {
  App::activated().add(logHandler("on"));
  App::deactivated().add(logHandler("off"));
  Keys::focusLost().add(logHandler("focus"));
  // The order matters, since each event meets the state left by the one before. Hiding a minimized
  // window logs nothing, because the app is already inactive, and neither does showing one that is
  // active again.
  struct Case {
    int event;
    const char* log;
  } cases[] = {{SDL_WINDOWEVENT_SHOWN, ""},         {SDL_WINDOWEVENT_FOCUS_LOST, "focus "},
               {SDL_WINDOWEVENT_MINIMIZED, "off "}, {SDL_WINDOWEVENT_HIDDEN, ""},
               {SDL_WINDOWEVENT_RESTORED, "on "},   {SDL_WINDOWEVENT_SHOWN, ""}};
  // A new context must not look like a change of activity.
  Renderer::recreateContext();
  advance();
  EXPECT_EQ(log, "");
  for (auto& c : cases) {
    log.clear();
    sendWindowEvent(c.event);
    EXPECT_EQ(log, c.log) << c.event;
  }
}

TEST_F(Loop, TimeZoneIsUpdatedWhenThePlayerReturns) {
  // A changed variable has no effect on `timezone` until the C library reads it again, which the
  // loop has to cause.
  setenv("TZ", "JST-9", 1);
  sendWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
  // The C library counts seconds west of UTC, so nine hours east are negative.
  EXPECT_EQ(timezone, -9 * 3600);
  unsetenv("TZ");
  // Without this, later tests would keep the Japanese time.
  tzset();
}

// If a touch stayed open while the window is inactive, the next touch could complete it as a tap.
TEST_F(Loop, TouchesEndWhenTheWindowIsLeftOrRotated) {
  show();
  advance();
  Stage::current()->touched().add(
      {scope, [this](const TouchEvent& event) { note(event.touches[0].cancelled ? "cut" : "down"); }});
  // The first two touches are ended by these events, the third by the change to an upright window
  // below.
  for (int windowEvent : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED}) {
    App::touch(1, Finger::Down, {300, 300});
    advance();
    sendWindowEvent(windowEvent);
  }
  App::restore();
  App::touch(1, Finger::Down, {300, 300});
  advance();
  App::resize(640, 960);
  // No iteration runs after the resize, so it has to cancel the touch immediately.
  EXPECT_EQ(log, "down cut down cut down cut ");
}

TEST_F(Loop, KeysHaveTheCodesOfTheGame) {
  KeyEvent seen;
  Keys::down().add({scope, [&](const KeyEvent& event) { seen = event; }});
  struct Case {
    int sym, code;
  } cases[] = {{SDLK_a, 65},           {SDLK_w, 87},      {SDLK_1, 49},        {SDLK_SPACE, 32},
               {SDLK_BACKSPACE, 8},    {SDLK_RETURN, 13}, {SDLK_KP_ENTER, 13}, {SDLK_AC_BACK, 16777238},
               {SDLK_ESCAPE, 16777238}};
  for (auto& c : cases) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    // Takes one modifier from the left and one from the right, since both sides have to count.
    event.key.keysym = {.sym = c.sym, .mod = KMOD_LCTRL | KMOD_RSHIFT};
    SDL_PushEvent(&event);
    advance();
    EXPECT_EQ(seen.code, c.code);
    EXPECT_TRUE(seen.ctrl && seen.shift && !seen.alt);
  }
}

TEST_F(Loop, TwoShortcutsToggleFullScreen) {
  SDL_Window* window = nullptr;
  // Earlier tests may have used up the first IDs, so the window is searched for. This ends because
  // `SetUp` has made sure that the app is open.
  for (Uint32 id = 1; !window; ++id) window = SDL_GetWindowFromID(id);
  int keys = 0;
  Keys::down().add({scope, [&] { ++keys; }});
  // Each row continues from the one before. A held F11 must not switch back, and Alt with Enter
  // leaves full screen. `keys` is the total so far: the shortcuts don't reach the game, but Enter
  // alone does.
  struct Case {
    int sym, held;
    bool repeats, fills;
    int keys;
  } cases[] = {
      {SDLK_F11, 0, false, true, 0},
      {SDLK_F11, 0, true, true, 0},
      {SDLK_RETURN, KMOD_LALT, false, false, 0},
      {SDLK_RETURN, 0, false, false, 1}};
  for (auto& c : cases) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.repeat = c.repeats;
    event.key.keysym = {.sym = c.sym, .mod = Uint16(c.held)};
    SDL_PushEvent(&event);
    advance();
    EXPECT_EQ(bool(SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN), c.fills) << c.sym;
    EXPECT_EQ(keys, c.keys) << c.sym;
  }
}

// Some systems use addresses as IDs of fingers. These differ only in the upper 32 bits.
TEST_F(Loop, DistinguishesFingersWithLongIds) {
  show();
  advance();
  std::size_t fingers = 0;
  Stage::current()->touched().add({scope, [&](const TouchEvent& event) { fingers = event.touches.size(); }});
  // Cut to 32 bits, both IDs would be 0x10 and count as one finger.
  for (SDL_FingerID finger : {0x100000010, 0x200000010}) {
    SDL_Event event{};
    event.type = SDL_FINGERDOWN;
    event.tfinger.fingerId = finger;
    event.tfinger.x = event.tfinger.y = 0.5;
    SDL_PushEvent(&event);
  }
  advance();
  EXPECT_EQ(fingers, 2u);
}

TEST_F(Loop, KeepsTheInvocationForItsFirstListener) {
  // The listener is added five seconds late and still gets the arguments from the start.
  advance(5000);
  App::onInvoke({scope, [this](const std::vector<std::string>& arguments) { note(arguments.at(0)); }});
  App::invoke({"again"});
  // The listener's first argument is the link. The pair "invite=abc" can be read as a launch
  // parameter.
  EXPECT_EQ(log, "velbrook://join?room=7 again ");
  EXPECT_EQ(App::launchParameter("invite"), "abc");
  EXPECT_EQ(App::launchParameter("other"), "");
}

TEST_F(Loop, ProgressIsSavedWhenTheDisplayIsLost) {
  auto closeWayland = [this] {
    // A pair of sockets stands in for the connection to the desktop. Closing the other end looks
    // like the desktop's exit.
    int sockets[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, sockets), 0);
    Desktop::waylandSocket = sockets[0];
    advance();  // the desktop is still running
    close(sockets[1]);
    advance();
  };
  struct Case {
    const char* store;
    // Setting a handler returns the one before, which is the app's. It is called directly, as Xlib
    // would do after losing the connection.
    std::function<void()> lose;
  } cases[] = {{"x11", [] { XSetIOErrorHandler(nullptr)(nullptr); }}, {"wayland", closeWayland}};
  for (auto& c : cases) {
    Store::BatchWrite batch;
    Store::open(c.store)->set("stars", 3);
    // The loss happens in a child process, so the app of this test keeps running for the next
    // case. The file is the trace that the child leaves.
    EXPECT_EXIT(c.lose(), testing::ExitedWithCode(1), "") << c.store;
    EXPECT_TRUE(Files::exists(Files::Place::Storage, std::string("stores/") + c.store + ".json"));
  }
}

// X11 reports this error if another program drags something over the game and closes before SDL has answered.
TEST_F(Loop, GoesOnWhenTheWindowOfAnotherProgramIsGone) {
  // Returns the app's handler, which can then be tested without a real error.
  const XErrorHandler handler = XSetErrorHandler(nullptr);
  XErrorEvent error{};
  error.error_code = BadWindow;
  EXPECT_EQ(handler(nullptr, &error), 0);
  error.error_code = BadDrawable;
  // Other errors still end the program.
  EXPECT_EXIT(handler(nullptr, &error), testing::ExitedWithCode(1), "");
}

// A program without a display would run on invisibly, and keep the player's storage locked.
TEST(Display, ProgramDoesntRunWithoutOne) {
  constexpr const char* kNames[] = {"SDL_VIDEODRIVER", "DISPLAY", "WAYLAND_DISPLAY"};
  // Holds copies, because the pointers from `getenv` may become invalid when the variables are
  // removed. Later tests need the values again.
  std::map<std::string, std::string> saved;
  for (const char* name : kNames)
    if (const char* value = std::getenv(name)) saved[name] = value;
  for (const char* name : kNames) unsetenv(name);
  const bool isOpen = App::open({});
  // Closes the app before the check, so that a failure here doesn't disturb later tests.
  if (isOpen) App::close();
  EXPECT_FALSE(isOpen);
  for (auto& [name, value] : saved) setenv(name.c_str(), value.c_str(), 1);
}

TEST(Device, UsesTheLanguageOfTheDesktop) {
  // Each row has LANGUAGE, LC_ALL and the result. LANGUAGE comes first, and of its list the first
  // entry counts. Singapore's Chinese is treated as "zh-CN", and the locale "C" gives English.
  const char* cases[][3] = {
      {"zh_CN:en", "ko_KR.UTF-8", "zh-CN"}, {"", "ko_KR.UTF-8", "ko"}, {"", "zh_SG", "zh-CN"}, {"", "C.UTF-8", "en"}};
  for (auto [language, all, expected] : cases) {
    setenv("LANGUAGE", language, 1);
    setenv("LC_ALL", all, 1);
    EXPECT_EQ(Device::language(), expected);
  }
  for (const char* name : {"LANGUAGE", "LC_ALL"}) unsetenv(name);
}

TEST(ViewPort, IsCenteredInTheWindow) {
  struct Case {
    double width, height;
    base::Rect port;
  } cases[] = {{1136, 640, {88, 0, 960, 640}}, {1280, 800, {40, 0, 1200, 800}}, {640, 1136, {0, 355, 640, 426}}};
  for (auto& c : cases) EXPECT_EQ(DisplayPlatform::fit(c.width, c.height, true), c.port) << c.width;
}
