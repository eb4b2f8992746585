#include "engine/forms/Layers.h"

namespace forms {
namespace {
constexpr const char* kNames[] = {"base", "form", "confirm", "tips", "effect"};
base::Weak<platform::Container> root;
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

}  // namespace forms
