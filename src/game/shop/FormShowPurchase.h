#pragma once
// The costumes, on two pages that fill the screen. On the first page, the player wins costumes with hammers. The second
// page shows all costumes that can be won.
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
  void onDisposed() override;
  base::Ref<platform::DisplayObject> addArrow(const resources::Drawing& drawing, int page);
  void updateArrows();  // called while the pages move; shows the arrow to the other page

  base::Ref<forms::DragStrip> strip_;
  base::Ref<platform::DisplayObject> btnNext_, btnPre_;
};

}  // namespace shop
