#pragma once
// The button that leads to news and mails. It counts those that are not read yet.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace menu {

class HudMailBtn : public forms::View {
 public:
  explicit HudMailBtn(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;

 private:
  void count();
  const resources::Drawing drawing_;
  base::Ref<platform::DisplayObject> badge_;
  base::Ref<platform::TextField> count_;
};

}  // namespace menu
