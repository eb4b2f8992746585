#pragma once
// The forms around a battle: what it asks for, the offer to go on after a defeat, and how it ended.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/battleui/GoalView.h"
#include "game/research/FormTech.h"
#include "rules/battle/Battle.h"

namespace battleui {

// Slides in over the battle that waits, stays a moment, and sets it going.
class FormStageStart : public forms::Window<FormStageStart> {
 public:
  static auto& art() { return resources::FormStageStartResourceManager; }
  FormStageStart(const battle::Battle& battle, std::function<void()> over);

 private:
  void build() override;
  void back() override {}
  void ended() override;
  const battle::Battle& battle_;
  std::function<void()> over_;
};

// Play on for diamonds, or give up, which also happens by itself.
class FormRebornGuide : public forms::Window<FormRebornGuide> {
 public:
  static auto& art() { return resources::FormRebornGuideResourceManager; }
  // `playOn` tells whether the price was paid.
  FormRebornGuide(std::function<bool()> playOn, std::function<void()> giveUp);

 private:
  void build() override;
  void back() override {}
  void countDown();
  std::function<bool()> playOn_;
  std::function<void()> giveUp_;
  base::Ref<platform::TextField> seconds_;
  int left_ = 10;
};

// How a battle ended, and where to go from there.
enum class Exit { Levels, Again, Research, Shop, PlayOn };

class FormBattleResult : public forms::Form {
 public:
  static void show(battle::Battle& battle, std::function<void(Exit)> leave);  // once a battle's pictures are there
  static bool isView();                                                       // open, or on its way

  FormBattleResult(battle::Battle& battle, std::function<void(Exit)> leave);

 private:
  void build() override;
  void back() override { leave(Exit::Levels); }
  void ended() override;
  void buildStars();
  void button(const char* picture, Exit exit);
  void leave(Exit exit);
  std::optional<research::FormTech::Tab> lesson() const;

  battle::Battle& battle_;
  std::function<void(Exit)> leave_;
  const bool isWin_;
  std::optional<research::FormTech::Tab> lesson_;
  resources::ScreenAtlas& art_;
  resources::Drawing drawing_;
};

}  // namespace battleui
