#pragma once
// The gauges around board and lane: moves, mana and the button for magic bottles, time, the health of the bases, and
// the score of a challenge. They read the state of the battle in every frame.
#include "engine/forms/View.h"
#include "engine/media/BitmapFontDigit.h"
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/Battle.h"

namespace battleui {

// A bar that shrinks toward one of its ends.
class HpBarTop : public platform::Container {
 public:
  HpBarTop(const resources::Drawing& drawing, const char* back, const char* bar, bool leftAnchored = true);
  void setRatio(double ratio);

 private:
  base::Ref<media::Bitmap> bar_;
};

class Gauges : public forms::View {
 public:
  // The gauges of the bases and the score go into the layer `above`, so that they stay lit during a pause. `offerItem`
  // is called when the player taps an item that has run out.
  Gauges(
      battle::Battle& battle, const resources::Drawing& drawing, base::Ref<platform::Container> above,
      std::function<void(int item)> offerItem)
      : battle_(battle), drawing_(drawing), above_(std::move(above)), offerItem_(std::move(offerItem)) {}
  void onCreate() override;

 private:
  void buildBases();
  void buildScore();
  void update();
  void showMoves();
  void showMana();
  void showClock();
  void showBases();
  void showScore();
  void updateText(const base::Ref<platform::TextField>& field, const std::string& text);
  void showAlarm(const base::Ref<platform::TextField>& field, bool on, double amplitude, double& nextShake);
  void useBottle();

  battle::Battle& battle_;
  const resources::Drawing drawing_;
  const base::Ref<platform::Container> above_;
  const std::function<void(int item)> offerItem_;
  base::Ref<media::Bitmap> timeBar_, movesBar_, manaBar_;
  base::Ref<media::BitmapMovie_Timer> magicBottle_;  // shakes while mana is low and the player may use a bottle
  base::Ref<media::BitmapFontDigit> magicBottleCount_;
  base::Ref<media::TweenShadowVexel> bottleTrail_;
  base::Ref<platform::TextField> moves_, mana_, clock_, hpLeft_, hpRight_;
  base::Ref<platform::TextField> level_, score_;  // only in a challenge
  base::Ref<HpBarTop> barLeft_, barRight_;
  double nextHpShake_ = 0, nextManaShake_ = 0, shownScore_ = 0, shownHp_[2] = {-1, -1};
};

}  // namespace battleui
