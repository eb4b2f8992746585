#pragma once
// What all rooms of one battle share: its chance, difficulty, research, clocks, and its own copies of units and magics.
// What a lower room has to tell a higher one (a cell was struck, a unit died, a base fell) is a virtual function here,
// which the battle answers. Nothing of a battle is global: a thousand can be fought at once, and two can take turns.
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "base/Geometry.h"
#include "base/Random.h"
#include "base/Value.h"
#include "engine/core/Delays.h"
#include "engine/core/Event.h"
#include "engine/core/GlobalEventManager.h"
#include "rules/arena/Cell.h"
#include "rules/arena/Difficulty.h"
#include "rules/arena/Mode.h"
#include "rules/arena/Spot.h"
#include "rules/research/TechManager.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataLanxScene.h"
#include "rules/tables/DataLanxUnit.h"

namespace board {
class GemMapData;
class ModelGem;
}  // namespace board
namespace lane {
class LanxManager;
}

namespace arena {

// What the board makes out of a set of cells: also the tally code that specials and statistics know.
enum Tally {
  Three,
  Four,  // and the cell's colour, up to 6
  Crossing = 7,
  Five,
  TwoStripes,
  StripeAndBomb,  // and the stripe's colour, up to 15
  TwoBombs = 16,
  ColourfulAndStripe,
  ColourfulAndBomb,
  TwoColourful,
};

// A cast that somebody asks for: the player's box, a pair of cells, a unit, a dying unit, a hazard.
struct CastRequest {
  int caster = -1;  // a unit's id
  int magic = 0;
  Side side = Side::Right;
  std::optional<Cell> target;  // none: the magic looks for one
  bool byUnit = false;
};

// A soldier who comes neither by the waves nor by the turn's troops. From a spot of the stage he flies first.
struct Summons {
  int kind = 0;
  Side side = Side::Right;
  std::optional<Spot> from;
  int flag = -1;  // a colour's mark; 6: never knocked back
};

class Arena : public base::Object {
 public:
  struct Options {
    Mode::Kind mode = Mode::Campaign;
    std::uint64_t seed = 1;
    int stage = 0, level = 0;
    base::Ref<tables::XmlLanxSceneData> scene;  // the level's rules; none: a battle without enemies
    base::Ref<research::TechManager> techs;     // none: nothing is researched
    Difficulty difficulty;
    int playerHp = 1000, playerMana = 100;  // at most, as the profile has them
    bool onStage = true;                    // shown to somebody: only then events go out
  };
  explicit Arena(Options options);

  // The battle that is having its turn; none between battles.
  static Arena* current();
  class Turn {  // makes a battle the current one for as long as it lives
   public:
    explicit Turn(Arena& arena);
    ~Turn();

   private:
    Arena* before_;
  };

  const Options options;
  const Mode& mode;
  base::Random random;
  Difficulty difficulty;
  base::Ref<research::TechManager> techs;
  // Board and lane sleep for reasons of their own, and what they delay sleeps with them.
  core::Delays boardTime, laneTime;
  board::GemMapData* board = nullptr;  // for those who only know `current()`
  lane::LanxManager* lane = nullptr;

  const tables::XmlLanxSceneData& scene() const { return *scene_; }

  // The battle's own copies, with what research adds. None, and one line in the log, when there is no such kind.
  tables::XmlLanxUnitData* kind(int unit);
  tables::XmlLanxMagicData* magic(int id);
  void researchChanged();  // writes the gains anew into the copies

  // Outwards, to views and guide. Inside a battle its parts call each other by name.
  void tell(const core::Event& event, const base::Value& payload = {});
  void tell(const core::Event& event, base::Object& about);

  // --- What the board tells ---
  virtual void cellsStruck(std::span<const Cell>) {}                // blows on the boards under these cells
  virtual bool isCellLocked(Cell) const { return false; }           // by a board under it
  virtual void cellCancelled(int /*colour*/, int /*subType*/) {}    // counts for goals, wishes, statistics
  virtual void cellMade(int /*colour*/, int /*subType*/) {}         // a special one
  virtual void gemAdded(board::ModelGem&) {}                        // from above, and at the start
  virtual void cancelFound() {}                                     // a search has begun to remove its sets
  virtual void setCancelled(Tally, int /*colour*/, base::Point) {}  // one set or pair, after its cells
  virtual void combosChanged(int /*count*/) {}
  virtual void turnEnded() {}
  virtual void gemsDealt() {}  // all have changed their cells

  // --- What the player has, and the board asks for ---
  virtual int itemCount(int /*item*/) const { return 0; }  // badges, which make a four a super soldier
  virtual void useItem(int /*item*/) {}
  virtual bool isSuperManTime() const { return false; }      // every three sends super soldiers
  virtual bool isCombosSuperUsing() const { return false; }  // a turn of combos may send one more
  virtual bool useMagic(int /*mana*/) { return true; }       // false, and the player is told: there isn't enough
  virtual void addSun(bool /*small*/) {}                     // a tapped one has arrived: mana

  // --- What hazards, wishes and dice bring; it arrives after its flight ---
  virtual void summon(const Summons&) {}
  virtual void hurtBase(Side, int /*damage*/, Spot /*from*/) {}
  virtual void backBoardBroken(int /*kind*/) {}

  // --- The joints between board and lane ---
  virtual void sendTroops(std::vector<int> /*kinds*/) {}  // one a second, in this order
  virtual void cast(const CastRequest&) {}
  virtual void hurtMarked(int /*mark*/, int /*damage*/, base::Point /*from*/) {}  // -1: all of the enemy's

  // --- What the lane tells ---
  virtual bool decides() const { return true; }              // a lane that doesn't lets nobody die
  virtual double soldierStrengthening() const { return 0; }  // the mode adds to the player's soldiers; 0.2: a fifth
  virtual void unitDied(int /*type*/, int /*mark*/, Side, base::Point) {}
  virtual void enemyMet(int /*kind*/) {}  // for the player's book
  virtual void baseHurt(Side, double /*hp*/) {}
  virtual void baseFell(Side) {}

 protected:
  base::Ref<tables::XmlLanxSceneData> scene_;

 private:
  void addGains(tables::XmlLanxUnitData& unit) const;
  std::map<int, base::Ref<tables::XmlLanxUnitData>> kinds_;
  std::map<int, base::Ref<tables::XmlLanxMagicData>> magics_;
};

}  // namespace arena
