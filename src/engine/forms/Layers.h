#pragma once
// The five layers of the game, from bottom to top. Until `build` has been called, added objects are ignored.
#include "platform/display/DisplayObject.h"

namespace forms {

enum class Layer { Base, Form, Confirm, Tips, Effect };

class Layers {
 public:
  static base::Ref<platform::Container> build();  // creates the layers; the caller adds them to the stage
  static platform::Container* of(Layer layer);
  static void add(Layer layer, const base::Ref<platform::DisplayObject>& object);
  static void empty(Layer layer);
  static bool isEmpty(Layer layer);  // ignores a backdrop that is fading out

  // Adds a dimmed backdrop behind a window. It fades in within `seconds`, and `fadeBackdrop` fades it out. A window
  // that opens meanwhile takes over the backdrop, so the screen doesn't get bright between two windows.
  static base::Ref<platform::DisplayObject> addBackdrop(const platform::DisplayObject& window, double seconds = 0);
  static void fadeBackdrop(const base::Ref<platform::DisplayObject>& backdrop);
};

}  // namespace forms
