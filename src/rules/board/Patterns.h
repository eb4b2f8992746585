#pragma once
// Lines of three and the swaps that make one, on any grid of types: for the deal, the test for a dead board and hints.
#include <array>
#include <bitset>

#include "rules/board/GemCoord.h"

namespace board {

using Types = std::array<int, GemCoord::rowMax * GemCoord::colMax>;  // row by row

// Three cells of one type that a swap of two neighbours lines up.
struct Move {
  Cell anchor, partner, third;
  friend bool operator==(const Move&, const Move&) = default;
};

struct Patterns {
  using Locks = std::bitset<std::tuple_size_v<Types>>;  // cells whose gem can't be moved
  static constexpr std::size_t index(Cell c) { return std::size_t(c.row * GemCoord::colMax + c.col); }
  static bool hasMatch(const Types& types) { return !lineCells(types).empty(); }
  static Cells lineCells(const Types& types);  // of every three in a row; a cell of two such is named twice

  // Column by column, then row by row. A swap can be found from two anchors.
  static std::vector<Move> moves(const Types& types, const Locks& locks = {});
  static bool hasMove(const Types& types, const Locks& locks = {});
};

}  // namespace board
