#pragma once
// The menu's lower bar: the way back, and from the stages and levels the ways to the other pages.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"

namespace menu {

class HudMenuMain;

class HudBottomBtns : public forms::View {
 public:
  explicit HudBottomBtns(HudMenuMain& menu) : menu_(menu) {}
  void onCreate() override;
  void setFunctionBtnsView(bool shown) { functions_->setVisible(shown); }
  void setBtnMouse(bool able) { functions_->setTouchable(able); }
  void setReturnMouse(bool able) { return_->setTouchable(able); }

 private:
  HudMenuMain& menu_;
  base::Ref<media::Sprite> functions_;
  base::Ref<platform::DisplayObject> return_;
};

}  // namespace menu
