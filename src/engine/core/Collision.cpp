/*
 * Tests whether two shapes overlap by comparing the parts of one with the parts of the other until
 * a pair collides. Both parts are first moved to the positions of their units, then the test for
 * their two types is chosen. The code also measures how far a shape reaches to the left and right.
 */
#include "engine/core/Collision.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"

namespace core {
namespace {

using base::Rect;

bool collideRects(const Rect& a, const Rect& b) {  // false if they only touch
  return a.x + a.width > b.x && a.x < b.x + b.width && a.y + a.height > b.y && a.y < b.y + b.height;
}

// `width` holds the radius, so circles collide if their centers are closer than the sum of both
// radii.
bool collideRounds(const Rect& a, const Rect& b) { return std::hypot(a.x - b.x, a.y - b.y) < a.width + b.width; }

// A circle that only touches an edge of the rectangle already collides with it. At a corner, they must overlap.
bool collideRectRound(const Rect& rect, const Rect& circle) {
  double right = rect.x + rect.width, bottom = rect.y + rect.height, radius = circle.width;
  bool beside = circle.x < rect.x || circle.x > right, above = circle.y < rect.y || circle.y > bottom;
  // Only a center that is outside in both directions is nearest to a corner. The distance to that
  // corner then decides.
  if (beside && above)
    return std::hypot(
               circle.x - (circle.x < rect.x ? rect.x : right), circle.y - (circle.y < rect.y ? rect.y : bottom)) <
           radius;
  return circle.x + radius >= rect.x && circle.x - radius <= right && circle.y + radius >= rect.y &&
         circle.y - radius <= bottom;
}

Rect moved(const Rect& rect, base::Point by) { return {rect.x + by.x, rect.y + by.y, rect.width, rect.height}; }

}  // namespace

bool collideItems(const CollisionItem& a, const CollisionItem& b, base::Point positionOfA, base::Point positionOfB) {
  Rect first = moved(a.rect, positionOfA), second = moved(b.rect, positionOfB);
  if (a.type == CollisionItem::RECT)
    return b.type == CollisionItem::RECT ? collideRects(first, second) : collideRectRound(first, second);
  // `collideRectRound` expects the rectangle first, hence the swap.
  return b.type == CollisionItem::RECT ? collideRectRound(second, first) : collideRounds(first, second);
}

bool Collision::hitTestObject(const Collision& other, base::Point position, base::Point otherPosition) const {
  for (const CollisionItem& own : items_)
    for (const CollisionItem& item : other.items_)
      if (collideItems(own, item, position, otherPosition)) return true;
  return false;
}

std::optional<std::pair<int, int>> Collision::getHorizBoundary() const {
  if (items_.empty()) return {};
  double left = 1e300, right = -1e300;
  for (const CollisionItem& item : items_) {
    bool circle = item.type == CollisionItem::ELLIPSE;
    // The x of a circle is its center, so the radius counts on both sides: x 5 and radius 20 give
    // -15 to 25.
    left = std::min(left, item.rect.x - (circle ? item.rect.width : 0));
    right = std::max(right, item.rect.x + item.rect.width);
  }
  return std::pair{base::truncate(left), base::truncate(right)};
}

}  // namespace core
