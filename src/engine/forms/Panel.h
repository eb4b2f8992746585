#pragma once
// The parts of a small message box: a dark panel with a light border, its text and its buttons.
#include <string>

#include "platform/display/Shape.h"
#include "platform/display/TextField.h"

namespace forms {

base::Ref<platform::Shape> makePanel(double width, double height);
// Adds a small character who looks over the upper edge of the box. `corner` is the box's upper right corner.
void addPeekingFriend(platform::Container& box, base::Point corner);
// Lets a new box grow from its center. Input is disabled meanwhile, so that fast taps don't answer a question before
// the player has read it.
void popUp(platform::DisplayObject& box, double width, double height);

// Creates a white, centered text, which is made smaller if it doesn't fit. The default font is that of the tips.
base::Ref<platform::TextField> makePanelText(
    const base::Rect& box, const std::string& text, double size, const std::string& font = "");

// `Ok` is for notices, and `Cancel` for messages that stay open while the player has to wait. `RedYes` and `GreenNo`
// are "Yes" and "No" for questions about something that can't be undone: "Yes" is red and "No" is green there, for
// players who can't read. If a button's image is missing, it shows a text instead, so that the player can always close
// the box. The buttons are named "btnYes" and "btnNo".
enum class Answer { Yes, No, Ok, Cancel, RedYes, GreenNo };
base::Ref<platform::DisplayObject> makeAnswerButton(Answer answer, double x, double y);

}  // namespace forms
