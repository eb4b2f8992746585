#pragma once
// A row of boxes that the player drags, flings, or moves with the arrows beside it. The box nearest to the middle of
// the stage is the chosen one. It has its full size, and the others shrink toward the sides. The row always comes to
// rest with a box in the middle.
#include "engine/forms/DragStrip.h"
#include "engine/forms/PageIndex.h"

namespace common {

class Carousel : public forms::View {
 public:
  struct Options {
    double width;                     // the width of a box
    double y;                         // y of the boxes' origins on the stage
    double gap = 20, smallest = 0.6;  // the gap between two boxes, and the scale of those at the sides
    int beside = 3;                   // how many boxes are visible on each side of the chosen one
    double overscroll = 100;          // how far the row can be pulled beyond its ends
    int first = 0;                    // the box that is in the middle at the beginning
    base::Rect window{0, 80, platform::kStageWidth, 480};
    std::function<void()> rested = {};     // also called when all boxes have slid in at the beginning
    forms::PageIndex::Arrows arrows = {};  // positions of the arrows
  };
  using Boxes = std::vector<base::Ref<platform::DisplayObject>>;  // each is drawn around its origin
  Carousel(Boxes boxes, Options options);
  void onCreate() override;

  int index() const { return index_; }
  bool isFlung() const { return strip_->isFlung(); }  // while true, the row is still moving, and `index` may change
  void slideTo(int index);
  void addHandle(platform::DisplayObject& handle) { strip_->addHandle(handle); }
  void setLocked(bool locked);  // whether the player can't drag the row or use its arrows

 private:
  void slideIn(int index);
  void layOut();
  void choose(int index);
  double restOffset(int index) const;  // offset of the strip that puts this box in the middle
  double scaleAt(double x) const;      // `x` is the distance from the middle of the stage
  double middleBeside(double edge) const;

  const Boxes boxes_;
  const Options options_;
  // Distance from the middle at which the boxes reach their smallest size. The neighbors of the chosen box rest there.
  const double neighborDistance_;
  std::vector<base::Ref<platform::Container>> holders_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<forms::PageIndex> dots_;
  int index_ = -1;
};

}  // namespace common
