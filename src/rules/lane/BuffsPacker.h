#pragma once
// What acts on one unit for a time: raised and lowered stats, poison, a stun, a shield.
#include <vector>

#include "rules/tables/DataLanx.h"

namespace lane {

class ModelLanx;

struct BuffLanx {
  enum Type {
    BUFF_ATK_TYPE,  // the first three and the two after the stun: a share more, or less
    BUFF_DEF_TYPE,
    BUFF_SPD_TYPE,
    BUFF_POISON_TYPE,  // the share of all hit points that a bite takes
    BUFF_STUN_TYPE,
    BUFF_DODGE_TYPE,
    BUFF_CRITICAL_TYPE,
    BUFF_SHIELD_TYPE = 10000,     // hit points that it takes upon itself
    BUFF_EFFECT_ALL = 0xFFFFFFF,  // in removals
  };
  int sourceSkillId = 0, type = 0;
  bool isDebuff = false;
  double effect = 0;
  int timesDone = 0;               // bites so far
  int startTime = 0, endTime = 0;  // on the mission clock
};

class BuffsPacker {
 public:
  static constexpr int POISON_INTERVAL_LANX = 2000;

  explicit BuffsPacker(ModelLanx& unit) : unit_(unit) {}

  // Never below 0. Gains don't add up: the strongest gain and the strongest loss count.
  double buffAtk() const { return ratio(BuffLanx::BUFF_ATK_TYPE); }
  double buffDef() const { return ratio(BuffLanx::BUFF_DEF_TYPE); }  // not called by the game today
  double buffSpd() const { return ratio(BuffLanx::BUFF_SPD_TYPE); }
  bool isPoisoned() const { return isPoisoned_; }  // not called by the game today
  bool isStunned() const { return isStunned_; }    // stunned
  double shield() const { return shield_.effect; }
  const std::vector<BuffLanx>& buffs() const { return buffs_; }  // without the shield
  int buffCount() const { return int(buffs_.size()); }
  int shown() const { return shown_; }  // the skill whose effect is seen on the unit; -1: none

  void attachBuff(const tables::BuffAtkAttached& offer);
  int takeDamageByShield(int damage);  // what it lets through
  void removeBuffBySourceSkillId(int id);
  void removeBuffByType(int type);
  void removeBuffByTypeAndIsDebuff(int type, bool isDebuff);
  void checkBuffOutTime();
  void checkBuffDot();                              // poison bites
  void syncBuffLanxs(std::vector<BuffLanx> buffs);  // as another device has them
  void clear();

 private:
  template <class Condition>
  void removeIf(Condition condition);
  void add(const tables::BuffAtkAttached& offer, int now);
  void statisBuffs();
  double ratio(int type) const;

  ModelLanx& unit_;
  std::vector<BuffLanx> buffs_;
  BuffLanx shield_;  // its time never ends it
  double plus_[7] = {}, minus_[7] = {};
  bool isPoisoned_ = false, isStunned_ = false;
  int shown_ = -1;
};

}  // namespace lane
