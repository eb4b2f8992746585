#pragma once
// Finds matches, and swaps that would make one, on any grid of gem types. Used to fill and shuffle the board, to detect
// that no move is left, and for hints.
#include <array>
#include <bitset>

#include "rules/board/GemCoord.h"

namespace board {

using Types = std::array<int, GemCoord::rowMax * GemCoord::colMax>;  // row by row; see `Patterns::index`

// Three gems of one type that one swap of neighbors would put in a row. `anchor` and `partner` are in that row already,
// perhaps with a gap between them; `third` completes the match.
struct Move {
  Cell anchor, partner, third;
  friend bool operator==(const Move&, const Move&) = default;
};

struct Patterns {
  using Locks = std::bitset<std::tuple_size_v<Types>>;  // cells whose gem can't be swapped
  static constexpr std::size_t index(Cell c) { return std::size_t(c.row * GemCoord::colMax + c.col); }
  static bool hasMatch(const Types& types) { return !matchCells(types).empty(); }
  static Cells matchCells(const Types& types);  // cells of all matches; a cell can be listed more than once

  // Lists all moves, first those that complete a column, then those that complete a row. The same swap can be listed
  // several times.
  static std::vector<Move> moves(const Types& types, const Locks& locks = {});
  static bool hasMove(const Types& types, const Locks& locks = {});
};

}  // namespace board
