#pragma once
// The board with its 42 gems. It also runs each turn: a swap makes a match, the matched gems are removed, the gems
// above fall into the gaps, and new ones follow. If this makes new matches, it repeats; otherwise the turn ends.
#include <array>
#include <span>

#include "rules/arena/Arena.h"
#include "rules/board/Blasts.h"
#include "rules/board/CancelManager.h"
#include "rules/board/CombosManager.h"
#include "rules/board/EyeTipsManager.h"
#include "rules/board/GemEffect.h"
#include "rules/board/GemStepsManager.h"
#include "rules/board/GemToLanxManager.h"
#include "rules/board/ModelGem.h"
#include "rules/board/Patterns.h"
#include "rules/board/SunshineManager.h"

namespace board {

// The only direction in which a lesson lets the player swap a gem. `None` allows all directions, `Locked` allows no
// swap.
enum class MoveLimit { None = -1, Up, Down, Left, Right, Locked = 9 };

class GemMapData : public base::Object {
 public:
  static constexpr int rowMax = GemCoord::rowMax, colMax = GemCoord::colMax;
  static constexpr int kSwap = 150, kRefillDelay = 100;  // ms on the battle's clock
  static constexpr core::Event<ModelGem&> SYNC_MODEL_GEM_VIEW_ADDED{"syncmodelgemviewadded"};
  // Sent by `Battle::endTurn` when all parts of the battle have finished the turn.
  static constexpr core::Event<> SYNC_ONE_TURN_PAST_EVENT{"synconeturnpastevent"};

  static GemMapData* getExistInstance();  // board of `Arena::current()`; null if there is none

  explicit GemMapData(arena::Arena& arena);
  void onCreate() override;  // fills the board for the start of the level

  // Advances gems, swaps and `Arena::boardTime`. While the board is paused, `Battle` only calls it after `end`.
  void tick(int milliseconds);
  // Ends play on this board for good. Gems still fall and gaps are filled, but nothing matches any more.
  void end();
  bool isOver() const { return isOver_; }

  // All gems, row by row. None is null, but some may already be removed.
  const std::array<Gem, rowMax * colMax>& getMapData() const { return gems_; }
  ModelGem* gem(Cell cell) const { return at(cell).get(); }
  Types types() const;  // the types of all gems, for `Patterns`
  int totalTurnCount() const { return totalTurnCount_; }

  // --- For the player's moves ---
  // Whether the board accepts a swap now: no swap, turn or shuffle is in progress.
  bool clickEnable() const { return !swap_ && !isTurnRunning_ && !isShufflePending_; }
  std::vector<Gems> pairs() const;  // neighbors whose swap always has an effect, see `Blasts::isPair`
  bool hasMove() const;             // whether any swap would remove gems; ignores the limits of lessons
  bool isMove(const ModelGem& gem1, const ModelGem& gem2) const;  // whether swapping the two would remove gems
  bool isMovable(const ModelGem& gem) const;
  Patterns::Locks locks() const;  // cells whose gems the player can't swap
  // Whether the two are neighbors that can be swapped, and the board accepts a swap now.
  bool canGemChangePos(const ModelGem* gem1, const ModelGem* gem2) const;
  // Whether a lesson forbids this swap. The player drags `gem1`, so only the limit of its cell counts.
  bool isSwapForbidden(const ModelGem& gem1, const ModelGem& gem2) const;
  // All pairs that the player can swap now, whether or not that removes gems. The player drags the first gem of a pair.
  std::vector<std::pair<ModelGem*, ModelGem*>> swaps() const;
  // Swaps the two gems. Returns false if `canGemChangePos` doesn't allow it, or if a lesson forbids it.
  bool changeGemPos(ModelGem* gem1, ModelGem* gem2);

  // --- For hazards, magics and items ---
  // To remove gems, call `blasts.remove(gem)`, which triggers special gems, or `blasts.cancelAsNormal(gem)`, which
  // doesn't. The board then accepts no swaps until all removals are done and the gaps are filled.
  struct Pick {
    bool isGemGeneralNormal = true;  // only plain gems, no special ones
    bool forbidGemAttached = false;  // excludes gems with an affliction
    int lowerRow = rowMax - 1;       // excludes the rows below this one
  };
  Gems getRandomGeneralNormalGemArr(int count, Pick pick) const;
  Gems getRandomGeneralNormalGemArr(int count) const { return getRandomGeneralNormalGemArr(count, Pick()); }
  enum Change { ToStripe, ToLType, ToColorful };
  // Turns these gems into special ones. Removed gems and mirages are skipped. `praise` is the `kind` of the
  // `GemEffect::Praise` that is shown at each gem.
  void changeGemToSpecial(const Gems& gems, int praise, Change change);
  void resetGemType(ModelGem& gem, int type, int subType);  // type -1 keeps the color

  void knock(ModelGem& gem);  // hits a gem with the hammer: removes it, and damages a back board in its cell

  // --- For lessons ---
  // Sets what the next new gem in this cell will be. Until all gems set this way have appeared, other new gems have
  // color 0.
  void addCreateAppointGem(int type, int subType, Cell cell) { appointed_.push_back({cell, type, subType}); }
  void clearCreateAppointGem() { appointed_.clear(); }
  // The next time that random gems turn into special ones, the gem in this cell is one of them, and becomes the special
  // gem given here.
  void pushGemInfoToSpecifiedInfo(Cell cell, Change change, int subType) {
    if (GemCoord::isCellValid(cell)) specified_.push_back({cell, change, subType});
  }
  void clearGemSpecifiedInfo() { specified_.clear(); }
  void setAllGemMoveLimit(MoveLimit limit) { limits_.fill(limit); }
  void setUnitGemMoveLimit(Cell cell, MoveLimit limit) {
    if (GemCoord::isCellValid(cell)) limits_[Patterns::index(cell)] = limit;
  }

  // --- Only for the board's own classes ---
  // Between these two calls, no gems fall. Removals can overlap: gems fall once the last one has ended.
  void beginRemoval() {
    ++removals_;
    isTurnRunning_ = true;
  }
  void endRemoval() { --removals_; }
  ModelGem& createGem(int type, int subType, Cell cell);  // replaces the gem in this cell
  void addGemToStage(ModelGem& gem);
  void show(const GemEffect& effect);

  arena::Arena& arena;
  CombosManager combos;
  GemStepsManager steps;
  Blasts blasts;
  CancelManager cancels;
  GemToLanxManager gemToLanx;
  SunshineManager suns;
  EyeTipsManager eyeTips;

 private:
  struct NewGem {
    Cell cell;
    int type, subType;
  };
  struct SpecialGem {
    Cell cell;
    Change change;
    int subType;
  };
  struct Swap {
    Gem gem1, gem2;
    int time = 0;
    bool back = false;
  };

  Gem& at(Cell cell) { return gems_[Patterns::index(cell)]; }
  const Gem& at(Cell cell) const { return gems_[Patterns::index(cell)]; }

  void startSwap(Gem gem1, Gem gem2, bool back);
  bool moveSwap(int milliseconds);  // returns true when both gems have arrived
  void finishSwap();
  void continueTurn();
  void tickAfterEnd(int milliseconds);
  void gemFall();
  double speedAbove(const ModelGem& gem) const;
  void fillMap();
  ModelGem& createRanGem(Cell cell);
  void reportSpecialGem(const ModelGem& gem);
  void oneTurnPast();
  void reportIfOnlyPairs();
  void shuffle();

  std::array<Gem, rowMax * colMax> gems_;
  std::array<MoveLimit, rowMax * colMax> limits_;
  std::vector<NewGem> appointed_;
  std::vector<SpecialGem> specified_;
  std::optional<Swap> swap_;
  int removals_ = 0;
  bool isTurnRunning_ = false;     // a turn is in progress: from the first removal until nothing matches any more
  bool isShufflePending_ = false;  // no move is left, and the board is about to be shuffled
  bool isOver_ = false;
  int totalTurnCount_ = 0;
};

}  // namespace board
