#pragma once
// The short movie after the player has upgraded a line of research. It shows the soldiers of that line, and a board on
// which the new level lights up. For the line that strengthens the heart flower, it shows the flower, whose health
// counts up. Other lines have no movie.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/common/UnitFigure.h"

namespace research {

inline resources::ScreenAtlas TechUpgradeResManager{"gemui_vexel/formtech/techUpgradeRes"};

class CellLevelUpBoard;

class TechUpgradeMovie : public forms::Window<TechUpgradeMovie> {
 public:
  using Done = std::function<void()>;
  static auto& art() { return TechUpgradeResManager; }
  // `level` is the one before the upgrade. `over` is always called, even if the movie is closed before its end.
  static void play(int tech, int level, const Done& over);

  TechUpgradeMovie(int tech, int level, Done over);

 private:
  void build() override;
  // The back key does nothing, because the movie is short.
  void back() override {}
  void buildSoldiers();
  void buildFlower();
  void addLight(base::Point position);
  void attack();
  void showHp();
  void closeAfter(double delay);

  const int tech_, level_;
  std::vector<base::Ref<common::UnitFigure>> soldiers_;
  base::Ref<platform::TextField> txtPlayerHp_, txtPlayerMaxHp_;
  double hp_;
};

}  // namespace research
