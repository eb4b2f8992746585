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

class Machine : public base::Object {
 public:
  void run(Switch next) {
    waiting_.push_back(std::move(next));
    if (state_ != Busy) begin();
  }
  void place(const base::Ref<Scene>& scene) {
    scene_ = scene;
    Layers::add(Layer::Base, scene);
  }
  void uncover();
  void end();

  Scene* current() const { return scene_.get(); }
  Switch::Place heading() const { return waiting_.empty() ? now_.place : waiting_.back().place; }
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
  std::deque<Switch> waiting_;
  Switch now_{};
  base::Weak<Scene> scene_;
  base::Scope scope_;  // for callbacks of the current switch; it restarts with the next one
  core::FuncOrderManager::Hold popups_ = core::FuncOrderManager::hold();  // delays popups until the menu is visible
};

void Machine::begin() {
  scope_.restart();
  state_ = Busy;
  popups_ = core::FuncOrderManager::hold();
  now_ = std::move(waiting_.front());
  waiting_.pop_front();
  if (!now_.then.first) return cover();
  now_.then.first(base::alive(scope_, [this] { cover(); }));
}

void Machine::cover() {
  if (scene_) scene_->leaving();
  bool closes = SceneTransForm::show(
      {.covered = base::alive(scope_, [this] { covered(); }), .delay = now_.delay, .image = now_.picture});
  if (!closes) covered();  // the curtain is still closed since the last switch
}

void Machine::covered() {
  if (scene_) scene_->dispose();
  for (Layer layer : {Layer::Form, Layer::Effect}) Layers::empty(layer);
  if (now_.clear) now_.clear();
  if (now_.then.covered) now_.then.covered();
  platform::Device::releaseMemory();
  if (!now_.then.behind) return load();
  now_.then.behind(base::alive(scope_, [this] { load(); }));
}

void Machine::load() {
  base::Join join(scope_, "the next scene's loads", [this] { build(); });
  if (now_.load) now_.load(scope_, [ended = join.part("all")] { ended(true); });
  join.go();
}

void Machine::build() {
  base::Join join(scope_, "the next scene", [this] { built(); });
  place(now_.make([ended = join.part("its view")] { ended(true); }));
  join.go();
}

void Machine::built() {
  state_ = Built;
  if (now_.then.built) now_.then.built();
  if (!waiting_.empty()) return begin();
  if (now_.opens) core::Util::callFunctionDelay(scope_, now_.stay, [this] { uncover(); });
}

void Machine::uncover() {
  if (state_ != Built) return;
  state_ = Busy;
  SceneTransForm::hide(base::alive(scope_, [this] { shown(); }));
}

void Machine::shown() {
  if (!waiting_.empty()) return begin();
  state_ = Idle;
  if (now_.place == Switch::ToMenu) popups_ = nullptr;
  if (scene_) scene_->shown();
  if (scene_ && forms::FormConfirm::curConfirmNum() > 0) scene_->interrupted();  // a question has opened meanwhile
  if (now_.then.shown) now_.then.shown();
}

base::Ref<Machine> one;

void Machine::end() {
  scope_.end();
  one = nullptr;
}

Machine& machine() {
  if (!one) {
    one = base::make<Machine>();
    core::gameEnds().add(base::handler(one.get(), &Machine::end));
  }
  return *one;
}

}  // namespace

void run(Switch next) { machine().run(std::move(next)); }
void place(const base::Ref<Scene>& scene) { machine().place(scene); }
void uncover() { machine().uncover(); }
// These getters don't create the machine, since they are also called while the game ends.
Scene* current() { return one ? one->current() : nullptr; }
Switch::Place heading() { return one ? one->heading() : Switch::ToTitle; }
bool isSwitching() { return one && !one->idle(); }

}  // namespace scenes
