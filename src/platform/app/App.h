#pragma once
// The window, the main loop and the life of the application.
#include <functional>
#include <string>
#include <vector>

#include "base/Geometry.h"
#include "base/Handler.h"
#include "platform/display/Touch.h"

namespace platform {

class Stage;
class Container;

class App {
 public:
  struct Options {
    std::string title = "Velbrook";
    int width = 0, height = 0;                // window, in pixels; 0: the stage, as often as the screen has room for
    bool visible = true;                      // false: no window, as on a machine without a display
    std::vector<std::string> arguments = {};  // "name=value" launch parameters, or an address to invoke
  };
  // Opens window, graphics and sound. False, with the reason in the log, when there is no way to draw.
  static bool open(const Options& options);
  static void close();  // everything is cleared, stores are written
  static int run();     // until `exit`; the code for the system
  // One turn, always in this order: window events and keys, due timers, finished loads and transfers, touches, native
  // frame event, tweens, animation clock, per-frame events of objects, drawing.
  static void runOnce();
  static void exit(std::function<void()> first = {});
  // Asked once before the program ends, which it does when `go` is called, or when the player insists.
  static void beforeExit(std::function<void(std::function<void()> go)> finish);
  static void fail(const std::string& reason);       // tells the player in a box, then ends with an error code
  static void showMessage(const std::string& text);  // a box of the system's own, where there is a display; and the log
  static bool exiting();
  // True: the player's wish to leave is ignored. Plays with random taps need that.
  static void refuseExit(bool refuse);

  // Minimising or hiding deactivates, showing again activates; losing the focus does neither.
  static base::Signal<>& activated();
  static base::Signal<>& deactivated();
  static base::Signal<>& frame();  // native frame event, also while the window is hidden

  static double frameRate();
  static void setFrameRate(double framesPerSecond);

  // Launch through an address. What came before the first listener is kept for it.
  static void onInvoke(base::Handler<const std::vector<std::string>&> handler);
  static void invoke(std::vector<std::string> arguments);
  static std::string launchParameter(const std::string& name);  // "" when absent

  // Does what a player's finger would do.
  static void touch(FingerId finger, Finger change, base::Point window);
  static void resize(int width, int height);
  static bool active();  // neither minimised nor hidden
  static void minimise();
  static void restore();
};

// The display tree that lies above the game, in screen pixels. The game's stage still gets every touch.
class NativeStage {
 public:
  static Stage* root();
  static Container* overlay();  // a container on this stage that counts in units of the game's stage
  static double width();
  static double height();
  static base::Signal<>& resized();  // at least once after the start
  static base::Signal<>& tapped();   // sent for every tap on this stage, even while the game's stage has its input off
};

}  // namespace platform
