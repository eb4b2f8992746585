#pragma once
// Short messages that disappear by themselves. The newest is in the middle of the screen, older ones are above it.
#include <cstdint>
#include <string>

#include "platform/display/DisplayObject.h"

namespace forms {

void toast(const std::string& text);  // does nothing if the text is empty
// Like `toast`, but does nothing while the same message is still visible.
void toastOnce(const std::string& text);

void clearToasts();

// The dark bar behind each message.
struct ToastBar {
  double left = 50, width = 860, round = 4;  // `round`: diameter of the corners
  std::uint32_t color = 0;
  double alpha = 0.6;
};
// Shows messages near the bottom of the screen until `life` ends. Screens with important content in the middle call
// this, so that messages don't cover it.
void keepToastsLow(const base::Life& life, ToastBar bar = {});
// Sets the container for messages. Without one, they are added to the stage itself.
void setToastLayer(base::Ref<platform::Container> layer);

}  // namespace forms
