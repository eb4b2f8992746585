#pragma once
// The screen of a battle. It builds the layers from bottom to top, controls the start, the pauses and the end of the
// battle, and decides which screen follows.
#include "game/battle/AddBloodMovie.h"
#include "game/battle/BattleBehavior.h"
#include "game/battle/BoardTouch.h"
#include "game/battle/LanxTouch.h"
#include "game/battle/SceneLanx.h"
#include "game/battleui/BattleForms.h"
#include "game/battleui/FormBattleResult.h"
#include "game/battleui/UIBattleMain.h"
#include "game/battleui/UIBattleSystem.h"
#include "game/guide/ScreenBlock.h"
#include "game/scenes/Scenes.h"

namespace battle {

class GemScene : public scenes::Scene {
 public:
  // Loads the level while the curtain is closed. If the level can't be loaded, the player returns to the menu.
  GemScene(const scenes::Battle& request, scenes::Done built, BattleBehavior behavior = {})
      : request_(request), behavior_(std::move(behavior)), built_(std::move(built)) {}
  void onCreate() override;
  void shown() override;
  void interrupted() override;
  void leaving() override;

  // For the functions in `BattleBehavior`. `battle()` can be called only after the battle has been prepared.
  Battle& battle() { return *battle_; }
  platform::Container& above() { return *above_; }
  const base::Life& life() { return scope_; }

  void placeHeroes();  // lets the player place heroes on the lane; not called by the game today

 private:
  void build(const base::Ref<Battle>& battle);
  void tick(const core::TickEvent& event);
  void showBanner();
  void update();
  void handleDecision();
  void freeze(bool bases);
  void setAiming(bool isAiming);
  void showFlight(const battle::Flight& flight);
  base::Point endOf(const Flight& flight) const;
  base::Point pointOf(const arena::Spot& spot, const char* patient) const;
  void sendDemon(base::Point from, base::Point to, int time);
  void showHit(int damage, base::Point at);
  void flashWhite();
  void flashRed();
  void useHammer(board::Cell cell);
  void showAward(const hazards::Award& award);
  void handleResult(battle::Result result);
  void showResult();
  void playOn();
  void leave(battleui::Exit exit);
  void giveUp();
  void breakHeart();
  void onDisposed() override;

  const scenes::Battle request_;
  const BattleBehavior behavior_;
  scenes::Done built_;
  base::Ref<Battle> battle_;
  std::optional<resources::Drawing> drawing_;
  base::Ref<platform::Container> interface_, suns_, above_;
  base::Ref<battleui::UIBattleMain> main_;
  base::Ref<BoardView> board_;
  base::Ref<BoardTouch> boardTouch_;
  base::Ref<LanxTouch> laneTouch_;  // null until `placeHeroes` is called
  base::Ref<SceneLanx> lane_;
  base::Ref<AddBloodMovie> nurse_;  // null in versus play
  base::Ref<platform::DisplayObject> backdrop_;
  base::Ref<battleui::UIBattleSystem> menu_;
  // Darkens everything except the board and the hammer's box while the player aims the hammer.
  base::Ref<guide::ScreenTwoBlock> aimMask_;
  bool isOver_ = false, hasLeft_ = false;
};

}  // namespace battle
