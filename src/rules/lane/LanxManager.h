#pragma once
// The lane of one battle, with all units on it. `Battle` calls `tick`, which also advances `Arena::laneTime`, so
// delayed calls wait while the lane is paused. The left side is the enemy's, the right side the player's.
#include "rules/lane/EnemySchedulesManager.h"
#include "rules/lane/HeroPlacement.h"
#include "rules/lane/ModelLanx.h"
#include "rules/lane/MpManager.h"

namespace lane {

// Events for the views and the lessons. The first four report a new object, so that its view is created: a unit or base
// of the left side, one of the right side, a bullet, and the area of a magic.
inline constexpr core::Event<ModelLanx&> SYNC_MODEL_PLANT_VIEW_ADDED{"syncmodelplantviewadded"},
    SYNC_MODEL_ZOMBIE_VIEW_ADDED{"syncmodelzombieviewadded"}, SYNC_MODEL_BULLET_VIEW_ADDED{"syncmodelbulletviewadded"},
    SYNC_MODEL_MAGIC_VIEW_ADDED{"syncmodelmagicviewadded"};
// Shows the effect of an attack: its number and its position.
inline constexpr core::Event<int, base::Point> SYNC_ATTACK_EFFECT_ADDED{"syncattackeffectadded"};
// `deadNotifyType` of a unit that died.
inline constexpr core::Event<int> SYNC_MODEL_LANX_DEAD_NOTIFY{"syncmodellanxdeadnotify"};
// The left side or a hero has cast the magic with this id.
inline constexpr core::Event<int> SYNC_MAGIC_USED_SUCCESS{"syncskillusedsuccess"};
// The left side is about to cast the magic with this id. Not sent for magics with `CastRequest::byUnit`.
inline constexpr core::Event<int> NTF_MAGIC_USED{"NTF_MAGIC_USED"};
enum class Joker {
  Idles,
  Casts,
  PlayerWon,
  PlayerLost
};  // actions of the joker on the enemy's base, and events for it
inline constexpr core::Event<Joker> SYNC_HELL_DOOR_JOKER_ACTION{"synchelldoorjokeraction"};
// Hit points of the two bases.
inline constexpr core::Event<double> SYNC_PLAYER_HP{"sync_player_hp"}, SYNC_ENEMY_HP{"sync_enemy_hp"};
inline constexpr core::Event<double> SYNC_BOSS_HP_CHANGED{"syncbosshpchanged"};  // hit points of the boss

// Options for a new unit.
struct Arrival {
  enum Type { Walks, Drops, Bursts };
  int appearType = Walks;
  int deadNotifyType = -1, specialFlag = -1;
  int column = -1;                 // -1: the usual column of its side
  int id = -1;                     // -1: the next free id
  bool isSummon = false;           // appears with an explosion, as all with `Bursts` do
  bool appliesSpeedTwice = false;  // applies the battle's speed factor twice, as for all of the player's soldiers
  bool countsAsMet = true;         // an enemy of this kind counts as met, and appears in the Fun Book
  // The stats of a hero. Null: the unit has the usual stats of its type.
  base::Ref<tables::DataLanx> record = {};
};

class LanxManager : public core::PhysicsManager {
 public:
  static constexpr int SELF_BASE_MODEL_TYPE = 50001, ENEMY_BASE_MODEL_TYPE = 50002;
  // Ids of the two bases: first the one that belongs to the player whose device decides the battle. Units without a
  // given id are numbered from `OWN_IDS` on that device, and from `GUESTS_OWN_IDS` on the other, so that ids never
  // collide.
  static constexpr int BASE_IDS[] = {2147483647, 2147483646}, OWN_IDS = 1000000000, GUESTS_OWN_IDS = 1500000000;
  using Units = std::vector<base::Ref<ModelLanx>>;

  explicit LanxManager(arena::Arena& arena);
  static LanxManager* getExistInstance();  // lane of `Arena::current()`; null if there is none

  arena::Arena& arena;
  MpManager mana;
  EnemySchedulesManager schedules;
  HeroPlacement heroes;
  int totalMissionTime = 0;  // ms; the clock for waves and buffs

  // Runs delayed calls, moves units in the air and on the ground, then advances the mission clock, sends new enemies
  // and sorts the lists.
  void tick(int milliseconds) override;

  // --- Adding units ---
  ModelBase* createModelBase(int hp, Side side);
  ModelLanx* summonSelfSoldier(int type, const Arrival& arrival = {});   // for the player
  ModelLanx* summonEnemySoldier(int type, const Arrival& arrival = {});  // for the enemy
  void syncModelLanxBulletAdded(ModelLanx& host, ModelLanx& target);     // `host` shoots at `target`
  void syncCopyModelLanx(const ModelLanx& unit, int column);
  // Casts a magic for either side. The germ freezer acts a second later, after the animation of its clock.
  void syncMagicUsed(const arena::CastRequest& request);

  // --- Finding units ---
  // Units on the ground and the base, the foremost first.
  const Units& units(Side side) const { return sides_[int(side)]; }
  Units getForceAllUnits(Side side, bool withBase = false) const;  // a copy, for callers that remove units in a loop
  // Calls the function for every object, including bullets, areas and units in the air.
  void eachUnit(const std::function<void(ModelLanx&)>& function) const;
  ModelLanx* unit(int id) const;
  int countSoldiers(Side side) const;  // including those in the air
  bool hasSoldiers() const { return countSoldiers(Side::Right) > 0; }
  ModelBase* baseOf(Side side) const { return bases_[int(side)].get(); }
  ModelLanx* getBoss() const;                // null if there is none
  ModelLanx* getFrontUnit(Side side) const;  // the base if there is no other unit
  // 30 columns in front of the opponent's foremost unit, or the end of the lane if that is nearer.
  int columnBeforeFront(Side caster) const;
  // The foremost unit with this mark, or null; -1: the foremost of all.
  ModelLanx* getFrontSpecialFlagUnit(int specialFlag, Side side = Side::Left) const;
  // Whether a unit of this side is in the column. Units exactly on the column's edge don't count, since new units start
  // there. `type` -1 means all types; `containUnreal` includes units without a solid body.
  bool isOccupied(Side side, int column, int type = -1, bool containUnreal = false) const;

  // --- Damage, and units in the air ---
  static void doDamageToUnit(ModelLanx& unit, int damage, bool knocksBack = true);
  void doDamageToFrontUnit(Side side, int damage, bool knocksBack = true);  // unused today
  void doAllUnitsDead(Side side, bool withBase = false);
  void knockBack(ModelLanx& unit);
  void dropIn(ModelLanx& unit);
  void removeEarly(ModelLanx& unit);  // removes a unit from the lane while its last attack is still in progress

  // Calls the function after this time on `Arena::laneTime`, or immediately if the time is 0.
  void later(int milliseconds, std::function<void()> function);

 protected:
  void tickLogic(int milliseconds) override;

 private:
  friend class ModelLanx;
  friend class UnitProduceManager;

  // A unit that was knocked back or drops in. While it is in the air, `units` doesn't list it.
  struct Flight {
    base::Ref<ModelLanx> unit;
    base::Point velocity;
    double gravity, floor;
    int landings;                            // how often it still touches the ground; the last time, it stays there
    bool move(double seconds, int leftEnd);  // returns true once it stays on the ground
  };
  void enter(ModelLanx& unit);  // adds it to the lane, and to `units` if it has `isPushIn`
  void removeFromManager(ModelLanx& unit);
  void fly(ModelLanx& unit, const Flight& flight);
  void tickFlights(double seconds);
  void sort(Side side);

  Units sides_[2];
  base::Ref<ModelBase> bases_[2];
  std::vector<Flight> flights_;
  int totalRoleIndex_;  // id for the next unit without a given one
};

}  // namespace lane
