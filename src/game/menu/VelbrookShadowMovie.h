#pragma once
// The doctor's shadow, which walks back and forth through the menu, and sometimes stops to think.
#include "engine/core/TickManager.h"
#include "engine/resources/Drawing.h"
#include "game/common/SpineFigure.h"

namespace menu {

class VelbrookShadowMovie : public common::SpineFigure {
 public:
  explicit VelbrookShadowMovie(const resources::Drawing& drawing);
  void onCreate() override;

 private:
  void onLoaded() override { loop(kWalk); }
  void decide();
  void walk(const core::TickEvent& event);

  static constexpr const char* kWalk = "XingZou";
  const base::Rect path_;
  bool isWalking_ = true, isFacingLeft_ = true;
};

}  // namespace menu
