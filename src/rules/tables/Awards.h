#pragma once
// The award for reaching a rank or for a daily task, and the contents of an offer or a mail.
#include <vector>

namespace tables {

struct ItemPair {
  int ID = 0, count = 0;
};

struct Awards {
  int awardsCP = 0;      // gold
  int awardsElixir = 0;  // diamonds
  int awardsEnergy = 0;
  int awardsGifts = 0;
  std::vector<ItemPair> awardsItems;
};

}  // namespace tables
