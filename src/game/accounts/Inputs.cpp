/*
 * Puts text fields on the native overlay and decides when they can be seen and which one has the
 * cursor. A field is visible only if the form wants it and no question is open, so both kinds of
 * change go through `updateVisibility`.
 */
#include "game/accounts/Inputs.h"

#include <algorithm>

#include "engine/forms/FormConfirm.h"
#include "platform/app/App.h"

namespace accounts {

using forms::FormConfirm;

Inputs::Inputs() { FormConfirm::changed().add(questionsChanged_); }
Inputs::~Inputs() {
  FormConfirm::changed().remove(questionsChanged_);
  // The fields belong to the overlay, not to the form, so they would stay on the screen without
  // this.
  for (const auto& field : fields_) field->removeFromParent(true);
}

platform::TextInput& Inputs::add(const std::string& name, const resources::Place& place, Options options) {
  options.width = place.box.width;
  options.height = place.box.height;
  auto field = base::make<platform::TextInput>(options);
  field->name = name;
  field->setPosition(place.box.x, place.box.y);
  field->setVisible(false);
  platform::NativeStage::overlay()->addChild(field);
  // The order of the calls to `add` gives the indexes that `text` takes.
  fields_.push_back(field);
  return *field;
}

void Inputs::show(bool visible) {
  shown_ = visible;
  updateVisibility();
}
void Inputs::updateVisibility() {
  for (const auto& field : fields_) field->setVisible(shown_ && !FormConfirm::curConfirmNum());
  restoreCursor();
}
void Inputs::restoreCursor() {
  auto next = std::ranges::find(fields_, platform::TextInput::last());
  // The player can keep a proposed text, so the keyboard of a touch screen mustn't open for it by itself.
  if (next == fields_.end())
    next = std::ranges::find_if(fields_, [](const auto& field) {
      return field->text().empty() || (field->hasProposal() && !platform::App::usesTouchScreen());
    });
  if (next != fields_.end()) (*next)->focus();  // has no effect on a hidden field
}
void Inputs::setTouchable(bool touchable) {
  for (const auto& field : fields_) {
    // Takes the cursor away as well, so that typing can't change the text during a wait.
    if (!touchable) field->blur();
    field->setTouchable(touchable);
  }
  if (touchable) restoreCursor();
}

}  // namespace accounts
