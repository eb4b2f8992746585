#pragma once
// Back boards lie under the gems: sofas and steam fall a row each turn and do harm at the bottom, the others count
// down and then take the gem above them. Blasts break them.
#include <array>

#include "base/Handler.h"
#include "rules/hazards/Hazard.h"

namespace hazards {

using arena::Cell;

class ModelBackBoard : public base::Object {
 public:
  enum Type { BACKBOARD_SOFA, BACKBOARD_GOLD_PLATE, BACKBOARD_WARDROBE, BACKBOARD_STEAM, BACKBOARD_NIGHTCAP };
  enum class Event {
    Hit,     // hp() is one less: it throws fragments and shows the next picture
    Counts,  // rounds() is one less
    Shakes,
    Falls,  // to its new cell, within kFall
    Gone,   // nothing more is told
  };
  static constexpr int kFall = 230;  // ms of the battle
  mutable base::Signal<Event> events;

  ModelBackBoard(int type, Cell cell, int hp, int rounds, Outcome outcome)
      : type(type), outcome(std::move(outcome)), cell_(cell), hp_(hp), rounds_(rounds) {}

  const int type;
  const Outcome outcome;
  Cell cell() const { return cell_; }
  base::Point position() const { return board::GemCoord::getStandLocFromCoord(cell_); }
  int hp() const { return hp_; }
  int rounds() const { return rounds_; }
  int resIndex() const { return type * 10000 + std::max(hp_ - 1, 0); }  // names its picture

  static bool isType(int type) { return type >= 0 && type <= BACKBOARD_NIGHTCAP; }
  bool canMove() const { return type == BACKBOARD_SOFA || type == BACKBOARD_STEAM; }
  bool locks() const { return type == BACKBOARD_WARDROBE || type == BACKBOARD_NIGHTCAP; }
  bool callsHelp() const { return !canMove(); }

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
  // Refused outside the board, where one lies already, and for a falling kind in the bottom row.
  bool makeBackBoardDirectly(Cell cell, int type, int hp, int rounds, Outcome outcome);
  void strike(std::span<const Cell> range);  // a cell that is named twice is hit twice
  bool isLocked(Cell cell) const;
  void refreshMarks();  // on the gems above

  void onCellsHit(std::span<const Cell> cells) override { strike(cells); }
  bool isCellLocked(Cell cell) const override { return isLocked(cell); }
  void onTurnEnded() override;
  void onBoardShuffled() override { refreshMarks(); }

  const std::vector<base::Ref<ModelBackBoard>>& boards() const { return boards_; }

 private:
  using Board = base::Ref<ModelBackBoard>;
  ModelBackBoard* at(Cell cell) const;
  void breakUp(Board board);
  bool stepEnds(ModelBackBoard& board);
  void fall(ModelBackBoard& board);
  void leave(const Board& board);
  void harm();
  void eat(const std::vector<Board>& ended);

  std::vector<Board> boards_;
  int onRoundRemoveCount_ = 0;
};

}  // namespace hazards
