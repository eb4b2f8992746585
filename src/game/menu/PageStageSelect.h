#pragma once
// The campaign's stages, hung on a rope that is dragged along, and before them versus play and the challenge.
#include <vector>

#include "engine/forms/DragStrip.h"
#include "game/common/MenuPage.h"
#include "game/menu/Cards.h"
#include "game/menu/StageBox.h"

namespace menu {

class HudMenuMain;

class PageStageSelect : public common::MenuPage {
 public:
  explicit PageStageSelect(HudMenuMain& menu) : menu_(menu) {}
  void onCreate() override;

 private:
  struct Mode;
  static const Mode kModes[];
  Card addMode(const Mode& mode);
  int pointedAt() const;  // the card at which a hand points for the player, or -1
  double whereToBegin() const;
  void initStageOpenGuideEffect();
  void onBoxesClicked(int stage);

  HudMenuMain& menu_;
  base::Ref<forms::DragStrip> strip_;
  std::vector<base::Ref<StageBox>> stages_;
  std::vector<Card> cards_;  // versus play, the challenge, and the stages
};

}  // namespace menu
