#pragma once
// The stats of a kind of unit, or of the areas that a magic creates on the lane. Normally, all units of a kind in a
// battle share one record, so a change to it affects the units on the lane immediately. Times are in ms, and
// probabilities in 1/10,000.
#include <limits>
#include <vector>

#include "base/Geometry.h"
#include "base/Object.h"

namespace tables {

struct BuffAtkAttached {  // a buff that a hit can give to a target, if the target survives
  int effectType = 0, type = 0, sourceSkillId = 0;
  bool isDebuff = false;
  double effect = 0;
  int durationTime = 0, probability = 10000;
};

struct MagicDataAuto {
  int id = -1, probability = 0;
};

struct LanxStats {
  static constexpr int kNoLimit = std::numeric_limits<int>::max();

  int type = 0, race = 0, resIndex = 0, level = 0;
  bool isBodyUnreal = false, canAttackUnreal = false;
  int decorationEffectType = -1;

  // Values of `aiStyleType`: how the unit behaves.
  enum Style { Fights, Flies, CastsAndFights, IsArea, IsCastingArea, IsSpreadingArea };

  enum AttackShape {  // values of `atkRangeType`: where the unit looks for targets
    Touched = 0,
    FirstAhead = 1,
    FirstAnywhere = 2,
    InFront = 3,
    InFrontOnThreeRows = 4,
    OnRowsAround = 5,
    CrossAround = 6,
    SquareAround = 7,
    StarAround = 8,
    Anywhere = 9,
    BothSidesInCross = 10,
    BothSidesInSquare = 11,
    BothSidesInStar = 12,
    BothSidesAnywhere = 13,
    AroundWithoutBases = 14,
    AroundFewestBuffs = 15,
  };
  enum DamageShape {  // values of `atkDamageRangeType`: which units an attack damages
    OnlyTarget = 0,
    ThroughTarget = 1,
    ColumnOfTarget = 2,
    AroundTarget = 3,
    SquareAroundTarget = 4,
    StarAroundTarget = 5,
    AllAttacked = 6,
    AllAttackedWithErasing = 7,
    AroundLast = 8,
    OnlyLast = 9,
    AroundTargetShownOnSelf = 10,
  };
  int aiStyleType = 0;
  int atkRangeType = 0, atkRangeSize = 4;
  int atkDamageRangeType = 0, atkDamageSize = 2, atkDamageSplashRatio = 5000;
  int atkStyleType = 0, atkBulletType = 1;
  double atkEmitterX = 0, atkEmitterY = 0;  // where bullets start, relative to the unit; positive x is ahead of it
  base::Point atkEmitterPoint() const { return {atkEmitterX, atkEmitterY}; }

  int atkFreq = 2000, atkDelay = 200;
  int atkEffectType = -1, atkEffectDelay = 0;
  int targetAtkEffectType = 0;
  int damageType = 0, eraseType = 0;
  bool isAtkSelfDestruction = false, isAtkKnockBack = false, isDirectlyDamage = false, isHealing = false;
  std::vector<BuffAtkAttached> atkBuffs;

  int autoMagicID = -1;
  std::vector<MagicDataAuto> autoMagicIDs;
  int autoUseMagicDelayWhenComeOut = -1, autoUseMagicInterval = 5000, autoUseMagicProbability = 10000;
  int autoUseMagicCoolTime = 0, autoUseMagicEffectiveCounts = kNoLimit;
  int deadUseMagicID = -1;

  // Only for areas of a magic.
  int activateDelayTime = 0, effectiveCounts = 1, durationTime = kNoLimit;

  // The stats from the definition. `Gain::hero` is multiplied by the factors, and added to these stats.
  int maxHp = 0, atkPhys = 0, defPhys = 0, atkMagic = 0, defMagic = 0;
  double hpFactor = 1, atkFactor = 1, defFactor = 1;

  // The stats that can have bonuses. `propType` in the data of research uses the same numbers.
  enum Property { HpMax, AtkPhys, DefPhys, AtkMagic, DefMagic, PropertyCount };
  struct Gain {       // the bonuses on one stat
    double hero = 0;  // the stat of the hero, or of the unit that has cast the magic
    int techAbs = 0;  // from research, as an absolute number
    double tech = 0;  // from research, as a ratio: 0.2 means 20 % more
    double mode = 0;  // from the player's challenge level, as a ratio
  } gains[PropertyCount];

  // The stats with all bonuses, as they are used in battle. Defense has no effect today.
  double maxHp_final() const { return withBonuses(HpMax, maxHp, hpFactor); }
  double atkPhys_final() const { return withBonuses(AtkPhys, atkPhys, atkFactor); }
  double defPhys_final() const { return withBonuses(DefPhys, defPhys, defFactor); }
  double atkMagic_final() const { return withBonuses(AtkMagic, atkMagic, atkFactor); }
  double defMagic_final() const { return withBonuses(DefMagic, defMagic, defFactor); }

 private:
  double withBonuses(Property property, int own, double factor) const {
    const Gain& gain = gains[property];
    return (factor * gain.hero + own) * (1 + gain.tech) * (1 + gain.mode) + gain.techAbs;
  }
};

class DataLanx : public base::Object, public LanxStats {
 public:
  base::Ref<DataLanx> copy() const {  // for a unit whose stats differ from those of its type
    auto own = base::make<DataLanx>();
    static_cast<LanxStats&>(*own) = *this;
    return own;
  }
};

}  // namespace tables
