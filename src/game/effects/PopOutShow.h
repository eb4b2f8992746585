#pragma once
// For costumes that come as a surprise: as an award, or for a blow with a hammer.
#include <vector>

#include "game/common/BoxCellShowForSale.h"

namespace effects {

// Presents parts of costumes that the player has just won. Their boxes jump out of the middle of the screen and come to
// rest. A tap on any of them closes the presentation. Input is off while the boxes jump and while they disappear.
class PopOutShow {
 public:
  static void setShowView(std::vector<tables::ItemProperty> itemPacks);  // with an empty list, nothing happens
};

}  // namespace effects
