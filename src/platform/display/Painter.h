#pragma once
// Turns the tree of display objects into a list of draw calls. Everything is drawn as textured quads. They are clipped
// here, on the CPU, so that quads with the same texture and blend mode can share one draw call. A quad can even join an
// earlier draw call, if it doesn't overlap anything that was drawn in between.
#include <array>
#include <functional>
#include <vector>

#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

struct DrawList {
  struct Vertex {
    float x, y;             // window pixels
    std::uint8_t color[4];  // red, green, blue, alpha; premultiplied
    float u, v;             // 0 to 1
  };
  struct Draw {
    // Everything between `BeginLayer` and `EndLayer` is drawn into a separate texture, the layer. `EndLayer` then draws
    // that as a whole.
    enum Kind : std::uint8_t { Quads, BeginLayer, EndLayer } kind = Quads;
    Blend blend = Blend::Normal;
    bool smooth = true;
    TextureRoot* root = nullptr;
    std::uint32_t first = 0, count = 0;  // range of quads
    double alpha = 1;                    // opacity of a layer as a whole
    base::Rect area;                     // rectangle of a layer, in whole window pixels
  };
  std::vector<Vertex> vertices;  // four for each quad, which is drawn as the triangles 0 1 2 and 2 1 3
  std::vector<Draw> draws;
  std::vector<base::Ref<TextureRoot>> roots;  // keeps the textures of the list alive

  void reset();
  // Quads are stored in the order in which they were painted, but one draw call needs consecutive quads. This sorts
  // them by draw. `Renderer` calls it before it draws the list.
  void sort();
  int drawCalls() const;

  // The rest is only needed while painting. `Cells` is a coarse grid over the painted area, with a number for each row
  // and a bit for each column.
  using Cells = std::array<std::uint64_t, 48>;
  std::vector<Cells> coveredCells;    // for each draw, the grid cells that it covers
  std::vector<std::uint32_t> drawOf;  // for each quad, the index of its draw
  bool isSorted = true;               // false if a quad has joined an earlier draw since the last `sort`
  std::vector<Vertex> sorted;         // buffer for sorting `vertices`
};

class Painter {
 public:
  struct Plane {  // an edge of a clip: only points with a x + b y >= c are drawn
    double a, b, c;
  };
  struct State {
    base::Matrix matrix;  // from the current object's coordinates to window pixels
    double alpha = 1;
    Blend blend = Blend::Normal;
    base::Rect box{-1e9, -1e9, 2e9, 2e9};  // intersection of all unrotated clips, in window pixels
    std::uint32_t planes = 0;              // number of `planes_` that apply; they are the edges of rotated clips
  };

  Painter(DrawList& list, const base::Matrix& toWindow);
  Painter(const Painter&) = delete;

  void paint(DisplayObject& tree) { tree.render(*this); }
  void clipWindow(const base::Rect& area) { state_.box = state_.box.intersection(area); }  // in window pixels

  // Draws the rectangle `source` of a texture, in stage units, onto `area`, in the current object's coordinates.
  // `transform` is applied to `area` first.
  void quad(
      TextureRoot& root, const base::Rect& source, const base::Rect& area, std::uint32_t color = 0xFFFFFF,
      double alpha = 1, bool smooth = true, const base::Matrix* transform = nullptr);
  // Draws a texture, stretched to the given size. That size includes transparent borders that were trimmed.
  void picture(
      const Texture& texture, double width, double height, std::uint32_t tint = 0xFFFFFF, double alpha = 1,
      bool smooth = true, const base::Matrix* transform = nullptr);
  void rect(const base::Rect& area, std::uint32_t color, double alpha);

  const State& state() const { return state_; }
  bool isVisible(const base::Rect& own) const { return !state_.matrix.bounds(own).intersection(state_.box).empty(); }
  // Window pixels per unit of the current object. Text and shapes are rasterized for about this scale.
  double scale() const { return std::sqrt(std::abs(state_.matrix.determinant())); }

 private:
  friend class DisplayObject;
  void enter(const base::Matrix& matrix, double alpha);
  void restore(const State& state) { state_ = state; }
  void clip(const base::Rect& own);
  void scroll(const base::Rect& own);
  void setBlend(Blend blend) { state_.blend = blend; }
  void drawMasked(DisplayObject& mask, const std::function<void()>& content);
  void emit(TextureRoot& root, bool smooth, const DrawList::Vertex* corners);
  std::uint32_t findDraw(TextureRoot& root, bool smooth, const DrawList::Vertex* corners);
  void insert(std::uint32_t index, DrawList::Draw draw);
  void pushLayer(const DrawList::Draw& draw);
  void emitClipped(TextureRoot& root, bool smooth, const DrawList::Vertex* corners);
  void addPlanes(const base::Rect& own);

  DrawList& list_;
  const std::uint32_t firstDraw_, firstQuad_;
  // Upper left corner of the grid of `DrawList::Cells` in the window, and the size of one cell.
  const base::Point gridOrigin_, cellSize_;
  State state_;
  std::vector<Plane> planes_;
};

}  // namespace platform
