#pragma once
// Back boards are objects behind the gems. Matches, blasts and the hammer damage those in their cells, until they
// break. Sofas and steam fall by one row per turn, and punish the player when they reach the bottom. The other types
// count down. Then they remove the gem in front of them and punish the player.
#include <array>

#include "base/Handler.h"
#include "rules/hazards/Hazard.h"

namespace hazards {

using arena::Cell;

class ModelBackBoard : public base::Object {
 public:
  enum Type { BACKBOARD_SOFA, BACKBOARD_GOLD_PLATE, BACKBOARD_WARDROBE, BACKBOARD_STEAM, BACKBOARD_NIGHTCAP };
  enum class Event {
    Hit,     // hp() has dropped by one: the view shows fragments and the next image
    Counts,  // rounds(), the countdown, has dropped by one
    Shakes,  // does damage, since there is a nightcap on the board
    Falls,   // moves to its new cell within `kFall`
    Gone,    // removed; this is its last event
  };
  static constexpr int kFall = 230;  // ms on the battle's clock
  mutable base::Signal<Event> events;

  ModelBackBoard(int type, Cell cell, int hp, int rounds, Outcome outcome)
      : type(type), outcome(std::move(outcome)), cell_(cell), hp_(hp), rounds_(rounds) {}

  const int type;
  const Outcome outcome;
  Cell cell() const { return cell_; }
  base::Point position() const { return board::GemCoord::getStandLocFromCoord(cell_); }
  int hp() const { return hp_; }
  int rounds() const { return rounds_; }
  int resIndex() const { return type * 10000 + std::max(hp_ - 1, 0); }  // key of its image

  static bool isType(int type) { return type >= 0 && type <= BACKBOARD_NIGHTCAP; }
  bool canMove() const { return type == BACKBOARD_SOFA || type == BACKBOARD_STEAM; }
  bool locks() const { return type == BACKBOARD_WARDROBE || type == BACKBOARD_NIGHTCAP; }

 private:
  friend class BackBoardManager;
  Cell cell_;
  int hp_, rounds_;
};

class BackBoardManager : public Hazard {
 public:
  static constexpr core::Event<ModelBackBoard&> SYNC_MODEL_BACKBOARD_VIEW_ADDED{"sync_model_backboard_view_added"};

  using Hazard::Hazard;
  static std::span<const Kind> kinds();

  void makeBackBoards(const tables::HazardData& data);
  // Returns false if the type is unknown, if the cell isn't on the board or already has a back board, or if one that
  // falls would start in the bottom row.
  bool makeBackBoardDirectly(Cell cell, int type, int hp, int rounds, Outcome outcome);
  void strike(std::span<const Cell> range);  // damages the back boards in these cells, twice if a cell is listed twice
  bool isLocked(Cell cell) const;

  void onCellsHit(std::span<const Cell> cells) override { strike(cells); }
  bool isCellLocked(Cell cell) const override { return isLocked(cell); }
  bool callsHelp(const board::ModelGem& gem) const override;
  void onTurnEnded() override;

  const std::vector<base::Ref<ModelBackBoard>>& boards() const { return boards_; }

 private:
  using Board = base::Ref<ModelBackBoard>;
  ModelBackBoard* at(Cell cell) const;
  void breakBoard(Board board);
  bool advance(ModelBackBoard& board);
  void fall(ModelBackBoard& board);
  void remove(const Board& board);
  void doNightcapDamage();
  void removeGems(const std::vector<Board>& expired);

  std::vector<Board> boards_;
  int onRoundRemoveCount_ = 0;  // how many back boards the player has broken in this turn
};

}  // namespace hazards
