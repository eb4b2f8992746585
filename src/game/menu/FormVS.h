#pragma once
// The first challenges, side by side. No way leads here at present but from their own battles.
#include "game/common/Carousel.h"
#include "game/common/MenuPage.h"

namespace menu {

class VSBox : public forms::View {
 public:
  explicit VSBox(int vsType);
  void onCreate() override;
  bool isLocked() const;  // never opened for this player
  void challengeVS();     // flashes

 private:
  const int vsType_;  // its row in the texts
  const resources::Drawing drawing_, frame_;
  base::Ref<media::Bitmap> back_;
};

class FormVS : public common::MenuPage {
 public:
  static constexpr int kModes = 8, VS_MODE_OPEN_LIMIT = 1;  // the last that can be played
  FormVS();
  void onCreate() override;

 private:
  void addButtons();
  void addVersusButton();
  void showDescription();
  bool mayPlay();  // else the player is told why not
  void enterChallengeVs();

  const resources::Drawing drawing_, frame_;
  std::vector<base::Ref<VSBox>> boxes_;
  base::Ref<common::Carousel> carousel_;
  base::Ref<platform::TextField> description_;
};

}  // namespace menu
