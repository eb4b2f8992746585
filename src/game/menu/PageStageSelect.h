#pragma once
// The campaign's stages, hung on a rope that is dragged along.
#include "engine/forms/DragStrip.h"
#include "game/common/MenuPage.h"

namespace menu {

class HudMenuMain;

class PageStageSelect : public common::MenuPage {
 public:
  explicit PageStageSelect(HudMenuMain& menu) : menu_(menu) {}
  void onCreate() override;

 private:
  void addMode(const char* picture, const char* word);
  void addStage(int stage);

  HudMenuMain& menu_;
  base::Ref<forms::DragStrip> strip_;
};

}  // namespace menu
