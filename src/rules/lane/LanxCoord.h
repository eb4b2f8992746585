#pragma once
// Converts between columns of the lane and points on the stage. The lane has one row; its columns are 1 px wide and
// begin at `INIT_X`.
#include <cmath>
#include <limits>
#include <optional>

#include "base/Geometry.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "rules/arena/Cell.h"
#include "rules/arena/Side.h"

namespace lane {

using arena::Cell, arena::Side;

struct LanxCoord {
  static constexpr int GRID_COUNT_X = 664, INIT_X = 30, LANX_RIGHT_LIMIT_X = INIT_X + GRID_COUNT_X;
  static constexpr int INIT_Y = 37, GAP_Y = 100, STAND_OFFSET_Y = -10;
  static constexpr int STAND_Y = INIT_Y + GAP_Y + STAND_OFFSET_Y;
  // Where the player's soldiers enter; for enemies see `Mode::entryColumn`.
  static constexpr int SELF_UNIT_INIT_COL = 648;

  static int getColCoordFromX(double x) { return base::truncate(x) - INIT_X; }
  static int getRowCoordFromY(double y) { return int(std::floor((base::truncate(y) - INIT_Y) / double(GAP_Y))); }
  static Cell getCellCoordFromXY(base::Point at) { return {getRowCoordFromY(at.y), getColCoordFromX(at.x)}; }
  static bool isCellValid(Cell cell) { return cell.row == 0 && cell.col >= 0 && cell.col < GRID_COUNT_X; }

  enum Edge { Left = 0, Right = 1 };  // the two edges of a column
  static int getXLocFromCol(int column, Edge edge = Left) { return INIT_X + column + edge; }
  // Position of a unit in this column. It is raised by 0, 5 or 10 px at random, so that units don't form a straight
  // line.
  static base::Point getStandLocFromCoord(int column, Edge edge, base::Random& random) {
    return {double(getXLocFromCol(column, edge)), double(STAND_Y - 5 * random.below(3))};
  }
  static base::Point transformXYToCellCenterXY(base::Point at) {
    Cell cell = getCellCoordFromXY(at);
    return {INIT_X + cell.col + .5, double(STAND_Y + GAP_Y * cell.row)};
  }

  // The direction in which units of this side walk: 1 is to the right.
  static int ahead(Side side) { return side == Side::Left ? 1 : -1; }
};

struct MathLanx {
  static constexpr int GRAVITY_ACCELERATION = 400;  // for bullets that fly in an arc, px/s²

  static int getBasicDamage(double attack) { return std::max(0, base::truncate(attack)); }  // defense isn't considered

  // The next four are for battles with speed, accuracy and critical hits, which the game doesn't have today. Chances
  // and factors are in 10,000ths.
  static int getActionInterval(int speed, int othersSpeed) {  // ms between two attacks
    int both = speed + othersSpeed;
    return both > 0 ? base::truncate(double(othersSpeed) / both * 1000) : std::numeric_limits<int>::max();
  }
  static int getHitRate(int hit, int dodge) { return share(hit, dodge); }
  static int getCriticalRate(int critical, int resistance) { return share(critical - resistance, resistance); }
  static int getCriticalDamageRate(int critical, int resistance) {
    return resistance > 0 ? std::max(10000, 10000 + (critical - resistance) * 100) : 10000;
  }

  // Initial vertical speed of a bullet that has the horizontal speed `dV` and has to hit a point `dX` to the side and
  // `dY` below.
  static int getParabolaYSpd(int dX, int dY, int dV) {
    if (dX == 0 || dV == 0) return 0;
    double x = dX, v = dV;
    return base::truncate((2. * dY * v * v - GRAVITY_ACCELERATION * x * x) / (2 * x * v));
  }

 private:
  static int share(int part, int whole) {
    return whole > 0 ? std::min(10000, base::truncate(part * 10000. / whole)) : 0;
  }
};

}  // namespace lane
