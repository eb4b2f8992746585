#pragma once
// Temporary effects on one unit: higher or lower stats, poison, a stun, a shield.
#include <algorithm>
#include <vector>

#include "rules/tables/DataLanx.h"

namespace lane {

class ModelLanx;

struct BuffLanx {
  enum Type {
    // For `ATK` and `SPD`, `effect` is a relative change: 0.2 means a fifth more. `DEF`, `DODGE` and `CRITICAL` have no
    // effect today.
    BUFF_ATK_TYPE,
    BUFF_DEF_TYPE,
    BUFF_SPD_TYPE,
    BUFF_POISON_TYPE,  // `effect`: share of the maximum hit points that the unit loses each time
    BUFF_STUN_TYPE,
    BUFF_DODGE_TYPE,
    BUFF_CRITICAL_TYPE,
    BUFF_SHIELD_TYPE = 10000,     // `effect`: damage that the shield absorbs
    BUFF_EFFECT_ALL = 0xFFFFFFF,  // all types; only for removing buffs
  };
  int sourceSkillId = 0, type = 0;
  bool isDebuff = false;
  double effect = 0;
  int durationTime = 0;            // ms
  int timesDone = 0;               // how often poison has done damage so far
  int startTime = 0, endTime = 0;  // in ms of `LanxManager::totalMissionTime`
};

class BuffsPacker {
 public:
  static constexpr int POISON_INTERVAL_LANX = 2000;  // ms

  explicit BuffsPacker(ModelLanx& unit) : unit_(unit) {}

  // Factors for the unit's stats, at least 0. Buffs of one type don't add up: only the strongest increase and the
  // strongest decrease count.
  double buffAtk() const { return ratio(BuffLanx::BUFF_ATK_TYPE); }
  double buffDef() const { return ratio(BuffLanx::BUFF_DEF_TYPE); }  // unused today
  double buffSpd() const { return ratio(BuffLanx::BUFF_SPD_TYPE); }
  bool isPoisoned() const { return has(BuffLanx::BUFF_POISON_TYPE); }  // unused today
  bool isStunned() const { return has(BuffLanx::BUFF_STUN_TYPE); }
  double shield() const { return shield_.effect; }
  const std::vector<BuffLanx>& buffs() const { return buffs_; }  // excluding the shield
  int buffCount() const { return int(buffs_.size()); }
  int shownSkill() const { return shownSkill_; }  // id of the skill whose effect the view shows; -1: none

  void attachBuff(const tables::BuffAtkAttached& change);  // adds or removes buffs, with the given probability
  int takeDamageByShield(int damage);                      // returns the damage that remains for the unit
  void removeBuffBySourceSkillId(int id);
  void removeBuffByType(int type);
  void removeBuffByTypeAndIsDebuff(int type, bool isDebuff);
  void checkBuffOutTime();                          // removes expired buffs
  void checkBuffDot();                              // applies poison damage that is due
  void syncBuffLanxs(std::vector<BuffLanx> buffs);  // sets the buffs as reported by the device that decides the battle
  void clear();

 private:
  template <class Condition>
  void removeIf(Condition condition);
  void add(const tables::BuffAtkAttached& change, int now);
  bool has(int type) const { return std::ranges::count(buffs_, type, &BuffLanx::type) > 0; }
  double ratio(int type) const;

  ModelLanx& unit_;
  std::vector<BuffLanx> buffs_;
  BuffLanx shield_;  // ends when it has absorbed its damage, and not after a time
  int shownSkill_ = -1;
};

}  // namespace lane
