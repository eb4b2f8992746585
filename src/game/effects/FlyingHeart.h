#pragma once
// Shows players at the start of a battle that a heart is at stake.
#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Drawing.h"

namespace effects {

struct HeartFlight {
  resources::Drawing from;  // the heart starts at "IconEnergy" in this drawing
  double seconds = 0.8;
  double growth = 15;  // the scale that the heart reaches when it bursts
};

// The heart that the player pays for starting a battle. It flies until its middle is at `to`, and then bursts. Input is
// off meanwhile.
class FlyingHeart : public forms::View {
 public:
  // Starts at the heart counter of the menu.
  static void fly(platform::Container& into, base::Point to, std::function<void()> over);
  static void fly(platform::Container& into, base::Point to, std::function<void()> over, const HeartFlight& flight);
  FlyingHeart(base::Point to, std::function<void()> over, const HeartFlight& flight)
      : to_(to), over_(std::move(over)), flight_(flight) {}
  void onCreate() override;

 private:
  void burst();
  const base::Point to_;
  std::function<void()> over_;
  const HeartFlight flight_;
  base::Ref<platform::DisplayObject> heart_;
  base::Ref<media::TweenShadowVexel> trail_;
  forms::InputHold hold_ = forms::InputHold::take();
};

}  // namespace effects
