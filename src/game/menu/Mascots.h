#pragma once
// Animated figures in the menu: a present that opens the daily awards, and a crier who opens the offers. From time to
// time, they say something in a speech bubble.
#include "engine/resources/Drawing.h"
#include "game/common/SpineFigure.h"

namespace menu {

class TalkingMascot : public forms::View {
 public:
  void onCreate() override;
  void setTalking(bool able);  // off on pages where the speech bubble would cover something

 protected:
  TalkingMascot(const char* place, int rhythm) : place_(place), rhythm_(rhythm) {}
  virtual base::Ref<common::SpineFigure> makeFigure() = 0;
  virtual std::string line() const = 0;
  virtual void talking(bool) {}
  virtual void pressed() = 0;
  void lookAgain();  // updates text and animation when awards may have been claimed

  resources::Drawing drawing() const;
  base::Ref<media::Sprite> body_;  // the part of the figure that can be pressed
  base::Ref<common::SpineFigure> figure_;

 private:
  void playBattlePrepareDialog();
  void joggle();

  const char* const place_;
  const int rhythm_;  // how long the speech bubble is shown, and then hidden
  base::Ref<media::Sprite> cloud_;
  base::Ref<platform::TextField> words_;
  bool isOut_ = false, mayTalk_ = true;
};

class HudDailyAwardsMovie : public TalkingMascot {
 public:
  HudDailyAwardsMovie() : TalkingMascot("present", 10000) {}
  void onCreate() override;
  void showArrowPVPEffect();

 private:
  base::Ref<common::SpineFigure> makeFigure() override;
  std::string line() const override;
  void talking(bool) override;
  void pressed() override;

  base::Ref<platform::DisplayObject> hand_;
};

class HudPromotionMovie : public TalkingMascot {
 public:
  HudPromotionMovie() : TalkingMascot("crier", 4000) {}
  void onCreate() override;

 private:
  base::Ref<common::SpineFigure> makeFigure() override;
  std::string line() const override;
  void talking(bool talks) override;
  void pressed() override;
};

}  // namespace menu
