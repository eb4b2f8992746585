/*
 * Builds a stack of named containers, puts display objects into them, and passes one dimmed
 * backdrop on from a closing window to the next. Both shared pointers are weak, so the layers and
 * a fading backdrop live only as long as someone else holds them. `fadeBackdrop` leaves its
 * backdrop in `fadingBackdrop`, where `addBackdrop` picks it up and `isEmpty` discounts it.
 */
#include "engine/forms/Layers.h"

#include "engine/media/Bitmap.h"

namespace forms {
namespace {
// The order must match `Layer`, because `of` uses the enum value as child index: `Confirm` is 2
// and finds "confirm".
constexpr const char* kNames[] = {"base", "form", "confirm", "tips", "effect"};
base::Weak<platform::Container> root;
base::Weak<platform::DisplayObject> fadingBackdrop;  // backdrop of the last closed window, while it fades out
}  // namespace

base::Ref<platform::Container> Layers::build() {
  auto layers = base::make<platform::Container>();
  for (const char* name : kNames) {
    auto layer = base::make<platform::Container>();
    layer->name = name;
    layers->addChild(layer);
  }
  root = layers;
  return layers;
}

platform::Container* Layers::of(Layer layer) {
  return root ? dynamic_cast<platform::Container*>(root->childAt(int(layer))) : nullptr;
}

void Layers::add(Layer layer, const base::Ref<platform::DisplayObject>& object) {
  if (auto* container = of(layer)) container->addChild(object);
}

void Layers::empty(Layer layer) {
  if (auto* container = of(layer)) container->removeChildren(true);
}

bool Layers::isEmpty(Layer layer) {
  auto* container = of(layer);
  // The comparison on the right counts as 0 or 1. A layer with just the fading backdrop has 1 == 1
  // and is empty; with a window as well, 2 != 1.
  return !container || container->numChildren() == (fadingBackdrop && fadingBackdrop->parent() == container);
}

base::Ref<platform::DisplayObject> Layers::addBackdrop(const platform::DisplayObject& window, double seconds) {
  if (!window.parent()) return nullptr;
  // Taking it out of `fadingBackdrop` keeps a second window from claiming the same backdrop, and
  // the strong reference keeps it alive while it has no parent.
  base::Ref<platform::DisplayObject> backdrop = std::exchange(fadingBackdrop, nullptr).lock();
  if (!backdrop || backdrop->disposed()) {
    backdrop = media::VexelUtil::coverMaskToStage();
    backdrop->setAlpha(0);
  }
  // Stops the fade-out, whose completion would remove the backdrop from behind its new window. The
  // alpha reached so far stays, so a fade-in continues from there.
  platform::Tween::stopAll(backdrop.get());
  backdrop->name = "mask";
  if (seconds > 0)
    platform::Tween::to(backdrop.get(), seconds, {{platform::prop::alpha, 1}}, platform::ease::linear);
  else
    backdrop->setAlpha(1);
  backdrop->setTouchable(true);
  // Must come before the index is read: if the backdrop is at 0 and the window at 1, removing it
  // moves the window to 0, which is then the right place to insert.
  backdrop->removeFromParent();
  window.parent()->addChildAt(backdrop, window.parent()->childIndex(&window));
  return backdrop;
}

void Layers::fadeBackdrop(const base::Ref<platform::DisplayObject>& backdrop) {
  constexpr double kFadeSeconds = 0.3;
  constexpr double kTakeoverSeconds = 0.05;  // time for the next window to take over the backdrop before it fades
  if (!backdrop) return;
  fadingBackdrop = backdrop;
  backdrop->setTouchable(false);
  platform::Tween::to(
      backdrop.get(), kFadeSeconds, {{platform::prop::alpha, 0}}, platform::ease::linear,
      {.delay = kTakeoverSeconds, .completed = [backdrop = backdrop.get()] { backdrop->removeFromParent(true); }});
}

}  // namespace forms
