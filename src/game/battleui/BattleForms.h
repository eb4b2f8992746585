#pragma once
// The banner that shows the goal before a battle begins, and the offer to play on after a defeat.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/battleui/GoalView.h"
#include "rules/battle/Battle.h"

namespace battleui {

inline resources::ScreenAtlas FormRebornGuideResourceManager{"gemui_vexel/formrebornguide/FormRebornGuide"};

// Slides in over the paused battle, stays for a moment, and then calls `over`, which starts the battle. Until then, the
// player can't do anything, not even pause.
class FormStageStart : public forms::Window<FormStageStart> {
 public:
  static auto& art() { return resources::FormStageStartResourceManager; }
  FormStageStart(base::Ref<battle::Battle> battle, std::function<void()> over);

 private:
  void build() override;
  void back() override {}
  const base::Ref<battle::Battle> battle_;
};

// Offers to continue a lost battle for diamonds. If the countdown ends without an answer, the form calls `giveUp`.
class FormRebornGuide : public forms::Window<FormRebornGuide> {
 public:
  static auto& art() { return FormRebornGuideResourceManager; }
  FormRebornGuide(std::function<void()> playOn, std::function<void()> giveUp);

 private:
  void build() override;
  void onOpened() override;
  void back() override {}
  void onLoadFailed() override { giveUp_(); }
  void countDown();
  void stopCountDown();
  std::function<void()> playOn_, giveUp_;
  base::Ref<platform::DisplayObject> wordCancel_;
  base::Ref<platform::TextField> countdown_;  // null once the countdown has been stopped
  int secondsLeft_ = 10;
};

// Whether the player has the diamonds to continue a lost battle, or can buy them.
bool canOfferReborn();
// Calls `then` once the player has enough diamonds to play on. The form is hidden while diamonds are offered for sale.
void withRebornDiamonds(forms::Form& form, const base::Life& life, std::function<void()> then);

}  // namespace battleui
