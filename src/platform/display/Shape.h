#pragma once
// Vector figures: fills with holes, lines. A figure drawn inside the same fill is a hole, for drawing and touches
// alike.
#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class Shape : public DisplayObject {
 public:
  void beginFill(std::uint32_t color, double alpha = 1);
  void endFill();
  void lineStyle(double width = 0, std::uint32_t color = 0);  // width 0: no line
  void drawRect(double x, double y, double width, double height);
  void drawEllipse(double x, double y, double width, double height);  // in the box
  void drawRoundRect(double x, double y, double width, double height, double cornerWidth, double cornerHeight);
  void reset();  // all figures

  base::Rect ownBounds() const override { return bounds_; }
  DisplayObject* hit(base::Point local) override;
  // The figures as pixels, `density` for each unit, the corner of the bounds first.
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
    std::vector<Line> lines;  // one for each outline
    bool rectangle = false;   // the shape is one upright rectangle, which needs no pixels
  };
  void add(Outline outline, bool rectangle);

  std::vector<Fill> fills_;
  bool filling_ = false;
  Line line_;
  base::Rect bounds_;
  base::Ref<Texture> drawn_;  // made anew when the figures or the scale change
  double drawnFor_ = 0;
};

}  // namespace platform
