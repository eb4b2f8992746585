#pragma once
// A page at the bottom of the lobby. It shows the player's scores or battle records, with arrows at the values that the
// last battle has raised. A tap on the mascot opens the costumes.
#include <span>

#include "engine/resources/Drawing.h"
#include "game/common/SpineFigure.h"
#include "game/versus/Contestant.h"

namespace versus {

class ScorePage : public forms::View {
 public:
  enum Kind { BoxScoresLevel, BoxBattleRecords };
  // `battle`: the player's result, if a battle has just ended.
  ScorePage(
      const resources::Drawing& drawing, Kind kind, std::optional<Contestant> battle,
      std::function<void()> openCostumes);
  void onCreate() override;
  void setAnimated(bool animated);  // whether the mascot moves
  void showStatistics();

 private:
  struct Statistic;
  struct Table;
  static const Table& table(Kind kind);
  void addMascot();
  void addArrow(const Statistic& statistic);

  const resources::Drawing drawing_;
  const Table& table_;
  const std::optional<Contestant> battle_;
  const std::function<void()> openCostumes_;
  std::vector<base::Ref<platform::TextField>> fields_;
  base::Ref<common::SpineFigure> mascot_;
  bool isAnimated_ = false;
};

}  // namespace versus
