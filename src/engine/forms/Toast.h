#pragma once
// Short messages that disappear by themselves. The newest is in the middle of the screen, older ones are above it.
#include <string>

#include "platform/display/DisplayObject.h"

namespace forms {

void toast(const std::string& text);  // does nothing if the text is empty
// Tells the player why something isn't possible. Does nothing while the same message is still visible.
void toastOnce(const std::string& text);

void clearToasts();
// Shows messages near the bottom of the screen until `reading` ends. Called by windows with text in the middle.
void keepToastsLow(const base::Life& reading);
// Sets the container for messages. Without one, they are added to the stage itself.
void setToastLayer(base::Ref<platform::Container> layer);

}  // namespace forms
