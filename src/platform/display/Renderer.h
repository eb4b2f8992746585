#pragma once
// The only code that uses the GPU, through SDL. It draws the lists that `Painter` makes, and keeps all textures
// uploaded. When the graphics context is lost, it creates a new one and restores the textures.
#include <functional>
#include <string>

#include "platform/display/Painter.h"

struct SDL_Window;

namespace platform {

class Renderer {
 public:
  static bool open(SDL_Window* window);  // false if nothing can be drawn; the log has the reason
  static void close();
  static bool isOpen();

  static DrawList& beginFrame();       // the list to paint into
  static void endFrame();              // draws the list and shows the frame
  static void showFrames(bool shown);  // false: frames aren't drawn, but screenshots still work

  // Turns on vertical synchronization, if the driver supports it: `endFrame` then waits for the screen's next refresh.
  static void enableVsync();
  static double screenRate();   // refreshes per second; 0 while vertical synchronization is off
  static double presentTime();  // time in ms that the last `endFrame` took to present the frame

  static const DrawList& lastFrame();
  static Picture picture();  // draws the last frame again, into an image
  // Called after each frame is drawn into the window, and before it is shown. Only then can `windowPicture` read what
  // the player will see.
  static inline std::function<void()> frameDrawn;
  static Picture windowPicture();
  // Draws an object with its descendants into a transparent image, with `density` pixels per unit.
  static Picture picture(DisplayObject& tree, double density = 1);
  static bool screenshot(const std::string& file);  // writes the last frame to a PNG file

  // Uploads a part of an image, so that no frame takes long. Call it once per frame until it returns true. A
  // `TextureRoot` made from that image then takes over the uploaded texture.
  static bool uploadPart(const std::shared_ptr<const Picture>& picture);
  // Set by the game. Returns false while something covers the game, such as a loading screen. `uploadPart` then uploads
  // more per frame.
  static inline std::function<bool()> isGameVisible;

  // Replaces the graphics context and uploads all textures again.
  static void recreateContext();
  static base::Signal<>& contextCreated();

 private:
  friend class TextureRoot;
  static void uploadTexture(TextureRoot& root);
  static void uploadTextureRows(TextureRoot& root, int first, int count);
  static void forget(TextureRoot& root);
};

}  // namespace platform
