#pragma once
// Figures that are buttons, and speak in a cloud from time to time: a present for the daily awards, a crier for offers.
#include "engine/resources/Drawing.h"
#include "game/common/SpineFigure.h"

namespace menu {

class TalkingMascot : public forms::View {
 public:
  void onCreate() override;
  void setTalking(bool able);  // switched off where the figure's words would cover others

 protected:
  TalkingMascot(const char* place, int rhythm) : place_(place), rhythm_(rhythm) {}
  virtual base::Ref<common::SpineFigure> makeFigure() = 0;
  virtual std::string line() const = 0;
  virtual void talking(bool) {}
  virtual void pressed() = 0;
  void lookAgain();  // what it speaks of may have changed

  resources::Drawing drawing() const;
  base::Ref<media::Sprite> body_;  // the part of the figure that can be pressed
  base::Ref<common::SpineFigure> figure_;

 private:
  void playBattlePrepareDialog();
  void joggle();

  const char* const place_;
  const int rhythm_;  // the cloud stays for so many ms, and then stays away as long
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
