#pragma once
// What a battle asks for, shown before it, and the offer to go on after a defeat.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/battleui/GoalView.h"
#include "rules/battle/Battle.h"

namespace battleui {

// Slides in over the battle that waits, stays a moment, and sets it going.
class FormStageStart : public forms::Window<FormStageStart> {
 public:
  static auto& art() { return resources::FormStageStartResourceManager; }
  FormStageStart(base::Ref<battle::Battle> battle, std::function<void()> over);

 private:
  void build() override;
  void back() override {}
  void ended() override;
  const base::Ref<battle::Battle> battle_;
  std::function<void()> over_;
};

// Play on for diamonds, or give up, which also happens by itself.
class FormRebornGuide : public forms::Window<FormRebornGuide> {
 public:
  static auto& art() { return resources::FormRebornGuideResourceManager; }
  FormRebornGuide(std::function<void()> playOn, std::function<void()> giveUp);

 private:
  void build() override;
  void back() override {}
  void countDown();
  void stopCountDown();
  std::function<void()> playOn_, giveUp_;
  base::Ref<platform::DisplayObject> wordCancel_;
  base::Ref<platform::TextField> seconds_;  // none: it waits
  int left_ = 10;
};

// Goes on once the player has the price of another life. The form makes way while diamonds are sold.
void findRebornPrice(forms::Form& form, const base::Life& life, std::function<void()> then);

}  // namespace battleui
