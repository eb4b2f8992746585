#pragma once
// The page of the old challenges, which are shown side by side. Players can't reach it today: it opens only after one
// of these challenges, and they can be started only here.
#include "engine/forms/LoadingAction.h"
#include "game/common/Carousel.h"
#include "game/common/MenuPage.h"

namespace menu {

class VSBox : public forms::View {
 public:
  explicit VSBox(int vsType);
  void onCreate() override;
  bool isLocked() const;  // whether the player hasn't unlocked this challenge yet
  void challengeVS();     // makes the box flash

 private:
  const int vsType_;  // index of the challenge in `Text::VS_MODE_INFO_DETAILS`
  const resources::Drawing drawing_, researchDrawing_;
  base::Ref<media::Bitmap> back_;
};

class FormVS : public common::MenuPage {
 public:
  // The number of challenges, and the index of the last one that can be played.
  static constexpr int kModes = 8, VS_MODE_OPEN_LIMIT = 1;
  FormVS();
  void onCreate() override;

 private:
  void build();
  void addButtons();
  void addVersusButton();
  void showDescription();
  bool checkPlayable();  // whether the chosen challenge can be played; if not, a message says why
  void enterChallengeVs();

  const resources::Drawing drawing_, researchDrawing_;
  forms::LoadingAction loading_;
  std::vector<base::Ref<VSBox>> boxes_;
  base::Ref<common::Carousel> carousel_;
  base::Ref<platform::TextField> description_;
};

}  // namespace menu
