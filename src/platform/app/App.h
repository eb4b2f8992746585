#pragma once
// The window, the main loop, and the start and end of the application.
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
    // Window size in pixels. 0: the largest whole multiple of the stage's size that fits the screen.
    int width = 0, height = 0;
    bool visible = true;                      // false: draws offscreen, without a window
    std::vector<std::string> arguments = {};  // "name=value" parameters, or an address for `invoke`
  };
  // Opens window, graphics and sound. Returns false if nothing can be drawn; the log has the reason.
  static bool open(const Options& options);
  static void close();
  static int run();  // runs the main loop until `exit`, and returns the exit code
  // Runs one frame, always in this order: window events and keys, ended sounds, due timers, finished loads and network
  // requests, touches, `frame`, tweens, animations, `DisplayObject::frame`, drawing.
  static void runOnce();
  static void exit(std::function<void()> first = {});  // calls `first` before it ends the main loop
  // Sets a function that the first `exit` calls instead of ending the program. The program ends when that function
  // calls `go`, or at a second `exit`, for example when the player closes the window again.
  static void beforeExit(std::function<void(std::function<void()> go)> finish);
  static void fail(const std::string& reason);       // shows a message box, then ends the program with an error code
  static void showMessage(const std::string& text);  // logs the text, and shows a message box if there is a display
  static bool exiting();
  // If true, `exit` does nothing. Scripts with random taps need that.
  static void refuseExit(bool refuse);

  // `deactivated` is sent when the window is minimized or hidden, and `activated` when it is shown again. Losing the
  // focus sends neither.
  static base::Signal<>& activated();
  static base::Signal<>& deactivated();
  static base::Signal<>& frame();  // sent once per frame, even while the window is hidden

  static double frameRate();
  static void setFrameRate(double framesPerSecond);

  // Sets the handler for addresses that open the game, such as a link in a browser. It immediately gets the addresses
  // that have arrived before this call.
  static void onInvoke(base::Handler<const std::vector<std::string>&> handler);
  static void invoke(std::vector<std::string> arguments);
  static std::string launchParameter(const std::string& name);  // "" if missing

  // Handles a change of a finger or of the mouse, at a position in window pixels. Scripts call it to simulate touches.
  static void touch(FingerId finger, Finger change, base::Point position);
  static bool usesTouchScreen();  // whether the last press was that of a finger, and not of the mouse
  static void resize(int width, int height);
  static bool active();  // false while the window is minimized or hidden
  static void minimize();
  static void restore();
};

// A second display tree, drawn above the game, in window pixels. The game's stage gets all touches, even if an object
// of this tree covers it.
class NativeStage {
 public:
  static Stage* root();
  static Container* overlay();  // a container on this stage that uses the coordinates of the game's stage
  static double width();
  static double height();
  static base::Signal<>& resized();  // also sent once after the start
  static base::Signal<>& tapped();   // sent whenever a finger is lifted, even while input is off
};

}  // namespace platform
