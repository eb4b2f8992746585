#pragma once
// The finger on the lane, for the heroes: it puts them there, takes them away, carries them on, and aims their magic.
// What it does stands here alone; the form shows it. While all fight, a tap asks for the form.
#include "engine/forms/View.h"
#include "game/common/UnitFigure.h"
#include "rules/battle/Battle.h"

namespace battle {

class LanxTouch : public forms::View {
 public:
  enum class Task { None, Place, Aim, Remove, Move };

  LanxTouch(Battle& battle, std::function<void()> asked)
      : battle_(battle), heroes_(battle.lane->heroes), asked_(std::move(asked)) {}
  void onCreate() override;

  void begin(Task task, lane::HeroDataLanx* hero = nullptr);  // the task before it ends
  Task task() const { return task_; }
  // The hero who is being placed, or whose magic is being aimed.
  const lane::HeroDataLanx* hero() const { return hero_; }
  std::function<void()> magicUsed;

 private:
  void touch(const platform::TouchEvent& event);
  void point(int col);
  void hide();
  void tap(int col);
  void place(int col);
  void pickUp(int col);
  void putBack();
  void take(lane::HeroDataLanx* hero);  // the finger carries this hero from now on; with null it carries nobody

  Battle& battle_;
  lane::HeroPlacement& heroes_;
  std::function<void()> asked_;
  Task task_ = Task::None;
  lane::HeroDataLanx* hero_ = nullptr;
  std::optional<int> oriCol_;   // the column from which the carried hero was picked up
  std::optional<int> pressed_;  // the column where the press began that picked the hero up
  base::Ref<common::UnitFigure> draggedHero_;
  base::Ref<platform::Quad> light_;
};

}  // namespace battle
