#include "engine/forms/FormConfirm.h"

#include <deque>

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/Board.h"
#include "engine/forms/Layers.h"
#include "engine/input/DisplayUtil.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/Bitmap.h"

namespace forms {
namespace {

constexpr double kWidth = 500, kHeight = 330, kTextWidth = 430, kTextHeight = 175, kText = 35, kButtonY = 250;
constexpr double kYesX = 50, kNoX = 310, kAloneX = 180;

class Box : public platform::Container {
 public:
  Box(const std::string& text, FormConfirm::Options options) : options_(std::move(options)), text_(text) {}

  void onCreate() override {
    Container::onCreate();
    name = "confirm";
    addChild(makeBoard(kWidth, kHeight));
    addChild(makeBoardText({kText, kText, kTextWidth, kTextHeight}, text_, options_.fontSize, options_.font));
    button(Answer::Yes, options_.needBtnCancel ? kYesX : kAloneX, &Box::yes);
    if (options_.needBtnCancel) button(Answer::No, kNoX, &Box::no);
    setPosition((960 - kWidth) / 2, (640 - kHeight) / 2 - 50);
    setVisible(false);
  }
  void show() {
    setVisible(true);
    input::KeyboardManager::regKeyBackFuncSoft(this, base::handler(this, &Box::no));
  }
  void clear() override {
    core::MasterEventManager::clearHeap(this);
    dispose();
  }
  int type() const { return options_.type; }

 private:
  void button(Answer answer, double x, void (Box::*action)()) {
    auto shown = makeAnswerButton(answer, x, kButtonY);
    addChild(shown);
    input::DisplayUtil::registTouchClick(this, shown.get(), base::handler(this, action), input::Press::Shrink);
  }
  void yes() { answer(options_.yes); }
  void no() { answer(options_.no); }
  void answer(const std::function<void()>& callback);

  FormConfirm::Options options_;
  std::string text_;
  bool answered_ = false;
};

std::deque<base::Ref<Box>> queue;  // the first one is shown
base::Ref<platform::DisplayObject> mask;

void dropMask() {
  if (mask) mask->removeFromParent(true);
  mask = nullptr;
}

// The callback runs while its own box still stands: what it asks for comes behind it.
void Box::answer(const std::function<void()>& callback) {
  if (std::exchange(answered_, true)) return;
  base::Ref<Box> self(this);
  if (callback) callback();
  clear();
  std::erase(queue, self);
  if (queue.empty())
    dropMask();
  else
    queue.front()->show();
}

}  // namespace

void FormConfirm::show(const std::string& text, Options options) {
  if (!platform::Stage::current()) return;
  std::erase_if(queue, [](const base::Ref<Box>& box) { return box->disposed(); });  // its layer was emptied
  for (auto& box : queue)
    if (options.type != kUntyped && box->type() == options.type) return;
  if (!mask || mask->disposed()) {
    mask = media::VexelUtil::coverMaskToStage();
    Layers::add(Layer::Confirm, mask);
  }
  queue.push_back(base::make<Box>(text, std::move(options)));
  Layers::add(Layer::Confirm, queue.back());
  if (queue.size() == 1) queue.front()->show();
}

void FormConfirm::removeAllForm() {
  for (auto& box : std::exchange(queue, {})) box->clear();
  dropMask();
}

int FormConfirm::curConfirmNum() { return int(queue.size()); }

}  // namespace forms
