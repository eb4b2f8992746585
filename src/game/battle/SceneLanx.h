#pragma once
// The lane as one sees it, above the board: soldiers, bases, magic, shots, and how much the bases still stand.
#include "game/battle/BaseViews.h"
#include "game/battle/ModelLanxView.h"
#include "rules/battle/Battle.h"

namespace battle {

class SceneLanx : public forms::View {
 public:
  SceneLanx(Battle& battle, const resources::Drawing& drawing, std::vector<Face> faces = {})
      : battle_(battle), drawing_(drawing), faces_(std::move(faces)) {}
  void onCreate() override;
  void freeze(bool units, bool bases);

  void celebrate();  // the gate falls, and all soldiers of the player cheer

  void addBigBombEffect(base::Point at, double alpha = 0.8);
  void makeRoom(bool room);  // beside the flower, for the nurse

 private:
  void follow();
  void addUnit(lane::ModelLanx& unit);
  void show(const base::Ref<lane::ModelLanx>& unit);
  void addBullet(lane::ModelLanx& bullet);
  void addMagic(lane::ModelLanx& area);
  void addAttack(int effect, base::Point at);
  void addScore(int points, base::Point at);
  void addBase(const base::Ref<lane::ModelLanx>& base);
  void addSigns();
  void dropSign(std::uint32_t effect, base::Point at, double gravity);
  void sort(platform::Container& layer, bool nearerIsLeft);

  Battle& battle_;
  resources::Drawing drawing_;
  // What both players have chosen for their bases; empty when the germs have their gate.
  const std::vector<Face> faces_;
  base::Ref<platform::Container> bases_, signs_, right_, left_, above_, bullets_, effects_;
  base::Ref<HellDoorView> gate_;
  base::Ref<FlowerView> flower_;
  std::vector<base::Weak<ModelLanxView>> units_;
};

}  // namespace battle
