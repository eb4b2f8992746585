#include "engine/forms/Layers.h"

#include "engine/forms/EffectHeartBroken.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/FormConfirmShop.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/forms/SceneTransForm.h"

namespace forms {
namespace {
constexpr const char* kNames[] = {"base", "form", "confirm", "tips", "effect"};
base::Weak<platform::Container> root;

// Questions, covers and messages end with the layers that they lie on or above.
class Root : public platform::Container {
 public:
  void dispose() override {
    if (disposed()) return;
    FormConfirm::removeAllForm();
    FormConfirmShop::removeForm();
    EffectHeartBroken::destroy();
    SceneTransForm::clear();
    LoadingAction::removeLoadingEffect();
    RaiseTipsManager::clear();
    Container::dispose();
  }
};
}  // namespace

base::Ref<platform::Container> Layers::build() {
  auto layers = base::make<Root>();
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
