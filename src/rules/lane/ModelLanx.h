#pragma once
// An object on the lane: a soldier or enemy, a base, a bullet, or the area where a magic acts. It moves, attacks, takes
// damage, is knocked back and dies. The object stays valid after it has left the lane, since attacks in progress may
// still refer to it.
#include "base/Handler.h"
#include "engine/core/Collision.h"
#include "engine/core/PhysicsManager.h"
#include "rules/arena/Arena.h"
#include "rules/lane/BuffsPacker.h"
#include "rules/lane/LanxCoord.h"
#include "rules/lane/UnitAI.h"

namespace lane {

class LanxManager;

// Momentary events of a unit, for its view. Lasting state, such as position, hit points or the buff to show, is read
// from the unit in each frame.
enum class UnitEvent {
  Strikes,
  Hurt,
  Recovers,
  Bursts,       // has just entered the lane with an explosion effect
  KnockedBack,  // flies until `Landed`
  DropsIn,      // falls from above until `Landed`
  Landed,
  Explodes,  // a bullet has hit
  Dies,      // a base can be revived afterwards, other units can't
  Leaves,    // removed from the lane without dying
};

class ModelLanx : public core::PhysicsItem {
 public:
  static constexpr int STAGE_X_BOUNDARY_LEFT = -20, STAGE_X_BOUNDARY_RIGHT = 980;
  static constexpr int MODEL_LANX_LOCATION_FIXED_FLAG = 6;

  ModelLanx(LanxManager& lane, base::Ref<tables::DataLanx> data);

  base::Ref<tables::DataLanx> data;  // stats; all units of a type share one object, except heroes
  base::Signal<UnitEvent> events;    // for views

  // Null once the unit has died or left the lane. After `LanxManager::removeEarly`, it is still valid until the unit's
  // last attack is over.
  LanxManager* manager() const { return lane_; }
  Side side() const { return side_; }
  double hp() const { return hp_; }
  bool isDead() const { return isDead_; }
  // False once the unit has died or left the lane, even if its last attack is still in progress. Also false for the
  // player's base after a victory.
  bool canBeHurt() const;
  bool isBase() const;
  int column() const { return LanxCoord::getColCoordFromX(x()); }
  int columnsFrom(int column) const;  // distance to the nearest column that the unit covers; negative to the left
  base::Point position() const { return {x(), y()}; }

  void setSide(Side side);   // also turns the unit toward the other side's base
  void setHp(double hp);     // limited to the range from 0 to `data->maxHp_final()`
  void setVX(double speed);  // always forward; ignores the sign, and applies the battle's speed factor

  double atkPhys() const;
  double atkMagic() const;
  int atkFreq() const;  // ms between two attacks

  // These two return true if the unit is dead afterwards, or couldn't be hurt.
  bool beHurt(const ModelLanx& attacker, bool isSplash = false);
  bool beHurtDirectly(int damage);  // ignores shield and difficulty

  int bePoisonHurt(double ratio);  // takes this share of the unit's maximum hit points, and returns the damage
  void recover(double hp);
  virtual void beDead();
  // Removes the dead unit and triggers the consequences of its death. `beDead` calls it if this device decides the
  // battle. Otherwise `versus::LanxManager_PVPGuest` does, when the other device has reported the death.
  void beDeadAction();
  virtual void beKnockedBack();
  void leave();  // removes the unit from the lane without killing it
  // Sets hit points and position as reported by the device that decides the battle. If the unit counted as dead here,
  // it is alive again. On the screen, it glides to its new position.
  void correct(double hp, double x);
  double shownX() const { return x() + glideDistance_ * glideTimeLeft_ / kGlide; }

  void physicsHandler(double seconds, std::optional<base::Point> gravity) override;
  void tickHandler(int milliseconds) override;
  void outBoundaryHandler() override;
  bool hitTestObject(const ModelLanx& other) const;        // whether the bodies overlap
  bool hitTestAttackObject(const ModelLanx& other) const;  // whether the other's body is in reach
  // Compares how far the two bodies extend to the left of their own unit's position. True if this one extends at least
  // as far.
  bool extendsFartherLeft(const ModelLanx& other) const;

  int deadNotifyType = -1;  // sent with `SYNC_MODEL_LANX_DEAD_NOTIFY` when the unit dies
  int specialFlag = -1;     // 0 to 5: marked with this color, whose matches hurt it; 6: can't be knocked back
  bool isPushIn = false;    // listed in `LanxManager::units`, where others find it; false for areas and bullets
  bool isBoss = false;
  bool isRemovedEarly = false;  // removed from the lane before its last attack takes effect
  const core::Collision* body = nullptr;
  const core::Collision* reach = nullptr;
  BuffsPacker buffs;
  UnitAI ai;

 protected:
  arena::Arena& arena() const;
  virtual void takeDamageAction(double damage) { setHp(hp_ - damage); }
  bool testDead();

 private:
  void detach();

  LanxManager* lane_;
  Side side_ = Side::Left;
  double hp_ = 0;
  bool isDead_ = false;
  static constexpr int kGlide = 200;  // duration of the glide after `correct`, in ms
  int glideTimeLeft_ = 0;             // time until the glide ends, in ms
  double glideDistance_ = 0;          // distance between shown and real position when the glide began
};

// One of the two bases. The battle ends when one has no hit points left. A base neither moves nor attacks, and stays on
// the lane at 0 hit points, since the player can revive it.
class ModelBase : public ModelLanx {
 public:
  using ModelLanx::ModelLanx;
  void takeDamageDirectly(int damage);  // damage from the board, not from an enemy
  void dispatchBaseHpEvent();
  void beDead() override;
  void beKnockedBack() override {}

 protected:
  void takeDamageAction(double damage) override;
};

// A boss on the right side. It is two columns wide and has its own rules for choosing targets (`kBossShapes`).
class ModelBoss : public ModelLanx {
 public:
  ModelBoss(LanxManager& lane, base::Ref<tables::DataLanx> record) : ModelLanx(lane, std::move(record)) {
    isBoss = true;
  }

  // A phase of the fight, which begins when the hit points fall below `activeRatio` of the maximum.
  struct BossHpAIData {
    int activeType = 0;
    double activeRatio = 0;
    bool hasBegun = false;
  };
  std::vector<BossHpAIData> hpActiveAIs;

 protected:
  void takeDamageAction(double damage) override;
};

// A bullet that flies straight ahead. When it hits, the damage is that of `host`, the unit that shot it. If `host` has
// died or left the lane by then, there is no damage.
class BulletBean : public ModelLanx {
 public:
  BulletBean(LanxManager& lane, base::Ref<tables::DataLanx> data, ModelLanx& h) : ModelLanx(lane, data), host(&h) {}
  const base::Ref<ModelLanx> host;
};

// A bullet that flies in an arc and hits the unit that it was aimed at.
class BulletWaterMelon : public BulletBean {
 public:
  using BulletBean::BulletBean;
  base::Ref<ModelLanx> atkTarget;
  void outBoundaryHandler() override;
};

}  // namespace lane
