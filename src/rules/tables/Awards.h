#pragma once
// What a rank, a task, a promotion or a mail gives.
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
