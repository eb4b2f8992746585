#pragma once
#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"

namespace common {

// The heart that a battle costs flies from the menu's counter to a button, whose middle is given, and bursts there. No
// touch reaches anything meanwhile.
class FlyingHeart : public forms::View {
 public:
  static void fly(platform::Container& into, base::Point to, std::function<void()> over);
  FlyingHeart(base::Point to, std::function<void()> over) : to_(to), over_(std::move(over)) {}
  void onCreate() override;

 private:
  void burst();
  const base::Point to_;
  std::function<void()> over_;
  base::Ref<platform::DisplayObject> heart_;
  base::Ref<media::TweenShadowVexel> trail_;
  forms::InputHold hold_ = forms::InputHold::take();
};

}  // namespace common
