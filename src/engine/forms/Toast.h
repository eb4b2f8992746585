#pragma once
// Messages that rise and fade: the newest in the middle of the screen, older ones above it.
#include <string>

#include "platform/display/DisplayObject.h"

namespace forms {

void toast(const std::string& text);  // none for an empty text
// Tells the player why something can't be done; the same text is shown once at a time, however often he tries.
void refuse(const std::string& text);

void clearToasts();
// Where there is something to read in the middle, messages lie at the bottom of the screen, until that life ends.
void keepToastsLow(const base::Life& reading);
// The layer that the messages lie on; without one they lie on the stage.
void setToastLayer(base::Ref<platform::Container> layer);

}  // namespace forms
