#include "rules/board/Patterns.h"

#include <span>

namespace board {
namespace {

// If two gems of one color are close together in a row or column, a swap can add a third one. This is a position from
// which the third one can come, relative to the first gem: `along` that row or column, and `across` it.
struct Third {
  int along, across;
};
// `kPair`: the two gems are neighbors. `kGap`: there is one cell between them.
constexpr Third kPair[] = {{-1, -1}, {-1, 1}, {-2, 0}, {3, 0}, {2, -1}, {2, 1}};
constexpr Third kGap[] = {{-1, 0}, {1, -1}, {1, 1}, {3, 0}};

class Scan {
 public:
  Scan(const Types& types, const Patterns::Locks& locks, bool down) : types_(types), locks_(locks), down_(down) {}

  // Calls `found` with each move whose `anchor` is this cell, until it returns true.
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
  // Whether both cells of the swap are unlocked: the one that completes the match, and the one from which a gem moves
  // there. Usually the third gem moves. But if all three are in one row with a gap, as in XX-X, the single gem moves.
  bool isFree(Cell anchor, int partner, int along, int across) const {
    bool isGap = partner == 2;
    Cell target = cell(anchor, isGap ? 1 : along < 0 ? -1 : 2, 0);
    Cell source = isGap && across == 0 ? cell(anchor, along < 0 ? 2 : 0, 0) : cell(anchor, along, across);
    return !locks_[Patterns::index(target)] && !locks_[Patterns::index(source)];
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

Cells Patterns::matchCells(const Types& types) {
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
