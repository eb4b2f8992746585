#pragma once
// One type for positions on the board and on the lane, since magic can aim at both.

namespace arena {

// A cell of the board, counted from the upper left corner, or a column of the lane, whose only row is 0.
struct Cell {
  int row = 0, col = 0;
  friend bool operator==(const Cell&, const Cell&) = default;
};

}  // namespace arena
