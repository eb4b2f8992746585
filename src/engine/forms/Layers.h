#pragma once
// The five layers of the game, bottom to top. Before they stand, what is added is dropped.
#include "platform/display/DisplayObject.h"

namespace forms {

enum class Layer { Base, Form, Confirm, Tips, Effect };

class Layers {
 public:
  static base::Ref<platform::Container> build();  // new ones; their parent is the game's root
  static platform::Container* of(Layer layer);
  static void add(Layer layer, const base::Ref<platform::DisplayObject>& object);
  static void empty(Layer layer);
  static bool isEmpty(Layer layer);  // no window stands there; one's dark may still fade

  // Half dark below a window, at once or softly. `lighten` lets it fade, and a window that opens meanwhile takes it
  // over: between two windows the screen stays dark.
  static base::Ref<platform::DisplayObject> darken(const platform::DisplayObject& window, double seconds = 0);
  static void lighten(const base::Ref<platform::DisplayObject>& dark);
};

}  // namespace forms
