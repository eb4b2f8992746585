#pragma once
// The root of the game's display. It creates the layers, loads the files that the title screen needs, and pauses
// everything while the game is in the background.
#include "game/scenes/Scenes.h"

namespace shell {

class Game : public forms::View {
 public:
  void onCreate() override;

  static const base::Life& life();  // for callbacks that outlive a screen, but end with the game
  static bool isReady();            // whether the title screen is built

  static void initPlayer(const scenes::Profile& request);  // opens the profile, then the menu

 private:
  void onDisposed() override;
  void load();
  void initView();
  void applyVolumes();
  void deactivate();
  void activate();

  bool ready_ = false;
};

}  // namespace shell
