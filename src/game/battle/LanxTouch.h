#pragma once
// Handles touches on the lane for heroes: placing, removing and moving them, and aiming their magic. `FormLanx` chooses
// the task. While the battle runs, a tap on the lane asks to open that window.
#include "engine/forms/View.h"
#include "game/common/UnitFigure.h"
#include "rules/battle/Battle.h"

namespace battle {

class LanxTouch : public forms::View {
 public:
  enum class Task { None, Place, Aim, Remove, Move };

  LanxTouch(Battle& battle, std::function<void()> openForm)
      : battle_(battle), heroes_(battle.lane->heroes), openForm_(std::move(openForm)) {}
  void onCreate() override;

  void begin(Task task, lane::HeroDataLanx* hero = nullptr);  // ends the previous task
  Task task() const { return task_; }
  // The hero who is being placed or moved, or whose magic is being aimed.
  const lane::HeroDataLanx* hero() const { return hero_; }
  std::function<void()> magicUsed;

 private:
  void handleTouch(const platform::TouchEvent& event);
  void showPreview(int col);
  void hidePreview();
  void tap(int col);
  void putDown(int col);
  void pickUp(int col);
  void putBack();
  void carry(lane::HeroDataLanx* hero);  // lets the finger carry this hero; null: none

  Battle& battle_;
  lane::HeroPlacement& heroes_;
  std::function<void()> openForm_;
  Task task_ = Task::None;
  lane::HeroDataLanx* hero_ = nullptr;
  std::optional<int> homeColumn_;     // the column from which the hero was picked up, until the hero is placed again
  std::optional<int> pressedColumn_;  // the column where the finger picked the hero up; empty once the finger is lifted
  base::Ref<common::UnitFigure> draggedHero_;
  base::Ref<platform::Quad> highlight_;
};

}  // namespace battle
