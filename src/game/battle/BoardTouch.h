#pragma once
// Handles touches on the board while the battle takes moves. A tap selects a gem; dragging the gem, or tapping a
// neighbor of it, asks the board to swap them. The board decides whether they may be swapped, and a refused swap costs
// no move. If several fingers are down, only the latest one counts. The second tap of a double tap selects nothing, but
// it can become a drag.
#include "game/battle/BoardView.h"
#include "rules/battle/Battle.h"

namespace battle {

class BoardTouch : public forms::View {
 public:
  BoardTouch(const Battle& battle, BoardView& view) : battle_(battle), board_(*battle.board), view_(view) {}
  void onCreate() override;

  // While `callback` is set, a tap calls it with the tapped cell instead of selecting a gem. An empty function lets the
  // player swap gems again.
  void pickCell(std::function<void(board::Cell)> callback) {
    callback_ = std::move(callback);
    press_.reset();
    view_.select(nullptr);
  }

 private:
  // A finger that came down on a gem, and hasn't swapped it yet.
  struct Press {
    platform::FingerId finger;
    board::Cell cell;
    base::Point position;
  };
  void handleTouch(const platform::TouchEvent& event);
  void logBoard();
  bool isGemClickValid(board::Cell cell) const;
  void press(const platform::Touch& touch);
  void drag(base::Point at);
  void tap(board::ModelGem* gem);
  bool swap(board::ModelGem* from, board::ModelGem* to);

  const Battle& battle_;
  board::GemMapData& board_;
  BoardView& view_;
  std::optional<Press> press_;
  std::function<void(board::Cell)> callback_;
};

}  // namespace battle
