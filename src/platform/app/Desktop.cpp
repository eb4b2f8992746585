#include "platform/app/Desktop.h"

#include <SDL2/SDL.h>
#include <poll.h>
#include <wayland-client-core.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <string>
#include <string_view>
#include <thread>

#include "base/Log.h"
#include "platform/files/Store.h"

#include <SDL2/SDL_syswm.h>  // last, since it includes Xlib, which defines macros with common names

namespace platform {
namespace {

std::atomic<bool> isWindowOpen = false;

bool isSet(const char* name) {
  const char* value = std::getenv(name);
  return value && *value;
}

// Ends the program immediately after the connection to the display was lost. Xlib would call `exit` while the game is
// still running, which can crash or hang.
[[noreturn]] void endWithoutDisplay(const std::string& reason) {
  base::log("lost the display: {}", reason);
  Store::writePending();
  std::_Exit(1);
}

int handleXError(Display*, XErrorEvent* error) {
  // When another program drags something over our window, SDL answers to that program's window, which may be closed by
  // then. If it's our own window that is gone, other errors follow.
  if (isWindowOpen && error->error_code == BadWindow) return 0;
  if (!isWindowOpen && error->error_code != BadWindow) std::exit(1);
  endWithoutDisplay(fmt::format("X11 error {} in request {}", error->error_code, error->request_code));
}

// Makes sure that the program ends if the Wayland desktop does. While the window opens, SDL would wait for the desktop
// forever, or crash. So a thread with a connection of its own ends the program if the main loop doesn't. Returns false
// if the desktop has already ended.
bool watchWayland() {
  static wl_display* const desktop = wl_display_connect(nullptr);
  if (!desktop) return false;
  std::thread([socket = wl_display_get_fd(desktop)] {
    pollfd connection{socket, 0, 0};
    while (poll(&connection, 1, -1) < 0) continue;                            // a signal has interrupted it
    if (isWindowOpen) std::this_thread::sleep_for(std::chrono::seconds(10));  // the main loop can save first
    base::log("the Wayland desktop has ended");
    std::_Exit(1);
  }).detach();
  return true;
}

}  // namespace

bool Desktop::exists() { return isSet("DISPLAY") || isSet("WAYLAND_DISPLAY") || isSet("SDL_VIDEODRIVER"); }

bool Desktop::open() {
  isWindowOpen = false;
  waylandSocket = -1;
  const bool isChosen = isSet("SDL_VIDEODRIVER");
  if (!exists() || SDL_Init(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) return false;
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  if (driver == "wayland" && !watchWayland()) return false;
  XSetIOErrorHandler([](Display*) -> int { endWithoutDisplay("the connection was closed"); });
  XSetErrorHandler(handleXError);
  // Without a display, SDL draws offscreen, which is only right if that was chosen.
  return isChosen || driver != "offscreen";
}

void Desktop::watch(SDL_Window* window) {
  isWindowOpen = true;
  XSetErrorHandler(handleXError);  // again, since SDL has replaced it
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  const bool isWayland = SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_WAYLAND;
  if (isWayland) waylandSocket = wl_display_get_fd(info.info.wl.display);
}

void Desktop::endIfGone() {
  pollfd connection{waylandSocket, 0, 0};  // `poll` ignores a negative socket
  if (poll(&connection, 1, 0) > 0) endWithoutDisplay("the Wayland desktop has closed the connection");
}

}  // namespace platform
