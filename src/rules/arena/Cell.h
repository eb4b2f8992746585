#pragma once

namespace arena {

// A cell of the board, counted from the upper left corner. The lane has a single row, so there only `col` matters.
struct Cell {
  int row = 0, col = 0;
  friend bool operator==(const Cell&, const Cell&) = default;
};

}  // namespace arena
