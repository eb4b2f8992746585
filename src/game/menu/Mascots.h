#pragma once
// Animated figures in the menu: a present that opens the daily awards, and a crier who opens the offers. From time to
// time, they say something in a speech bubble.
#include "engine/resources/Drawing.h"
#include "game/common/SpineFigure.h"

namespace menu {

class TalkingMascot : public forms::View {
 public:
  void onCreate() override;

 protected:
  TalkingMascot(const char* place, const char* tail, int intervalMs)
      : place_(place), tail_(tail), intervalMs_(intervalMs) {}
  virtual base::Ref<common::SpineFigure> makeFigure() = 0;
  virtual std::string sentence() const = 0;
  virtual void onTalking(bool) {}
  virtual void onPressed() = 0;
  void refresh();  // updates text and animation when awards may have been claimed

  resources::Drawing drawing() const;
  base::Ref<media::Sprite> body_;  // the part of the figure that can be pressed
  base::Ref<common::SpineFigure> figure_;

 private:
  void playBattlePrepareDialog();
  void wobble();

  const char *const place_, *const tail_;  // the figure and the tail of its speech bubble, in the drawing
  const int intervalMs_;                   // how long the speech bubble is shown, and then hidden
  base::Ref<media::Sprite> bubble_;
  base::Ref<platform::TextField> bubbleText_;
  bool isBubbleShown_ = false;
};

class HudDailyAwardsMovie : public TalkingMascot {
 public:
  HudDailyAwardsMovie() : TalkingMascot("present", "tail-present", 10000) {}
  void onCreate() override;

 private:
  void showArrowPVPEffect();
  base::Ref<common::SpineFigure> makeFigure() override;
  std::string sentence() const override;
  void onTalking(bool) override;
  void onPressed() override;

  base::Ref<platform::DisplayObject> hand_;
};

class HudPromotionMovie : public TalkingMascot {
 public:
  HudPromotionMovie() : TalkingMascot("crier", "tail-crier", 4000) {}
  void onCreate() override;

 private:
  base::Ref<common::SpineFigure> makeFigure() override;
  std::string sentence() const override;
  void onTalking(bool talks) override;
  void onPressed() override;
};

}  // namespace menu
