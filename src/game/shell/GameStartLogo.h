#pragma once
// The splash: the developer's logo covers the screen while the game loads. It fades once four conditions are met: it
// was shown long enough, the display is created, the title screen is built, and the menu's images are loaded.
#include <string>

#include "engine/forms/View.h"
#include "platform/display/TimelineMovie.h"

namespace shell {

class GameStartLogo : public forms::View {
 public:
  explicit GameStartLogo(base::Ref<platform::TimelineMovie> loading) : loading_(std::move(loading)) {}
  void onCreate() override;
  static bool isShown();  // whether it hides the title screen
  void conditionMet(const std::string& name);

 private:
  static constexpr double kLogoFrameRate = 12;  // frames per second
  void layOut();
  void fade();
  void showTitle();
  void onDisposed() override;

  base::Ref<platform::DisplayObject> backdrop_, picture_;
  base::Ref<platform::TimelineMovie> loading_;  // the loading animation, which continues at the lower edge
  double normalFrameRate_ = 60;
  int conditionsLeft_ = 4;
};

}  // namespace shell
