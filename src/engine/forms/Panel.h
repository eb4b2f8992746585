#pragma once
// What the small boxes that ask something share: a dark board with a light edge, its texts, and its
// buttons.
#include <string>

#include "platform/display/Shape.h"
#include "platform/display/TextField.h"

namespace forms {

base::Ref<platform::Shape> makePanel(double width, double height);
// A small friend who looks over the upper edge of a board, near its upper right corner.
void addFriend(platform::Container& box, base::Point corner);
// Lets a box with such a board jump up about its middle. Meanwhile fingers that are down let go of what now lies below,
// and none that taps fast answers what nobody has read.
void popUp(platform::DisplayObject& box, double width, double height);

// White, centred, shrinking into its box; without a font in that of the tips.
base::Ref<platform::TextField> makePanelText(
    const base::Rect& box, const std::string& text, double size, const std::string& font = "");

// "btnYes" and "btnNo"; a box that only tells has an "OK" for its yes. Before something is lost, yes is red ("Lose")
// and no is green ("Keep"), for players who can't read. A box must be answerable: a word stands in for a picture that
// is missing.
enum class Answer { Yes, No, Ok, Lose, Keep };
base::Ref<platform::DisplayObject> makeAnswerButton(Answer answer, double x, double y);

}  // namespace forms
