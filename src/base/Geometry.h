#pragma once
// Points, rectangles and affine transforms. The x axis points right and the y axis down.
#include <algorithm>
#include <cmath>

#include "base/Numbers.h"

namespace base {

struct Point {
  double x = 0, y = 0;
  friend bool operator==(const Point&, const Point&) = default;
  friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
  friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
  friend Point operator*(Point a, double by) { return {a.x * by, a.y * by}; }
};

struct Rect {
  double x = 0, y = 0, width = 0, height = 0;
  double right() const { return x + width; }
  double bottom() const { return y + height; }
  bool empty() const { return width <= 0 || height <= 0; }
  bool contains(Point p) const { return p.x >= x && p.y >= y && p.x < right() && p.y < bottom(); }
  Rect united(const Rect& other) const {
    if (empty()) return other;
    if (other.empty()) return *this;
    double left = std::min(x, other.x), top = std::min(y, other.y);
    return {left, top, std::max(right(), other.right()) - left, std::max(bottom(), other.bottom()) - top};
  }
  Rect intersection(const Rect& other) const {
    double left = std::max(x, other.x), top = std::max(y, other.y);
    return {
        left, top, std::max(0., std::min(right(), other.right()) - left),
        std::max(0., std::min(bottom(), other.bottom()) - top)};
  }
  friend bool operator==(const Rect&, const Rect&) = default;
};

// An affine transform: x' = a x + c y + tx, y' = b x + d y + ty
struct Matrix {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  // The product applies `inner` first, then this matrix.
  Matrix operator*(const Matrix& inner) const {
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
  }
  double determinant() const { return a * d - b * c; }
  // A matrix with scale 0 has no inverse. The result then maps every point far away, so that no touch hits the object.
  Matrix inverse() const {
    double det = determinant();
    if (det == 0) return {0, 0, 0, 0, 1e9, 1e9};
    return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
  }
  Rect bounds(const Rect& r) const {
    Point p[] = {apply({r.x, r.y}), apply({r.right(), r.y}), apply({r.x, r.bottom()}), apply({r.right(), r.bottom()})};
    auto [x0, x1] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
    auto [y0, y1] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
    return {x0, y0, x1 - x0, y1 - y0};
  }
  friend bool operator==(const Matrix&, const Matrix&) = default;
};

}  // namespace base
