#pragma once
// What is longer than its window: it is dragged, flung, and comes back to its ends. A drag begins only where a finger
// lands on the strip, or on an arrow beside it: what lies under a form, a question or a cover never moves. A button
// there is tapped only up to 15 px of travel.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace forms {

class DragStrip : public View {
 public:
  struct Options {
    bool vertical = false;
    double pull = 100;  // how far the content can be drawn beyond its ends
    // How far a finger travels before the strip follows: until then, what lies in the strip can move instead.
    double after = 0;
    double fling = 15;                  // after a fling the strip goes on by the last movement times this
    double step = 0;                    // the strip comes to rest only at multiples of this, such as pages or cards
    double turn = 0;                    // a drag this long turns the page; 0: half a step
    std::function<double()> rest = {};  // gives the offset at which the strip comes to rest, in place of `step`
    bool clip = true;
    std::function<void()> moved = {}, rested = {};
  };
  explicit DragStrip(const base::Rect& window) : DragStrip(window, Options()) {}
  DragStrip(const base::Rect& window, Options options);
  void onCreate() override;

  platform::Container& content() { return *content_; }
  void addArrow(platform::DisplayObject& arrow);  // a drag may begin on it, too, wherever it is
  void setEnd(double offset);                     // the largest offset at which the strip can rest
  double end() const { return end_; }
  double offset() const { return offset_; }  // how far the content has been drawn along, from 0
  void setOffset(double offset);
  void slideTo(double offset, double seconds = 0.5, platform::Ease ease = platform::ease::quadOut);
  // The nearest step: the page or card that is shown.
  int index() const { return options_.step > 0 ? int(std::lround(offset_ / options_.step)) : 0; }
  // Moves a grip on its track to where the content is.
  void showOffset(platform::DisplayObject& grip, const platform::DisplayObject& track) const;
  bool isMoving() const { return finger_ != kNone || glide_; }
  // How far the finger has travelled in the present drag, or in the last one.
  double travel() const { return travel_; }
  bool isFlung() const { return flung_ && glide_; }  // and hasn't come to where it rests

  bool held = false;  // while true, no drag begins

  base::Rect ownBounds() const override { return {0, 0, window_.width, window_.height}; }
  platform::DisplayObject* hit(base::Point local) override;

 private:
  struct Content : platform::Container, resources::Sliding {
    base::Point offRest() const override { return {x(), y()}; }
  };
  static constexpr platform::FingerId kNone = -1;
  void begin(const platform::TouchEvent& event);
  void follow(const platform::TouchEvent& event);
  void drag(double by);
  void letGo();
  void rest();
  void glide(double offset, double seconds, platform::Ease ease, std::function<void()> then);
  void stop();
  double along(base::Point point) const { return options_.vertical ? point.y : point.x; }

  base::Rect window_;
  Options options_;
  base::Ref<Content> content_;
  base::Ref<platform::Tween> glide_;
  bool flung_ = false;
  double offset_ = 0, end_ = 0;
  platform::FingerId finger_ = kNone;            // that drags
  base::Weak<platform::DisplayObject> from_;     // where it landed: the strip, or an arrow
  int start_ = 0;                                // the step at which its drag began
  double travel_ = 0, last_ = 0, lastTime_ = 0;  // of the present drag; ms
};

namespace prop {
inline constexpr const platform::Member& offset = platform::member<&DragStrip::offset, &DragStrip::setOffset>;
}  // namespace prop

}  // namespace forms
