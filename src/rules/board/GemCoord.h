#pragma once
// The board's cells and their places on the stage of 960 x 640. Row 0 is the upper one; rows above it are where new
// gems start to fall.
#include <vector>

#include "base/Geometry.h"
#include "rules/arena/Cell.h"

namespace board {

using arena::Cell;
using Cells = std::vector<Cell>;

struct GemCoord {
  static constexpr int rowMax = 6, colMax = 7;
  static constexpr int INIT_X = 52, GAP_X = 86, INIT_Y = 140, GAP_Y = 77;  // upper left corner, size of a cell

  static constexpr bool isCellValid(Cell c) { return c.row >= 0 && c.row < rowMax && c.col >= 0 && c.col < colMax; }
  static Cell getCellCoordFromXY(base::Point point);  // may lie outside the board

  // Where a gem stands: whole numbers, a little to the right of the cell's middle.
  static int getXLocFromCol(int col) { return base::cut(INIT_X + (col + .5) * GAP_X + 3); }
  static int getYLocFromRow(int row) { return base::cut(INIT_Y + (row + .5) * GAP_Y); }
  static base::Point getStandLocFromCoord(Cell c) {
    return {double(getXLocFromCol(c.col)), double(getYLocFromRow(c.row))};
  }

  // Only cells of the board, row by row from above, each from left to right.
  static Cells getRowGrids(int row);
  static Cells getColGrids(int col);
  static Cells getSquareGrids(Cell middle, int length = 3);  // a square; an even length gives none
  static Cells getBorderGrids(Cell middle, int distance);    // a square's border; distance 0 gives the cell itself
};

}  // namespace board
