#pragma once
// The button that opens news and mails. It shows how many are unread.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace menu {

class HudMailBtn : public forms::View {
 public:
  explicit HudMailBtn(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;

 private:
  void updateCount();
  const resources::Drawing drawing_;
  base::Ref<platform::TextField> count_;
};

}  // namespace menu
