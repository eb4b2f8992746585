#pragma once
// The connection to the desktop, which uses X11 or Wayland. If the desktop ends, the program saves and ends as well.
struct SDL_Window;

namespace platform {

class Desktop {
 public:
  static bool exists();  // whether the environment names a display or a driver
  // Opens SDL's display driver. Returns false if there is no display.
  static bool open();
  // Call this once the window is open. Until then, an error of X11 means that the graphics driver can't draw, and ends
  // the program with `std::exit`, so that `App` can show a message.
  static void watch(SDL_Window* window);
  // Ends the program if the Wayland desktop has ended. Call this before and after polling events: if SDL notices that
  // first, the next call that polls events or shows a frame can hang.
  static void endIfGone();

  static inline int waylandSocket = -1;  // connects the window with the desktop; -1 if it doesn't use Wayland
};

}  // namespace platform
