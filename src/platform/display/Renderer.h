#pragma once
// The one place that speaks to the graphics device. Draws lists that painters made; keeps the textures of all living
// roots on the device; can lose its context at any time and make a new one.
#include <functional>
#include <string>

#include "platform/display/Painter.h"

struct SDL_Window;

namespace platform {

class Renderer {
 public:
  static bool open(SDL_Window* window);  // false, with the reason in the log, when there is no way to draw
  static void close();
  static bool isOpen();

  static void resize(int width, int height);  // window pixels
  static DrawList& beginFrame();              // the list to paint into
  static void endFrame();                     // draws it and shows it
  static void showFrames(bool shown);         // false: it is only painted; pictures of it are taken all the same

  static void followScreen();  // from now on `endFrame` waits until the screen takes the picture, where drivers can
  static double screenRate();  // how many pictures a second it then takes; 0 while nothing waits for it
  static double held();        // ms that the last `endFrame` has waited

  static const DrawList& lastFrame();
  static Picture picture();  // the last frame as pixels
  // What a tree draws within its bounds, `density` pixels for each unit; clear where it draws nothing.
  static Picture picture(DisplayObject& tree, double density = 1);
  static bool screenshot(const std::string& file);  // the same as a PNG

  // Sends a picture in portions, so that no turn is long: true once the device has all of it. A root that is then made
  // from it costs nothing more. Whoever knows tells whether the game is seen, and must not stutter.
  static bool send(const std::shared_ptr<const Picture>& picture);
  static inline std::function<bool()> gameSeen;

  // A new context; every root is restored, by its hook or from its copy.
  static void dropContext();
  static base::Signal<>& contextCreated();

 private:
  friend class TextureRoot;
  static void changed(TextureRoot& root);
  static void changedRows(TextureRoot& root, int first, int count);
  static void forget(TextureRoot& root);
};

}  // namespace platform
