#pragma once
// The page with the stages of the campaign. Their cards hang on a rope that can be dragged. The first two cards open
// versus play and the challenge.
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
  static int cardToPointAt();  // index of the card at which a hand should point, or -1
  static bool isOnlyWay(int card);
  void disableOthers(int pointedCard);
  void pointAt(int index);
  void onBoxesClicked(int stage);

  HudMenuMain& menu_;
  base::Ref<forms::DragStrip> strip_;
  std::vector<base::Ref<StageBox>> stages_;
  std::vector<Card> cards_;  // versus play, the challenge, and the stages
};

}  // namespace menu
