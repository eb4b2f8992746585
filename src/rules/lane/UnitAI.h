#pragma once
// Decides what a unit does in each tick: attack, cast magic, fly as a bullet, act as the area of a magic, or copy
// itself.
namespace lane {

class ModelLanx;

class UnitAI {
 public:
  explicit UnitAI(ModelLanx& unit) : unit_(unit) {}
  void aiHandler(int milliseconds);
  void toDefaultAction();  // stops attacking and walks on

 private:
  struct Style;
  static const Style& styleOf(const ModelLanx& unit);

  void attackLogic();
  void attackLogicOfArea();
  void fly();
  void autoUseMagic();
  void autoSelfCopy();

  bool isStrikeDue() const;
  void updateStrikeTime();
  void throwBullet(ModelLanx& target);
  bool castOwnMagic();  // returns false if the unit has no magic that it can cast
  bool startPeriodicAction();

  ModelLanx& unit_;
  int age_ = 0, lastAtkTime_ = 0;  // ms
  bool isAttacking_ = false;       // has a target, and attacks at regular intervals
  bool alreadyUseMagicWhenComeOut_ = false;
  int magicUsedTimes_ = 0;  // number of casts or copies at regular intervals so far
  int areaAttempts_ = 0;    // how many of its `effectiveCounts` an area has used
};

}  // namespace lane
