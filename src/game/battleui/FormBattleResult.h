#pragma once
// The result of a battle in the campaign: stars and gold after a win, advice after a defeat, and buttons for the next
// step.
#include "engine/forms/Single.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/battle/Battle.h"

namespace battleui {

enum class Exit { Levels, Again, Research, Shop, PlayOn };

class FormBattleResult : public forms::Single<FormBattleResult> {
 public:
  using Leave = std::function<void(Exit exit)>;
  static void show(base::Ref<battle::Battle> battle, Leave leave);

  FormBattleResult(base::Ref<battle::Battle> battle, Leave leave);

 private:
  void build() override;
  void back() override { leave(Exit::Levels); }
  void onDisposed() override;
  void buildWin();
  void buildLoss();
  void buildStars();
  void dropStar(int number, const base::Ref<media::Bitmap>& bottle, double delay);
  base::Ref<platform::DisplayObject> addFigure(const char* picture);
  void sway(const base::Ref<platform::DisplayObject>& target, double seconds, platform::Tween::EndValue end);
  void addCheeringFigures(int stars);
  void countGold();
  base::Ref<platform::Container> addButton(const char* picture, Exit exit);
  void leave(Exit exit);

  const base::Ref<battle::Battle> battle_;
  const Leave leave_;
  const bool isWin_;
  resources::ScreenAtlas& art_;
  resources::Drawing drawing_;
  base::Ref<platform::TextField> award_;
  double firstStarMs_ = 0;  // from the opening of the form until the first star falls
  double shownGold_ = 0;
};

// Closes the banner at the start, the offer to play on and the result of a campaign battle, even if they are still
// loading.
void closeBattleForms();

}  // namespace battleui
