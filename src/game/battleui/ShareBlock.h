#pragma once
// A flag with the networks where a result can be shown. The first times a day bring a gift.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "game/scenes/Services.h"

namespace battleui {

class ShareBlock : public forms::View {
 public:
  // Of a drawing with "flag" and "networks". Nothing is added while no network is set up, or a guest is to see none.
  static void addTo(platform::Container& form, const resources::Drawing& drawing, const scenes::Shared& what);

  ShareBlock(const resources::Drawing& drawing, const scenes::Shared& what) : drawing_(drawing), what_(what) {}
  void onCreate() override;

 private:
  void posted(int network);
  resources::Drawing drawing_;
  const scenes::Shared what_;
};

}  // namespace battleui
