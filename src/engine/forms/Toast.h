#pragma once
// Messages that rise and fade: the newest in the middle of the screen, older ones above it.
#include <string>

#include "platform/display/DisplayObject.h"

namespace forms {

void toast(const std::string& text);  // none for an empty text
// Tells the player why something can't be done; the same text is shown once at a time, however often he tries.
void refuse(const std::string& text);

void clearToasts();
// True: moves the messages to the bottom of the screen, while there is something to read in the middle.
void moveToasts(bool low);
// The layer that the messages lie on; without one they lie on the stage.
void setToastLayer(base::Ref<platform::Container> layer);

}  // namespace forms
