#pragma once
// The menu's lower bar, with the return button. On the pages of stages and levels, it also has the buttons that open
// the other pages.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "game/menu/Cards.h"
#include "game/menu/Mascots.h"

namespace menu {

class HudMenuMain;

class HudBottomBtns : public forms::View {
 public:
  explicit HudBottomBtns(HudMenuMain& menu) : menu_(menu) {}
  void onCreate() override;
  void setFunctionBtnsView(bool shown) { functions_->setVisible(shown); }
  void setBtnMouse(bool enabled);
  void setReturn(bool enabled) { media::VexelUtil::enable(*return_, enabled); }
  void onPromotionMovieView(bool shown);  // shows or hides the crier

 private:
  void addPromotionMovie();
  void addFunctions(const resources::Drawing& drawing);
  void addNetwork(const resources::Drawing& drawing);

  HudMenuMain& menu_;
  base::Ref<media::Bitmap> return_;
  base::Ref<HudPromotionMovie> promotion_;
  base::Ref<media::Sprite> functions_;
};

}  // namespace menu
