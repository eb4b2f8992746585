#pragma once
// Animated parts of the title screen: the logo, which drops in and winks, and the tab with the QR code.
#include <functional>

#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"
#include "engine/resources/Drawing.h"

namespace accounts {

class GameLogo : public forms::View {
 public:
  GameLogo();
  // Loads the images of another logo if the settings have chosen one.
  static void initResource(const base::Life& life, std::function<void()> done);
  void onCreate() override;
  void tweenToAppear(std::function<void()> callback = {});

 private:
  struct OtherLogo;
  static const OtherLogo* otherLogo();  // the other logo that the settings have chosen; null: the game's usual one
  void randomEyeAction();
  void winkTheEye();
  void shakeFallingEye();

  resources::Drawing drawing_;
  base::Ref<media::Sprite> container_;
  base::Ref<media::Bitmap> eye_;
  base::Ref<media::Character_Animation> eyelid_;
};

class BarQRCode : public forms::View {
 public:
  void onCreate() override;

 private:
  void tweenBarOutOrIn();

  static constexpr double BAR_IN_LOC_X = 960, BAR_OUT_LOC_X = 823, BAR_LOC_Y = 220;
  base::Ref<media::Bitmap> bar_, arrow_;
  bool isBarOut_ = false;
};

}  // namespace accounts
