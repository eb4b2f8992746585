#pragma once
// One battle's lane: who stands on it, front first, and what others may ask of it. The battle ticks it; it ticks
// `Arena::laneTime`, so that all that was delayed stands in a pause.
#include "rules/lane/EnemySchedulesManager.h"
#include "rules/lane/HeroPlacement.h"
#include "rules/lane/ModelLanx.h"
#include "rules/lane/MpManager.h"

namespace lane {

// Events for the views and the guide. The first four bring a new unit, whose view is made inside the call: somebody of
// the left side, or its base; the same of the right side; a bullet; an area of magic.
inline constexpr core::Event<ModelLanx&> SYNC_MODEL_PLANT_VIEW_ADDED{"syncmodelplantviewadded"},
    SYNC_MODEL_ZOMBIE_VIEW_ADDED{"syncmodelzombieviewadded"}, SYNC_MODEL_BULLET_VIEW_ADDED{"syncmodelbulletviewadded"},
    SYNC_MODEL_MAGIC_VIEW_ADDED{"syncmodelmagicviewadded"};
// An attack's effect, and where it is seen.
inline constexpr core::Event<int, base::Point> SYNC_ATTACK_EFFECT_ADDED{"syncattackeffectadded"};
inline constexpr core::Event<int> SYNC_MODEL_LANX_DEAD_NOTIFY{"syncmodellanxdeadnotify"};  // its dead-notify type
// A magic of the left side, or of a hero, has been cast.
inline constexpr core::Event<int> SYNC_MAGIC_USED_SUCCESS{"syncskillusedsuccess"};
// A magic of the left side is about to act; not sent for magics of units.
inline constexpr core::Event<int> NTF_MAGIC_USED{"NTF_MAGIC_USED"};
enum class Joker { Idles, Casts, PlayerWon, PlayerLost };  // what the joker at the gate has to answer
inline constexpr core::Event<Joker> SYNC_HELL_DOOR_JOKER_ACTION{"synchelldoorjokeraction"};
inline constexpr core::Event<double> SYNC_PLAYER_HP{"sync_player_hp"}, SYNC_ENEMY_HP{"sync_enemy_hp"};  // of the bases
inline constexpr core::Event<double> SYNC_BOSS_HP_CHANGED{"syncbosshpchanged"};  // its hit points

// How a unit comes onto the lane.
struct Arrival {
  enum Type { Walks, Drops, Bursts };
  int appearType = Walks;
  int deadNotifyType = -1, specialFlag = -1;
  int column = -1;               // -1: where its side enters
  int id = -1;                   // -1: the next free one
  std::optional<bool> isSummon;  // comes with a blast; none: the enemy's do
  bool isHasty = false;          // the battle's speed counts twice for it, as for all the player's soldiers
  bool isForBook = true;         // the player gets to know the enemy's kind
  // A hero has stats of his own; none: those of its kind.
  base::Ref<tables::DataLanx> record = {};
};

class LanxManager : public core::PhysicsManager {
 public:
  static constexpr int SELF_BASE_MODEL_TYPE = 50001, ENEMY_BASE_MODEL_TYPE = 50002;
  // The ids of the two bases, that of the deciding device first. Units that come without an id are numbered from
  // `OWN_IDS` or `GUESTS_OWN_IDS` on.
  static constexpr int BASE_IDS[] = {2147483647, 2147483646}, OWN_IDS = 1000000000, GUESTS_OWN_IDS = 1500000000;
  using Units = std::vector<base::Ref<ModelLanx>>;

  explicit LanxManager(arena::Arena& battle);
  static LanxManager* getExistInstance();  // of the battle that has its turn; none between battles

  arena::Arena& battle;
  MpManager mana;
  EnemySchedulesManager schedules;
  HeroPlacement heroes;
  int totalMissionTime = 0;  // ms; waves and buffs go by it
  bool pauseMissionTiming = false;
  bool isEnemyBaseShut = false;  // nobody comes to the left side any more, whoever sends him

  // Delayed calls, flights, units, mission clock, newcomers, order of the lists.
  void tick(int milliseconds) override;
  void clear() override;

  // --- Who comes ---
  ModelBase* createModelBase(int hp, Side side);
  ModelLanx* summonSelfSoldier(int type, const Arrival& arrival = {});  // right
  ModelLanx* summonEnemySoldier(int type, Arrival arrival = {});        // left
  void syncModelLanxBulletAdded(ModelLanx& host, ModelLanx& target);
  void syncCopyModelLanx(const ModelLanx& unit, int column);
  // Puts the magic there, whoever asks; the freezer's after its clock.
  void syncMagicUsed(const arena::CastRequest& request);

  // --- Who is there ---
  const Units& units(Side side) const { return sides_[int(side)]; }  // on the ground, front first, with the base
  Units getForceAllUnits(Side side, bool withBase = false) const;    // for callers that change the lane meanwhile
  // Calls for every unit, also bullets, areas and units in the air.
  void eachUnit(const std::function<void(ModelLanx&)>& function) const;
  ModelLanx* unit(int id) const;
  int countSoldiers(Side side) const;  // also in the air
  bool hasSoldiers() const { return countSoldiers(Side::Right) > 0; }
  ModelBase* baseOf(Side side) const { return bases_[int(side)].get(); }
  ModelLanx* getBoss() const;                // of the right side
  ModelLanx* getFrontUnit(Side side) const;  // the base when nobody else is there
  int columnBeforeFront(Side caster) const;  // a step ahead of the other side's first
  ModelLanx* getFrontSpecialFlagUnit(int specialFlag, Side side = Side::Left) const;  // -1: the front unit
  // Does a body stand strictly inside the column? A unit that has just come stands on the edge of its column, and
  // doesn't count.
  bool isOccupied(Side side, int column, int type = -1, bool containUnreal = false) const;

  // --- What befalls them ---
  static void doDamageToUnit(ModelLanx& unit, int damage, bool knocksBack = true);
  void doDamageToFrontUnit(Side side, int damage, bool knocksBack = true);  // not called by the game today
  void doAllUnitsDead(Side side, bool withBase = false);
  void knockBack(ModelLanx& unit);
  void dropIn(ModelLanx& unit);
  void takeOff(ModelLanx& unit);  // removes a unit whose blow is still to come

  // Calls the function after this time on the lane's clock, or at once when the time is 0.
  void later(int milliseconds, std::function<void()> function);

 protected:
  void tickLogic(int milliseconds) override;

 private:
  friend class ModelLanx;
  friend class UnitProduceManager;

  // A unit that is thrown up or dropped. While it flies it is in no list of the lane.
  struct Flight {
    base::Ref<ModelLanx> unit;
    base::Point velocity;
    double gravity, floor;
    int landings;                            // how often it still lands before it stands
    bool move(double seconds, int leftEnd);  // true: it stands
  };
  void enter(ModelLanx& unit);  // puts the unit on the lane, where it acts and others find it
  void removeFromManager(ModelLanx& unit);
  void fly(ModelLanx& unit, const Flight& flight);
  void tickFlights(double seconds);
  void sort(Side side);

  Units sides_[2];
  base::Ref<ModelBase> bases_[2];
  std::vector<Flight> flights_;
  int totalRoleIndex_;
};

}  // namespace lane
