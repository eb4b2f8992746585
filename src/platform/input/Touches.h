#pragma once
// Collects the changes of fingers and mouse, and sends them to the objects of a stage once per frame, in as few events
// as possible. A child gets an event before its parent, and the stage is last.
#include <map>
#include <vector>

#include "platform/display/DisplayObject.h"

namespace platform {

class Touches : public base::Object {
 public:
  explicit Touches(Stage* stage) : stage_(stage) {}
  void onCreate() override;

  // Sets the rectangle of the window that shows the stage.
  void setViewPort(const base::Rect& viewPort) { viewPort_ = viewPort; }

  void change(FingerId finger, Finger change, base::Point position);  // `position`: in window pixels
  void deliver();                                                     // called by the main loop

 private:
  struct Raw {
    FingerId finger;
    Finger change;
    base::Point position;
  };
  struct Lift {
    base::Point position;
    double time;
  };
  void apply(const Raw& raw);
  void recognizeSecondTap(Touch& touch);
  void flush();
  void interrupt();
  void sendEvent(TouchEvent& event);

  base::Weak<Stage> stage_;
  base::Rect viewPort_ = kStageArea;
  std::vector<Raw> queue_;
  std::vector<Touch> touches_;     // the current touches, oldest first
  std::vector<FingerId> changed_;  // fingers with a change that hasn't been sent yet
  std::optional<Lift> lift_;       // the end of the last touch, unless that was a second tap
  bool isSending_ = false, isInterrupted_ = false;
};

}  // namespace platform
