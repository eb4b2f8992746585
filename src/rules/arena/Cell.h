#pragma once

namespace arena {

// A place of the board, counted from its upper left corner; of the lane, its column.
struct Cell {
  int row = 0, col = 0;
  friend bool operator==(const Cell&, const Cell&) = default;
};

}  // namespace arena
