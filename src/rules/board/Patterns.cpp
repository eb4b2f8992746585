#include "rules/board/Patterns.h"

#include <span>

namespace board {
namespace {

// Two gems of a colour on a line, and a third one near them: a swap brings the three together. Here is where the third
// may be: `along` counts from the first gem in the line's direction, `across` beside the line.
struct Third {
  int along, across;
};
// For two neighbours, and for two with one cell between them.
constexpr Third kPair[] = {{-1, -1}, {-1, 1}, {-2, 0}, {3, 0}, {2, -1}, {2, 1}};
constexpr Third kGap[] = {{-1, 0}, {1, -1}, {1, 1}, {3, 0}};

class Scan {
 public:
  Scan(const Types& types, const Patterns::Locks& locks, bool down) : types_(types), locks_(locks), down_(down) {}

  // Calls `found` with each move that begins at this gem; a true answer ends the scan.
  template <class Found>
  bool from(Cell anchor, Found& found) const {
    int type = at(anchor);
    if (type == at(cell(anchor, 1, 0))) return thirds(anchor, 1, kPair, found);
    return type == at(cell(anchor, 2, 0)) && thirds(anchor, 2, kGap, found);
  }

 private:
  static constexpr int kOutside = -2;

  Cell cell(Cell from, int along, int across) const {
    return down_ ? Cell{from.row + along, from.col + across} : Cell{from.row + across, from.col + along};
  }
  int at(Cell c) const { return GemCoord::isCellValid(c) ? types_[Patterns::index(c)] : kOutside; }
  template <class Found>
  bool thirds(Cell anchor, int partner, std::span<const Third> thirds, Found& found) const {
    for (auto [along, across] : thirds) {
      Cell third = cell(anchor, along, across);
      if (at(third) != at(anchor) || !isFree(anchor, partner, along, across)) continue;
      if (found(Move{anchor, cell(anchor, partner, 0), third})) return true;
    }
    return false;
  }
  // Whether the swap is free of locks: the cell that lacks its gem, and the gem that moves there. That is the third
  // one, but if all three lie on one line around a gap, it is the one that stands alone beside it.
  bool isFree(Cell anchor, int partner, int along, int across) const {
    bool isGap = partner == 2;
    Cell empty = cell(anchor, isGap ? 1 : along < 0 ? -1 : 2, 0);
    Cell mover = isGap && across == 0 ? cell(anchor, along < 0 ? 2 : 0, 0) : cell(anchor, along, across);
    return !locks_[Patterns::index(empty)] && !locks_[Patterns::index(mover)];
  }

  const Types& types_;
  const Patterns::Locks& locks_;
  bool down_;
};

template <class Found>
bool scan(const Types& types, const Patterns::Locks& locks, Found found) {
  for (int col = 0; col < GemCoord::colMax; ++col)
    for (int row = 0; row < GemCoord::rowMax - 1; ++row)
      if (Scan(types, locks, true).from({row, col}, found)) return true;
  for (int row = 0; row < GemCoord::rowMax; ++row)
    for (int col = 0; col < GemCoord::colMax - 1; ++col)
      if (Scan(types, locks, false).from({row, col}, found)) return true;
  return false;
}

}  // namespace

Cells Patterns::lineCells(const Types& types) {
  Cells cells;
  auto add = [&](int row, int col, int down, int right) {
    const int* type = &types[index({row, col})];
    int step = down * GemCoord::colMax + right;
    if (type[0] != type[step] || type[0] != type[2 * step]) return;
    for (int i = 0; i < 3; ++i) cells.push_back({row + i * down, col + i * right});
  };
  for (int row = 0; row < GemCoord::rowMax; ++row)
    for (int col = 0; col + 2 < GemCoord::colMax; ++col) add(row, col, 0, 1);
  for (int col = 0; col < GemCoord::colMax; ++col)
    for (int row = 0; row + 2 < GemCoord::rowMax; ++row) add(row, col, 1, 0);
  return cells;
}

std::vector<Move> Patterns::moves(const Types& types, const Locks& locks) {
  std::vector<Move> moves;
  scan(types, locks, [&](const Move& move) {
    moves.push_back(move);
    return false;
  });
  return moves;
}

bool Patterns::hasMove(const Types& types, const Locks& locks) {
  return scan(types, locks, [](const Move&) { return true; });
}

}  // namespace board
