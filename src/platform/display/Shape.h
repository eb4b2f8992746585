#pragma once
// Vector figures: fills with holes, lines. A figure drawn inside the same fill is a hole, for drawing and touches.
#include "platform/display/DisplayObject.h"

namespace platform {

class Shape : public DisplayObject {
 public:
  void beginFill(std::uint32_t colour, double alpha = 1);
  void endFill();
  void lineStyle(double width = 0, std::uint32_t colour = 0);  // width 0: no line
  void drawRect(double x, double y, double width, double height);
  void drawEllipse(double x, double y, double width, double height);  // in the box
  void drawRoundRect(double x, double y, double width, double height, double cornerWidth, double cornerHeight);
  void drawCircle(double x, double y, double radius) { drawEllipse(x - radius, y - radius, 2 * radius, 2 * radius); }
  void reset();  // all figures

  base::Rect ownBounds() const override;
  DisplayObject* hit(base::Point local) override;

 protected:
  void draw(Painter& painter) override;

 private:
  struct Figure;
  std::vector<std::shared_ptr<Figure>> figures_;
};

}  // namespace platform
