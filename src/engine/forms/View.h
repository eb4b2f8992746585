#pragma once
// The base class of screens and their parts. `dispose` removes the view, its buttons and event handlers, and cancels
// the delayed calls and animations that were started with `scope_`.
#include <functional>
#include <string>

#include "base/Scope.h"
#include "engine/input/DisplayUtil.h"

namespace forms {

class View : public platform::Container {
 public:
  void dispose() final;

 protected:
  // Called once, at the end of `dispose`. An override releases shared resources and answers callers that are still
  // waiting, and then calls the function of its base class.
  virtual void onDisposed() {}

  void bind(
      const base::Ref<platform::DisplayObject>& button, std::function<void()> action,
      input::Press press = input::Press::Shrink, const std::string& sound = input::kPressSound);

  base::Scope scope_;  // ends with the view
};

}  // namespace forms
