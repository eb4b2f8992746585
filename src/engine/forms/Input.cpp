#include "engine/forms/Input.h"

#include "platform/display/DisplayObject.h"
#include "platform/time/Timers.h"

namespace forms {

void InputHold::change(int by) {
  static int holds = 0;
  holds += by;
  if (auto* stage = platform::Stage::current()) stage->setInput(holds == 0);
}

void ignoreDoubleTap() {
  constexpr double kDoubleTapMs = 300;
  platform::Timers::set(base::Scope::program(), kDoubleTapMs, [hold = InputHold::take()] {});
}

}  // namespace forms
