#pragma once
#include "base/Geometry.h"

namespace arena {

// Where a flight begins: a cell's or unit's own point, or somebody beside the board, whose place the drawing knows.
struct Spot {
  enum Who { Point, Patient } who = Point;
  base::Point point;

  Spot(base::Point at) : point(at) {}
  Spot(Who someone) : who(someone) {}
};

}  // namespace arena
