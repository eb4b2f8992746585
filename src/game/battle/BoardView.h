#pragma once
// Draws the board: gems, the back boards below them, suns above them, and all effects. It reads the state of the rules
// and listens to their events. It changes the rules' state in only one case: when the player taps a sun.
#include <map>

#include "engine/resources/Drawing.h"
#include "game/battle/ModelGemView.h"
#include "rules/battle/JudgeStarManager.h"
#include "rules/board/GemEffect.h"
#include "rules/board/GemMapData.h"
#include "rules/hazards/BackBoardManager.h"

namespace battle {

class BoardView : public forms::View {
 public:
  // `suns` and `above` are layers above the lane, for suns and for effects that may cover the lane.
  BoardView(
      board::GemMapData& board, const resources::Drawing& drawing, base::Ref<platform::Container> suns,
      base::Ref<platform::Container> above)
      : board_(board), drawing_(drawing), suns_(std::move(suns)), above_(std::move(above)) {}
  void onCreate() override;

  void select(board::ModelGem* gem);  // null clears the selection
  board::ModelGem* selected() const { return selected_.get(); }
  void refuse(board::Cell cell);  // shakes the gem, to show that it can't be moved
  ModelGemView* view(const board::ModelGem& gem) const;
  void freeze(bool frozen);  // stops all animations; padlocks and calls for help still come and go

 private:
  void update();
  void addGem(board::ModelGem& gem);
  void showGem(const base::Ref<board::ModelGem>& gem);
  void addBackBoard(hazards::ModelBackBoard& board);
  void addSun(board::ModelSunshine& sun);
  void addAffliction(hazards::Affliction& affliction);
  void addStar(battle::StarModel& star);
  void showEffect(const board::GemEffect& effect);
  void praise(int kind, base::Point at);
  void showSwap(const board::GemEffect& effect);
  void fireStripe(const board::GemEffect& effect);
  void showLightning(const board::GemEffect& effect);
  void showDust(const board::ModelGem& gem);

  board::GemMapData& board_;
  const resources::Drawing drawing_;
  base::Ref<platform::Container> suns_, above_, backBoards_, belowGems_, gems_, overlays_, turnNumbers_;
  base::Ref<platform::DisplayObject> marker_;
  std::map<const board::ModelGem*, base::Weak<ModelGemView>> views_;
  base::Ref<board::ModelGem> selected_;
};

}  // namespace battle
