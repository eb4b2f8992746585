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

bool collideRounds(const Rect& a, const Rect& b) { return std::hypot(a.x - b.x, a.y - b.y) < a.width + b.width; }

// A circle that only touches an edge of the rectangle already collides with it. At a corner, they must overlap.
bool collideRectRound(const Rect& rect, const Rect& round) {
  double right = rect.x + rect.width, bottom = rect.y + rect.height, radius = round.width;
  bool beside = round.x < rect.x || round.x > right, above = round.y < rect.y || round.y > bottom;
  if (beside && above)
    return std::hypot(round.x - (round.x < rect.x ? rect.x : right), round.y - (round.y < rect.y ? rect.y : bottom)) <
           radius;
  return round.x + radius >= rect.x && round.x - radius <= right && round.y + radius >= rect.y &&
         round.y - radius <= bottom;
}

Rect moved(const Rect& rect, base::Point by) { return {rect.x + by.x, rect.y + by.y, rect.width, rect.height}; }

}  // namespace

bool collideItems(const CollisionItem& a, const CollisionItem& b, base::Point placeOfA, base::Point placeOfB) {
  Rect first = moved(a.rect, placeOfA), second = moved(b.rect, placeOfB);
  if (a.type == CollisionItem::RECT)
    return b.type == CollisionItem::RECT ? collideRects(first, second) : collideRectRound(first, second);
  return b.type == CollisionItem::RECT ? collideRectRound(second, first) : collideRounds(first, second);
}

bool Collision::hitTestObject(const Collision& other, base::Point place, base::Point otherPlace) const {
  for (const CollisionItem& own : items_)
    for (const CollisionItem& item : other.items_)
      if (collideItems(own, item, place, otherPlace)) return true;
  return false;
}

std::optional<std::pair<int, int>> Collision::getHorizBoundary() const {
  if (items_.empty()) return {};
  double left = 1e300, right = -1e300;
  for (const CollisionItem& item : items_) {
    bool round = item.type == CollisionItem::ELLIPSE;
    left = std::min(left, item.rect.x - (round ? item.rect.width : 0));
    right = std::max(right, item.rect.x + item.rect.width);
  }
  return std::pair{base::cut(left), base::cut(right)};
}

}  // namespace core
