#pragma once
// Boxes in a row about the middle of the stage. The one nearest to it is chosen and has its full size, the others
// shrink towards the sides. The row follows the finger, is flung or moved by the arrows beside it, and rests with a box
// in the middle.
#include "engine/forms/DragStrip.h"
#include "engine/forms/PageIndex.h"

namespace common {

class Carousel : public forms::View {
 public:
  struct Options {
    double width;                     // the width of a box
    double y;                         // the height at which the boxes' origins stand
    double gap = 20, smallest = 0.6;  // the gap between two boxes, and the scale of those at the sides
    int beside = 3;                   // how many boxes are seen on each side of the middle
    double pull = 100;                // how far the row can be pulled beyond its ends
    int first = 0;                    // the box that stands in the middle at first
    base::Rect window{0, 80, platform::kStageWidth, 480};
    std::function<void()> rested = {};
    forms::PageIndex::Arrows arrows = {};  // the places of the arrows
  };
  using Boxes = std::vector<base::Ref<platform::DisplayObject>>;  // drawn about their origins
  Carousel(Boxes boxes, Options options);
  void onCreate() override;

  int index() const { return index_; }
  bool isFlung() const { return strip_->isFlung(); }  // the box in the middle may only pass
  void slideTo(int index);
  void setHeld(bool held);  // the box in the middle stays there

 private:
  void enter(int index);
  void layOut();
  void choose(int index);
  double restOf(int index) const;  // how far the row has been drawn along with that box in the middle
  double scaleAt(double x) const;  // x counts from the middle here and below
  double standBeside(double edge) const;

  const Boxes boxes_;
  const Options options_;
  const double reach_;  // how far from the middle boxes have their smallest size: the place of a neighbour
  std::vector<base::Ref<platform::Container>> places_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<forms::PageIndex> dots_;
  int index_ = -1;
};

}  // namespace common
