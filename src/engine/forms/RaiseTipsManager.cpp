/*
 * Stacks short messages as toasts that vanish by themselves. `addRaiseTips` appends a toast to
 * `shown` and moves the older ones up, `show` puts it on the screen, and `fade` takes it off after
 * three seconds. Places follow from the order in `shown` alone, so `makeRoom` can be called at any
 * time. The delays run in the program's scope and can outlast a toast, which is why `show` and
 * `fade` check whether it is disposed.
 */
#include "engine/forms/RaiseTipsManager.h"

#include <algorithm>

#include "engine/core/Util.h"
#include "engine/media/FontManager.h"
#include "platform/display/Shape.h"
#include "platform/display/TextField.h"

namespace forms {
namespace {

using platform::Container, platform::Tween;
namespace prop = platform::prop;

// On a stage of 960 by 640, this puts the newest toast at (50, 300).
constexpr double kWidth = 860, kHeight = 40, kLeft = (960 - kWidth) / 2, kTop = (640 - kHeight) / 2;
// The times are in ms; tweens take seconds, hence the division in `makeRoom`.
constexpr double kStay = 3000, kRise = 300, kFontSize = 30;

std::vector<base::Ref<Container>> shown;  // oldest first; the last ones may still wait for their place
base::Weak<Container> layer;

Container* place() { return layer ? layer.get() : platform::Stage::current(); }

base::Ref<Container> makeToast(const std::string& text) {
  auto toast = base::make<Container>();
  auto bar = base::make<platform::Shape>();
  bar->beginFill(0);
  bar->drawRoundRect(0, 0, kWidth, kHeight, 4, 4);
  bar->setAlpha(0.6);
  toast->addChild(bar);
  auto field = base::make<platform::TextField>(
      kWidth, kHeight, text, media::FontManager::BITMAP_FONT_TIPS_TXT, kFontSize, 0xFFFFFF);
  field->setShrink(true);
  toast->addChild(field);
  toast->setTouchable(false);
  toast->name = "toast";
  return toast;
}

// Every toast one bar above the next newer one.
void makeRoom() {
  // Starts one bar above the oldest toast's place. Three toasts start from 300 - 120 = 180 and get
  // 220, 260 and 300. One that still waits takes up a place but isn't moved yet.
  double y = kTop - kHeight * double(shown.size());
  for (auto& toast : shown)
    if (y += kHeight; toast->parent() && toast->y() != y) Tween::to(toast.get(), kRise / 1000, {{prop::y, y}});
}

void fade(const base::Ref<Container>& toast) {
  if (toast->disposed()) return;
  // Taken out before the tween, so that a later `makeRoom` doesn't pull it back while it rises.
  std::erase(shown, toast);
  Tween::to(
      toast.get(), 0.5, {{prop::autoAlpha, 0}, {prop::y, toast->y() - 50}}, platform::ease::linear,
      {.completed = [toast] { toast->removeFromParent(true); }});
}

void show(const base::Ref<Container>& toast) {
  Container* parent = place();
  if (!parent || toast->disposed()) return;
  parent->addChild(toast);
  // Newer toasts may have been added while this one waited without a parent; now it moves to its
  // place above them.
  makeRoom();
  core::Util::callFunctionDelay(
      base::Scope::program(), [toast] { fade(toast); }, kStay);
}

}  // namespace

void RaiseTipsManager::setLayer(base::Ref<Container> next) { layer = next; }

const std::string& RaiseTipsManager::addRaiseTips(const std::string& text) {
  if (!place()) return text;
  // Toasts that were disposed elsewhere would still take up places.
  std::erase_if(shown, [](const base::Ref<Container>& toast) { return toast->disposed(); });
  // The first toast needn't wait; later ones give the older toasts 300 ms to move out of the
  // middle.
  double wait = shown.empty() ? 0 : kRise;
  auto toast = makeToast(text);
  toast->setPosition(kLeft, kTop);
  shown.push_back(toast);
  makeRoom();
  constexpr bool kAtOnce = true;
  core::Util::callFunctionDelay(
      base::Scope::program(), [toast] { show(toast); }, wait, kAtOnce);
  return text;
}

void RaiseTipsManager::clear() {
  // Empties `shown` first, so the loop runs over a list that nothing else can change.
  for (auto& toast : std::exchange(shown, {})) toast->removeFromParent(true);
}

}  // namespace forms
