#pragma once
// What lies under gems and what sits on them: back boards with their rounds, demons and mirages with theirs.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "platform/display/TextField.h"
#include "rules/battle/JudgeStarManager.h"
#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"

namespace battle {

// The number of rounds that a hazard has left.
class RoundsView : public platform::TextField {
 public:
  // Where the number stands, counted from the cell's middle: beside its lock and under a bottle.
  static constexpr base::Point kPlace{-1, 24};
  explicit RoundsView(double size = 40);
  void show(int rounds);
};

class ModelBackBoardView : public forms::View {
 public:
  // Its rounds stand above the gems, and fragments fly above the lane.
  ModelBackBoardView(
      base::Ref<hazards::ModelBackBoard> board, base::Ref<platform::Container> marks,
      base::Ref<platform::Container> above)
      : board_(std::move(board)), marks_(std::move(marks)), above_(std::move(above)) {}
  void onCreate() override;

 private:
  void handle(hazards::ModelBackBoard::Event event);
  void showState();
  void throwFragments(int kind);
  void ended() override;

  base::Ref<hazards::ModelBackBoard> board_;
  base::Ref<platform::Container> marks_, above_;
  base::Ref<media::Bitmap> picture_;
  base::Ref<RoundsView> rounds_;
};

// The bottle on a gem, with the rounds in which it can still be won.
class StarModelGemView : public forms::View {
 public:
  explicit StarModelGemView(base::Ref<StarModel> star) : star_(std::move(star)) {}
  void onCreate() override;

 private:
  void follow();
  void warn();
  base::Ref<StarModel> star_;
  base::Ref<RoundsView> rounds_;
  base::Ref<platform::DisplayObject> alarm_;
  int shown_ = -1;
};

}  // namespace battle
