#include "platform/app/App.h"

#include <SDL2/SDL.h>
#include <malloc.h>

#include <cmath>
#include <cstdlib>
#include <ctime>
#include <thread>

#include "base/Log.h"
#include "platform/app/AppState.h"
#include "platform/app/Desktop.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/app/Pace.h"
#include "platform/data/Picture.h"
#include "platform/display/Renderer.h"
#include "platform/display/TextField.h"
#include "platform/files/Files.h"
#include "platform/files/Request.h"
#include "platform/files/Store.h"
#include "platform/input/Keys.h"
#include "platform/input/TextInput.h"
#include "platform/loop/Loop.h"
#include "platform/sound/Sound.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"

namespace platform {
namespace {

std::unique_ptr<AppState>& state = AppState::current;
base::Signal<> activatedSignal, deactivatedSignal;
base::Signal<> resizedSignal, tappedSignal;

// SDL measures windows and mouse positions in the desktop's units. Under Wayland, such a unit can be larger than a
// pixel: at a scale of 200 %, it has the size of 2 x 2 pixels.
double pixelsPerUnit() {
  int units = 0, pixels = 0;
  SDL_GetWindowSize(state->window, &units, nullptr);
  SDL_GetWindowSizeInPixels(state->window, &pixels, nullptr);
  return units > 0 && pixels > 0 ? double(pixels) / units : 1;
}

void setWindowSize(int width, int height) {
  const double scale = pixelsPerUnit();
  SDL_SetWindowSize(state->window, int(std::lround(width / scale)), int(std::lround(height / scale)));
}

// Chooses between images of single and double density, by the size of the game in its window. A visible window can be
// enlarged later, so the size of the first screen counts if it is larger.
void chooseImageDensity() {
  // Height of the view port in pixels, up to which single density is enough.
  constexpr double kSingleDensityHeight = 800;
  double wide = std::max(state->width, state->height), high = std::min(state->width, state->height);
  SDL_DisplayMode screen;
  bool isVisible = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
  if (isVisible && SDL_GetDesktopDisplayMode(0, &screen) == 0) {
    const double scale = pixelsPerUnit();
    wide = std::max(wide, std::max(screen.w, screen.h) * scale);
    high = std::max(high, std::min(screen.w, screen.h) * scale);
  }
  smallScreen = DisplayPlatform::fit(wide, high).height <= kSingleDensityHeight;
}

// Ends all touches. There is no event for a finger that is lifted after the window has lost the focus. And when the
// window changes its size, the game moves away under the finger.
void interruptTouches() {
  for (const auto& stage : {state->native, state->stage}) stage->touchesInterrupted().send();
}

void sizeChanged(int width, int height) {
  if (width != state->width || height != state->height) interruptTouches();
  state->width = width;
  state->height = height;
  TextInput::pixelsPerUnit = pixelsPerUnit();
  chooseImageDensity();
  state->native->setStageSize(width, height);
  state->nativeTouches->setViewPort({0, 0, double(width), double(height)});
  resizedSignal.send();
}

KeyEvent keyEvent(const SDL_KeyboardEvent& key) {
  int code = key.keysym.sym;
  if (code >= 'a' && code <= 'z') code -= 'a' - 'A';
  if (code == SDLK_AC_BACK || code == SDLK_ESCAPE) code = key::kBack;
  if (code == SDLK_KP_ENTER) code = key::kEnter;
  auto held = [&](int mask) { return (key.keysym.mod & mask) != 0; };
  return {code, held(KMOD_CTRL), held(KMOD_SHIFT), held(KMOD_ALT)};
}

bool isFullScreenKey(const SDL_Keysym& key) {
  return key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && (key.mod & KMOD_ALT));
}

void setFullScreen(bool on) {
  if (SDL_SetWindowFullscreen(state->window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0)
    base::log("cannot switch between window and full screen: {}", SDL_GetError());
}

// Switches between window and full screen. A maximized window is restored before it becomes full screen, and maximized
// again when it leaves full screen. Otherwise X11 would forget that it was maximized, and Wayland would end the game.
void toggleFullScreen() {
  constexpr double kPause = 200;  // ms; Wayland desktops ignore the second step if it follows immediately
  if (state->isSwitching) return;
  const std::uint32_t now = SDL_GetWindowFlags(state->window);
  const bool isFullScreen = now & SDL_WINDOW_FULLSCREEN;
  if (!isFullScreen) state->wasMaximized = now & SDL_WINDOW_MAXIMIZED;
  if (!state->wasMaximized) return setFullScreen(!isFullScreen);
  if (isFullScreen)
    setFullScreen(false);
  else
    SDL_RestoreWindow(state->window);
  state->isSwitching = true;
  Timers::set(base::Scope::program(), kPause, [isFullScreen] {
    state->isSwitching = false;
    if (isFullScreen)
      SDL_MaximizeWindow(state->window);
    else
      setFullScreen(true);
  });
}

void windowChanged(const SDL_WindowEvent& change) {
  switch (change.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: {
      int width = 0, height = 0;
      SDL_GetWindowSizeInPixels(state->window, &width, &height);
      sizeChanged(width, height);
      break;
    }
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN:
      App::minimize();
      break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN:
      App::restore();
      break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      tzset();  // the time zone may have changed while a laptop was asleep
      break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
      interruptTouches();
      Keys::focusLost().send();
      break;
  }
}

void moveMouse(Finger change, int x, int y) {
  const double scale = pixelsPerUnit();
  App::touch(0, change, {x * scale, y * scale});
}

void handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_QUIT:
      App::exit();
      break;
    case SDL_RENDER_DEVICE_RESET:  // the graphics context was lost
      Renderer::recreateContext();
      break;
    case SDL_KEYDOWN:
      if (!isFullScreenKey(event.key.keysym))
        Keys::press(keyEvent(event.key));
      else if (!event.key.repeat)
        toggleFullScreen();
      break;
    case SDL_KEYUP:
      Keys::release(keyEvent(event.key).code);
      break;
    case SDL_TEXTINPUT:
      Keys::typed().send(event.text.text);
      break;
    case SDL_TEXTEDITING:
      Keys::composed().send(event.edit.text);
      break;
    case SDL_TEXTEDITING_EXT: {  // the same for long texts, which the receiver must free
      std::unique_ptr<char, void (*)(void*)> text(event.editExt.text, SDL_free);
      Keys::composed().send(text.get());
      break;
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
        moveMouse(event.type == SDL_MOUSEBUTTONDOWN ? Finger::Down : Finger::Up, event.button.x, event.button.y);
      break;
    case SDL_MOUSEMOTION:
      if (event.motion.which != SDL_TOUCH_MOUSEID) moveMouse(Finger::Move, event.motion.x, event.motion.y);
      break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
      auto change = event.type == SDL_FINGERDOWN     ? Finger::Down
                    : event.type == SDL_FINGERMOTION ? Finger::Move
                                                     : Finger::Up;
      App::touch(
          event.tfinger.fingerId + 1, change,
          {event.tfinger.x * double(state->width), event.tfinger.y * double(state->height)});
      break;
    }
    case SDL_WINDOWEVENT:
      windowChanged(event.window);
      break;
  }
}

// Does everything that needn't wait for the next frame: window events, sounds, timers, and finished loads.
void handleEvents() {
  Store::BatchWrite saves;
  SDL_Event event;
  Desktop::endIfGone();
  while (SDL_PollEvent(&event)) base::guarded("event", [&] { handle(event); });
  Desktop::endIfGone();
  if (!state->isSizeSent) {
    state->isSizeSent = true;
    sizeChanged(state->width, state->height);
  }
  Mixer::deliver();  // first, so that sounds that start now aren't mixed into the time that has already passed
  Loop::deliver();
}

void drawFrame() {
  DrawList& list = Renderer::beginFrame();
  if (state->started && !state->stopped) {
    const base::Rect& port = state->viewPort;
    Painter painter(list, {port.width / kStageWidth, 0, 0, port.height / kStageHeight, port.x, port.y});
    painter.clipWindow(port);
    painter.paint(*state->stage);
  }
  Painter painter(list, {});
  painter.paint(*state->native);
  Renderer::endFrame();
}

void showFrame() {
  Store::BatchWrite saves;  // saves the changes of this frame after it is drawn
  double now = Clock::now();
  double seconds = state->lastFrame < 0 ? 0 : (now - state->lastFrame) / 1000;
  state->lastFrame = now;
  state->touches->deliver();
  state->nativeTouches->deliver();
  Loop::advance(seconds, !state->stopped, state->started && !state->stopped);
  DisplayObject::sendFrames();
  if (state->active) drawFrame();
}

// Without a size in the options, chooses a whole multiple of the stage's size, which looks sharp and leaves no border.
// Returns false if even the stage itself is larger than the screen. `scale`: pixels per unit of the desktop.
bool chooseSize(const App::Options& options, double scale) {
  state->width = options.width;
  state->height = options.height;
  if (options.width && options.height) return true;
  SDL_Rect usable{};
  int multiple = 1;
  if (options.visible && SDL_GetDisplayUsableBounds(0, &usable) == 0)
    multiple = int(std::min(usable.w / kStageWidth, usable.h / kStageHeight) * scale);
  state->width = int(kStageWidth) * std::max(1, multiple);
  state->height = int(kStageHeight) * std::max(1, multiple);
  return multiple > 0;
}

// Sets the icon of the window for the desktop's task list.
void showIcon() {
  const auto file = Files::read(Files::Place::Installation, "icon.png");
  auto picture = file ? decodePicture(*file) : std::nullopt;
  if (!picture) return;
  SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(
      picture->pixels.data(), picture->width, picture->height, 32, picture->width * 4, SDL_PIXELFORMAT_ARGB8888);
  SDL_SetWindowIcon(state->window, icon);
  SDL_FreeSurface(icon);
}

// Turns off the graphics driver's cache if the disk is almost full. The driver maps the cache file into memory, and the
// program would crash if the disk had no room for it.
void limitShaderCache() {
  constexpr std::uintmax_t kRoom = 16 << 20;
  std::error_code error;
  const auto disk = std::filesystem::space(*Files::path(Files::Place::Storage, ""), error);
  if (disk.available < kRoom) SDL_setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
}

bool openWindow(const App::Options& options) {
  bool fits = chooseSize(options, 1);
  state->window = SDL_CreateWindow(
      options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, state->width, state->height,
      SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!state->window) return false;
  // The scale is known only now. Wayland shows the window with its first frame, so players see only the final size.
  if (const double scale = pixelsPerUnit(); scale != 1) {
    fits = chooseSize(options, scale);
    setWindowSize(state->width, state->height);
  }
  if (!Renderer::open(state->window)) return false;
  // The window can't be created maximized, since Wayland would then refuse its first frame.
  if (!fits) SDL_MaximizeWindow(state->window);
  // Creating the renderer can hide the window and show it again. Drop these events, since the player hasn't left.
  SDL_PumpEvents();
  SDL_FlushEvent(SDL_WINDOWEVENT);
  SDL_GetWindowSizeInPixels(state->window, &state->width, &state->height);
  showIcon();
  chooseImageDensity();
  // SDL has started text input by default. Input methods would then take keys even if no text field has the focus.
  SDL_StopTextInput();
  return true;
}

// Draws without a window. The software renderer of the graphics library sometimes crashes if it uses several threads,
// so it has to work without them.
void useOffscreenDriver() {
  SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
  SDL_setenv("LP_NUM_THREADS", "0", 0);
}

void showGraphicsError() {
  state = nullptr;
  App::showMessage("The game can't draw here: it needs OpenGL, and the graphics driver offers none.");
}

}  // namespace

bool App::open(const Options& options) {
  if (!options.visible) useOffscreenDriver();
  // Give the memory of freed images back to the system immediately. By default, a small block above them in the heap
  // can prevent that.
  mallopt(M_MMAP_THRESHOLD, 1 << 20);
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
  limitShaderCache();
  // PulseAudio keeps this many ms of sound ready. With less, there are gaps if the computer is busy.
  SDL_setenv("PULSE_LATENCY_MSEC", "50", 0);
  if (!Desktop::open()) {
    base::log("cannot open a display");
    SDL_Quit();
    return false;
  }
  state = std::make_unique<AppState>();
  // Some broken graphics drivers call `exit` while the window opens. The player gets a message then.
  [[maybe_unused]] static const int registered = std::atexit([] {
    if (state && !state->native) showGraphicsError();
  });
  if (!openWindow(options)) {
    base::log("cannot open the window: {}", SDL_GetError());
    SDL_Quit();
    showGraphicsError();
    return false;
  }
  Desktop::watch(state->window);
  for (const std::string& argument : options.arguments) {
    std::size_t equals = argument.find('=');
    if (argument.find("://") != argument.npos)
      invoke({argument});
    else if (equals != argument.npos)
      state->parameters[argument.substr(0, equals)] = argument.substr(equals + 1);
  }
  state->native = base::make<Stage>(state->width, state->height);
  state->overlay = base::make<Container>();
  state->native->addChild(state->overlay);
  state->stage = base::make<Stage>();
  state->nativeTouches = base::make<Touches>(state->native.get());
  state->touches = base::make<Touches>(state->stage.get());
  Mixer::open();
  return true;
}

void App::close() {
  if (!state) return;
  Mixer::fadeOut();
  DisplayPlatform::destroy();
  state->native->dispose();
  Tween::forgetAll();
  Timers::forgetAll();
  Request::forgetAll();
  Store::closeAll();
  Font::unregisterAll();
  SDL_Window* window = state->window;
  state = nullptr;
  for (auto* signal :
       {&activatedSignal, &deactivatedSignal, &Loop::frame(), &resizedSignal, &tappedSignal,
        &DisplayPlatform::contextCreated(), &DisplayPlatform::rootCreated(), &Keys::focusLost()})
    signal->clear();
  Keys::down().clear();
  Keys::up().clear();
  Keys::typed().clear();
  Keys::composed().clear();
  Renderer::close();
  SDL_DestroyWindow(window);
  Mixer::close();                                       // after the window is closed, since this can take a second
  SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);  // `SDL_Quit` might wait for the sound device forever
}

int App::run() {
  Renderer::enableVsync();
  double next = Clock::now();
  while (!state->exiting) {
    handleEvents();
    double now = Clock::now();
    if (now >= next) {
      showFrame();
      const double screen = state->active ? Renderer::screenRate() : 0;
      next = nextFrameTime({next, Clock::now(), Renderer::presentTime()}, screen, state->frameRate);
      next = std::max(next, now);  // don't catch up on late frames
    } else {
      double nap = std::min(next - now, Timers::nextDue());
      if (Request::running()) nap = std::min(nap, 2.);  // so that loads don't wait for the next frame
      std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(std::max(nap, 0.1)));
    }
  }
  return state->failed;
}

void App::runOnce() {
  handleEvents();
  showFrame();
}

void App::exit(std::function<void()> first) {
  if (!state || state->exiting || state->refusesExit) return;
  if (auto finish = std::exchange(state->beforeExit, nullptr)) return finish([first] { exit(first); });
  state->exiting = true;
  if (first) base::guarded("exit", first);
  Store::writePending();
}
void App::beforeExit(std::function<void(std::function<void()> go)> finish) { state->beforeExit = std::move(finish); }
void App::fail(const std::string& reason) {
  showMessage(reason);
  state->failed = true;
  exit();
}
void App::showMessage(const std::string& text) {
  base::log("{}", text);
  if (Desktop::exists() && !Clock::steppedByHand())
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, "Velbrook", text.c_str(), state ? state->window : nullptr);
}
void App::refuseExit(bool refuse) { state->refusesExit = refuse; }
bool App::exiting() { return !state || state->exiting; }

base::Signal<>& App::activated() { return activatedSignal; }
base::Signal<>& App::deactivated() { return deactivatedSignal; }
base::Signal<>& App::frame() { return Loop::frame(); }
double App::frameRate() { return state ? state->frameRate : kDefaultFrameRate; }
void App::setFrameRate(double framesPerSecond) {
  if (state && framesPerSecond > 0) state->frameRate = framesPerSecond;
}

void App::onInvoke(base::Handler<const std::vector<std::string>&> handler) {
  state->onInvoke = handler;
  for (auto& arguments : std::exchange(state->invocations, {})) handler(arguments);
}
void App::invoke(std::vector<std::string> arguments) {
  if (state->onInvoke)
    state->onInvoke(arguments);
  else
    state->invocations.push_back(std::move(arguments));
}
std::string App::launchParameter(const std::string& name) {
  auto found = state ? state->parameters.find(name) : std::map<std::string, std::string>::iterator();
  return state && found != state->parameters.end() ? found->second : "";
}

void App::touch(FingerId finger, Finger change, base::Point position) {
  if (change == Finger::Down) state->usesTouchScreen = finger != 0;
  state->touches->change(finger, change, position);
  state->nativeTouches->change(finger, change, position);
  if (change == Finger::Up) tappedSignal.send();
}

bool App::usesTouchScreen() { return state && state->usesTouchScreen; }

void App::resize(int width, int height) {
  setWindowSize(width, height);
  if (width != state->width || height != state->height) sizeChanged(width, height);
}

bool App::active() { return state && state->active; }
void App::minimize() {
  if (!std::exchange(state->active, false)) return;
  interruptTouches();
  deactivatedSignal.send();
  Store::writePending();
}
void App::restore() {
  if (std::exchange(state->active, true)) return;
  tzset();  // the time zone may have changed
  activatedSignal.send();
}

Stage* NativeStage::root() { return state ? state->native.get() : nullptr; }
Container* NativeStage::overlay() { return state ? state->overlay.get() : nullptr; }
double NativeStage::width() { return state ? state->width : 0; }
double NativeStage::height() { return state ? state->height : 0; }
base::Signal<>& NativeStage::resized() { return resizedSignal; }
base::Signal<>& NativeStage::tapped() { return tappedSignal; }

}  // namespace platform
