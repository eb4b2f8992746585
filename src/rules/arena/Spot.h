#pragma once
// Lets the rules say where an effect begins, although they don't know the screen.
#include "base/Geometry.h"

namespace arena {

// The start of a flight across the screen: a point, or the patient beside the board, whose position only the views
// know.
struct Spot {
  enum Kind { Point, Patient } kind = Point;
  base::Point point;

  Spot(base::Point at) : point(at) {}
  Spot(Kind k) : kind(k) {}
};

}  // namespace arena
