#pragma once
// The state that all parts of one battle share: random numbers, difficulty, research, clocks, and the battle's own
// copies of units and magics. The board, the lane and the hazards know only this class, not `battle::Battle`. They
// report events and ask questions through the virtual functions below, which `Battle` overrides. Battles don't share
// this state, so many of them can run in one process.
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

// The shape of a match, or the pair of special gems that the player has swapped.
enum MatchKind {
  Three,
  Four,
  Crossing,  // a row and a column of one color that share a gem
  Five,
  TwoStripes,
  StripeAndBomb,
  TwoBombs,
  ColorfulAndStripe,
  ColorfulAndBomb,
  TwoColorful,
};

// A request to cast a magic, from either side.
struct CastRequest {
  int caster = -1;  // ID of the unit that casts; -1: no unit
  int magic = 0;
  Side side = Side::Right;
  std::optional<Cell> target;  // empty: the magic chooses its target itself
  bool byUnit = false;         // a living unit casts by itself, without a command from the player
};

// A single unit sent by a wish, a hazard or an item, and not by a wave or by matches. If `from` is set, the unit first
// flies from there to the lane.
struct Summons {
  int kind = 0;
  Side side = Side::Right;
  std::optional<Spot> from;
  int flag = -1;  // 0 to 5: marked with this color; 6: can't be knocked back; -1: neither
};

class Arena : public base::Object {
 public:
  struct Options {
    Mode::Kind mode = Mode::Campaign;
    std::uint64_t seed = 1;
    int stage = 0, level = 0;
    base::Ref<tables::XmlLanxSceneData> scene;  // definition of the level; null: no enemies come
    base::Ref<research::TechManager> techs;     // null: nothing is researched
    Difficulty difficulty;
    int playerHp = 1000, playerMana = 100;  // maximum hit points of the player's base without research; maximum mana
    bool isShown = true;                    // the battle is shown on the screen; if not, it sends no events
  };
  explicit Arena(Options options);

  // The battle on the screen, or null. Its scene sets it.
  static Arena* current() { return current_.get(); }
  static void setCurrent(Arena* arena) { current_ = arena; }

  const Options options;
  const Mode& mode;
  base::Random random;
  Difficulty difficulty;
  base::Ref<research::TechManager> techs;
  // The clocks of board and lane, with their delayed calls. Each is paused separately.
  core::Delays boardTime, laneTime;
  board::GemMapData* board = nullptr;  // null until the battle has created it
  lane::LanxManager* lane = nullptr;

  const tables::XmlLanxSceneData& scene() const { return *scene_; }

  // These return the battle's own copy of a definition, which they read at the first call. For units, it includes the
  // research bonuses. If there is no such unit or magic, the log says so once, and they return null.
  tables::XmlLanxUnitData* kind(int unit);
  tables::XmlLanxMagicData* magic(int id);
  void applyResearch();  // updates the research bonuses in the copies, after `techs` has changed

  // Sends an event to the views and the guide. The parts of the battle don't use events: they call each other directly.
  template <class... Args>
  void send(core::Event<Args...> event, std::type_identity_t<Args>... args) {
    if (options.isShown) core::GlobalEventManager::dispatchEvent(event, args...);
  }

  // --- Called by the board ---
  // A match, a blast or the hammer has hit these cells. This also damages the back boards there.
  virtual void onCellsHit(std::span<const Cell>) {}
  // Whether a hazard locks this cell, so that its gem can't be swapped.
  virtual bool isCellLocked(Cell) const { return false; }
  // Whether a hazard on this gem, or in its cell, counts down.
  virtual bool callsHelp(const board::ModelGem&) const { return false; }
  // A gem has been cleared. Goals, wishes and statistics count it.
  virtual void onGemCleared(int /*color*/, int /*subType*/) {}
  virtual void onSpecialGemMade(int /*color*/, int /*subType*/) {}
  // A new gem is on the board: at the start, from above, or as the result of a match.
  virtual void onGemAdded(board::ModelGem&) {}
  virtual void onMatchesFound() {}  // gems are being removed now: by matches, a swapped pair or the hammer
  // A whole match, or a swapped pair of special gems, is being cleared.
  virtual void onMatchCleared(MatchKind, base::Point) {}
  virtual void onCombosChanged(int /*count*/) {}
  virtual void onTurnEnded() {}

  // --- The player's items, mana and bonuses ---
  // How many of this item the player has. The board asks for badges, since they let some matches send stronger
  // soldiers.
  virtual int itemCount(int /*item*/) const { return 0; }
  virtual void useItem(int /*item*/) {}
  // Whether super time is running: each match of three then sends a super soldier.
  virtual bool isSuperManTime() const { return false; }
  // Whether the player uses the challenge item that can turn a soldier into a super soldier after a turn with combos.
  virtual bool isCombosSuperUsing() const { return false; }
  // Pays for a hint. If there is too little mana, it takes none and returns false.
  virtual bool useMagic(int /*mana*/) { return true; }
  // Adds the mana of a sun that the player has tapped.
  virtual void addSun(bool /*small*/) {}

  // --- Called by hazards and wishes ---
  virtual void summon(const Summons&) {}
  // Shows a shot that flies from `from` to the base, and then damages the base.
  virtual void hurtBase(Side, int /*damage*/, Spot /*from*/) {}
  virtual void onBackBoardBroken(int /*kind*/) {}

  // --- From the board to the lane ---
  // Sends soldiers of these kinds onto the lane, one per second, in this order.
  virtual void sendTroops(std::vector<int> /*kinds*/) {}
  virtual void cast(const CastRequest&) {}
  // Damages the foremost enemy that is marked with this color; -1: all enemies.
  virtual void hurtMarked(int /*mark*/, int /*damage*/, base::Point /*from*/) {}

  // --- Called by the lane ---
  // Whether this device decides which units are hurt and die. In online versus play only the host's device does.
  virtual bool decides() const { return true; }
  // Whether the player has won. Then no new enemies can enter the lane, and nothing can hurt the player's base.
  virtual bool isWon() const { return false; }
  // Bonus on the stats of the player's soldiers in a challenge run; 0.2 means 20 % more.
  virtual double soldierStrengthening() const { return 0; }
  virtual void onUnitDied(int /*type*/, int /*mark*/, Side, base::Point) {}
  virtual void onEnemyMet(int /*kind*/) {}  // an enemy has appeared; its kind is added to the player's Fun Book
  virtual void onBaseHurt(Side, double /*hp*/) {}
  virtual void onBaseFell(Side) {}

 protected:
  base::Ref<tables::XmlLanxSceneData> scene_;

 private:
  inline static base::Weak<Arena> current_;
  void addGains(tables::XmlLanxUnitData& unit) const;
  std::map<int, base::Ref<tables::XmlLanxUnitData>> kinds_;
  std::map<int, base::Ref<tables::XmlLanxMagicData>> magics_;
};

}  // namespace arena
