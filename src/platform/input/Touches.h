#pragma once
// Collects the changes of fingers and mouse, and sends them to the objects of a stage once per frame, in as few events
// as possible. A child gets an event before its parent, and the stage is last.
//
// It also recognizes trembling fingers, which often land twice (`Touch::isSecondTap`).
#include <limits>
#include <map>
#include <vector>

#include "platform/display/DisplayObject.h"

namespace platform {

constexpr double kDoubleTapMs = 350;  // the second tap of a double tap follows within this time

class Touches : public base::Object {
 public:
  explicit Touches(Stage* stage) : stage_(stage) {}
  void onCreate() override;
  static Touches* of(const Stage* stage);  // the object that sends this stage its touches, or null

  // Sets the rectangle of the window that shows the stage.
  void setViewPort(const base::Rect& viewPort) { viewPort_ = viewPort; }

  void change(FingerId finger, Finger change, base::Point position);  // `position`: in window pixels
  void deliver();                                                     // called by the main loop

  // Ignores taps in the place of the last touch for `kDoubleTapMs`. Swipes can still begin there. Touches in progress
  // end, marked as cancelled.
  void ignoreDoubleTap();
  bool ignoresTapAt(base::Point position) const;
  // The player will repeat this touch, since it did nothing. So the next one isn't the second tap of a double tap.
  void forget(FingerId finger);

 private:
  struct Raw {
    FingerId finger;
    Finger change;
    base::Point position;
  };
  struct Place {
    base::Point position;
    double time = -std::numeric_limits<double>::infinity();
  };
  base::Point toStage(base::Point position) const;
  void apply(const Raw& raw, bool isSwipe = false);
  bool isIgnored(const Raw& raw);
  void recognizeSecondTap(Touch& touch);
  void flush();
  void interrupt();
  void sendEvent(TouchEvent& event);

  base::Weak<Stage> stage_;
  base::Rect viewPort_ = kStageArea;
  std::vector<Raw> queue_;
  std::vector<Touch> touches_;     // the current touches, oldest first
  std::vector<FingerId> changed_;  // fingers with a change that hasn't been sent yet
  Place last_;                     // where and when a finger was last put down or lifted
  bool wasSecondTap_ = false;      // whether the last touch was the second of a double tap
  Place ignoredPlace_;             // where taps are ignored, and until when
  std::optional<Raw> ignored_;     // the beginning of an ignored tap, while its finger is down
  bool isSending_ = false, isInterrupted_ = false;
};

}  // namespace platform
