#pragma once
// The pause button, and the buttons that appear during a pause: leave, sound and help. The back key works like the
// pause button.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/Battle.h"

namespace battleui {

class UIBattleSystem : public forms::View {
 public:
  UIBattleSystem(battle::Battle& battle, const resources::Drawing& drawing, std::function<void()> leave)
      : battle_(battle), drawing_(drawing), leave_(std::move(leave)) {}
  void onCreate() override;
  void setPaused(bool paused);  // while the buttons are invisible, the battle can't be paused

 private:
  void showSound();
  void toggleSound();

  battle::Battle& battle_;
  resources::Drawing drawing_;
  std::function<void()> leave_;
  base::Ref<media::Bitmap> pause_, menu_, sound_, help_;
  bool paused_ = false;
};

}  // namespace battleui
