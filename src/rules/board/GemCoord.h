#pragma once
// Converts between cells of the board and points on the stage, which is 960 x 640 px. Row 0 is at the top; new gems
// start to fall from negative rows.
#include <vector>

#include "base/Geometry.h"
#include "rules/arena/Cell.h"

namespace board {

using arena::Cell;
using Cells = std::vector<Cell>;

struct GemCoord {
  static constexpr int rowMax = 6, colMax = 7;
  // The board's upper left corner, and the size of a cell, in px.
  static constexpr int INIT_X = 52, GAP_X = 86, INIT_Y = 140, GAP_Y = 77;

  static constexpr bool isCellValid(Cell c) { return c.row >= 0 && c.row < rowMax && c.col >= 0 && c.col < colMax; }
  static Cell getCellCoordFromXY(base::Point point);  // the result can be outside the board

  // Position of a gem at rest in a cell, in whole pixels. It is 3 px to the right of the cell's center.
  static int getXLocFromCol(int col) { return base::truncate(INIT_X + (col + .5) * GAP_X + 3); }
  static int getYLocFromRow(int row) { return base::truncate(INIT_Y + (row + .5) * GAP_Y); }
  static base::Point getStandLocFromCoord(Cell c) {
    return {double(getXLocFromCol(c.col)), double(getYLocFromRow(c.row))};
  }

  // These functions return only cells that are on the board, ordered by row, then by column.
  static Cells getRowGrids(int row);
  static Cells getColGrids(int col);
  static Cells getSquareGrids(Cell middle, int length = 3);  // none if `length` is even
  static Cells getBorderGrids(Cell middle, int distance);    // the ring at this distance; 0: only `middle`
};

}  // namespace board
