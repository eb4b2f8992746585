/*
 * Builds and removes the game's display tree within the shared `AppState`, and maps the stage to a
 * rectangle of the window. `create` sets the view port at once but leaves the tree to a timer, so
 * handlers added right after it still hear both signals. `destroy` restarts the scope that this
 * timer uses before it disposes of the tree. `start` and `stop` only set flags, which `running`
 * combines.
 */
#include "platform/app/DisplayPlatform.h"

#include <cmath>

#include "platform/app/AppState.h"
#include "platform/display/Renderer.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"

namespace platform {

static std::unique_ptr<AppState>& state = AppState::current;
static base::Signal<> contextSignal, rootSignal;

void DisplayPlatform::create(std::function<base::Ref<DisplayObject>()> makeRoot, const base::Rect& viewPort) {
  setViewPort(viewPort);
  Timers::set(state->display, 0, [makeRoot = std::move(makeRoot)] {
    state->stage->becomeCurrent();
    Renderer::contextCreated().add({state->display, [] { contextSignal.send(); }});
    // The handler above hears only of later contexts, so the present one is announced here, before
    // `makeRoot` builds anything.
    contextSignal.send();
    state->root = makeRoot();
    // Index 0 puts the game below whatever the stage already holds.
    state->stage->addChildAt(state->root, 0);
    rootSignal.send();
  });
}

void DisplayPlatform::destroy() {
  if (!state) return;
  state->display.restart();
  state->stage->dispose();
  if (state->root) state->root->dispose();
  state->root = nullptr;
}

base::Signal<>& DisplayPlatform::contextCreated() { return contextSignal; }
base::Signal<>& DisplayPlatform::rootCreated() { return rootSignal; }
DisplayObject* DisplayPlatform::root() { return state ? state->root.get() : nullptr; }

void DisplayPlatform::start() {
  if (!state) return;
  // Animations continue where they were, as if no time had passed since `stop`.
  if (state->stopped) state->lastFrame = Clock::now();
  state->started = true;
  state->stopped = false;
}
void DisplayPlatform::stop() {
  if (state) state->stopped = true;
}
bool DisplayPlatform::running() { return state && state->started && !state->stopped; }

void DisplayPlatform::setRootVisible(bool visible) {
  if (root()) root()->setVisible(visible);
}

void DisplayPlatform::setViewPort(const base::Rect& viewPort) {
  state->viewPort = viewPort;
  state->touches->setViewPort(viewPort);
  state->overlay->setPosition(viewPort.x, viewPort.y);
  state->overlay->setScaleX(viewPort.width / kStageWidth);
  state->overlay->setScaleY(viewPort.height / kStageHeight);
}
const base::Rect& DisplayPlatform::viewPort() { return state->viewPort; }

// The smaller ratio wins, so nothing is cut off. With a stage of 800 × 600, a window of 1000 × 600
// would give min(1.25, 1) = 1, and a port of 800 × 600 at x = 100.
base::Rect DisplayPlatform::fit(double width, double height, bool wholePixels) {
  double factor = std::min(width / kStageWidth, height / kStageHeight);
  base::Rect port{0, 0, kStageWidth * factor, kStageHeight * factor};
  if (wholePixels) {
    port.width = std::floor(port.width);
    port.height = std::floor(port.height);
  }
  port.x = std::floor((width - port.width) / 2);
  port.y = std::floor((height - port.height) / 2);
  return port;
}

}  // namespace platform
