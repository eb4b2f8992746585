#pragma once
// Shows the opening movie over everything else, with a button to skip it.
#include <functional>

#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "platform/display/TimelineMovie.h"

namespace shell {

class OpeningMovie2 : public forms::View {
 public:
  // `ended` is called once, even if the movie can't be played. If it is already playing, `ended` waits for its end.
  static void show(std::function<void()> ended = {});
  static bool isShown();

 private:
  void onDisposed() override;
  void play(const base::Ref<platform::TimelineMovie>& movie);

  std::vector<std::function<void()>> ended_;
  forms::InputHold hold_;
};

}  // namespace shell
