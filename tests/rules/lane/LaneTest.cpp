/*
 * Tests the fights on the lane without showing them: which targets a unit finds, what its blow
 * does, and how buffs, bases, magic, schedules and heroes change that over time. LaneTest writes
 * small unit files and starts a Battle, whose overrides record casts, deaths and the damage to
 * bases. Tests change the tables through dataOf, place units with addUnit and let time pass with
 * run. startBattle replaces the battle and resets the values of the two soldier kinds, so tables
 * have to be changed after it, and references into the earlier battle must not be used any more.
 */
#include "Sandbox.h"
#include "engine/config/Config.h"
#include "rules/lane/DamageRanges.h"
#include "rules/lane/LanxManager.h"

using namespace lane;
using arena::Arena;
using tables::BuffAtkAttached, tables::DataLanx;

// NOLINTNEXTLINE: the sanitizer's own name
extern "C" int __sanitizer_install_malloc_and_free_hooks(
    void (*allocated)(const volatile void*, std::size_t), void (*freed)(const volatile void*));

namespace {

// A battle with nothing but a lane, which records what the lane reports.
struct Battle : Arena {
  using Arena::Arena;
  void onCreate() override { own = base::make<LanxManager>(*this); }
  void cast(const arena::CastRequest& request) override {
    casts.push_back(request.magic);
    lane->syncMagicUsed(request);
  }
  void onUnitDied(int type, int mark, Side, base::Point) override { note("dead", type * 10 + mark); }
  void onBaseHurt(Side side, double hp) override { note(side == Side::Left ? "gate" : "flower", int(hp)); }
  void onBaseFell(Side side) override { ++fallen[int(side)]; }
  // Each line begins with the mission time, so two equal logs mean that the same things happened
  // at the same moments.
  void note(const char* what, int number) { log += fmt::format("{} {} {}\n", lane->totalMissionTime, what, number); }

  base::Ref<LanxManager> own;
  std::vector<int> casts;
  std::string log;
  int fallen[2] = {};
};

constexpr int kPlainUnit = 1, kSpecialUnit = 2, kBullet = 3, kArea = 100, kStep = 16;

struct LaneTest : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "./";
    for (int id : {kPlainUnit, kSpecialUnit, kBullet, 50001, 50002}) {
      // The box of type 0 reaches 20 to each side of x, and the box of type 1 only 10. Distances
      // in the tests depend on these widths.
      put(fmt::format("xml/xmlfile/LanxUnitXml/Unit_{}.xml", id),
          fmt::format(
              "<FightUnitObj ID='{0}' name='n' ImageType='{0}'><CollisionItemList>"
              "<a type='0' shape='0' x='-20' y='-60' width='40' height='60' radius='0'/>"
              "<a type='1' shape='0' x='-10' y='-60' width='20' height='60' radius='0'/>"
              "</CollisionItemList></FightUnitObj>",
              id));
    }
    put(fmt::format("xml/xmlfile/MagicXml/Magic_{}.xml", kArea), fmt::format("<MagicObj ID='{}'/>", kArea));
    startBattle();
  }

  void startBattle(Arena::Options options = {}) {
    addedUnits.clear();
    options.isShown = false;
    battle = base::make<Battle>(options);
    lane = battle->lane;
    // A full blow takes atkPhys 10 of 100 hit points. A splash takes 5000 of 10000, or half of
    // that, which is 5. Many expected values below build on this.
    for (int id : {kPlainUnit, kSpecialUnit}) {
      DataLanx& data = *battle->kind(id)->dataLanx;
      data.maxHp = 100;
      data.atkPhys = 10;
      data.atkFreq = 1000;
      data.atkDelay = 0;
      data.atkRangeType = 3;
      data.atkRangeSize = 40;
      data.atkDamageRangeType = 0;
      data.aiStyleType = 0;
      data.isAtkSelfDestruction = false;
      data.atkEffectType = -1;
      data.deadUseMagicID = -1;
      data.atkDamageSplashRatio = 5000;
      battle->kind(id)->MoveSpeed = 50;
    }
  }
  DataLanx& dataOf(int kind) { return *battle->kind(kind)->dataLanx; }
  // Units of the left side are the enemies. The position is set after summoning, so the lists must
  // be sorted again. addedUnits keeps the unit alive, so the returned reference stays valid after
  // its death until the next startBattle.
  ModelLanx& addUnit(Side side, double x, int kind = kPlainUnit) {
    ModelLanx* unit = side == Side::Left ? lane->summonEnemySoldier(kind) : lane->summonSelfSoldier(kind);
    unit->setX(x);
    addedUnits.push_back(unit);
    lane->tick(0);  // sorts the lists of units
    return *unit;
  }
  // Rounds up to whole steps: run(1000) makes 63 steps of 16 ms and passes 1008 ms.
  void run(int milliseconds) {
    for (int passed = 0; passed < milliseconds; passed += kStep) lane->tick(kStep);
  }
  static std::string positions(const AttackRanges::Targets& units) {
    std::string text;
    for (const auto& unit : units) text += (text.empty() ? "" : " ") + std::to_string(int(unit->x()));
    return text;
  }

  base::Ref<Battle> battle;
  // Points into battle and has to be set again whenever battle is replaced.
  LanxManager* lane = nullptr;
  AttackRanges::Targets addedUnits;  // all units that the test has added, including dead ones
};

const BuffAtkAttached kHaste{.type = 2, .sourceSkillId = 7, .effect = .5, .durationTime = 1000};

}  // namespace

// Damage drops its fraction and ends at 0. Hit rates end at 10000, while a critical rate may be
// negative: (50 - 100) * 100 = -5000. Critical damage adds the difference to 10000, so 50 against
// 20 gives 13000, but a negative difference adds nothing. For (0, 0) the interval is the largest
// 32-bit int.
TEST(MathLanx, RoundsAndLimitsResults) {
  EXPECT_EQ(MathLanx::getBasicDamage(12.7), 12);
  EXPECT_EQ(MathLanx::getBasicDamage(-5), 0);
  EXPECT_EQ(MathLanx::getActionInterval(1, 3), 750);
  EXPECT_EQ(MathLanx::getActionInterval(0, 0), 2147483647);
  EXPECT_EQ(MathLanx::getHitRate(300, 100), 10000);
  EXPECT_EQ(MathLanx::getHitRate(50, 0), 0);
  EXPECT_EQ(MathLanx::getCriticalRate(50, 100), -5000);
  EXPECT_EQ(MathLanx::getCriticalDamageRate(50, 20), 13000);
  EXPECT_EQ(MathLanx::getCriticalDamageRate(20, 50), 10000);
  EXPECT_EQ(MathLanx::getParabolaYSpd(100, 0, 200), -100);
  EXPECT_EQ(MathLanx::getParabolaYSpd(0, 50, 200), 0);
}

TEST_F(LaneTest, FindsTargetsByAttackRange) {
  for (int x : {300, 340, 420}) addUnit(Side::Right, x).pausedMoving = true;
  for (int x : {360, 390, 460}) addUnit(Side::Left, x).pausedMoving = true;
  lane->createModelBase(1000, Side::Right);
  lane->createModelBase(1000, Side::Left);
  // Lists begin with the front unit, which has the lowest x on the right side, so index 1 is the
  // unit at 340. Its buff makes type 15 choose the one at 300.
  lane->units(Side::Right)[1]->buffs.attachBuff(kHaste);
  // Describes an attacker, and in found the positions of its targets in order. Type 1 looks ahead,
  // toward larger x for the left side and smaller x for the right. Limits are inclusive: with type
  // 3 at 320, a size of 100 reaches the unit at 420, and 99 doesn't. The base of the right side
  // appears as 684.
  struct {
    Side side;
    double x;
    int type, size, damageSize;
    const char* found;
  } cases[] = {
      {Side::Left, 350, 1, 0, 0, "420"},
      {Side::Left, 420, 1, 0, 0, "420"},  // the same position counts as ahead
      {Side::Left, 430, 1, 0, 0, "684"},
      {Side::Right, 380, 1, 0, 0, "360"},
      {Side::Left, 335, 0, 0, 0, "340"},  // close enough to touch this unit
      {Side::Left, 370, 0, 0, 0, ""},
      {Side::Left, 500, 2, 0, 0, "300"},
      {Side::Left, 320, 3, 100, 0, "340 420"},
      {Side::Left, 320, 3, 99, 0, "340"},
      {Side::Right, 400, 4, 40, 0, "390 360"},
      {Side::Left, 320, 5, 0, 0, "300 340 420 684"},
      {Side::Left, 320, 6, 20, 0, "300 340"},
      {Side::Right, 470, 8, 10, 0, "460"},
      {Side::Left, 320, 9, 0, 0, "300 340 420 684"},
      {Side::Right, 360, 10, 0, 30, "390 360 340"},  // units of the left side come first
      {Side::Right, 360, 11, 20, 0, "360 340"},
      {Side::Left, 680, 14, 10, 0, ""},
      {Side::Left, 320, 15, 30, 0, "300"},  // the one with the fewest buffs
      {Side::Left, 680, 15, 10, 0, ""},
      {Side::Left, 350, 99, 0, 0, "420"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(fmt::format("type {} at {}", one.type, one.x));
    auto data = base::make<DataLanx>();
    data->atkRangeType = one.type;
    data->atkRangeSize = one.size;
    data->atkDamageSize = one.damageSize;
    // Made directly instead of summoned, so it isn't in the lane's lists and can't turn up among
    // its own targets. Its reach, side and position have to be set by hand.
    auto owner = base::make<ModelLanx>(*lane, data);
    owner->reach = &battle->kind(kPlainUnit)->collisionAtk;
    owner->setSide(one.side);
    owner->setX(one.x);
    owner->setY(LanxCoord::STAND_Y);
    EXPECT_EQ(positions(AttackRanges::targetsInRange(*owner)), one.found);
    bool onlyBase = one.type == 14;  // with only a base in range, this type strikes, but hits nothing
    EXPECT_EQ(AttackRanges::hasTargetInRange(*owner), one.found[0] != 0 || onlyBase);
  }
}

TEST_F(LaneTest, HitsUnitsByDamageRange) {
  // The blow is aimed at the units at 310 and 380. With type 1 and size 20 from 305, the unit at
  // 310 loses 10, the one at 330 is exactly 20 away and loses 5, and the one at 300 is behind the
  // attacker and spared. Type 8 has its center at the second target, so 380 loses 10 and 330 loses
  // 5. Type 77 hits only the first target.
  struct {
    int type, size;
    double attacker;
    const char* lostHp;  // hit points lost by the units at 300, 310, 330 and 380
  } cases[] = {
      {0, 100, 290, "0 10 0 0"}, {1, 20, 305, "0 10 5 0"}, {1, 20, 290, "5 10 5 0"},  {2, 99, 290, "0 10 0 0"},
      {3, 20, 290, "5 10 5 0"},  {5, 9, 290, "0 10 0 0"},  {6, 0, 290, "0 10 0 5"},   {7, 0, 290, "0 10 0 5"},
      {8, 50, 290, "0 0 5 10"},  {9, 50, 290, "0 0 0 10"}, {10, 10, 290, "5 10 0 0"}, {77, 50, 290, "0 10 0 0"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(fmt::format("type {} from {}", one.type, one.attacker));
    startBattle();
    dataOf(kSpecialUnit).atkDamageRangeType = one.type;
    dataOf(kSpecialUnit).atkDamageSize = one.size;
    for (int x : {300, 310, 330, 380}) addUnit(Side::Right, x);
    auto units = lane->units(Side::Right);
    DamageRanges::toAttack(addUnit(Side::Left, one.attacker, kSpecialUnit), {units[1], units[3]});
    std::string lostHp;
    for (const auto& unit : units) lostHp += (lostHp.empty() ? "" : " ") + std::to_string(int(100 - unit->hp()));
    EXPECT_EQ(lostHp, one.lostHp);
  }
}

TEST_F(LaneTest, EraserRemovesOneKindOnBothSides) {
  dataOf(kSpecialUnit).atkDamageRangeType = 7;
  dataOf(kSpecialUnit).eraseType = kPlainUnit;
  dataOf(kSpecialUnit).atkRangeType = 13;
  ModelLanx& eraser = addUnit(Side::Left, 100, kSpecialUnit);
  addUnit(Side::Left, 200);
  addUnit(Side::Right, 500);
  ModelLanx &own = addUnit(Side::Left, 150, kSpecialUnit), &other = addUnit(Side::Right, 600, kSpecialUnit);
  // The plain units at 200 and 500 vanish whatever their side. The second special unit on the
  // eraser's side is spared, while the one on the other side takes splash damage of 5.
  DamageRanges::toAttack(eraser, AttackRanges::targetsInRange(eraser));
  EXPECT_EQ(positions(lane->units(Side::Left)), "150 100");
  EXPECT_EQ(positions(lane->units(Side::Right)), "600");
  EXPECT_EQ(own.hp(), 100);
  EXPECT_EQ(other.hp(), 95);
}

TEST_F(LaneTest, DamageIsScaledAndHitsTheShieldFirst) {
  arena::Difficulty difficulty;
  difficulty.right.hurt = .5;
  // The difficulty halves the damage, and a splash halves it again. Only what the shield can't
  // take costs hit points. A splash of 100 gives 25. A blow of 15 gives 7.5, which is cut to 7. 40
  // gives 20 and leaves 10 of a shield of 30, and 100 gives 50, of which 20 get through.
  struct {
    double attack, shield;
    bool splash;
    double hp, shieldLeft;
  } cases[] = {
      {100, 0, true, 75, 0},   {15, 0, false, 93, 0},   {40, 30, false, 100, 10},
      {100, 30, false, 80, 0}, {60, 30, false, 100, 0}, {200, 0, false, 0, 0},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.attack);
    startBattle({.difficulty = difficulty});
    dataOf(kSpecialUnit).atkPhys = int(one.attack);
    ModelLanx& hurt = addUnit(Side::Right, 400);
    hurt.buffs.attachBuff({.type = BuffLanx::BUFF_SHIELD_TYPE, .effect = one.shield});
    EXPECT_EQ(hurt.beHurt(addUnit(Side::Left, 300, kSpecialUnit), one.splash), one.hp == 0);
    EXPECT_EQ(hurt.hp(), one.hp);
    EXPECT_EQ(hurt.buffs.shield(), one.shieldLeft);
  }
}

TEST_F(LaneTest, OnlyTheStrongestBuffAndDebuffCount) {
  // The strongest gain and the strongest loss are added up: 1 + .5 - .3 = 1.2, while the buff of
  // .2 is only counted. An equal buff isn't added twice, and the factor ends at 0. effectType 2
  // removes debuffs, 1 removes buffs, 3 with BUFF_EFFECT_ALL removes both, and 4 removes what has
  // the same sourceSkillId.
  struct {
    std::vector<BuffAtkAttached> buffs;
    double attack;
    int count;
  } cases[] = {
      {{{.sourceSkillId = 1, .effect = .5}, {.sourceSkillId = 1, .effect = .2}, {.effect = -.3}}, 1.2, 3},
      {{{.effect = .5}, {.effect = .5}}, 1.5, 1},
      {{{.effect = -1.5}}, 0, 1},
      {{{.effect = .5, .probability = 0}}, 1, 0},
      {{{.effect = .5}, {.isDebuff = true, .effect = -.5}, {.effectType = 2}}, 1.5, 1},
      {{{.effect = .5}, {.isDebuff = true, .effect = -.5}, {.effectType = 1}}, .5, 1},
      {{{.effect = .5}, {.type = 2, .effect = .5}, {.effectType = 3, .type = BuffLanx::BUFF_EFFECT_ALL}}, 1, 0},
      {{{.sourceSkillId = 4, .effect = .5}, {.effect = .1}, {.effectType = 4, .sourceSkillId = 4}}, 1.1, 1},
  };
  for (auto& one : cases) {
    ModelLanx& unit = addUnit(Side::Right, 400);
    for (BuffAtkAttached& buff : one.buffs) {
      buff.durationTime = 1000;
      unit.buffs.attachBuff(buff);
    }
    EXPECT_DOUBLE_EQ(unit.buffs.buffAtk(), one.attack);
    EXPECT_EQ(unit.buffs.buffCount(), one.count);
  }
}

TEST_F(LaneTest, PoisonHurtsEveryTwoSecondsAndStunnedUnitsStop) {
  ModelLanx& poisoned = addUnit(Side::Right, 600);
  poisoned.buffs.attachBuff({.type = BuffLanx::BUFF_POISON_TYPE, .effect = .055, .durationTime = 6000});
  ModelLanx& stunned = addUnit(Side::Right, 600);
  for (int milliseconds : {500, 900}) {  // the second stun prolongs the first
    stunned.buffs.attachBuff({.type = BuffLanx::BUFF_STUN_TYPE, .durationTime = 1000});
    run(milliseconds);
  }
  // The two runs pass 512 + 912 = 1424 ms. The first stun alone would have ended at 1000, but the
  // second lasts until 1512.
  EXPECT_EQ(stunned.x(), 600);
  run(7000);
  // 5.5 percent of 100 is cut to 5, and the poison hurts twice before its 6000 ms are over, so 10
  // are lost.
  EXPECT_EQ(poisoned.hp(), 90);
  EXPECT_LT(stunned.x(), 600);

  startBattle();
  ModelLanx& dying = addUnit(Side::Right, 600);  // killed by the first of two poisons
  for (int source : {1, 2})
    dying.buffs.attachBuff(
        {.type = BuffLanx::BUFF_POISON_TYPE, .sourceSkillId = source, .effect = 1, .durationTime = 6000});
  // Passes 2112 ms, just beyond the first hurt at 2000. The second poison is due at the same time
  // and meets a unit that is already dead.
  run(2100);
  EXPECT_TRUE(lane->units(Side::Right).empty());
}

TEST_F(LaneTest, StrikesFollowFrequencyAndDelay) {
  dataOf(kPlainUnit).atkDelay = 300;
  ModelLanx& struck = addUnit(Side::Right, 420);
  struck.buffs.attachBuff({.type = BuffLanx::BUFF_STUN_TYPE, .durationTime = 100000});
  addUnit(Side::Left, 400);
  run(1008);  // the unit strikes now, and the blow lands 300 ms later
  EXPECT_EQ(struck.hp(), 100);
  run(304);
  EXPECT_EQ(struck.hp(), 90);
  // This leads to 2000 ms, when the second blow hasn't landed yet. The last 320 ms cover its
  // strike and its delay of 300.
  run(1008 - 304 - 16);
  EXPECT_EQ(struck.hp(), 90);
  run(16 + 304);
  EXPECT_EQ(struck.hp(), 80);
}

TEST_F(LaneTest, KnockedBackUnitReturnsOnce) {
  ModelLanx& unit = addUnit(Side::Left, 300);
  ModelLanx& fixed = addUnit(Side::Left, 310);
  fixed.specialFlag = ModelLanx::MODEL_LANX_LOCATION_FIXED_FLAG;
  LanxManager::doDamageToUnit(fixed, 1);
  LanxManager::doDamageToUnit(unit, 1);
  unit.beKnockedBack();
  EXPECT_EQ(positions(lane->units(Side::Left)), "310");
  EXPECT_EQ(lane->unit(unit.id), &unit);
  run(200);
  EXPECT_LT(unit.y(), 100);
  run(1500);
  // Two entries show that the unit is back and isn't listed twice. It lands farther back than it
  // started.
  EXPECT_EQ(lane->units(Side::Left).size(), 2u);
  EXPECT_LT(unit.x(), 300);
  EXPECT_GE(unit.y(), LanxCoord::STAND_Y - 10);

  unit.beKnockedBack();
  // Killed while it's in the air, the unit must not return to the list, yet its death is still
  // reported.
  LanxManager::doDamageToUnit(unit, 1000);
  run(3000);
  EXPECT_EQ(lane->units(Side::Left).size(), 1u);
  EXPECT_NE(battle->log.find("dead 9\n"), std::string::npos);  // 9 = kind 1 * 10 + mark -1 (none)
}

TEST_F(LaneTest, SelfDestructingUnitCantBeHurt) {
  dataOf(kSpecialUnit).isAtkSelfDestruction = true;
  dataOf(kSpecialUnit).atkDelay = 500;
  ModelLanx &bomb = addUnit(Side::Left, 300, kSpecialUnit), &target = addUnit(Side::Right, 310);
  // Once the strike has begun, the bomb can't be hurt any more, although its blow lands only 500
  // ms later. It strikes once and leaves without a call of onUnitDied, so the log stays empty.
  DamageRanges::toAttack(bomb, {&target});
  LanxManager::doDamageToUnit(bomb, 1);  // a blow that was already on its way
  EXPECT_EQ(bomb.hp(), 100);
  run(3000);
  EXPECT_EQ(target.hp(), 90);
  EXPECT_TRUE(lane->units(Side::Left).empty());
  EXPECT_TRUE(battle->log.empty()) << "it left without dying";
}

TEST_F(LaneTest, DroppingUnitFightsOnlyAfterLanding) {
  ModelLanx* unit = lane->summonEnemySoldier(kPlainUnit, {.appearType = Arrival::Drops, .column = 200});
  // A falling unit isn't in the list yet and joins it after landing. Its x is the column plus 30.
  EXPECT_TRUE(lane->units(Side::Left).empty());
  run(1000);
  EXPECT_EQ(unit->x(), 230);
  run(1000);
  EXPECT_EQ(lane->getFrontUnit(Side::Left), unit);
}

TEST_F(LaneTest, NewUnitReplacesTheOneWithTheSameId) {
  // The reference keeps the replaced unit alive, so that its late death can be tried. That must
  // not remove the new unit with id 5.
  base::Ref<ModelLanx> first = lane->summonSelfSoldier(kPlainUnit, {.id = 5});
  ModelLanx* second = lane->summonSelfSoldier(kPlainUnit, {.id = 5});
  EXPECT_EQ(lane->units(Side::Right).size(), 1u);
  first->beDead();
  EXPECT_EQ(lane->unit(5), second);
}

TEST_F(LaneTest, BaseFallsOnceUntilItIsRestored) {
  arena::Difficulty difficulty;
  difficulty.right.baseDamage = .333;
  startBattle({.difficulty = difficulty});
  ModelBase* flower = lane->createModelBase(1000, Side::Right);
  // 100 * .333 is cut to 33, which leaves 967.
  flower->takeDamageDirectly(100);
  EXPECT_EQ(flower->hp(), 967);
  // No soldier stands on this side, so the base is the front unit. The factor isn't applied here:
  // 967 - 67 = 900.
  lane->doDamageToFrontUnit(Side::Right, 67);
  EXPECT_NE(battle->log.find("flower 900\n"), std::string::npos);
  flower->takeDamageDirectly(10000);
  // The base is already down, so this must not report a second fall. Setting its hit points again
  // makes another one possible.
  flower->takeDamageDirectly(10000);
  EXPECT_EQ(battle->fallen[int(Side::Right)], 1);
  flower->setHp(1000);
  flower->takeDamageDirectly(10000);
  EXPECT_EQ(battle->fallen[int(Side::Right)], 2);
  EXPECT_EQ(lane->getFrontUnit(Side::Right), flower);
}

TEST_F(LaneTest, BulletsHitTheTargetOfTheirThrower) {
  for (int style : {1, 2})
    for (Side side : {Side::Left, Side::Right}) {
      SCOPED_TRACE(fmt::format("{} from the {}", style == 1 ? "shot" : "lob", side == Side::Left ? "left" : "right"));
      startBattle();
      DataLanx& thrower = dataOf(kSpecialUnit);
      thrower.atkStyleType = style;
      thrower.atkBulletType = kBullet;
      thrower.atkRangeSize = 200;
      thrower.atkEmitterX = 10;
      thrower.atkEmitterY = -40;
      dataOf(kBullet).aiStyleType = 1;
      battle->kind(kBullet)->MoveSpeed = 200;
      ModelLanx& target = addUnit(arena::opposite(side), side == Side::Left ? 450 : 250);
      target.buffs.attachBuff({.type = BuffLanx::BUFF_STUN_TYPE, .durationTime = 100000});
      target.pausedMoving = true;
      addUnit(side, 350, kSpecialUnit);
      // Long enough for exactly one hit: the first throw comes after about 1000 ms, and a second
      // one couldn't land in time.
      run(2000);
      EXPECT_EQ(target.hp(), 90);
    }
}

TEST_F(LaneTest, MagicAffectsOnlyItsTargetSide) {
  auto& magic = *battle->magic(kArea)->magicData;
  magic.magicRangeType = 2;
  magic.magicRangeSize = 1;
  magic.isNoMansLandValid = true;
  DataLanx& area = *magic.data;
  area.aiStyleType = 3;
  area.atkRangeType = 14;
  area.atkRangeSize = 50;
  area.atkDamageRangeType = 6;
  area.atkPhys = 10;
  area.atkFreq = 100;
  area.atkDelay = 0;
  area.isAtkSelfDestruction = false;
  area.atkEffectType = -1;
  area.effectiveCounts = 2;
  area.durationTime = 1000;
  lane->createModelBase(1000, Side::Right);
  ModelLanx &own = addUnit(Side::Right, 600), &enemy = addUnit(Side::Left, 580);
  // The expected healing leads to 30 + 3 * 2 * 10 = 90. That is below the maximum of 100, so the
  // maximum can't hide healing that is too strong.
  own.setHp(30);
  for (ModelLanx* unit : {&own, &enemy})
    unit->buffs.attachBuff({.type = BuffLanx::BUFF_STUN_TYPE, .durationTime = 100000});
  auto cast = [&](int column) { battle->cast({.magic = kArea, .side = Side::Right, .target = Cell{0, column}}); };

  magic.magicTargetType = 1;
  area.isHealing = true;
  cast(560);
  run(1100);
  EXPECT_EQ(own.hp(), 90);  // healed twice by each of three areas side by side
  EXPECT_EQ(enemy.hp(), 100);

  magic.magicTargetType = 0;
  area.isHealing = false;
  cast(LanxCoord::GRID_COUNT_X);  // only the first column of the area is on the lane
  run(1100);
  EXPECT_EQ(enemy.hp(), 100);
  cast(560);
  run(1100);
  EXPECT_EQ(enemy.hp(), 40);
  EXPECT_EQ(own.hp(), 90);
  // The three are both soldiers and the base, so the areas have left the lane.
  int left = 0;
  lane->eachUnit([&](ModelLanx&) { ++left; });
  EXPECT_EQ(left, 3);
}

TEST_F(LaneTest, UnitsCastAtIntervalsAndWhenTheyDie) {
  DataLanx& data = dataOf(kSpecialUnit);
  data.aiStyleType = 2;
  data.autoMagicIDs = {{kArea, 10000}};
  data.deadUseMagicID = kArea;
  data.autoUseMagicDelayWhenComeOut = 1000;
  data.autoUseMagicInterval = 2000;
  data.autoUseMagicEffectiveCounts = 2;
  data.autoUseMagicProbability = 10000;
  ModelLanx& unit = addUnit(Side::Left, 100, kSpecialUnit);
  // Each pair is a time to run and the total of casts after it. The first cast comes at 1000 ms,
  // and autoUseMagicEffectiveCounts allows 2 more at intervals of 2000, so the last 4000 ms add
  // nothing.
  for (auto [time, casts] : {std::pair{900, 0}, {200, 1}, {2000, 2}, {2000, 3}, {4000, 3}}) {
    run(time);
    EXPECT_EQ(int(battle->casts.size()), casts);
  }
  unit.beDead();
  unit.beDead();
  EXPECT_EQ(battle->casts.size(), 4u);
}

TEST_F(LaneTest, WavesAndFloodsFollowTheirSchedule) {
  auto scene = base::make<tables::XmlLanxSceneData>();
  // Each pair is the time of a wave and the time of its entry within the wave. 500.5 + 1000 is
  // reached in the tick at 1500. The third entry would be due at 1400, but it waits for the one
  // before it, so both come at 1500.
  for (auto [wave, entry] : {std::pair{0., 0}, {500.5, 1000}, {0., 1400}}) {
    auto data = base::make<tables::XmlLanxWaveData>();
    data->AppearTime = wave;
    data->enemySchedules.push_back(
        {.appearTime = entry,
         .appearCol = 10,
         .specialFlag = -1,
         .UnitData = tables::readNow<tables::XmlLanxUnitData>(kPlainUnit)});
    scene->waveArr.push_back(data);
  }
  // upperTime begins the period and lowerTime ends it. Units come in the first tick after 2000,
  // 4000 and 6000 ms, and 8000 would lie beyond the end at 7000.
  scene->randomTimeArr.push_back(
      {.types = {{kSpecialUnit, 1, 0}}, .upperTime = 2000, .lowerTime = 7000, .interval = 2000, .flagFloor = -1});
  startBattle({.scene = scene});
  std::vector<int> times;
  for (std::size_t seen = 0; lane->totalMissionTime < 10000;) {
    lane->tick(20);
    for (; seen < lane->units(Side::Left).size(); ++seen) times.push_back(lane->totalMissionTime);
  }
  EXPECT_EQ(times, (std::vector{20, 1500, 1500, 2020, 4020, 6020})) << "entries come in the order of the file";
}

TEST_F(LaneTest, BossIsAttackedFirstUntilItDies) {
  BossSchedule entry;
  entry.type = kSpecialUnit;
  entry.appearTime = 1000;
  entry.appearCol = 400;
  entry.warningTime = 500;
  lane->schedules.boss = entry;
  run(600);
  // At 608 ms the warning has been given, but the boss is still to come. At 1120 ms it's on the
  // lane, and its entry is gone from the schedule.
  EXPECT_TRUE(lane->schedules.boss->hasWarned);
  EXPECT_FALSE(lane->getBoss());
  run(500);
  EXPECT_FALSE(lane->schedules.boss);
  base::Ref<ModelBoss> boss = dynamic_cast<ModelBoss*>(lane->getBoss());
  ASSERT_TRUE(boss);
  boss->hpActiveAIs = {{.activeRatio = .95}, {.activeRatio = .85}};

  ModelLanx &soldier = addUnit(Side::Right, 410), &attacker = addUnit(Side::Left, 400);
  dataOf(kPlainUnit).atkDamageRangeType = 3;
  dataOf(kPlainUnit).atkDamageSize = 100;
  EXPECT_EQ(AttackRanges::targetsInRange(attacker)[0].get(), boss.get())
      << "a boss in reach comes before a nearer soldier";
  DamageRanges::toAttack(attacker, AttackRanges::targetsInRange(attacker));
  EXPECT_EQ(boss->hp(), 90);
  EXPECT_EQ(soldier.hp(), 95);
  // The blow leaves 90 of 100 hit points. That is below the ratio of .95 but above .85, so only
  // the first has begun.
  EXPECT_TRUE(boss->hpActiveAIs[0].hasBegun && !boss->hpActiveAIs[1].hasBegun);
  boss->beHurtDirectly(1000);
  EXPECT_FALSE(lane->getBoss());
  EXPECT_EQ(AttackRanges::targetsInRange(attacker)[0].get(), &soldier);
}

TEST_F(LaneTest, HeroesFightWhereThePlayerPutsThem) {
  // ownedHeroes is static and outlives the battle, so the test has to empty it at the end.
  HeroPlacement::ownedHeroes = {
      {.id = 1, .modelType = kPlainUnit, .magicID = kArea, .magicCoolTime = 500, .maxHp = 25.5, .atkPhys = 5},
      {.id = 2, .modelType = kPlainUnit}};
  HeroPlacement& heroes = lane->heroes;
  HeroDataLanx &hero = heroes.heroes()[0], &other = heroes.heroes()[1];
  dataOf(kPlainUnit).hpFactor = 2;
  lane->createModelBase(100, Side::Left);
  EXPECT_FALSE(heroes.canStand(hero, 5)) << "the enemy's base is there";
  EXPECT_FALSE(heroes.canStand(hero, 664)) << "this is beyond the end of the lane";
  ASSERT_TRUE(heroes.pushHeroToLocation({&hero, 200}));
  EXPECT_FALSE(heroes.pushHeroToLocation({&hero, 300})) << "the hero is already on the lane";
  EXPECT_FALSE(heroes.pushHeroToLocation({&other, 215})) << "their bodies would overlap";
  ASSERT_TRUE(heroes.pushHeroToLocation({&other, 230}));
  EXPECT_EQ(heroes.getHeroInLocation(210)->heroData, &hero);
  EXPECT_FALSE(heroes.getHeroInLocation(150));

  ModelLanx& germ = addUnit(Side::Left, 190);
  // The hero's 25.5 times the hpFactor of 2 is added to the 100 of its kind. The second hero sets
  // no maxHp and stays at 100.
  EXPECT_EQ(lane->unit(1)->hp(), 151);
  EXPECT_EQ(lane->unit(2)->hp(), 100) << "the values of a hero don't apply to others of the same kind";
  run(1500);
  EXPECT_EQ(lane->unit(1)->x(), 231);
  EXPECT_LT(germ.hp(), 100);

  EXPECT_TRUE(heroes.useMagic(hero, 100));
  EXPECT_FALSE(heroes.useMagic(hero, 100)) << "the magic cools down";
  run(600);
  EXPECT_TRUE(heroes.useMagic(hero, 100));
  EXPECT_EQ(battle->casts, (std::vector{kArea, kArea}));

  // Neither removal nor death uses a hero up: after each of them, pushHeroToLocation accepts it
  // again.
  heroes.removeHeroFromLocation(hero);
  EXPECT_FALSE(heroes.isIntoBattle(hero));
  ASSERT_TRUE(heroes.pushHeroToLocation({&hero, 100}));
  lane->unit(1)->beDead();
  EXPECT_FALSE(heroes.isIntoBattle(hero));
  EXPECT_TRUE(heroes.pushHeroToLocation({&hero, 100})) << "a dead hero can't return";
  HeroPlacement::ownedHeroes.clear();
}

TEST_F(LaneTest, DividingUnitMakesACopyWithFullHealth) {
  DataLanx& data = dataOf(kSpecialUnit);
  data.aiStyleType = 5;
  data.autoUseMagicInterval = 1000;
  data.autoUseMagicEffectiveCounts = 1;
  data.autoUseMagicProbability = 10000;
  data.durationTime = DataLanx::kNoLimit;
  ModelLanx& unit = addUnit(Side::Left, 300, kSpecialUnit);
  // Without walking, the unit stays at 300, so the distance of the copy can be checked. The 40 hit
  // points set next show that the copy gets the maximum instead of taking over the current value.
  unit.velocity = {};
  unit.setHp(40);
  run(1010);
  ASSERT_EQ(lane->units(Side::Left).size(), 2u);
  for (const auto& each : lane->units(Side::Left))
    if (each != &unit) EXPECT_TRUE(std::abs(each->x() - 300) == 1 && each->hp() == 100);
  run(500);
  EXPECT_EQ(lane->units(Side::Left).size(), 2u);
}

TEST_F(LaneTest, ManaStartsHalfFullAndHasAMaximum) {
  startBattle({.playerMana = 110});
  MpManager& mana = lane->mana;
  EXPECT_EQ(mana.mp(), 55);
  mana.addOneSunToMp();  // gives 10, since nothing is researched
  mana.addOneSunToMp(MpManager::Small);
  // 55 + 10 + 5 = 70. The refused call for 71 must take nothing, otherwise the next one would fail
  // too.
  EXPECT_EQ(mana.mp(), 70);
  EXPECT_FALSE(mana.useMagic(71));
  EXPECT_TRUE(mana.useMagic(70));
  mana.recoverMp(25);
  EXPECT_EQ(mana.mp(), 25);
  mana.recoverMp();
  EXPECT_TRUE(mana.isMpFull());
}

TEST_F(LaneTest, SameSeedGivesTheSameBattle) {
  auto fight = [&](std::uint64_t seed) {
    startBattle({.seed = seed});
    lane->createModelBase(300, Side::Left);
    lane->createModelBase(300, Side::Right);
    dataOf(kPlainUnit).isAtkKnockBack = true;
    // Ends when either base falls, or after 600 rounds, so that a fight without a winner can't run
    // forever. The right side gets a soldier in each round, the left side in about 7 of 10, drawn
    // from the battle's random numbers. So the left base is expected to fall.
    for (int second = 0; battle->fallen[0] + battle->fallen[1] == 0 && second < 600; ++second) {
      lane->summonSelfSoldier(kPlainUnit);
      if (battle->random.below(10) < 7) lane->summonEnemySoldier(kPlainUnit);
      run(1000);
    }
    EXPECT_EQ(battle->fallen[int(Side::Left)], 1);
    return battle->log;
  };
  std::string first = fight(3);
  EXPECT_EQ(first, fight(3));
  EXPECT_NE(first, fight(4));
}

// Allocations can only be counted in builds with the sanitizers.
#ifdef __SANITIZE_ADDRESS__
TEST_F(LaneTest, TickWithoutEventsAllocatesNothing) {
  // Static because the hooks are plain function pointers, so their lambdas can't capture a local
  // variable.
  static int allocations = 0;
  ASSERT_GT(
      __sanitizer_install_malloc_and_free_hooks(
          [](const volatile void*, std::size_t) { ++allocations; }, [](const volatile void*) {}),
      0);
  for (int i = 0; i < 20; ++i) {
    addUnit(Side::Left, 100 + i);
    addUnit(Side::Right, 500 + i);
  }
  // Lets the lists and buffers reach their size before the counting starts.
  run(100);
  allocations = 0;
  run(500);
  EXPECT_EQ(allocations, 0);
}
#endif
