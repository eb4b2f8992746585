/*
 * Passes keys and text on through signals shared by the whole program. A press is first offered to
 * the handler of the focused text input, and reaches `down` only if there is none or it returns
 * false.
 */
#include "platform/input/Keys.h"

namespace platform {
namespace {
base::Signal<const KeyEvent&> downSignal, upSignal;
base::Signal<> focusLostSignal;
base::Signal<std::string_view> typedSignal, composedSignal;
std::function<bool(const KeyEvent&)> textInputHandler;
}  // namespace

base::Signal<const KeyEvent&>& Keys::down() { return downSignal; }
base::Signal<const KeyEvent&>& Keys::up() { return upSignal; }
base::Signal<>& Keys::focusLost() { return focusLostSignal; }
base::Signal<std::string_view>& Keys::typed() { return typedSignal; }
base::Signal<std::string_view>& Keys::composed() { return composedSignal; }

void Keys::setTextInputHandler(std::function<bool(const KeyEvent&)> next) { textInputHandler = std::move(next); }

void Keys::press(const KeyEvent& event) {
  auto focused = textInputHandler;  // a copy, since the key may move the focus to another input
  if (!focused || !focused(event)) downSignal.send(event);
}

// Sent even if a text input took the press. The modifiers stay false.
void Keys::release(int code) { upSignal.send({code}); }

}  // namespace platform
