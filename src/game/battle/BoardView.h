#pragma once
// The board as one sees it: gems, what lies under them, suns above, and all that flashes there. It reads the rules and
// listens to them, and writes nothing back.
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
  // Suns and the higher effects lie in layers of their own, above the lane.
  BoardView(
      board::GemMapData& board, const resources::Drawing& drawing, base::Ref<platform::Container> suns,
      base::Ref<platform::Container> above)
      : board_(board), drawing_(drawing), suns_(std::move(suns)), above_(std::move(above)) {}
  void onCreate() override;

  void select(board::ModelGem* gem);  // without a gem nothing is selected
  void refuse(board::Cell cell);      // the gem shows that it can't be moved
  ModelGemView* view(const board::ModelGem& gem) const;

 private:
  void follow();
  void addGem(board::ModelGem& gem);
  void showGem(const base::Ref<board::ModelGem>& gem);
  void addBackBoard(hazards::ModelBackBoard& board);
  void addSun(board::ModelSunshine& sun);
  void addSick(hazards::Affliction& affliction);
  void addStar(battle::StarModel& star);
  void show(const board::GemEffect& effect);
  void praise(int kind, base::Point at);
  void swap(const board::GemEffect& effect);
  void fireStripe(const board::GemEffect& effect);
  void strike(const board::GemEffect& effect);
  void dropDust(const board::ModelGem& gem);
  void celebrate(board::Cell cell);

  board::GemMapData& board_;
  const resources::Drawing drawing_;
  base::Ref<platform::Container> suns_, above_, backBoards_, under_, gems_, overlays_, marks_;
  base::Ref<platform::DisplayObject> marker_;
  std::map<const board::ModelGem*, base::Weak<ModelGemView>> views_;
  base::Ref<board::ModelGem> selected_;
};

}  // namespace battle
