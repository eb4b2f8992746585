#pragma once
// Shows a unit outside the lane. It walks on the spot, and strikes on request.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"

namespace common {

class UnitFigure : public forms::View {
 public:
  static constexpr int kUnknown = 99999;  // key of the question mark
  // `area` is a width and a height above the ground. The figure is scaled to fit into it. Without `area`, it is as
  // large as on the lane.
  explicit UnitFigure(int unit, base::Point area = {}) : unit_(unit), area_(area) {}
  void onCreate() override;
  void toAttackAction();  // strikes once, if the figure has been loaded

 private:
  void load(std::uint32_t picture);
  void fitIntoArea();
  const int unit_;
  const base::Point area_;
  base::Ref<media::Character_Animation> movie_;
};

}  // namespace common
