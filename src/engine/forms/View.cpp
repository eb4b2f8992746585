/*
 * Takes a view down once: ends its scope, clears its handlers, disposes of the container, then
 * calls `onDisposed`.
 */
#include "engine/forms/View.h"

#include "engine/core/GlobalEventManager.h"

namespace forms {

void View::dispose() {
  if (disposed() || scope_.over()) return;
  // The steps below may drop the last other reference.
  base::Ref<View> self(this);
  scope_.end();
  core::MasterEventManager::clearHeap(this);
  Container::dispose();
  onDisposed();
}

void View::bind(
    const base::Ref<platform::DisplayObject>& button, std::function<void()> action, input::Press press,
    const std::string& sound) {
  input::DisplayUtil::registerTouchClick(this, button.get(), {scope_, std::move(action)}, press, sound);
}

}  // namespace forms
