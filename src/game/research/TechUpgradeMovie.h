#pragma once
// Shows that a line of research rises. Its soldiers step into the light beside a board that fills up to the new level,
// or the flower does, and its health counts up. For a line without a picture of its own nothing is shown.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/common/UnitFigure.h"
#include "rules/profile/Ui.h"

namespace research {

inline resources::ScreenAtlas TechUpgradeResManager{"gemui_vexel/formtech/techUpgradeRes"};

class CellLevelUpBoard;

class TechUpgradeMovie : public forms::Window<TechUpgradeMovie> {
 public:
  using Rise = profile::Ui::Rise;
  using Over = profile::Ui::Over;
  static auto& art() { return TechUpgradeResManager; }
  static void play(const Rise& rise, const Over& over);

  TechUpgradeMovie(const Rise& rise, Over over);

 private:
  void build() override;
  // The back key does nothing: the movie is short, and its caller goes on when it has ended.
  void back() override {}
  void ended() override;
  void buildCells();
  void buildFlower();
  void addLight(base::Point place);
  void strike();
  void showGain();
  void showHp();
  void leave(double delay);

  const Rise rise_;
  Over over_;
  std::vector<base::Ref<common::UnitFigure>> soldiers_;
  base::Ref<platform::TextField> txtPlayerHp_, txtPlayerMaxHp_;
  double hp_;
};

}  // namespace research
