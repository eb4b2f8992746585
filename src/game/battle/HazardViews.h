#pragma once
// Views of back boards, which are drawn under the gems, and of stars, which are drawn on them. If the player has only a
// certain number of turns for one of them, it shows how many are left.
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "platform/display/TextField.h"
#include "rules/battle/JudgeStarManager.h"
#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"

namespace battle {

// Shows how many turns something has left, such as a back board or a star.
class RoundsView : public platform::TextField {
 public:
  // Offset from the middle of the cell. It places the number next to a padlock, and below a star's bottle.
  static constexpr base::Point kOffset{-1, 24};
  explicit RoundsView(double size = 40);
  void show(int rounds);
};

class ModelBackBoardView : public forms::View {
 public:
  // The number of turns is shown in the layer `turnNumbers`, above the gems. Fragments fly in the layer `above`.
  ModelBackBoardView(
      base::Ref<hazards::ModelBackBoard> board, base::Ref<platform::Container> turnNumbers,
      base::Ref<platform::Container> above)
      : board_(std::move(board)), turnNumbers_(std::move(turnNumbers)), above_(std::move(above)) {}
  void onCreate() override;

 private:
  void handle(hazards::ModelBackBoard::Event event);
  void showState();
  void throwFragments(int hitsLeft);
  void onDisposed() override;

  base::Ref<hazards::ModelBackBoard> board_;
  base::Ref<platform::Container> turnNumbers_, above_;
  base::Ref<media::Bitmap> picture_;
  base::Ref<RoundsView> rounds_;
};

// A star that can be won on the board: a bottle on a gem, with the number of turns that are left to win it.
class StarModelGemView : public forms::View {
 public:
  explicit StarModelGemView(base::Ref<StarModel> star) : star_(std::move(star)) {}
  void onCreate() override;

 private:
  void update();
  void warn();
  void drop();
  base::Ref<StarModel> star_;
  base::Ref<RoundsView> rounds_;
  base::Ref<platform::DisplayObject> warningSign_;
  int shownRounds_ = -1;
};

}  // namespace battle
