/*
 * Replaces one scene with another behind a curtain, one switch at a time. `run` puts a switch into
 * a queue, and the `Switcher` takes it through its stages: close the curtain, remove the old
 * scene, load, build, and open the curtain again. A stage often ends in a callback that starts the
 * next one, and `scope_` cuts off callbacks of a switch that has been replaced. Requests that
 * arrive in between wait until the new scene is built or shown. The single `Switcher` is created
 * on first use and removed when the game ends.
 */
#include "game/scenes/Switch.h"

#include <deque>

#include "base/Join.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Layers.h"
#include "engine/forms/SceneTransForm.h"
#include "platform/app/Device.h"

namespace scenes {
namespace {

using forms::Layer, forms::Layers, forms::SceneTransForm;

class Switcher : public base::Object {
 public:
  void run(Switch next) {
    queue_.push_back(std::move(next));
    // In the state `Built`, the next switch can start at once, since the curtain is still closed.
    // While `Busy`, the request waits for `built` or `shown` to pick it up.
    if (state_ != Busy) begin();
  }
  void addScene(const base::Ref<Scene>& scene) {
    scene_ = scene;
    Layers::add(Layer::Base, scene);
  }
  void openCurtain();
  void end();

  Scene* current() const { return scene_.get(); }
  // The last request in the queue wins: while the menu is shown and a battle is queued, this is
  // already the battle.
  Switch::Destination destination() const { return queue_.empty() ? current_.destination : queue_.back().destination; }
  bool idle() const { return state_ == Idle; }

 private:
  void begin();
  void cover();
  void covered();
  void load();
  void build();
  void built();
  void shown();

  enum { Idle, Busy, Built } state_ = Idle;  // `Built`: the new scene is ready, but the curtain is still closed
  std::deque<Switch> queue_;
  Switch current_{};
  // The reference is weak, so the stages check that the scene still exists before they use it.
  base::Weak<Scene> scene_;
  base::Scope scope_;  // for callbacks of the current switch; it restarts with the next one
  core::FuncOrderManager::Hold popupHold_ = core::FuncOrderManager::hold();  // delays popups until the menu is visible
};

void Switcher::begin() {
  // Also cancels a delayed opening of the curtain that the previous switch has left behind.
  scope_.restart();
  state_ = Busy;
  popupHold_ = core::FuncOrderManager::hold();
  current_ = std::move(queue_.front());
  queue_.pop_front();
  if (!current_.callbacks.first) return cover();
  current_.callbacks.first(base::ifAlive(scope_, [this] { cover(); }));
}

void Switcher::cover() {
  // The scene still exists completely here, so it can save its state.
  if (scene_) scene_->leaving();
  bool closes = SceneTransForm::show(
      {.covered = base::ifAlive(scope_, [this] { covered(); }), .delay = current_.delay, .image = current_.picture});
  if (!closes) covered();  // the curtain is still closed since the last switch
}

void Switcher::covered() {
  // The scene goes first, then the forms and effects above it, and then the data that `clear`
  // removes. Memory is released after all of them, so that it includes what they have used.
  if (scene_) scene_->dispose();
  for (Layer layer : {Layer::Form, Layer::Effect}) Layers::empty(layer);
  if (current_.clear) current_.clear();
  if (current_.callbacks.covered) current_.callbacks.covered();
  platform::Device::releaseMemory();
  if (!current_.callbacks.beforeLoading) return load();
  current_.callbacks.beforeLoading(base::ifAlive(scope_, [this] { load(); }));
}

void Switcher::load() {
  base::Join join(scope_, "the next scene's loads", [this] { build(); });
  if (current_.load) current_.load(scope_, [ended = join.part("all")] { ended(true); });
  join.go();
}

void Switcher::build() {
  base::Join join(scope_, "the next scene", [this] { built(); });
  addScene(current_.make([ended = join.part("its view")] { ended(true); }));
  // This comes after `addScene`, since a scene may report that it is ready while `make` is still
  // running, before `scene_` is set.
  join.go();
}

void Switcher::built() {
  state_ = Built;
  if (current_.callbacks.built) current_.callbacks.built();
  // The scene just built is then replaced without ever being shown, and its `shown` callbacks are
  // skipped.
  if (!queue_.empty()) return begin();
  // Otherwise the state stays `Built` until the scene calls `openCurtain` itself or another switch
  // begins.
  if (current_.opensCurtain) core::Util::callFunctionDelay(scope_, current_.openDelay, [this] { openCurtain(); });
}

void Switcher::openCurtain() {
  // A second call has no effect, because the first one leaves the state `Built`.
  if (state_ != Built) return;
  state_ = Busy;
  SceneTransForm::hide(base::ifAlive(scope_, [this] { shown(); }));
}

void Switcher::shown() {
  if (!queue_.empty()) return begin();
  state_ = Idle;
  // After a switch to a battle or the title screen, popups remain on hold.
  if (current_.destination == Switch::ToMenu) popupHold_ = nullptr;
  // The scene starts before it may be interrupted, so a battle begins and then pauses.
  if (scene_) scene_->shown();
  if (scene_ && forms::FormConfirm::curConfirmNum() > 0) scene_->interrupted();  // a question has opened meanwhile
  if (current_.callbacks.shown) current_.callbacks.shown();
}

base::Ref<Switcher> instance;

void Switcher::end() {
  scope_.end();
  // This may delete the object itself, so nothing may follow that uses its members.
  instance = nullptr;
}

Switcher& switcher() {
  if (!instance) {
    instance = base::make<Switcher>();
    core::gameEnds().add(base::handler(instance.get(), &Switcher::end));
  }
  return *instance;
}

}  // namespace

void run(Switch next) { switcher().run(std::move(next)); }
void addScene(const base::Ref<Scene>& scene) { switcher().addScene(scene); }
void openCurtain() { switcher().openCurtain(); }
// These getters don't create the `Switcher`, since they are also called while the game ends.
Scene* current() { return instance ? instance->current() : nullptr; }
Switch::Destination destination() { return instance ? instance->destination() : Switch::ToTitle; }
// Without a `Switcher`, this is false, so the default destination above doesn't count as a return
// to the title screen.
bool isSwitching() { return instance && !instance->idle(); }

}  // namespace scenes
