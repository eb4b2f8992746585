#pragma once
// The contents of an award, an offer or a mail: gold, diamonds, hearts, gifts and items.
#include <vector>

namespace tables {

struct ItemPair {
  int ID = 0, count = 0;
};

struct Awards {
  int awardsCP = 0;      // gold
  int awardsElixir = 0;  // diamonds
  int awardsEnergy = 0;  // hearts
  int awardsGifts = 0;
  std::vector<ItemPair> awardsItems;
};

}  // namespace tables
