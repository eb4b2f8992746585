#pragma once
// Short messages that disappear by themselves. The newest is in the middle of the screen, older ones are above it.
#include <string>

#include "platform/display/DisplayObject.h"

namespace forms {

void toast(const std::string& text);  // does nothing if the text is empty
// Like `toast`, but does nothing while the same message is still visible.
void toastOnce(const std::string& text);

void clearToasts();
// Shows messages near the bottom of the screen until `life` ends. Screens with important content in the middle call
// this, so that messages don't cover it.
void keepToastsLow(const base::Life& life);
// Sets the container for messages. Without one, they are added to the stage itself.
void setToastLayer(base::Ref<platform::Container> layer);

}  // namespace forms
