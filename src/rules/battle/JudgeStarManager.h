#pragma once
// The stars that the player can win in a battle: up to three, one after another. Each is on a gem for some turns, and
// the player wins it by clearing that gem in time. A star that was missed comes again on a random gem.
#include "rules/board/GemMapData.h"

namespace battle {

struct StarModel : base::Object {
  StarModel(board::ModelGem& gem, int rounds, int number) : gem(&gem), roundLimit(rounds), starNum(number) {}
  const base::Ref<board::ModelGem> gem;
  const int roundLimit, starNum;  // `starNum` is 1 to 3
  int curRound = 0;
  bool isCollected = false;  // the gem is being cleared, and `EVENT_JUDGE_STAR_ADD` has been sent
  int roundsLeft() const { return roundLimit - curRound; }
};

class JudgeStarManager {
 public:
  // Sent when a star has appeared on a gem, when that gem is being cleared, and when the star is gone: won or expired.
  static constexpr core::Event<StarModel&> EVENT_JUDGE_STAR_PLACED{"event_judge_star_placed"},
      EVENT_JUDGE_STAR_ADD{"event_judge_star_add"}, EVENT_JUDGE_STAR_OVER{"event_judge_star_over"};
  // The number of turns between two stars, and the number of moves that the player gets for winning a star.
  static constexpr int STAR_ROUND_INTERVAL = 2, kMovesPerStar = 2;

  JudgeStarManager(arena::Arena& arena, board::GemMapData& board) : arena_(arena), board_(board) {}

  void onMatchesFound();
  void onTurnEnded();
  void placeStarOn(board::Cell cell);  // for lessons: does nothing if a star is on the board
  int completeCount() const { return won_ + (star_ && star_->gem->isRemoving); }
  const StarModel* star() const { return star_.get(); }  // the one on the board now; null: none

 private:
  void update();
  void placeStar();
  void place(board::ModelGem& gem);

  arena::Arena& arena_;
  board::GemMapData& board_;
  base::Ref<StarModel> star_;
  int won_ = 0, currentRound_ = 0, roundInterval_ = 0;
};

}  // namespace battle
