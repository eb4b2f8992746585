#pragma once
// Handles touches on the board. A tap selects a gem; dragging the gem, or tapping a neighbor of it, asks the board to
// swap them. The board decides whether they may be swapped, and a refused swap costs no move. If several fingers are
// down, only the latest one counts. A finger that takes a sun can go on to drag the gem below it, and doesn't disturb
// the other fingers. The second tap of a double tap does nothing, but it can become a drag.
#include "game/battle/BoardView.h"

namespace battle {

class BoardTouch : public forms::View {
 public:
  explicit BoardTouch(board::GemMapData& board, BoardView& view) : board_(board), view_(view) {}
  void onCreate() override;

  // While `callback` is set, a tap calls it with the tapped cell instead of selecting a gem. An empty function lets the
  // player swap gems again.
  void pickCell(std::function<void(board::Cell)> callback) {
    callback_ = std::move(callback);
    noted_ = {};
    clearSelection();
  }
  void clearSelection();
  // While `waits` is true, because gems are about to change, the player's next swap is only noted. It is made
  // afterwards.
  void setWaiting(bool waits);

 private:
  void handleTouch(const platform::TouchEvent& event);
  void logBoard();
  bool isGemClickValid(board::Cell cell) const;
  // A finger that came down on a gem, and hasn't swapped it yet.
  struct Press {
    platform::FingerId finger;
    board::Cell cell;
    base::Point position;
    double dragDistance;                       // how far the finger has to move before it drags the gem
    base::Ref<board::ModelGem> neighbor = {};  // swapped with the selected gem if the finger is lifted without a drag
  };
  void press(const platform::Touch& touch);
  void pressOnSun(const platform::Touch& touch);
  void drag(std::optional<Press>& press, base::Point at);
  void lift();
  void tap(board::ModelGem* gem);
  void doubt(board::ModelGem* gem);
  bool makesMove(const board::ModelGem* from, const board::ModelGem* to) const;
  void swap(board::ModelGem* from, board::ModelGem* to);

  board::GemMapData& board_;
  BoardView& view_;
  base::Ref<board::ModelGem> selected_;
  std::optional<Press> press_, pressOnSun_;
  bool hasActed_ = false;  // the last tap has selected or swapped a gem, or taken a sun, so a second tap is ignored
  // The gem under the second tap of a double tap, or under a sun that was tapped. It only counts as selected if the
  // next tap follows soon and makes a move with it: then a quick player has begun a swap there.
  base::Ref<board::ModelGem> doubted_;
  double doubtedAt_ = 0;
  std::pair<base::Ref<board::ModelGem>, base::Ref<board::ModelGem>> noted_;  // the swap that waits
  bool waits_ = false;
  std::function<void(board::Cell)> callback_;
};

}  // namespace battle
