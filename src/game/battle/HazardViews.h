#pragma once
// What lies under gems and what sits on them: back boards with their rounds, demons and mirages with theirs.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "rules/battle/JudgeStarManager.h"
#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"

namespace battleview {

// A small number in the corner of a cell.
class RoundsView : public platform::Container {
 public:
  void show(int rounds);

 private:
  int shown_ = -1;
};

class ModelBackBoardView : public forms::View {
 public:
  // Fragments fly above everything else.
  ModelBackBoardView(base::Ref<hazards::ModelBackBoard> board, base::Ref<platform::Container> above)
      : board_(std::move(board)), above_(std::move(above)) {}
  void onCreate() override;

 private:
  void hear(hazards::ModelBackBoard::News news);
  void showState();
  void throwFragments();

  base::Ref<hazards::ModelBackBoard> board_;
  base::Ref<platform::Container> above_;
  base::Ref<media::Bitmap> picture_;
  base::Ref<RoundsView> rounds_;
  int lastHp_ = 0;
};

// The bottle on a gem, with the rounds in which it can still be won.
class StarModelGemView : public forms::View {
 public:
  explicit StarModelGemView(base::Ref<battle::StarModel> star) : star_(std::move(star)) {}
  void onCreate() override;

 private:
  void follow();
  base::Ref<battle::StarModel> star_;
  base::Ref<RoundsView> rounds_;
  int shown_ = -1;
};

}  // namespace battleview
