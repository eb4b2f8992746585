#pragma once
// The menu's lower bar: the way back, and from the stages and levels the ways to the other pages.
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
  void setBtnMouse(bool able);
  void setReturn(bool able) { media::VexelUtil::enable(*return_, able); }
  void onPromotionMovieView(bool shown);  // whether the crier is seen
  void setTalking(bool able);             // whether his words have room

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
