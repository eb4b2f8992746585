#pragma once
// A window onto a longer row of content, which players scroll by dragging or flinging it. If it is dragged beyond an
// end, it slides back. A drag must begin on the strip or on one of its handles, so a strip under another form can't be
// scrolled. Once a finger has moved more than 15 units, it no longer taps the button under it.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace forms {

class DragStrip : public View {
 public:
  struct Options {
    bool vertical = false;
    double overscroll = 100;  // how far the content can be dragged beyond its ends
    // The strip doesn't follow a finger for this distance. Meanwhile, an object on the strip can react to the drag.
    double startDistance = 0;
    double flingFactor = 15;  // distance of a fling, as a multiple of the finger's last movement
    // For pages and cards: the width of one, and by how many of them the strip turns after a drag. Such a strip can't
    // be flung. `drag` and `fling` are how far the strip has followed the finger, and how far it would be flung; both
    // are positive towards the first page.
    double step = 0;
    std::function<int(double drag, double fling)> turn = {};
    double returnSeconds = 0.5;  // for strips with `turn`: how long the strip slides back if it doesn't turn
    std::function<double()> restOffset = {};  // for other strips: returns where the strip comes to rest
    bool clip = true;
    std::function<void()> moved = {}, rested = {};
  };
  explicit DragStrip(const base::Rect& window) : DragStrip(window, Options()) {}
  DragStrip(const base::Rect& window, Options options);
  void onCreate() override;

  platform::Container& content() { return *content_; }
  void addHandle(platform::DisplayObject& handle);  // lets players drag the strip from this object as well
  void setMaxOffset(double offset);                 // the largest offset at which the strip can rest
  double maxOffset() const { return maxOffset_; }
  // How far the content is scrolled: 0 to `maxOffset()`, and up to `overscroll` beyond while it is dragged or slides.
  double offset() const { return offset_; }
  void setOffset(double offset);
  void slideTo(double offset, double seconds = 0.5, platform::Ease ease = platform::ease::quadOut);
  // The number of the page or card that is shown, from 0. Always 0 without `step`.
  int index() const { return options_.step > 0 ? int(std::lround(offset_ / options_.step)) : 0; }
  // Moves the grip of a scroll bar to the position that fits the offset.
  void showOffset(platform::DisplayObject& grip, const platform::DisplayObject& track) const;
  bool isMoving() const { return finger_ != kNoFinger || glide_; }
  // How far the finger has moved in the current drag, or in the last one.
  double dragDistance() const { return dragDistance_; }
  bool isFlung() const { return flung_ && glide_; }  // still moving after a fling

  bool isLocked = false;  // while true, no drag begins

  base::Rect ownBounds() const override { return {0, 0, window_.width, window_.height}; }
  platform::DisplayObject* hit(base::Point local) override;

 private:
  struct Content : platform::Container, resources::SlidingContainer {
    base::Point distanceFromRest() const override { return {x(), y()}; }
  };
  static constexpr platform::FingerId kNoFinger = -1;
  void beginDrag(const platform::TouchEvent& event);
  void followFinger(const platform::TouchEvent& event);
  void dragBy(double by);
  void endDrag();
  void settle();
  void glide(double offset, double seconds, platform::Ease ease, std::function<void()> then);
  void stop();
  double alongStrip(base::Point point) const { return options_.vertical ? point.y : point.x; }

  base::Rect window_;
  Options options_;
  base::Ref<Content> content_;
  base::Ref<platform::Tween> glide_;
  bool flung_ = false;
  double offset_ = 0, maxOffset_ = 0;
  platform::FingerId finger_ = kNoFinger;                      // the finger that drags the strip
  base::Weak<platform::DisplayObject> touchedObject_;          // the object that it touched: the strip, or a handle
  double start_ = 0;                                           // offset from which the finger drags the strip
  double dragDistance_ = 0, lastMovement_ = 0, lastTime_ = 0;  // of the current drag; the time is in ms
};

// For `turn`: a drag of more than `distance` leads to the next page.
inline std::function<int(double, double)> onePageBeyond(double distance) {
  return [distance](double drag, double) { return (drag < -distance) - (drag > distance); };
}

namespace prop {
inline constexpr const platform::Member& offset = platform::member<&DragStrip::offset, &DragStrip::setOffset>;
}  // namespace prop

}  // namespace forms
