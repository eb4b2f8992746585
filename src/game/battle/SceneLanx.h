#pragma once
// Draws the lane above the board: units, bases, bullets and areas of magic.
#include "game/battle/BaseViews.h"
#include "game/battle/ModelLanxView.h"
#include "rules/battle/Battle.h"

namespace battle {

class SceneLanx : public forms::View {
 public:
  SceneLanx(Battle& battle, const resources::Drawing& drawing, std::vector<BaseStyle> baseStyles = {})
      : battle_(battle), drawing_(drawing), baseStyles_(std::move(baseStyles)) {}
  void onCreate() override;
  void freeze(bool units, bool bases);

  void celebrate();  // the enemy base collapses

  void addBigBombEffect(base::Point at, double alpha = 0.8);
  void makeRoomForNurse(bool room);  // hides what is beside the player's flower while the nurse is there

 private:
  void update();
  void handleBoardEffect(const board::GemEffect& effect);
  void addUnit(lane::ModelLanx& unit);
  void showUnit(const base::Ref<lane::ModelLanx>& unit);
  void addBullet(lane::ModelLanx& bullet);
  void addMagic(lane::ModelLanx& area);
  void addAttack(int effect, base::Point at);
  void addScore(int points, base::Point at);
  void addBase(const base::Ref<lane::ModelLanx>& base);
  void addSigns();
  void dropSign(std::uint32_t effect, base::Point at, double gravity);
  void sort(lane::Side side);

  Battle& battle_;
  resources::Drawing drawing_;
  // The bases of both players in versus play, left and right. Empty in battles against germs.
  const std::vector<BaseStyle> baseStyles_;
  base::Ref<platform::Container> bases_, signs_, rightUnits_, leftUnits_, above_, bullets_, effects_;
  base::Ref<HellDoorView> enemyBase_;
  base::Ref<FlowerView> ownFlower_;
  std::vector<base::Weak<ModelLanxView>> units_;
  double imageLandsAt_ = 0;  // when the last image of a big soldier reaches the flower, on `platform::Clock`
};

}  // namespace battle
