#pragma once
// The first challenges, side by side. No way leads here at present but from their own battles.
#include "game/common/Carousel.h"
#include "game/common/MenuPage.h"

namespace menu {

class VSBox : public forms::View {
 public:
  explicit VSBox(int vsType);
  void onCreate() override;
  bool isLocked() const;  // this challenge has not been opened for the player yet
  void challengeVS();     // lets the box flash

 private:
  const int vsType_;  // the challenge's row in the texts
  const resources::Drawing drawing_, frame_;
  base::Ref<media::Bitmap> back_;
};

class FormVS : public common::MenuPage {
 public:
  // How many challenges there are, and the last one that can be played.
  static constexpr int kModes = 8, VS_MODE_OPEN_LIMIT = 1;
  FormVS();
  void onCreate() override;

 private:
  void addButtons();
  void addVersusButton();
  void showDescription();
  bool mayPlay();  // when he may not, the player is told why
  void enterChallengeVs();

  const resources::Drawing drawing_, frame_;
  std::vector<base::Ref<VSBox>> boxes_;
  base::Ref<common::Carousel> carousel_;
  base::Ref<platform::TextField> description_;
};

}  // namespace menu
