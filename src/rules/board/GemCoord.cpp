/*
 * Turns points into cells, and lists the cells of rows, columns, squares and rings. Each list
 * comes from a scan of the whole board, so cells beyond its edge drop out.
 */
#include "rules/board/GemCoord.h"

#include <cstdlib>

namespace board {
namespace {

template <class Condition>
Cells cellsWhere(Condition condition) {
  Cells cells;
  for (int row = 0; row < GemCoord::rowMax; ++row)
    for (int col = 0; col < GemCoord::colMax; ++col)
      if (condition(row, col)) cells.push_back({row, col});
  return cells;
}

// Counts a diagonal step as one, so equal distances form a square ring.
int distance(Cell a, int row, int col) { return std::max(std::abs(a.row - row), std::abs(a.col - col)); }

}  // namespace

Cell GemCoord::getCellCoordFromXY(base::Point point) {
  // `floor` also rounds down below zero: x = 51 gives column -1, not 0.
  return {int(std::floor((point.y - INIT_Y) / GAP_Y)), int(std::floor((point.x - INIT_X) / GAP_X))};
}

Cells GemCoord::getRowGrids(int wanted) {
  return cellsWhere([&](int row, int) { return row == wanted; });
}
Cells GemCoord::getColGrids(int wanted) {
  return cellsWhere([&](int, int col) { return col == wanted; });
}
Cells GemCoord::getSquareGrids(Cell middle, int length) {
  if (length % 2 == 0) return {};
  return cellsWhere([&](int row, int col) { return distance(middle, row, col) <= length / 2; });
}
Cells GemCoord::getBorderGrids(Cell middle, int wanted) {
  return cellsWhere([&](int row, int col) { return distance(middle, row, col) == wanted; });
}

}  // namespace board
