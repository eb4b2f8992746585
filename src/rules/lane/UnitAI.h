#pragma once
// What a unit does by itself in each tick: fight, cast, act as an area of magic, fly as a bullet, copy itself.
namespace lane {

class ModelLanx;

class UnitAI {
 public:
  explicit UnitAI(ModelLanx& unit) : unit_(unit) {}
  void aiHandler(int milliseconds);
  void toDefaultAction();  // no fight: it walks on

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
  bool castOwnMagic();  // false: it has none to choose
  bool isPeriodDue();

  ModelLanx& unit_;
  int age_ = 0, lastAtkTime_ = 0;  // ms
  bool isAttacking_ = false;       // in the rhythm of an engagement
  bool alreadyUseMagicWhenComeOut_ = false;
  int magicUsedTimes_ = 0;  // or copies made
  int chances_ = 0;         // to strike, that an area has had
};

}  // namespace lane
