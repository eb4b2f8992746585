/*
 * Counts the holds in force, and lets the current stage take input only while there are none.
 */
#include "engine/forms/Input.h"

#include "platform/input/Touches.h"

namespace forms {

void InputHold::change(int by) {
  static int holds = 0;
  holds += by;
  if (auto* stage = platform::Stage::current()) stage->setInput(holds == 0);
}

void ignoreDoubleTap() {
  if (auto* touches = platform::Touches::of(platform::Stage::current())) touches->ignoreDoubleTap();
}

}  // namespace forms
