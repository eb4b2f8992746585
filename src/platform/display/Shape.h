#pragma once
// Vector graphics: filled areas and lines. An outline inside another one of the same fill cuts a hole, which takes no
// touches either.
#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class Shape : public DisplayObject {
 public:
  void beginFill(std::uint32_t color, double alpha = 1);
  void endFill();
  void lineStyle(double width = 0, std::uint32_t color = 0);  // width 0: no line
  void drawRect(double x, double y, double width, double height);
  void drawEllipse(double x, double y, double width, double height);  // the largest one in this rectangle
  void drawRoundRect(double x, double y, double width, double height, double cornerWidth, double cornerHeight);
  void reset();  // removes all fills and lines

  base::Rect ownBounds() const override { return bounds_; }
  DisplayObject* hit(base::Point local) override;
  // Rasterizes the area of the bounds, with `density` pixels per unit.
  Picture picture(double density) const;

 protected:
  void draw(Painter& painter) override;

 private:
  using Outline = std::vector<base::Point>;
  struct Line {
    double width = 0;
    std::uint32_t color = 0;
  };
  struct Fill {
    std::uint32_t color = 0;
    double alpha = 0;
    std::vector<Outline> outlines;
    std::vector<Line> lines;  // the line style of each outline
    // Whether it is a single rectangle without a line. If all fills are, the shape is drawn without rasterizing.
    bool rectangle = false;
  };
  void add(Outline outline, bool rectangle);

  std::vector<Fill> fills_;
  bool filling_ = false;
  Line line_;
  base::Rect bounds_;
  base::Ref<Texture> rasterized_;  // the rasterized shape; replaced when an outline or the scale changes
  double rasterizedScale_ = 0;
};

}  // namespace platform
