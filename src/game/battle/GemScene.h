#pragma once
// The screen of a battle: its layers from bottom to top, how it begins, stands still and ends.
#include "game/battle/BoardTouch.h"
#include "game/battle/LaneView.h"
#include "game/battleui/BattleForms.h"
#include "game/battleui/PauseMenu.h"
#include "game/battleui/UIBattleMain.h"

namespace battleview {

class GemScene : public forms::View {
 public:
  static GemScene* getInstance();  // the battle on the screen, or none

  // `leave` when the player goes elsewhere; the scene is still there then.
  GemScene(base::Ref<battle::Battle> battle, std::function<void(battleui::Exit)> leave);
  void onCreate() override;
  void syncGuideOrStageStart();  // when the curtain has gone

  battle::Battle& battle() const { return *battle_; }

 private:
  void tick(const core::TickEvent& event);
  void follow();
  void showFlight(const base::Value& flight);
  void showHit(const base::Value& hit);
  void flash();
  void ending(const base::Value& result);
  void leave(battleui::Exit exit);
  void giveUp();
  void ended() override;

  base::Ref<battle::Battle> battle_;
  battle::Battle::Turn turn_;  // the game's own battle has its turn as long as it is shown
  std::function<void(battleui::Exit)> leave_;
  resources::Drawing drawing_;
  base::Ref<platform::Container> above_;
  base::Ref<BoardView> board_;
  base::Ref<BoardTouch> touch_;
  base::Ref<SceneLanx> lane_;
  base::Ref<platform::DisplayObject> mask_;
  base::Ref<battleui::UIBattleSystem> menu_;
  bool picking_ = false;
};

}  // namespace battleview
