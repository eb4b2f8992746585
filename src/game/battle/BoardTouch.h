#pragma once
// The finger on the board: a press selects a gem, a drag or a tap on its neighbour asks for the swap. Whether it may be
// is the board's to say; a refusal costs nothing. Of several fingers the one that came down last counts.
#include "game/battle/BoardView.h"

namespace battle {

class BoardTouch : public forms::View {
 public:
  explicit BoardTouch(board::GemMapData& board, BoardView& view) : board_(board), view_(view) {}
  void onCreate() override;

  // The next tap picks a cell instead, any that is on the board; none: back to swaps.
  void pickCell(std::function<void(board::Cell)> picked) {
    picked_ = std::move(picked);
    forget();
  }
  void forget();  // drops the selection

 private:
  void touch(const platform::TouchEvent& event);
  void print();  // writes the board to the log, for testers
  bool isGemClickValid(board::Cell cell) const;
  void press(base::Point at);
  void drag(base::Point at);
  void tap(board::ModelGem* gem);
  void swap(board::ModelGem* from, board::ModelGem* to);

  board::GemMapData& board_;
  BoardView& view_;
  base::Ref<board::ModelGem> selected_;
  platform::FingerId finger_ = 0;     // the finger that came down last
  std::optional<board::Cell> begun_;  // where the present press began; none once it has moved a gem
  base::Point begunAt_;
  std::function<void(board::Cell)> picked_;
};

}  // namespace battle
