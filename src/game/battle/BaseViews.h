#pragma once
// The two ends of the lane. Both shake and flash when they are hit, and the figures beside them take part in the
// battle.
#include "engine/media/BitmapMovie.h"
#include "engine/resources/Drawing.h"
#include "game/battle/BattleLook.h"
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
  // Plays what the rules want the figure beside the base to do.
  virtual void act(lane::Joker joker) = 0;
  virtual void beHurt() = 0;
  virtual base::Point heart() const = 0;  // the point at which attacks hit the base
  resources::Drawing drawing_;
  const base::Ref<lane::ModelLanx> base_;

 private:
  void handle(lane::UnitEvent sign);
};

// The gate of the germs, out of which a joker looks. What it loses is told in `above`, over all units; without it,
// nowhere.
class HellDoorView : public BaseView {
 public:
  HellDoorView(
      base::Ref<lane::ModelLanx> model, const resources::Drawing& drawing, base::Ref<platform::Container> above)
      : BaseView(std::move(model), drawing), above_(std::move(above)) {}
  void onCreate() override;
  void fall();  // the gate falls with blasts, and leaves the joker on the rubble

 private:
  enum Part { Vortex = 1, Hole = 3, Frame = 4, Ruins = 5, Flash = 6 };
  void act(lane::Joker joker) override;
  void beHurt() override;
  base::Point heart() const override;
  base::Ref<media::BitmapMovie_Timer> show(Part part);
  void collapse();
  void addUp();
  void raiseNumber(std::uint32_t lost);
  void jokerRandomAction();
  void ended() override { above_ = nullptr; }

  base::Ref<platform::Container> above_;
  media::ActionTable looks_;
  std::vector<base::Ref<platform::DisplayObject>> gate_;  // the pictures of the gate, whole or in ruins
  base::Ref<common::SpineFigure> joker_;
  bool hurt_ = false, quiet_ = false;  // while either is set, the joker plays no pranks of its own
  std::uint32_t hurtEnds_ = 0;
  bool addsUp_ = false;
  double told_ = 0;  // the hit points at the last number that has risen
};

// A player's flower, and the character that stands beside it, above all units. The opponent's looks the other way.
class FlowerView : public BaseView {
 public:
  static constexpr int kNobody = -2;
  FlowerView(
      base::Ref<lane::ModelLanx> model, const resources::Drawing& drawing, base::Ref<platform::Container> above,
      Face face = {}, bool versus = false)
      : BaseView(std::move(model), drawing), above_(std::move(above)), face_(std::move(face)), versus_(versus) {}
  void onCreate() override;
  void setCharacterShown(bool shown);  // the character is hidden while the nurse stands in its place

 private:
  void act(lane::Joker joker) override;
  void beHurt() override;
  base::Point heart() const override;
  void randomAction();
  void handleResult(battle::Result result);
  void turnRound(platform::DisplayObject& figure) const;
  void ended() override;

  base::Ref<platform::Container> above_;
  const Face face_;
  const bool versus_;  // in a battle between players the loser's flower wilts
  bool over_ = false;
  base::Ref<common::HeartFlowerViewSpine> flower_;
  base::Ref<common::PVPCharacterShowMovie> character_;
};

}  // namespace battle
