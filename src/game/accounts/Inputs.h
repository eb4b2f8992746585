#pragma once
// What a form has the player type into. These fields lie above all of the game, so they show only while their form
// rests and no question covers it, and take no touch while it waits. The first empty one has the cursor, and after a
// wait or a question the one that had it before.
#include <string>
#include <vector>

#include "engine/resources/Places.h"
#include "platform/input/TextInput.h"

namespace accounts {

class Inputs {
 public:
  using Options = platform::TextInput::Options;  // width and height are the place's
  Inputs();
  Inputs(const Inputs&) = delete;
  ~Inputs();

  platform::TextInput& add(const std::string& name, const resources::Place& place, Options options);
  const std::string& text(std::size_t index) const { return fields_[index]->text(); }
  void clear(std::size_t index);
  void show(bool visible);
  void setTouchable(bool touchable);

 private:
  void showOrHide();
  void takeCursor();
  std::vector<base::Ref<platform::TextInput>> fields_;
  bool shown_ = false;
  base::Scope scope_;
  base::Handler<> questionsChanged_{scope_, [this] { showOrHide(); }};
};

}  // namespace accounts
