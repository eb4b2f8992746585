#pragma once
// Collects fingers and mouse during a turn and tells them to a stage, as few events as possible: inner objects before
// those that hold them, the stage last.
#include <map>
#include <vector>

#include "platform/display/DisplayObject.h"

namespace platform {

class Touches : public base::Object {
 public:
  explicit Touches(Stage* stage) : stage_(stage) {}
  void onCreate() override;

  // Where the stage lies in the window.
  void setPlace(const base::Rect& viewPort) { place_ = viewPort; }

  void change(FingerId finger, Finger change, base::Point window);  // a finger that is up hovers
  void deliver();                                                   // called by the main loop

 private:
  struct Raw {
    FingerId finger;
    Finger change;
    base::Point position;
  };
  void apply(const Raw& raw);
  void flush();
  void cutShort();
  void tell(TouchEvent& event);

  base::Weak<Stage> stage_;
  base::Rect place_ = kStageArea;
  std::vector<Raw> queue_;
  std::vector<Touch> touches_;     // oldest first; their phases since the last event
  std::vector<FingerId> changed_;  // fingers with a new phase that no event has told yet
  bool telling_ = false, cut_ = false;
};

}  // namespace platform
