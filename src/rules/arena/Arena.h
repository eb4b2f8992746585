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
enum MatchKind {
  Three,
  Four,  // and the cell's colour, up to 6
  Crossing = 7,
  Five,
  TwoStripes,
  StripeAndBomb,  // and the stripe's colour, up to 15
  TwoBombs = 16,
  ColorfulAndStripe,
  ColorfulAndBomb,
  TwoColorful,
};

// A request to cast a magic. It comes from the player's box of magics, a pair of special cells, a unit, a dying unit or
// a hazard.
struct CastRequest {
  int caster = -1;  // a unit's id
  int magic = 0;
  Side side = Side::Right;
  std::optional<Cell> target;  // none: the magic looks for one
  bool byUnit = false;
};

// A soldier who comes neither with a wave nor with the troops of a turn. If he comes from a spot of the stage, he flies
// to the lane first.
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
    int playerHp = 1000, playerMana = 100;  // the player's most hit points and mana, as the profile has them
    bool onStage = true;                    // the battle is shown on the screen: only then it sends events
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
  board::GemMapData* board = nullptr;  // for code that reaches the battle only through `current()`
  lane::LanxManager* lane = nullptr;

  const tables::XmlLanxSceneData& scene() const { return *scene_; }

  // The battle's own copies, with what research adds. None, and one line in the log, when there is no such kind.
  tables::XmlLanxUnitData* kind(int unit);
  tables::XmlLanxMagicData* magic(int id);
  void applyResearch();  // writes the gains anew into the copies

  // Sends an event to the views and the guide. The parts of a battle call each other directly instead.
  template <class... Args>
  void send(core::Event<Args...> event, std::type_identity_t<Args>... args) {
    if (options.onStage) core::GlobalEventManager::dispatchEvent(event, args...);
  }

  // --- What the board tells ---
  // A match or a blast has struck these cells, and with them what hazards have put there.
  virtual void onCellsHit(std::span<const Cell>) {}
  // Whether a hazard holds the gem of this cell fast.
  virtual bool isCellLocked(Cell) const { return false; }
  // A gem has gone; it counts for goals, wishes and statistics.
  virtual void onGemCleared(int /*colour*/, int /*subType*/) {}
  virtual void onSpecialGemMade(int /*colour*/, int /*subType*/) {}  // a special gem has been made
  // A new gem has come, from above or with the opening board.
  virtual void onGemAdded(board::ModelGem&) {}
  virtual void onMatchesFound() {}  // sets have been found, and their removal has begun
  // A whole set or pair has gone; told after each of its cells.
  virtual void onMatchCleared(MatchKind, int /*colour*/, base::Point) {}
  virtual void onCombosChanged(int /*count*/) {}
  virtual void onTurnEnded() {}
  virtual void onBoardShuffled() {}  // the board has been dealt anew, so all gems have changed their cells

  // --- What the player has, and the board asks for ---
  // How many of an item the player has, such as badges, with which a set of four can call a super soldier.
  virtual int itemCount(int /*item*/) const { return 0; }
  virtual void useItem(int /*item*/) {}
  // During super time every set of three sends super soldiers.
  virtual bool isSuperManTime() const { return false; }
  // With this item a turn with combos may send one more super soldier.
  virtual bool isCombosSuperUsing() const { return false; }
  // False when there is too little mana, and none was taken.
  virtual bool useMagic(int /*mana*/) { return true; }
  // A sunshine that the player tapped has arrived, and gives mana.
  virtual void addSun(bool /*small*/) {}

  // --- What hazards, wishes and dice bring; it arrives after its flight ---
  virtual void summon(const Summons&) {}
  virtual void hurtBase(Side, int /*damage*/, Spot /*from*/) {}
  virtual void onBackBoardBroken(int /*kind*/) {}

  // --- The joints between board and lane ---
  // Soldiers of these kinds set out, one a second, in this order.
  virtual void sendTroops(std::vector<int> /*kinds*/) {}
  virtual void cast(const CastRequest&) {}
  // Hurts the front enemy with this colour's mark; -1: all enemies.
  virtual void hurtMarked(int /*mark*/, int /*damage*/, base::Point /*from*/) {}

  // --- What the lane tells ---
  // Whether this lane decides who dies. In a match between two players only one of the two lanes does.
  virtual bool decides() const { return true; }
  // What the mode adds to the strength of the player's soldiers; 0.2 is a fifth.
  virtual double soldierStrengthening() const { return 0; }
  virtual void onUnitDied(int /*type*/, int /*mark*/, Side, base::Point) {}
  virtual void onEnemyMet(int /*kind*/) {}  // an enemy of this kind has appeared, and enters the player's book
  virtual void onBaseHurt(Side, double /*hp*/) {}
  virtual void onBaseFell(Side) {}

 protected:
  base::Ref<tables::XmlLanxSceneData> scene_;

 private:
  void addGains(tables::XmlLanxUnitData& unit) const;
  std::map<int, base::Ref<tables::XmlLanxUnitData>> kinds_;
  std::map<int, base::Ref<tables::XmlLanxMagicData>> magics_;
};

}  // namespace arena
