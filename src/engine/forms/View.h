#pragma once
// The base of everything that lives on a screen. What it started, bound and registered ends with it, in one place.
#include <functional>
#include <string>

#include "base/Scope.h"
#include "engine/input/DisplayUtil.h"

namespace forms {

class View : public platform::Container {
 public:
  void dispose() final;

 protected:
  // Called once, after everything else of the view has ended: gives back what was borrowed, and answers callers that
  // still wait. An override calls its base's last.
  virtual void ended() {}

  void bind(
      const base::Ref<platform::DisplayObject>& button, std::function<void()> action,
      input::Press press = input::Press::Shrink, const std::string& sound = input::kPressSound);

  base::Scope scope_;  // ends with the view
};

}  // namespace forms
