#pragma once
// The board: 42 gems and the turn. A swap that matches starts a wave of removals; when all of them are done the rest
// falls, new gems come from above, and what then matches starts the next wave. Without a match the turn ends.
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

// Which way a gem may be swapped.
enum class MoveLimit { None = -1, Up, Down, Left, Right, Locked = 9 };

class GemMapData : public base::Object {
 public:
  static constexpr int rowMax = GemCoord::rowMax, colMax = GemCoord::colMax;
  static constexpr int kSwap = 150, kRefillDelay = 100;  // ms of the battle
  static constexpr core::Event<ModelGem&> SYNC_MODEL_GEM_VIEW_ADDED{"syncmodelgemviewadded"};
  // Told by the battle, when all its parts have had their end.
  static constexpr core::Event<> SYNC_ONE_TURN_PAST_EVENT{"synconeturnpastevent"};

  static GemMapData* getExistInstance();  // of the battle that is having its turn

  explicit GemMapData(arena::Arena& arena);
  ~GemMapData() override { GemMapData::clear(); }
  void onCreate() override;  // lays the opening board
  void clear() override;

  // Moves everything, and with it Arena::boardTime. Stands when the battle does.
  void tick(int milliseconds);
  // For good: nothing matches any more, but what is in the air comes down, and gaps close.
  void end();
  bool isOver() const { return isOver_; }

  const std::array<Gem, rowMax * colMax>& getMapData() const { return gems_; }  // row by row; never none, maybe gone
  ModelGem* gem(Cell cell) const { return at(cell).get(); }
  Types types() const;  // of all gems
  int totalTurnCount() const { return totalTurnCount_; }

  // --- The player ---
  bool clickEnable() const { return arena.board == this && !swap_ && !turning_ && !dealing_; }  // everything stands
  bool hasMove() const;  // the player has a swap that does something
  bool isMovable(const ModelGem& gem) const;
  void refreshLocks();            // shows the padlocks anew, where hazards hold a gem
  Patterns::Locks locks() const;  // the cells whose gems can't be moved
  // Neighbours that can be moved, while the board takes moves.
  bool canGemChangePos(const ModelGem* gem1, const ModelGem* gem2) const;
  // True: refused. Only the first gem's cell counts, the one that the player moves.
  bool isSwapForbidden(const ModelGem& gem1, const ModelGem& gem2) const;
  // The wish to swap. Nothing happens when one of the two above refuses.
  void changeGemPos(ModelGem* gem1, ModelGem* gem2);

  // --- Hazards, magics and items ---
  // Each removal closes the board, and one fall follows when all are done, however many ask.
  // `blasts.remove(gem)` fires what is special, `blasts.cancelAsNormal(gem)` doesn't.
  struct Pick {
    bool isGemGeneralNormal = true;  // picks only plain gems, no special ones
    bool forbidGemAttached = false;
    int lowerRow = rowMax - 1;
  };
  Gems getRandomGeneralNormalGemArr(int count, Pick pick) const;
  Gems getRandomGeneralNormalGemArr(int count) const { return getRandomGeneralNormalGemArr(count, Pick()); }
  enum Change { ToStripe, ToLType, ToColorful };
  // Gems that have gone or become mirages in the meantime are left out. `praise`: the word that is said of it, as
  // `GemEffect::Amazing` numbers them.
  void changeGemToSpecial(const Gems& gems, int praise, Change change);
  void resetGemType(ModelGem& gem, int type, int subType);  // type -1 keeps the colour

  void knock(ModelGem& gem);  // strikes a gem with the hammer: it goes as in a match, and the back board below is hit

  // --- The guide ---
  // The next new gem in this cell; all other new gems are of colour 0.
  void addCreateAppointGem(int type, int subType, Cell cell) { appointed_.push_back({cell, type, subType}); }
  void clearCreateAppointGem() { appointed_.clear(); }
  // When gems are picked to become special, this cell comes first, and becomes what is given here.
  void pushGemInfoToSpecifiedInfo(Cell cell, Change change, int subType) {
    if (GemCoord::isCellValid(cell)) specified_.push_back({cell, change, subType});
  }
  void clearGemSpecifiedInfo() { specified_.clear(); }
  void setAllGemMoveLimit(MoveLimit limit) { limits_.fill(limit); }
  void setUnitGemMoveLimit(Cell cell, MoveLimit limit) {
    if (GemCoord::isCellValid(cell)) limits_[Patterns::index(cell)] = limit;
  }

  // --- The board's own rooms ---
  // A wave of removals goes on until every caller of `hold` has let go of it.
  void hold() {
    ++holds_;
    turning_ = true;
  }
  void letGo() { --holds_; }
  ModelGem& createGem(int type, int subType, Cell cell);  // in place of the one there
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
  bool moveSwap(int milliseconds);  // true: both have arrived
  void swapOver();
  void goOn();
  void settle(int milliseconds);
  void gemFall();
  double speedAbove(const ModelGem& gem) const;
  void fillMap();
  ModelGem& createRanGem(Cell cell);
  void countMade(const ModelGem& gem);
  void oneTurnPast();
  void shuffle();

  std::array<Gem, rowMax * colMax> gems_;
  std::array<MoveLimit, rowMax * colMax> limits_;
  std::vector<NewGem> appointed_;
  std::vector<SpecialGem> specified_;
  std::optional<Swap> swap_;
  int holds_ = 0;
  bool turning_ = false;  // from the first removal to the end of the turn
  bool dealing_ = false;  // the word of a dead board stands on the screen
  bool isOver_ = false;
  int totalTurnCount_ = 0;
};

}  // namespace board
