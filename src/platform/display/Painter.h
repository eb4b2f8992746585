#pragma once
// Turns the display list into a plain list of draws. Everything is a quad of one texture; clips are cut here, so that
// quads of the same texture and blend go out as one draw wherever they lie. One that comes late joins an earlier draw
// when nothing between them touches it.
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
    enum Kind : std::uint8_t { Quads, BeginLayer, EndLayer } kind = Quads;
    Blend blend = Blend::Normal;
    bool smooth = true;
    TextureRoot* root = nullptr;
    std::uint32_t first = 0, count = 0;  // quads
    double alpha = 1;                    // opacity of a layer as a whole
    base::Rect area;                     // of a layer, in whole window pixels
  };
  std::vector<Vertex> vertices;  // four for each quad: upper left, upper right, lower left, lower right
  std::vector<Draw> draws;
  std::vector<base::Ref<TextureRoot>> roots;  // kept until the list has been drawn

  void reset();
  int drawCalls() const;

  // While it is painted: what each draw touches, a row of the window to a number; and to which draw each quad belongs.
  using Cells = std::array<std::uint64_t, 48>;
  std::vector<Cells> touched;
  std::vector<std::uint32_t> drawOf;
  std::vector<Vertex> sorted;
};

class Painter {
 public:
  struct Plane {  // keeps a x + b y >= c
    double a, b, c;
  };
  struct State {
    base::Matrix matrix;  // own coordinates into window pixels
    double alpha = 1;
    Blend blend = Blend::Normal;
    base::Rect box{-1e9, -1e9, 2e9, 2e9};  // upright clips, in window pixels
    std::uint32_t planes = 0;              // turned clips: how many of the painter's planes count
  };

  Painter(DrawList& list, const base::Matrix& toWindow);
  ~Painter();  // puts the quads of the list in the order of its draws
  Painter(const Painter&) = delete;

  void paint(DisplayObject& tree) { tree.render(*this); }
  void clipWindow(const base::Rect& area) { state_.box = state_.box.cutBy(area); }  // in window pixels

  // A part of a root (in its stage pixels) onto an area in own coordinates, by way of a further map.
  void quad(
      TextureRoot& root, const base::Rect& source, const base::Rect& area, std::uint32_t color = 0xFFFFFF,
      double alpha = 1, bool smooth = true, const base::Matrix* map = nullptr);
  // A texture with its trimmed frame, stretched to a size.
  void picture(
      const Texture& texture, double width, double height, std::uint32_t tint = 0xFFFFFF, double alpha = 1,
      bool smooth = true, const base::Matrix* map = nullptr);
  void rect(const base::Rect& area, std::uint32_t color, double alpha);

  const State& state() const { return state_; }
  bool sees(const base::Rect& own) const { return !state_.matrix.bounds(own).cutBy(state_.box).empty(); }
  // Window pixels for each pixel of the stage: what text and shapes are drawn for.
  double scale() const { return std::sqrt(std::abs(state_.matrix.determinant())); }

 private:
  friend class DisplayObject;
  void enter(const base::Matrix& matrix, double alpha);
  void restore(const State& state) { state_ = state; }
  void clip(const base::Rect& own);
  void scroll(const base::Rect& own);
  void setBlend(Blend blend) { state_.blend = blend; }
  void masked(DisplayObject& mask, const std::function<void()>& content);
  void emit(TextureRoot& root, bool smooth, const DrawList::Vertex* corners);
  std::uint32_t drawFor(TextureRoot& root, bool smooth, const DrawList::Vertex* corners);
  void insert(std::uint32_t place, DrawList::Draw draw);
  void pushLayer(const DrawList::Draw& draw);
  void emitCut(TextureRoot& root, bool smooth, const DrawList::Vertex* corners);
  void planesOf(const base::Rect& own);

  DrawList& list_;
  const std::uint32_t firstDraw_, firstQuad_;
  // The stage's corner in the window, and the size of one of the cells in which `touched` counts.
  const base::Point corner_, cell_;
  bool joined_ = false;  // some quads have joined earlier draws, so that they must be sorted at the end
  State state_;
  std::vector<Plane> planes_;
};

}  // namespace platform
