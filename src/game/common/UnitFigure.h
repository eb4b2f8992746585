#pragma once
// A unit away from the lane: it walks on the spot, and strikes when told to.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"

namespace common {

class UnitFigure : public forms::View {
 public:
  static constexpr int kUnknown = 99999;  // a question mark
  explicit UnitFigure(int unit) : unit_(unit) {}
  void onCreate() override;
  void toAttackAction();  // once; nothing before it is there

 private:
  void load(std::uint32_t picture);
  const int unit_;
  base::Ref<media::Character_Animation> movie_;
};

}  // namespace common
