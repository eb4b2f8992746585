/*
 * Keeps message boxes in a queue and shows them one by one over a shared backdrop. `show` puts
 * each new box into the queue and the layer at once, but a box stays hidden until it is first. An
 * answer runs its callback and then disposes of the box; `onDisposed` takes it out of the queue
 * and shows the next, or fades the backdrop if none is left.
 */
#include "engine/forms/FormConfirm.h"

#include <algorithm>
#include <deque>

#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/Panel.h"
#include "engine/forms/Toast.h"
#include "engine/forms/View.h"
#include "engine/input/KeyboardManager.h"

namespace forms {
namespace {

// The text is centered in the panel, as 35 + 430 + 35 = 500, and ends at 35 + 175 = 210, above the
// buttons at 250.
constexpr double kWidth = 500, kHeight = 330, kTextWidth = 430, kTextHeight = 175, kTextMargin = 35, kButtonY = 250;
constexpr double kYesX = 50, kNoX = 310, kOkX = 180;

class Box : public View {
 public:
  Box(const std::string& text, FormConfirm::Options options) : options_(std::move(options)), text_(text) {}

  void onCreate() override {
    Container::onCreate();
    name = "confirm";
    addChild(makePanel(kWidth, kHeight));
    addPeekingFriend(*this, {kWidth, 0});
    addChild(
        makePanelText({kTextMargin, kTextMargin, kTextWidth, kTextHeight}, text_, options_.fontSize, options_.font));
    if (options_.needBtnCancel) {
      button(options_.isIrreversible ? Answer::RedYes : Answer::Yes, kYesX, options_.yes);
      button(options_.isIrreversible ? Answer::GreenNo : Answer::No, kNoX, options_.no);
    } else {
      button(Answer::Ok, kOkX, options_.yes);
    }
    // In the middle of the stage, but 50 higher.
    setPosition((platform::kStageWidth - kWidth) / 2, (platform::kStageHeight - kHeight) / 2 - 50);
    setVisible(false);
  }
  void show() {
    setVisible(true);
    popUp(*this, kWidth, kHeight);
    keepToastsLow(scope_);
    takeBackKey();
  }
  // Registers the handler anew, so that it comes after those that forms have registered meanwhile.
  void takeBackKey() {
    auto handler = base::handler(this, &Box::no);
    input::KeyboardManager::removeKeyBackFuncSoft(handler);
    input::KeyboardManager::regKeyBackFuncSoft(this, handler);
  }
  FormConfirm::Type type() const { return options_.type; }

 private:
  void button(Answer kind, double x, const std::function<void()>& callback) {
    auto shown = makeAnswerButton(kind, x, kButtonY);
    addChild(shown);
    bind(shown, [this, callback] {
      answer(callback);
      ignoreDoubleTap();  // the second tap would press what the box has covered
    });
  }
  void no() {
    // While input is disabled, for example while a form slides, the back key doesn't answer the
    // box.
    if (stage() && stage()->input()) answer(options_.no);
  }
  void answer(const std::function<void()>& callback);
  void onDisposed() override;

  FormConfirm::Options options_;
  std::string text_;
  bool answered_ = false;
};

std::deque<base::Ref<Box>> queue;  // the first one is shown
base::Ref<platform::DisplayObject> backdrop;

// This box stays first in the queue while the callback runs, so a box that the callback opens has to wait. The callback
// may also remove all boxes. If this is the last box, its backdrop begins to fade before the call, so that a window
// opened by the callback can reuse it.
void Box::answer(const std::function<void()>& callback) {
  // The queue drops its reference in `onDisposed`, so this one keeps the box alive until the end.
  base::Ref<Box> self(this);
  // A box answers once, even if the callback leads back here.
  if (std::exchange(answered_, true)) return;
  if (queue.size() == 1) Layers::fadeBackdrop(std::exchange(backdrop, nullptr));
  if (callback) callback();
  dispose();
}

void Box::onDisposed() {
  std::erase(queue, this);
  if (!queue.empty()) return queue.front()->show();
  Layers::fadeBackdrop(std::exchange(backdrop, nullptr));
  FormConfirm::changed().send();
}

}  // namespace

void FormConfirm::show(const std::string& text, Options options) {
  if (!platform::Stage::current()) return;
  if (options.type != Type::Any && isOpen(options.type)) return;
  queue.push_back(base::make<Box>(text, std::move(options)));
  Layers::add(Layer::Confirm, queue.back());
  // The backdrop can be missing although a box is in the queue: `answer` gives it up before the
  // last box's callback, which may open another box.
  if (!backdrop) backdrop = Layers::addBackdrop(*queue.back());
  if (queue.size() > 1) return;
  queue.front()->show();
  changed().send();
}

void FormConfirm::takeBackKey() {
  if (!queue.empty()) queue.front()->takeBackKey();
}

// Goes from the back, so that no waiting box moves to the front and pops up.
void FormConfirm::removeAllForm() {
  while (!queue.empty()) base::Ref(queue.back())->dispose();
}

void FormConfirm::remove(Type type) {
  // Removes the first match only. `Any` is no wildcard here: it matches boxes of just that type.
  // The extra `Ref` keeps the box alive while it leaves the queue.
  if (auto box = std::ranges::find(queue, type, &Box::type); box != queue.end()) base::Ref(*box)->dispose();
}

bool FormConfirm::isOpen(Type type) { return std::ranges::count(queue, type, &Box::type) > 0; }

// Includes the boxes that are still waiting.
int FormConfirm::curConfirmNum() { return int(queue.size()); }

base::Signal<>& FormConfirm::changed() {
  static base::Signal<> signal;
  return signal;
}

}  // namespace forms
