/*
 * Converts pictures and rectangles into quads in window coordinates and collects them in a
 * `DrawList`, with as few changes of texture as it can. Matrix, alpha and clipping are applied
 * when a quad is added, so the list holds finished vertices. Each quad passes from `quad`, through
 * `emitClipped` if it crosses a border, to `emit`, where `findDraw` picks its draw. Vertices stay
 * in order of arrival, with the draw of each quad in `drawOf`, so `sort` has to group them before
 * the list is used.
 */
#include "platform/display/Painter.h"

#include <algorithm>

namespace platform {
namespace {

using Vertex = DrawList::Vertex;

// Each row of the grid is one 64-bit mask with a bit per column, so the number of columns can't
// change alone.
constexpr int kColumns = 64, kRows = std::tuple_size_v<DrawList::Cells>;

// The square root of the change in area: a matrix that doubles both directions gives 2. The
// minimum keeps the size of a grid cell above zero.
double scaleOf(const base::Matrix& transform) { return std::max(1e-6, std::sqrt(std::abs(transform.determinant()))); }

std::uint8_t byte(double value) { return std::uint8_t(std::clamp(value, 0., 1.) * 255 + 0.5); }

Vertex interpolate(const Vertex& a, const Vertex& b, float share) {
  Vertex result = a;  // all corners of a quad have the same color
  result.x += (b.x - a.x) * share;
  result.y += (b.y - a.y) * share;
  result.u += (b.u - a.u) * share;
  result.v += (b.v - a.v) * share;
  return result;
}

// Cuts a convex polygon at a plane. Returns the new number of corners, which is at most one higher.
int cutPolygon(const Vertex* in, int count, const Painter::Plane& plane, Vertex* out) {
  int kept = 0;
  // Positive on the side that is kept, zero on the plane.
  auto height = [&](const Vertex& v) { return plane.a * v.x + plane.b * v.y - plane.c; };
  for (int i = 0; i < count; ++i) {
    const Vertex &a = in[i], &b = in[(i + 1) % count];
    double ha = height(a), hb = height(b);
    if (ha >= 0) out[kept++] = a;
    // The edge crosses the plane: heights of 3 and -1 put the new corner at 3/4 of the way. The
    // signs differ, so the divisor can't be zero.
    if ((ha >= 0) != (hb >= 0)) out[kept++] = interpolate(a, b, float(ha / (ha - hb)));
  }
  return kept;
}

}  // namespace

void DrawList::reset() {
  vertices.clear();
  draws.clear();
  roots.clear();
  coveredCells.clear();
  drawOf.clear();
  isSorted = true;
}

// Groups the quads by draw, and keeps their order within each draw, since later ones may cover
// earlier ones.
void DrawList::sort() {
  if (isSorted) return;
  std::uint32_t next = 0;
  // Turns counts into starting positions, in quads: 2, 3 and 1 become 0, 2 and 5. The counts
  // restart at 0 and serve as write positions below, which restores them.
  for (Draw& draw : draws) {
    draw.first = next;
    next += std::exchange(draw.count, 0);
  }
  sorted.resize(vertices.size());
  for (std::size_t quad = 0; quad < drawOf.size(); ++quad) {
    Draw& draw = draws[drawOf[quad]];
    std::copy_n(&vertices[quad * 4], 4, &sorted[std::size_t(draw.first + draw.count++) * 4]);
  }
  vertices.swap(sorted);
  std::ranges::sort(drawOf);  // the quads are now in this order
  isSorted = true;
}

// A layer costs one call when it ends and is drawn; its beginning isn't counted.
int DrawList::drawCalls() const {
  return int(std::count_if(draws.begin(), draws.end(), [](const Draw& draw) { return draw.kind != Draw::BeginLayer; }));
}

// Quads only join draws from `firstDraw_` on, since those already in the list may have been
// entered in a grid with another origin or scale.
Painter::Painter(DrawList& list, const base::Matrix& toWindow)
    : list_(list),
      firstDraw_(std::uint32_t(list.draws.size())),
      firstQuad_(std::uint32_t(list.drawOf.size())),
      gridOrigin_{toWindow.tx, toWindow.ty},
      cellSize_{kStageWidth / kColumns * scaleOf(toWindow), kStageHeight / kRows * scaleOf(toWindow)} {
  state_.matrix = toWindow;
}

void Painter::enter(const base::Matrix& matrix, double alpha) {
  state_.matrix = state_.matrix * matrix;
  // The limit keeps a child with an alpha above 1 from undoing the transparency of its parents.
  state_.alpha *= std::min(alpha, 1.);
}

// A rectangle that is turned by a multiple of 90 degrees stays upright in the window, and
// shrinking the box is enough. Any other one becomes four planes, and then every visible quad
// takes the slower way through `emitClipped`.
void Painter::clip(const base::Rect& own) {
  const base::Matrix& m = state_.matrix;
  bool upright = (m.b == 0 && m.c == 0) || (m.a == 0 && m.d == 0);
  if (upright)
    state_.box = state_.box.intersection(m.bounds(own));
  else
    addPlanes(own);
}

void Painter::addPlanes(const base::Rect& own) {
  // `planes_` works as a stack, of which `state_.planes` are in use. Restoring a state lowers only
  // that number, so leftovers of a finished clip are dropped here.
  planes_.resize(state_.planes);
  base::Point corners[] = {{own.x, own.y}, {own.right(), own.y}, {own.right(), own.bottom()}, {own.x, own.bottom()}};
  // A mirrored matrix reverses the order of the corners, which would turn the normals outwards.
  double side = state_.matrix.determinant() < 0 ? -1 : 1;
  for (int i = 0; i < 4; ++i) {
    base::Point a = state_.matrix.apply(corners[i]), b = state_.matrix.apply(corners[(i + 1) % 4]);
    base::Point normal{(a.y - b.y) * side, (b.x - a.x) * side};
    planes_.push_back({normal.x, normal.y, normal.x * a.x + normal.y * a.y});
  }
  state_.planes = std::uint32_t(planes_.size());
}

// Moves the content first, because `own` is in its coordinates. With `own.x` = 30, the point at 30
// appears at 0.
void Painter::scroll(const base::Rect& own) {
  state_.matrix = state_.matrix * base::Matrix{1, 0, 0, 1, -own.x, -own.y};
  clip(own);
}

// Draws the content into one layer and the mask into another, multiplies the content by the mask's alpha, and draws the
// result.
void Painter::drawMasked(DisplayObject& mask, const std::function<void()>& content) {
  base::Matrix toWindow = state_.matrix * mask.drawnMatrix();
  base::Rect area = toWindow.bounds(mask.ownBounds()).intersection(state_.box);
  // With an empty or invisible mask the content isn't drawn at all.
  if (area.empty() || !mask.visible()) return;
  // Rounds outwards to whole pixels: 10.3 to 20.2 becomes 10 to 21.
  double left = std::floor(area.x), top = std::floor(area.y);
  area = {left, top, std::ceil(area.right()) - left, std::ceil(area.bottom()) - top};

  using Draw = DrawList::Draw;
  State outside = state_;
  state_.box = area;
  // The outer alpha and blend mode apply once, when the finished layer is drawn at the end. Used
  // inside as well, an alpha of 0.5 would become 0.25.
  state_.alpha = 1;
  state_.blend = Blend::Normal;
  pushLayer({.kind = Draw::BeginLayer, .area = area});
  content();
  // Lies within the first layer, so that its end combines the mask with the content. The mask is
  // painted from the current state, so `content` must leave that as it found it.
  pushLayer({.kind = Draw::BeginLayer, .area = area});
  paint(mask);
  pushLayer({.kind = Draw::EndLayer, .blend = Blend::Mask, .area = area});
  state_ = outside;
  pushLayer({.kind = Draw::EndLayer, .blend = outside.blend, .alpha = outside.alpha, .area = area});
}

// `source` is in pixels of the root, `area` in the coordinates of the current matrix, or of
// `transform` if there is one.
void Painter::quad(
    TextureRoot& root, const base::Rect& source, const base::Rect& area, std::uint32_t color, double alpha, bool smooth,
    const base::Matrix* transform) {
  alpha *= state_.alpha;
  if (alpha <= 0 || root.disposed()) return;
  base::Matrix m = transform ? state_.matrix * *transform : state_.matrix;
  // Colors are premultiplied by alpha: 0xFF8000 at 0.2 becomes 51, 26, 0 with alpha 51.
  double opacity = std::min(alpha, 1.) / 255;
  Vertex corners[4];
  std::uint8_t shade[4] = {
      byte((color >> 16 & 255) * opacity), byte((color >> 8 & 255) * opacity), byte((color & 255) * opacity),
      byte(alpha)};
  double u0 = source.x / root.width(), v0 = source.y / root.height();
  double u1 = source.right() / root.width(), v1 = source.bottom() / root.height();
  // SDL refuses to draw if a texture coordinate is less than 0 or greater than 1.
  float u[] = {float(std::clamp(u0, 0., 1.)), float(std::clamp(u1, 0., 1.))};
  float v[] = {float(std::clamp(v0, 0., 1.)), float(std::clamp(v1, 0., 1.))};
  double ax = m.a * area.width, ay = m.b * area.width, dx = m.c * area.height, dy = m.d * area.height;
  base::Point at = m.apply({area.x, area.y});
  for (int i = 0; i < 4; ++i) {
    Vertex& corner = corners[i];
    // Bit 0 of the index means right, bit 1 below: upper left, upper right, lower left, lower
    // right. `emitClipped` relies on this order.
    int right = i & 1, below = i >> 1;
    corner.x = float(at.x + right * ax + below * dx);
    corner.y = float(at.y + right * ay + below * dy);
    std::copy(shade, shade + 4, corner.color);
    corner.u = u[right];
    corner.v = v[below];
  }
  auto [x0, x1] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
  auto [y0, y1] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
  const base::Rect& box = state_.box;
  // Drops quads that are completely outside the box, before they cost a draw.
  if (x1 <= box.x || y1 <= box.y || x0 >= box.right() || y0 >= box.bottom()) return;
  bool inside = x0 >= box.x && y0 >= box.y && x1 <= box.right() && y1 <= box.bottom();
  if (inside && !state_.planes)
    emit(root, smooth, corners);
  else
    emitClipped(root, smooth, corners);
}

void Painter::emit(TextureRoot& root, bool smooth, const Vertex* corners) {
  // Has to come first, since it may insert a draw and renumber those of earlier quads.
  std::uint32_t draw = findDraw(root, smooth, corners);
  // The list stays sorted as long as each quad goes to the last draw.
  list_.isSorted &= draw + 1 == list_.draws.size();
  ++list_.draws[draw].count;
  list_.drawOf.push_back(draw);
  list_.vertices.insert(list_.vertices.end(), corners, corners + 4);
}

// Finds the draw that a quad joins: the earliest one with the same texture and blend mode, provided that the quad
// overlaps nothing that is drawn after it. If there is none, inserts a new draw directly after the last one that the
// quad overlaps. It isn't added at the end of the list, since later quads could then join fewer of the earlier draws.
std::uint32_t Painter::findDraw(TextureRoot& root, bool smooth, const Vertex* corners) {
  using Draw = DrawList::Draw;
  auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
  auto [top, bottom] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
  // Positions outside the grid count as its border cells. At worst, quads there seem to overlap
  // and are joined less often.
  auto cell = [](double at, int count) { return std::uint32_t(std::clamp(at, 0., count - 1.)); };
  auto column = [&](double x) { return cell((x - gridOrigin_.x) / cellSize_.x, kColumns); };
  auto row = [&](double y) { return cell((y - gridOrigin_.y) / cellSize_.y, kRows); };
  constexpr std::uint64_t kAllColumns = ~std::uint64_t(0);
  constexpr double kEdgeTolerance = 0.01;  // so that a quad that ends at the edge of a cell doesn't cover the next one
  // Sets the bits from the left to the right column: columns 3 to 5 give binary 111000.
  std::uint64_t columns = kAllColumns << column(left) & kAllColumns >> (kColumns - 1 - column(right - kEdgeTolerance));
  std::uint32_t first = row(top), last = row(bottom - kEdgeTolerance);

  auto joins = [&](const Draw& draw) {
    return draw.kind == Draw::Quads && draw.root == &root && draw.blend == state_.blend && draw.smooth == smooth;
  };
  auto overlaps = [&](const DrawList::Cells& cells) {
    for (std::uint32_t i = first; i <= last; ++i)
      if (cells[i] & columns) return true;
    return false;
  };
  auto count = std::uint32_t(list_.draws.size()), found = count, after = count;
  for (std::uint32_t i = count; i-- > firstDraw_;) {
    // Comes before the test for overlap, since a quad may join a draw that it covers: within a
    // draw it is painted last. Further back it would end up below something it must cover, so the
    // search stops there.
    if (joins(list_.draws[i])) found = i;
    if (!overlaps(list_.coveredCells[i])) continue;
    after = i + 1;
    break;
  }
  if (found == count) {
    insert(after, {.blend = state_.blend, .smooth = smooth, .root = &root});
    found = after;
  }
  // Follows the insertion, which adds a draw with empty cells.
  for (std::uint32_t i = first; i <= last; ++i) list_.coveredCells[found][i] |= columns;
  return found;
}

void Painter::insert(std::uint32_t index, DrawList::Draw draw) {
  // Right if the draw goes to the end; otherwise `sort` computes it anew.
  draw.first = std::uint32_t(list_.vertices.size() / 4);
  list_.roots.emplace_back(draw.root);
  // Draws from `index` on move up by one, and so do the numbers that their quads hold. Quads
  // before `firstQuad_` belong to earlier draws and keep theirs.
  if (index < list_.draws.size())
    for (std::size_t quad = firstQuad_; quad < list_.drawOf.size(); ++quad)
      list_.drawOf[quad] += list_.drawOf[quad] >= index;
  list_.draws.insert(list_.draws.begin() + index, draw);
  // `coveredCells` must keep the same order as `draws`, as both are read with one index.
  list_.coveredCells.insert(list_.coveredCells.begin() + index, DrawList::Cells{});
}

// Adds a draw that begins or ends a layer. It covers the whole grid, so that later quads can't join earlier draws.
void Painter::pushLayer(const DrawList::Draw& draw) {
  list_.draws.push_back(draw);
  list_.coveredCells.emplace_back().fill(~std::uint64_t(0));
}

void Painter::emitClipped(TextureRoot& root, bool smooth, const Vertex* corners) {
  constexpr int kMaxCorners = 64;
  // The last two corners are swapped, so that they run around the quad, as `cutPolygon` needs.
  Vertex a[kMaxCorners] = {corners[0], corners[1], corners[3], corners[2]}, b[kMaxCorners];
  int count = 4;
  auto cut = [&](const Plane& plane) {
    // A cut can add one corner, so it is left out when the arrays have no room for it.
    if (count + 1 >= kMaxCorners) return;
    count = cutPolygon(a, count, plane, b);
    std::copy(b, b + count, a);
  };
  const base::Rect& box = state_.box;
  // A plane keeps the points with a * x + b * y >= c, so the right and lower borders have negative
  // signs.
  cut({1, 0, box.x});
  cut({-1, 0, -box.right()});
  cut({0, 1, box.y});
  cut({0, -1, -box.bottom()});
  for (std::uint32_t i = 0; i < state_.planes; ++i) cut(planes_[i]);
  // Split the polygon into quads that all share its first corner. The last one may be a triangle.
  for (int i = 1; i + 1 < count; i += 2) {
    // Back in the order of `quad`. Five corners give the quad 1, 0, 2, 3 and then 3, 0, 4, 4, a
    // triangle with a repeated corner. If nothing is left of the polygon, the loop doesn't run.
    Vertex part[4] = {a[i], a[0], a[i + 1], a[std::min(i + 2, count - 1)]};
    emit(root, smooth, part);
  }
}

// `width` and `height` are for the whole texture, including trimmed borders. For a texture of 100
// drawn at 50, a region of 80 with a frame at -10 covers 5 to 45.
void Painter::picture(
    const Texture& texture, double width, double height, std::uint32_t tint, double alpha, bool smooth,
    const base::Matrix* transform) {
  TextureRoot* root = texture.root();
  if (!root || texture.width() <= 0 || texture.height() <= 0) return;
  const base::Rect& region = texture.regionInRoot();
  double x = width / texture.width(), y = height / texture.height();
  base::Rect area{0, 0, region.width * x, region.height * y};
  if (texture.frame()) {
    area.x = -texture.frame()->x * x;
    area.y = -texture.frame()->y * y;
  }
  quad(*root, region, area, tint, alpha, smooth, transform);
}

void Painter::rect(const base::Rect& area, std::uint32_t color, double alpha) {
  TextureRoot& white = *TextureRoot::white();
  // The source is a single point in the middle of a white texture, so smoothing can't reach its
  // border. Rectangles are thereby ordinary quads and can share a draw.
  quad(white, {white.width() / 2, white.height() / 2, 0, 0}, area, color, alpha);
}

}  // namespace platform
