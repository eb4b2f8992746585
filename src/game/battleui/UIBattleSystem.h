#pragma once
// Pause, and behind it the way out, the sound and the help pages. The back key does what the button does.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/Battle.h"

namespace battleui {

class UIBattleSystem : public forms::View {
 public:
  UIBattleSystem(battle::Battle& battle, const resources::Drawing& drawing, std::function<void()> leave)
      : battle_(battle), drawing_(drawing), leave_(std::move(leave)) {}
  void onCreate() override;

  void setShielded(bool shielded);  // hidden and deaf, while something else decides
  void setPaused(bool paused);

 private:
  void showSound();
  void toggleSound();

  battle::Battle& battle_;
  resources::Drawing drawing_;
  std::function<void()> leave_;
  base::Ref<media::Bitmap> pause_, menu_, sound_, ask_;
  bool paused_ = false, shielded_ = false;
};

}  // namespace battleui
