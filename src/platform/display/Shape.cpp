/*
 * Collects outlines as polygons and turns them into pixels on the CPU. The drawing calls build
 * clockwise outlines, and `add` stores them in the last fill, enlarges the bounds and drops the
 * old texture. `draw` then takes one of two paths: plain rectangles go straight to the painter,
 * while other shapes are rasterized by `picture` and kept as a texture until the outlines change
 * or the scale moves too far. `picture` and `hit` apply the same even-odd rule to the same
 * outlines.
 */
#include "platform/display/Shape.h"

#include <algorithm>
#include <cmath>

#include "platform/display/Painter.h"

namespace platform {
namespace {

// Calculates how much of each pixel lies inside the outlines, by the even-odd rule. Each row of pixels is sampled along
// `kLines` horizontal lines. Where a line crosses an outline, only the change of coverage is stored; adding up the
// changes along the row then gives the coverage of each pixel. Most neighboring pixels are covered equally, so `fill`
// is called for each run of them, with the row, the first pixel, the end and the coverage.
constexpr int kLines = 8;

template <class Fill>
void fillRuns(const std::vector<std::vector<base::Point>>& outlines, int width, int height, Fill&& fill) {
  // Crossings are clamped to `width`, and each one writes to its own pixel and the next, so the
  // highest index is `width` + 1.
  std::vector<float> changes(std::size_t(width) + 2);
  std::vector<int> changed;  // indexes in `changes`
  std::vector<double> crossings;
  for (int row = 0; row < height; ++row) {
    changed.clear();
    for (int line = 0; line < kLines; ++line) {
      double y = row + (line + 0.5) / kLines;
      crossings.clear();
      for (const auto& outline : outlines)
        for (std::size_t i = 0; i < outline.size(); ++i) {
          base::Point a = outline[i], b = outline[i + 1 < outline.size() ? i + 1 : 0];
          // One end counts as above when it lies exactly on the line, the other doesn't, so a
          // corner shared by two edges isn't counted twice. Horizontal edges never pass this test,
          // which also keeps the divisor from being zero.
          if ((a.y <= y) != (b.y <= y)) crossings.push_back(a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y));
        }
      std::sort(crossings.begin(), crossings.end());
      float change = 1.f / kLines;
      for (double crossing : crossings) {
        double x = std::clamp(crossing, 0., double(width));
        auto later = float(x - std::floor(x));
        // A crossing inside a pixel splits its change between that pixel and the next. On a line
        // entering at x = 2.25, pixel 2 gets 0.75 of the line's share, and the remaining 0.25 is
        // added from pixel 3 on, which is then fully covered.
        changes[std::size_t(x)] += change * (1 - later);
        changes[std::size_t(x) + 1] += change * later;
        changed.insert(changed.end(), {int(x), int(x) + 1});
        change = -change;
      }
    }
    // Pixels can occur several times here. The first occurrence takes the whole change and leaves
    // 0, so repeats add nothing, and `changes` is all zeros again for the next row.
    std::sort(changed.begin(), changed.end());
    float coverage = 0;
    int start = 0;
    for (int x : changed) {
      if (int end = std::min(x, width); end > start) fill(row, start, end, coverage);
      coverage += std::exchange(changes[std::size_t(x)], 0.f);
      start = x;
    }
  }
}

// Moves an outline outward by a distance, or inward if it is negative. The outline must be convex and clockwise.
std::vector<base::Point> offsetOutline(const std::vector<base::Point>& outline, double distance) {
  std::vector<base::Point> result;
  std::size_t count = outline.size();
  auto normal = [&](base::Point a, base::Point b) {
    // Repeated points, as where two corners of an ellipse meet, give a normal of about zero
    // instead of a division by zero. The point then moves along the normal of its other edge.
    double length = std::max(1e-9, std::hypot(b.x - a.x, b.y - a.y));
    return base::Point{(b.y - a.y) / length, (a.x - b.x) / length};
  };
  for (std::size_t i = 0; i < count; ++i) {
    base::Point p = outline[i], n = normal(outline[(i + count - 1) % count], p),
                m = normal(p, outline[(i + 1) % count]);
    // Moves the corner so that both edges shift by `distance`. At a right angle the divisor is 1,
    // so the upper left corner (0, 0) moved by 1 becomes (-1, -1); on a straight edge it is 2, as
    // both normals are equal. The minimum of 0.5 limits how far sharp corners stick out.
    double scale = distance / std::max(0.5, 1 + n.x * m.x + n.y * m.y);
    result.push_back({p.x + (n.x + m.x) * scale, p.y + (n.y + m.y) * scale});
  }
  return result;
}

std::uint32_t blendOver(std::uint32_t source, std::uint32_t beneath) {  // both colors are premultiplied
  auto part = [&](int shift) {
    return std::min(255u, (source >> shift & 255) + (beneath >> shift & 255) * (255 - (source >> 24)) / 255) << shift;
  };
  return part(24) | part(16) | part(8) | part(0);
}

}  // namespace

void Shape::beginFill(std::uint32_t color, double alpha) {
  // Outlines added until `endFill` share this entry, which is what lets them cut holes in each
  // other.
  fills_.push_back({color, alpha, {}, {}, false});
  filling_ = true;
}
void Shape::endFill() { filling_ = false; }
void Shape::lineStyle(double width, std::uint32_t color) { line_ = {width, color}; }

void Shape::reset() {
  fills_.clear();
  bounds_ = {};
  filling_ = false;
  rasterized_ = nullptr;
}

void Shape::add(Outline outline, bool rectangle) {
  // Without an open fill, each outline gets an entry of its own with alpha 0: only its line is
  // drawn, but `hit` still finds the area inside.
  if (!filling_) fills_.emplace_back();
  Fill& fill = fills_.back();
  // A second outline clears the flag again, since it may cut a hole that plain rectangles can't
  // show.
  fill.rectangle = rectangle && fill.outlines.empty() && line_.width <= 0;
  auto [x0, x1] = std::minmax_element(outline.begin(), outline.end(), [](auto& a, auto& b) { return a.x < b.x; });
  auto [y0, y1] = std::minmax_element(outline.begin(), outline.end(), [](auto& a, auto& b) { return a.y < b.y; });
  // Half of the line lies outside the outline. A square of 20 at (10, 10) with a line of 4 has
  // bounds of 24 at (8, 8).
  double edge = line_.width / 2;
  bounds_ = bounds_.united({x0->x - edge, y0->y - edge, x1->x - x0->x + line_.width, y1->y - y0->y + line_.width});
  fill.outlines.push_back(std::move(outline));
  fill.lines.push_back(line_);
  rasterized_ = nullptr;
}

void Shape::drawRect(double x, double y, double w, double h) {
  // `draw` relies on this order: points 0 and 2 are opposite corners.
  add({{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}}, true);
}

void Shape::drawEllipse(double x, double y, double w, double h) { drawRoundRect(x, y, w, h, w, h); }

void Shape::drawRoundRect(double x, double y, double w, double h, double cornerWidth, double cornerHeight) {
  double rx = std::min(cornerWidth, w) / 2, ry = std::min(cornerHeight, h) / 2;
  if (rx <= 0 || ry <= 0) return drawRect(x, y, w, h);
  // Larger radii get more segments per corner, but the number grows slowly: 12 for a radius of 16,
  // 30 for 100, and 48 at most.
  int steps = std::clamp(int(std::sqrt(std::max(rx, ry)) * 3), 4, 48);
  Outline outline;
  struct Corner {
    double x, y;
  } corners[] = {{x + w - rx, y + ry}, {x + w - rx, y + h - ry}, {x + rx, y + h - ry}, {x + rx, y + ry}};
  for (int c = 0; c < 4; ++c)
    for (int i = 0; i <= steps; ++i) {
      // With y pointing down, the corners run clockwise from the upper right one, which covers
      // -90° to 0°. Both ends of each arc are included, so the straight sides arise between one
      // arc's last point and the next one's first.
      double angle = (c - 1 + double(i) / steps) * base::kPi / 2;
      outline.push_back({corners[c].x + std::cos(angle) * rx, corners[c].y + std::sin(angle) * ry});
    }
  add(std::move(outline), false);
}

DisplayObject* Shape::hit(base::Point p) {
  for (const Fill& fill : fills_) {
    bool inside = false;
    for (const Outline& outline : fill.outlines)
      for (std::size_t i = 0; i < outline.size(); ++i) {
        base::Point a = outline[i], b = outline[(i + 1) % outline.size()];
        // Counts the edges to the right of the point; an odd number means inside. Each fill is
        // tested by itself, so a hole in one can still be hit through another.
        if ((a.y <= p.y) != (b.y <= p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
      }
    if (inside) return this;
  }
  return nullptr;
}

Picture Shape::picture(double density) const {
  // Empty bounds still give an image of one pixel. Above the limit, the right and lower parts are
  // cut off, because the density stays the same.
  int width = std::clamp(int(std::ceil(bounds_.width * density)), 1, kPictureLimit);
  int height = std::clamp(int(std::ceil(bounds_.height * density)), 1, kPictureLimit);
  Picture result(width, height);
  result.density = density;
  auto drawOver = [&](const std::vector<Outline>& outlines, std::uint32_t color, double alpha) {
    std::vector<Outline> moved = outlines;
    for (Outline& outline : moved)
      for (base::Point& p : outline) p = {(p.x - bounds_.x) * density, (p.y - bounds_.y) * density};
    fillRuns(moved, width, height, [&](int row, int start, int end, float coverage) {
      // Coverage and alpha are combined into one alpha, by which the color is then multiplied.
      // White at alpha 0.5, fully covered, gives 128 in all four channels.
      auto a = std::uint32_t(std::min(1.f, coverage) * float(alpha * 255) + 0.5f);
      if (!a) return;
      auto part = [&](int shift) { return ((color >> shift & 255) * a + 127) / 255 << shift; };
      std::uint32_t source = a << 24 | part(16) | part(8) | part(0);
      std::uint32_t* pixels = &result.pixels[std::size_t(row) * std::size_t(width)];
      if (a == 255) return std::fill(pixels + start, pixels + end, source);
      for (int x = start; x < end; ++x) pixels[x] = pixels[x] ? blendOver(source, pixels[x]) : source;
    });
  };
  for (const Fill& fill : fills_) {
    if (fill.alpha > 0) drawOver(fill.outlines, fill.color, fill.alpha);
    // A line is the band between the outline moved outward and inward by half its width: the
    // even-odd rule leaves the inner area empty. Lines are drawn over their fill and are opaque
    // whatever its alpha.
    for (std::size_t i = 0; i < fill.lines.size(); ++i)
      if (auto [width, color] = fill.lines[i]; width > 0)
        drawOver({offsetOutline(fill.outlines[i], width / 2), offsetOutline(fill.outlines[i], -width / 2)}, color, 1);
  }
  return result;
}

void Shape::draw(Painter& painter) {
  // This is also true without any fills, so an empty shape draws nothing and needs no texture.
  if (std::all_of(fills_.begin(), fills_.end(), [](const Fill& fill) { return fill.rectangle; })) {
    for (const Fill& fill : fills_) {
      base::Point corner = fill.outlines[0][0], far = fill.outlines[0][2];
      painter.rect({corner.x, corner.y, far.x - corner.x, far.y - corner.y}, fill.color, fill.alpha);
    }
    return;
  }
  // Windows that open are 2 % too large for a moment, which isn't worth another texture.
  constexpr double kStep = 0.5, kTolerance = 1.03;
  double scale = std::clamp(painter.scale(), kStep, 4.);
  // The scale is rounded up to a multiple of 0.5, so the texture is rarely enlarged. At 1.2 it is
  // made for 1.5 and kept while the scale is above 1 and at most 1.545.
  if (!rasterized_ || scale <= rasterizedScale_ - kStep || scale > rasterizedScale_ * kTolerance) {
    rasterizedScale_ = std::ceil(scale / kStep) * kStep;
    rasterized_ = Texture::fromPicture(picture(rasterizedScale_));
  }
  // The image begins at the corner of the bounds, not at the origin of the shape, so it has to be
  // moved there.
  base::Matrix matrix{1, 0, 0, 1, bounds_.x, bounds_.y};
  painter.picture(*rasterized_, rasterized_->width(), rasterized_->height(), 0xFFFFFF, 1, true, &matrix);
}

}  // namespace platform
