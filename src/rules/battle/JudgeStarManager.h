#pragma once
// Three stars can be won on the board, one after another: each sits on a gem for some turns and is won when that gem
// goes.
#include "rules/board/GemMapData.h"

namespace battle {

struct StarModel : base::Object {
  StarModel(board::ModelGem& gem, int rounds, int number) : gem(&gem), roundLimit(rounds), starNum(number) {}
  const base::Ref<board::ModelGem> gem;
  const int roundLimit, starNum;  // 1 to 3
  int curRound = 0;
  bool isStarViewed = false;  // its gem was seen going
  int roundsLeft() const { return roundLimit - curRound; }
};

class JudgeStarManager {
 public:
  // Each with the StarModel: it sits on its gem; its gem is going; its turns are over.
  static constexpr core::Event<StarModel&> EVENT_JUDGE_STAR_PLACED{"event_judge_star_placed"},
      EVENT_JUDGE_STAR_ADD{"event_judge_star_add"}, EVENT_JUDGE_STAR_OVER{"event_judge_star_over"};
  // Turns between two stars, and the moves that a star brings.
  static constexpr int STAR_ROUND_INTERVAL = 2, kMoves = 2;

  JudgeStarManager(arena::Arena& arena, board::GemMapData& board) : arena_(arena), board_(board) {}

  void onMatchesFound();
  void onTurnEnded();
  int completeCount() const { return won_ + (star_ && star_->gem->isRemoving); }
  const StarModel* star() const { return star_.get(); }  // on the board now

 private:
  void update();
  void place();

  arena::Arena& arena_;
  board::GemMapData& board_;
  base::Ref<StarModel> star_;
  int won_ = 0, currentRound_ = 0, roundInterval_ = 0;
};

}  // namespace battle
