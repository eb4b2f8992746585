#pragma once
// A unit away from the lane: it walks on the spot, and strikes when told to.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"

namespace common {

class UnitFigure : public forms::View {
 public:
  static constexpr int kUnknown = 99999;  // a question mark
  // It grows into `room`, its width and height above the ground; without one it is as large as on the lane.
  explicit UnitFigure(int unit, base::Point room = {}) : unit_(unit), room_(room) {}
  void onCreate() override;
  void toAttackAction();  // once; nothing before it is there

 private:
  void load(std::uint32_t picture);
  void grow();
  const int unit_;
  const base::Point room_;
  base::Ref<media::Character_Animation> movie_;
};

}  // namespace common
