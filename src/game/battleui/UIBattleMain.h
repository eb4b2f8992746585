#pragma once
// All that stands around board and lane: backs, gauges, boxes, the patient and his cloud. It reads the battle whenever
// it draws, and does what the player may do.
#include "engine/media/BitmapFontDigit.h"
#include "engine/media/TweenShadowVexel.h"
#include "game/battleui/DialogCloud.h"
#include "game/battleui/GoalView.h"
#include "game/battleui/PatientMovieSpineBattle.h"
#include "game/battleui/PowerBox.h"

namespace battleui {

// A bar that shrinks toward one of its ends.
class HpBarTop : public platform::Container {
 public:
  HpBarTop(const resources::Drawing& drawing, const char* back, const char* bar, bool leftAnchored = true);
  void setRatio(double ratio);

 private:
  base::Ref<media::Bitmap> bar_;
};

// Points that rise from where they were won.
struct IconScoreTxtMini : platform::Container {
  IconScoreTxtMini(const resources::ScreenAtlas& atlas, std::uint32_t points);
};

class UIBattleMain : public forms::View {
 public:
  // What flies to the gauges does so in a layer above everything.
  UIBattleMain(battle::Battle& battle, const resources::Drawing& drawing, base::Ref<platform::Container> above)
      : battle_(battle), drawing_(drawing), above_(std::move(above)) {}
  void onCreate() override;

 private:
  void buildBack();
  void buildGauges();
  void buildScore();
  void buildBoxes();
  void follow();
  void showMoves();
  void showMana();
  void showClock();
  void showBases();
  void showScore();
  void bounce(const base::Ref<platform::TextField>& field, const std::string& text);

  void alarm(const base::Ref<platform::TextField>& field, bool on, double amplitude, double& nextShake);

  void hearWish(const base::Value& wish);
  void hearWishOver(const base::Value& wish);
  void arrangeClouds();
  void addStar(const base::Value& star);
  void shelve(const char* bottle, int star);
  void loseStar(const base::Value& star);
  void showPower(PowerBox& box);
  void useBottle();
  void buy(int item);
  void offer(int item);

  battle::Battle& battle_;
  resources::Drawing drawing_;
  base::Ref<platform::Container> above_;
  base::Ref<media::Bitmap> timeBar_, movesBar_, manaBar_;
  base::Ref<media::BitmapMovie_Timer> bottle_;  // shakes while mana is low
  base::Ref<media::BitmapFontDigit> bottles_;
  base::Ref<platform::TextField> moves_, mana_, clock_, hpLeft_, hpRight_;
  base::Ref<platform::TextField> level_, score_;  // of a challenge
  base::Ref<media::TweenShadowVexel> bottleTrail_;
  base::Ref<HpBarTop> barLeft_, barRight_;
  base::Ref<GoalView> goal_;
  base::Ref<PatientMovieSpineBattle> patient_;
  std::vector<base::Ref<DialogCloud>> clouds_;
  bool isWon_ = false;
  double nextHpShake_ = 0, nextManaShake_ = 0, shownScore_ = 0, shownHp_[2] = {-1, -1};
};

}  // namespace battleui
