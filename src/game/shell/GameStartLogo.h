#pragma once
// The maker's logo over everything until the game is ready: it has stayed long enough, the display's root stands, the
// title screen is built below, and what the first menu needs is loaded. Whichever comes last starts the fade.
#include <string>

#include "engine/forms/View.h"
#include "platform/display/NativeMovie.h"

namespace shell {

class GameStartLogo : public forms::View {
 public:
  explicit GameStartLogo(base::Ref<platform::NativeMovie> loading) : loading_(std::move(loading)) {}
  void onCreate() override;
  static bool isShown();
  void conditionMet(const std::string& name);

 private:
  static constexpr double kLogoRate = 12;  // frames a second
  void place();
  void fade();
  void ended() override;

  base::Ref<platform::DisplayObject> backdrop_, picture_;
  base::Ref<platform::NativeMovie> loading_;  // the loading animation, which goes on at the lower edge
  double usualRate_ = 60;
  int open_ = 4;
};

}  // namespace shell
