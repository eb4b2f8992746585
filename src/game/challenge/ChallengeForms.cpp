/*
 * Fills two windows with pictures and texts at the places given by their layouts. In both, the
 * bound buttons do nothing but close the form.
 */
#include "game/challenge/ChallengeForms.h"

#include "engine/forms/Panel.h"
#include "engine/texts/Text.h"
#include "game/common/ModeName.h"

namespace challenge {

using texts::Text;

// A form that is already open keeps its own type and callback; the new type isn't shown.
void FormVsOpen::announce(int vsOpenType, std::function<void()> closed) {
  if (getExistInstance()) {
    closed();
  } else {
    show(vsOpenType, std::move(closed));
  }
}

void FormVsOpen::build() {
  for (const char* part : {"bg", "iconView", "iconVS"}) drawing_.picture(*this, part);
  common::addModeName(scope_, *this, drawing_, "mode", vsOpenType_);
  drawing_.field(*this, "text", Text::TEXT_VS_MODE_UNLOCKED);
  bind(drawing_.picture(*this, "btnClose"), [this] { close(); });
}

// --- help ---

void FormVSHelp::show() {
  // If `create` returns no form, nothing is opened.
  if (auto form = create()) form->open();
}

void FormVSHelp::build() {
  const auto& places = resources::Places::of("FormVSHelp");
  const base::Rect& box = places.at("box").box;
  media::VexelUtil::put(*this, forms::makePanel(box.width, box.height), {box.x, box.y});
  forms::addPeekingFriend(*this, {box.x + box.width, box.y});
  addChild(places.field("title", "", Text::TEXT_VS_HELP_TOP));
  std::string content = Text::TEXT_VS_HELP_CONTENT;
  // The text marks a line break with the two characters "/n". Searching from the start each time
  // ends safely, since an inserted line break can't form a new mark.
  for (auto at = content.find("/n"); at != content.npos; at = content.find("/n")) content.replace(at, 2, "\n");
  addChild(places.field("content", "", content));
  // Both answers have the same effect, as the form asks for no decision.
  for (auto [answer, place] : {std::pair{forms::Answer::Yes, "yes"}, {forms::Answer::No, "no"}}) {
    auto button = forms::makeAnswerButton(answer, places.at(place).box.x, places.at(place).box.y);
    addChild(button);
    bind(button, [this] { close(); });
  }
}

}  // namespace challenge
