#pragma once
#include "base/Geometry.h"

namespace arena {

// The start of a flight across the screen: a point, or the patient beside the board, whose position only the views
// know.
struct Spot {
  enum Who { Point, Patient } who = Point;
  base::Point point;

  Spot(base::Point at) : point(at) {}
  Spot(Who someone) : who(someone) {}
};

}  // namespace arena
