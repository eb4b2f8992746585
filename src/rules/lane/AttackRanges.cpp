#include "rules/lane/AttackRanges.h"

#include "rules/lane/LanxManager.h"

namespace lane {
namespace {

using tables::LanxStats;

enum Reach { Touching, Ahead, Around, Anywhere };
enum Choice { All, First, Random, FewestBuffs };
// A magic area belongs to the side opposite the one it affects, so even a healing area targets its `Opponents`.
enum Sides { Opponents, BothSides };

struct Shape {
  int type;
  Reach reach;
  int LanxStats::* size;  // reach in columns; null: no limit
  Choice choice;
  Sides sides = Opponents;
  bool sparesBases = false;
};

// Squares, crosses and stars are the same here, since the lane has only one row.
constexpr Shape kShapes[] = {
    {LanxStats::FirstAhead, Ahead, nullptr, First},  // must come first: it is also used for unknown types
    {LanxStats::Touched, Touching, nullptr, First},
    {LanxStats::FirstAnywhere, Anywhere, nullptr, First},
    {LanxStats::InFront, Ahead, &LanxStats::atkRangeSize, All},
    {LanxStats::InFrontOnThreeRows, Ahead, &LanxStats::atkRangeSize, All},
    {LanxStats::OnRowsAround, Anywhere, nullptr, All},
    {LanxStats::CrossAround, Around, &LanxStats::atkRangeSize, All},
    {LanxStats::SquareAround, Around, &LanxStats::atkRangeSize, All},
    {LanxStats::StarAround, Around, &LanxStats::atkRangeSize, All},
    {LanxStats::Anywhere, Anywhere, nullptr, All},
    {LanxStats::BothSidesInCross, Around, &LanxStats::atkDamageSize, All, BothSides},
    {LanxStats::BothSidesInSquare, Around, &LanxStats::atkRangeSize, All, BothSides},
    {LanxStats::BothSidesInStar, Around, &LanxStats::atkDamageSize, All, BothSides},
    {LanxStats::BothSidesAnywhere, Anywhere, nullptr, All, BothSides},
    {LanxStats::AroundWithoutBases, Around, &LanxStats::atkRangeSize, All, Opponents, true},
    {LanxStats::AroundFewestBuffs, Around, &LanxStats::atkRangeSize, FewestBuffs, Opponents, true},
};
constexpr Shape kBossShapes[] = {
    {0, Ahead, nullptr, First},
    {1, Ahead, nullptr, Random},
    {2, Anywhere, nullptr, First},
    {3, Ahead, nullptr, Random},
};

const Shape& shapeOf(const ModelLanx& owner) {
  std::span<const Shape> shapes = kShapes;
  if (owner.isBoss) shapes = kBossShapes;
  for (const Shape& shape : shapes)
    if (shape.type == owner.data->atkRangeType) return shape;
  return shapes[0];
}

bool reaches(const Shape& shape, const ModelLanx& owner, const ModelLanx& other) {
  if (other.isDead()) return false;
  int columns = other.columnsFrom(owner.column()) * LanxCoord::ahead(owner.side());
  int size = shape.size ? (*owner.data).*shape.size : LanxCoord::GRID_COUNT_X * 2;
  switch (shape.reach) {
    case Touching:
      return owner.hitTestAttackObject(other);
    case Ahead:  // includes units in the same place, and a boss that the unit has already passed
      return (other.isBoss || (other.x() - owner.x()) * LanxCoord::ahead(owner.side()) >= 0) && columns <= size;
    case Around:
      return std::abs(columns) <= size;
    default:
      return true;
  }
}

// Calls `isEnough` for each unit in reach until it returns true: the left side first, and on each side the foremost
// first.
template <class Function>
bool anyInReach(const Shape& shape, const ModelLanx& owner, Function&& isEnough) {
  for (Side side : {Side::Left, Side::Right}) {
    if (shape.sides == Opponents && side == owner.side()) continue;
    for (const auto& unit : owner.manager()->units(side))
      if (reaches(shape, owner, *unit) && isEnough(*unit)) return true;
  }
  return false;
}

// Adds a boss in reach. When opponents are attacked, it comes first if it `extendsFartherLeft` than the first target.
// Otherwise it comes last.
void insertBoss(const Shape& shape, const ModelLanx& owner, AttackRanges::Targets& found) {
  ModelLanx* boss = owner.manager()->getBoss();
  if (!boss || (shape.sides == Opponents && owner.side() == Side::Right) || !reaches(shape, owner, *boss)) return;
  std::erase(found, boss);
  bool isFirst = found.empty() || (shape.sides == Opponents && boss->extendsFartherLeft(*found[0]));
  found.insert(isFirst ? found.begin() : found.end(), boss);
}

}  // namespace

// A base also counts for units that don't attack bases (`sparesBases`): they stop there, but have no target. Only units
// with `FewestBuffs` walk on.
bool AttackRanges::hasTargetInRange(const ModelLanx& owner) {
  const Shape& shape = shapeOf(owner);
  return anyInReach(shape, owner, [&](const ModelLanx& unit) { return shape.choice != FewestBuffs || !unit.isBase(); });
}

AttackRanges::Targets AttackRanges::targetsInRange(const ModelLanx& owner) {
  const Shape& shape = shapeOf(owner);
  Targets found;
  anyInReach(shape, owner, [&](ModelLanx& unit) {
    if (!shape.sparesBases || !unit.isBase()) found.push_back(&unit);
    return shape.choice == First;
  });
  insertBoss(shape, owner, found);
  if (found.size() < 2 || shape.choice == All) return found;
  std::size_t chosen = 0;
  if (shape.choice == Random) chosen = std::size_t(owner.manager()->arena.random.below(int(found.size())));
  if (shape.choice == FewestBuffs)
    for (std::size_t i = 1; i < found.size(); ++i)
      if (found[i]->buffs.buffCount() < found[chosen]->buffs.buffCount()) chosen = i;
  return {found[chosen]};
}

}  // namespace lane
