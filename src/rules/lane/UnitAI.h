#pragma once
// What a unit does by itself in each tick: fight, cast, act as an area of magic, fly as a bullet, copy itself.
namespace lane {

class ModelLanx;
class BulletBean;

class UnitAI {
 public:
  explicit UnitAI(ModelLanx& unit) : unit_(unit) {}
  void aiHandler(int milliseconds);

 private:
  struct Style;
  static const Style& styleOf(const ModelLanx& unit);
  using Step = void (UnitAI::*)();

  void attackLogic();
  void attackLogicOfArea();
  void fly();
  void autoUseMagic();
  void autoSelfCopy();

  bool isStrikeDue() const;
  void keepTheBeat();
  void throwBullet(ModelLanx& target);
  bool isPeriodDue();
  void castOwnMagic();
  void stopAttacking();

  ModelLanx& unit_;
  int age_ = 0, lastAtkTime_ = 0;  // ms
  bool isAttacking_ = false;       // in the rhythm of an engagement
  bool alreadyUseMagicWhenComeOut_ = false;
  int magicUsedTimes_ = 0;  // or copies made
  int strikes_ = 0;         // of an area
};

}  // namespace lane
