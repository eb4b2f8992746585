#pragma once
// The text fields of a form. They are drawn above everything else, so they have to be hidden while the form slides or a
// question covers it. The cursor is in the first field without a text of the player's own; after a wait or a question,
// it returns to the field that had it before.
#include <string>
#include <vector>

#include "engine/resources/Places.h"
#include "platform/input/TextInput.h"

namespace accounts {

class Inputs {
 public:
  using Options = platform::TextInput::Options;  // `add` sets width and height
  Inputs();
  Inputs(const Inputs&) = delete;
  ~Inputs();

  platform::TextInput& add(const std::string& name, const resources::Place& place, Options options);
  const std::string& text(std::size_t index) const { return fields_[index]->text(); }
  void show(bool visible);
  void setTouchable(bool touchable);

 private:
  void updateVisibility();
  void restoreCursor();
  std::vector<base::Ref<platform::TextInput>> fields_;
  bool shown_ = false;
  base::Scope scope_;
  base::Handler<> questionsChanged_{scope_, [this] { updateVisibility(); }};
};

}  // namespace accounts
