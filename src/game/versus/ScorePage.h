#pragma once
// A page along the bottom of the lobby: the player's figures, and what the last battle has changed in them. His mascot
// leads to the costumes.
#include <map>
#include <span>

#include "engine/resources/Drawing.h"
#include "game/common/SpineFigure.h"
#include "game/versus/Contestant.h"

namespace versus {

class ScorePage : public forms::View {
 public:
  enum Kind { BoxScoresLevel, BoxBattleRecords };
  // `battle`: the last one, when the player comes from it.
  ScorePage(
      const resources::Drawing& drawing, Kind kind, std::optional<Contestant> battle, std::function<void()> dress);
  void onCreate() override;
  void setAwake(bool awake);  // the mascot has some fun from time to time
  void showFigures();

 private:
  struct Figure;
  struct Table;
  static const Table& table(Kind kind);
  void addMascot();
  void addMark(const Figure& figure);

  const resources::Drawing drawing_;
  const Table& table_;
  const std::optional<Contestant> battle_;
  const std::function<void()> dress_;
  std::vector<base::Ref<platform::TextField>> fields_;
  std::map<const Figure*, base::Ref<platform::DisplayObject>> marks_;  // beside those that the last battle has changed
  base::Ref<common::SpineFigure> mascot_;
  bool awake_ = false;
};

}  // namespace versus
