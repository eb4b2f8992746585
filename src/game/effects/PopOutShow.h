#pragma once
#include <vector>

#include "game/common/BoxCellShowForSale.h"

namespace effects {

// Presents shows that were just won: their boxes jump out of the middle, bounce to rest, and go with a tap on
// any of them. Input is off while they are in the air and while they go.
class PopOutShow {
 public:
  static void setShowView(std::vector<common::ShowItem> itemPacks);  // one box for each; none: nothing happens
};

}  // namespace effects
