#include "engine/forms/Input.h"

#include "platform/display/DisplayObject.h"

namespace forms {

void InputHold::change(int by) {
  static int holds = 0;
  holds += by;
  if (auto* stage = platform::Stage::current()) stage->setInput(holds == 0);
}

}  // namespace forms
