#include "engine/forms/Layers.h"

#include "engine/media/Bitmap.h"

namespace forms {
namespace {
constexpr const char* kNames[] = {"base", "form", "confirm", "tips", "effect"};
base::Weak<platform::Container> root;
base::Weak<platform::DisplayObject> fading;  // backdrop of the last closed window, while it fades out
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
  return !container || container->numChildren() == (fading && fading->parent() == container);
}

base::Ref<platform::DisplayObject> Layers::darken(const platform::DisplayObject& window, double seconds) {
  if (!window.parent()) return nullptr;
  base::Ref<platform::DisplayObject> dark = std::exchange(fading, nullptr).lock();
  if (!dark || dark->disposed()) {
    dark = media::VexelUtil::coverMaskToStage();
    dark->setAlpha(0);
  }
  platform::Tween::stopAll(dark.get());
  dark->name = "mask";
  if (seconds > 0)
    platform::Tween::to(dark.get(), seconds, {{platform::prop::alpha, 1}}, platform::ease::linear);
  else
    dark->setAlpha(1);
  dark->setTouchable(true);
  dark->removeFromParent();
  window.parent()->addChildAt(dark, window.parent()->childIndex(&window));
  return dark;
}

void Layers::lighten(const base::Ref<platform::DisplayObject>& dark) {
  constexpr double kFade = 0.3, kNext = 0.05;  // `kNext`: seconds in which another window can take over the backdrop
  if (!dark) return;
  fading = dark;
  dark->setTouchable(false);
  platform::Tween::to(
      dark.get(), kFade, {{platform::prop::alpha, 0}}, platform::ease::linear,
      {.delay = kNext, .completed = [dark = dark.get()] { dark->removeFromParent(true); }});
}

}  // namespace forms
