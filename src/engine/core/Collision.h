#pragma once
// The hit shape of a unit: rectangles and circles around its foot. All units of a type share one; a test takes their
// places.
#include <optional>
#include <vector>

#include "base/Geometry.h"

namespace core {

struct CollisionItem {
  enum Type { RECT, ELLIPSE } type = RECT;
  base::Rect rect;  // of a circle: its middle, and its radius as the width
};

class Collision {
 public:
  void createFromObj(CollisionItem::Type type, const base::Rect& rect) { items_.push_back({type, rect}); }
  const std::vector<CollisionItem>& items() const { return items_; }

  bool hitTestObject(const Collision& other, base::Point place, base::Point otherPlace) const;
  std::optional<std::pair<int, int>> getHorizBoundary() const;  // left and right end

 private:
  std::vector<CollisionItem> items_;
};

bool collideItems(const CollisionItem& a, const CollisionItem& b, base::Point placeOfA = {}, base::Point placeOfB = {});

}  // namespace core
