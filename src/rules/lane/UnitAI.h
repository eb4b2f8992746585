#pragma once
// What a unit does by itself in each tick: fight, cast, act as an area of magic, fly as a bullet, copy itself.
namespace lane {

class ModelLanx;

class UnitAI {
 public:
  explicit UnitAI(ModelLanx& unit) : unit_(unit) {}
  void aiHandler(int milliseconds);
  void toDefaultAction();  // ends a fight: the unit walks on

 private:
  struct Style;
  static const Style& styleOf(const ModelLanx& unit);

  void attackLogic();
  void attackLogicOfArea();
  void fly();
  void autoUseMagic();
  void autoSelfCopy();

  bool isStrikeDue() const;
  void strikeOnTheBeat();
  void throwBullet(ModelLanx& target);
  bool castOwnMagic();  // false when the unit has no magic to choose from
  bool isPeriodDue();

  ModelLanx& unit_;
  int age_ = 0, lastAtkTime_ = 0;  // ms
  bool isAttacking_ = false;       // the unit is in a fight, and strikes at regular times
  bool alreadyUseMagicWhenComeOut_ = false;
  int magicUsedTimes_ = 0;  // how many magics the unit has cast after its first, or how many copies it has made
  int chances_ = 0;         // how many chances to strike an area has had
};

}  // namespace lane
