#pragma once
// Costumes: on the first page hammers win some, the second shows all there are. It covers the whole screen.
#include "engine/forms/DragStrip.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"

namespace shop {

class FormShowPurchase : public forms::Window<FormShowPurchase> {
 public:
  static auto& art() { return resources::FormShowPurchaseResourceManager; }
  // `closed` is called when the form has closed, for whatever reason.
  explicit FormShowPurchase(std::function<void()> closed = {});

 private:
  void build() override;
  void back() override;
  void ended() override;
  base::Ref<platform::DisplayObject> addArrow(const resources::Drawing& drawing, int page);
  void turned();  // the player has turned to the other page, or is on the way there

  base::Ref<forms::DragStrip> strip_;
  base::Ref<platform::DisplayObject> btnNext_, btnPre_;
};

}  // namespace shop
