#pragma once
// One thing on the lane: a soldier, a base, an area of magic, a bullet. It moves, strikes, takes blows, is knocked back
// and dies. What has left the lane keeps its record, since blows under way still ask for it.
#include "base/Handler.h"
#include "engine/core/Collision.h"
#include "engine/core/PhysicsManager.h"
#include "rules/arena/Arena.h"
#include "rules/lane/BuffsPacker.h"
#include "rules/lane/LanxCoord.h"
#include "rules/lane/UnitAI.h"

namespace lane {

class LanxManager;

// What happens to a unit in one moment and can be seen. All else (place, hit points, standing or walking, the shown
// buff) views read whenever they draw.
enum class UnitEvent {
  Strikes,
  Hurt,
  Recovers,
  Bursts,       // it arrived with a blast
  KnockedBack,  // until it has landed
  DropsIn,      // the same
  Landed,
  Explodes,  // a bullet
  Dies,      // for good, but for a base
  Leaves,    // the unit leaves the lane without dying
};

class ModelLanx : public core::PhysicsItem {
 public:
  static constexpr int STAGE_X_BOUNDARY_LEFT = -20, STAGE_X_BOUNDARY_RIGHT = 980;
  static constexpr int MODEL_LANX_LOCATION_FIXED_FLAG = 6;

  ModelLanx(LanxManager& lane, base::Ref<tables::DataLanx> data);

  base::Ref<tables::DataLanx> data;  // the battle's own, shared by all units of the type
  base::Signal<UnitEvent> events;    // views listen here; the unit works without any

  LanxManager* manager() const { return lane_; }  // none once it has left for good
  Side side() const { return side_; }
  double hp() const { return hp_; }
  bool isDead() const { return isDead_; }
  // False when the unit has left for good, or has been taken off the lane and only its blow is still to come.
  bool canBeHurt() const { return lane_ && !isTakenOff; }
  bool isBase() const;
  int column() const { return LanxCoord::getColCoordFromX(x()); }
  int columnsFrom(int column) const;  // to the nearest that it covers, less than 0 to the left
  base::Point position() const { return {x(), y()}; }

  void setSide(Side side);   // turns it round
  void setHp(double hp);     // from 0 to the record's most
  void setVX(double speed);  // forward, whatever its sign

  double atkPhys() const;
  double atkMagic() const;
  int atkFreq() const;  // ms between two strikes

  // These tell whether the unit died of it.
  bool beHurt(const ModelLanx& attacker, bool isSplash = false);
  bool beHurtDirectly(int damage);  // the damage passes the shield, and difficulty doesn't change it

  int bePoisonHurt(double ratio);  // answers how many hit points the poison took
  void recover(double hp);
  virtual void beDead();
  // Does all that follows a death. Where another device decides, it calls this when that device tells of the death.
  void beDeadAction();
  virtual void beKnockedBack();
  void leave();  // without dying
  // Takes over hit points and place from the deciding device, where the unit is alive. The unit is seen to glide to its
  // new place.
  void correct(double hp, double x);
  double shownX() const { return x() + aside_ * glide_ / kGlide; }

  void physicsHandler(double seconds, std::optional<base::Point> gravity) override;
  void tickHandler(int milliseconds) override;
  void outBoundaryHandler() override;
  bool hitTestObject(const ModelLanx& other) const;        // body against body
  bool hitTestAttackObject(const ModelLanx& other) const;  // its reach against the other's body
  bool standsOutBefore(const ModelLanx& other) const;      // its body reaches farther left of its place
  void clear() override;

  int deadNotifyType = -1;
  int specialFlag = -1;   // up to 5: cells of this colour reach it
  bool isPushIn = false;  // stands, when on the ground, where others find it; areas and bullets don't
  bool isBoss = false;
  bool isTakenOff = false;
  const core::Collision* body = nullptr;
  const core::Collision* reach = nullptr;
  BuffsPacker buffs;
  UnitAI ai;

 protected:
  arena::Arena& battle() const;
  virtual void takeDamageAction(double damage) { setHp(hp_ - damage); }
  bool testDead();

 private:
  LanxManager* lane_;
  Side side_ = Side::Left;
  double hp_ = 0;
  bool isDead_ = false;
  static constexpr int kGlide = 200;  // ms
  int glide_ = 0;                     // how much of the glide is left, in ms
  double aside_ = 0;                  // how far from its new place the unit was seen when the glide began
};

// Where a battle is won and lost. It neither walks nor strikes, and stays when it has fallen: it may be raised again.
class ModelBase : public ModelLanx {
 public:
  using ModelLanx::ModelLanx;
  void takeDamageDirectly(int damage);  // damage that the board does to the base
  void dispatchBaseHpEvent();
  void beDead() override;
  void beKnockedBack() override {}

 protected:
  void takeDamageAction(double damage) override;
};

// Fights for the right side, two columns wide, and finds its targets by a table of its own.
class ModelBoss : public ModelLanx {
 public:
  ModelBoss(LanxManager& lane, base::Ref<tables::DataLanx> record) : ModelLanx(lane, std::move(record)) {
    isBoss = true;
  }

  struct BossHpAIData {  // a phase of the fight: it begins below this share of all hit points
    int activeType = 0;
    double activeRatio = 0;
    bool hasBegun = false;
  };
  std::vector<BossHpAIData> hpActiveAIs;

 protected:
  void takeDamageAction(double damage) override;
};

// Flies on its own, and strikes for its host.
class BulletBean : public ModelLanx {
 public:
  BulletBean(LanxManager& lane, base::Ref<tables::DataLanx> data, ModelLanx& h) : ModelLanx(lane, data), host(&h) {}
  base::Ref<ModelLanx> host;
  void clear() override;
};

// Comes down on the unit that it was aimed at.
class BulletWaterMelon : public BulletBean {
 public:
  using BulletBean::BulletBean;
  base::Ref<ModelLanx> atkTarget;
  void outBoundaryHandler() override;
  void clear() override;
};

}  // namespace lane
