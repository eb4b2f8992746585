#pragma once
// The two bases at the ends of the lane. Both shake and flash when they are hit, and the figures beside them react to
// the battle.
#include "engine/media/BitmapMovie.h"
#include "engine/resources/Drawing.h"
#include "game/battle/BattleBehavior.h"
#include "game/common/HeartFlowerViewSpine.h"
#include "rules/lane/ModelLanx.h"

namespace battle {

class BaseView : public forms::View {
 public:
  BaseView(base::Ref<lane::ModelLanx> model, const resources::Drawing& drawing)
      : drawing_(drawing), base_(std::move(model)) {}
  void onCreate() override;

 protected:
  bool isOwn() const { return base_->side() == lane::Side::Right; }
  // Lets the figures at the base react to an event, such as the player's win.
  virtual void handleJoker(lane::Joker joker) = 0;
  virtual void beHurt() = 0;
  virtual base::Point hitPosition() const = 0;  // the point at which attacks hit the base
  resources::Drawing drawing_;
  const base::Ref<lane::ModelLanx> base_;

 private:
  void handle(lane::UnitEvent event);
};

// The enemy base, out of which the joker looks. Damage numbers rise in the layer `above`, in front of all units. If
// `above` is null, no numbers are shown.
class HellDoorView : public BaseView {
 public:
  HellDoorView(
      base::Ref<lane::ModelLanx> model, const resources::Drawing& drawing, base::Ref<platform::Container> above)
      : BaseView(std::move(model), drawing), above_(std::move(above)) {}
  void onCreate() override;
  void explode();  // the base explodes and collapses, and leaves the joker on the rubble

 private:
  enum Part { Vortex = 1, Hole = 3, Frame = 4, Ruins = 5, Flash = 6 };
  void handleJoker(lane::Joker joker) override;
  void beHurt() override;
  base::Point hitPosition() const override;
  base::Ref<media::BitmapMovie_Timer> addPart(Part part);
  void collapse();
  void addUpDamage();
  void raiseNumber(std::uint32_t lost);
  void jokerRandomAction();
  void onDisposed() override { above_ = nullptr; }

  base::Ref<platform::Container> above_;
  media::ActionTable actions_;
  std::vector<base::Ref<platform::DisplayObject>> parts_;  // the images that make up the base, intact or in ruins
  base::Ref<common::SpineFigure> joker_;
  bool isTrembling_ = false, isQuiet_ = false;  // while either is set, the joker plays no random animation
  std::uint32_t trembleDelay_ = 0;
  bool isAddingUp_ = false;
  double hpAtLastNumber_ = 0;  // hit points of the base when the last damage number appeared
};

// A player's base: a heart flower, with a character beside it, who is drawn in the layer `above`, in front of the
// player's soldiers. The opponent's base is mirrored.
class FlowerView : public BaseView {
 public:
  static constexpr int kNoCharacter = -2;
  FlowerView(
      base::Ref<lane::ModelLanx> model, const resources::Drawing& drawing, base::Ref<platform::Container> above,
      BaseStyle style = {})
      : BaseView(std::move(model), drawing), above_(std::move(above)), style_(std::move(style)) {}
  void onCreate() override;
  void setCharacterShown(bool shown);  // the character is hidden while the nurse is there

 private:
  void handleJoker(lane::Joker joker) override;
  void beHurt() override;
  base::Point hitPosition() const override;
  void randomAction();
  void wilt();
  void handleResult(battle::Result result);
  void mirrorOpponent(platform::DisplayObject& figure) const;
  void onDisposed() override;

  base::Ref<platform::Container> above_;
  const BaseStyle style_;
  bool isOver_ = false;
  base::Ref<common::HeartFlowerViewSpine> flower_;
  base::Ref<common::PVPCharacterShowMovie> character_;
};

}  // namespace battle
