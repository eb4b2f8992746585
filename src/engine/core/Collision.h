#pragma once
// The shape of a unit for collision tests: rectangles and circles, relative to the point on which the unit stands. All
// units of a type share one shape, so each test is also given the positions of both units.
#include <optional>
#include <vector>

#include "base/Geometry.h"

namespace core {

struct CollisionItem {
  enum Type { RECT, ELLIPSE } type = RECT;
  base::Rect rect;  // for a circle: x and y of its center, and its radius as the width
};

class Collision {
 public:
  void createFromObj(CollisionItem::Type type, const base::Rect& rect) { items_.push_back({type, rect}); }
  const std::vector<CollisionItem>& items() const { return items_; }

  bool hitTestObject(const Collision& other, base::Point position, base::Point otherPosition) const;
  std::optional<std::pair<int, int>> getHorizBoundary() const;  // left and right end of the whole shape

 private:
  std::vector<CollisionItem> items_;
};

bool collideItems(
    const CollisionItem& a, const CollisionItem& b, base::Point positionOfA = {}, base::Point positionOfB = {});

}  // namespace core
