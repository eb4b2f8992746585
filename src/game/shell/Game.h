#pragma once
// The root of everything shown: the five layers, the loads that the title screen waits for, the game's life in the
// background.
#include "game/scenes/Scenes.h"

namespace shell {

class Game : public forms::View {
 public:
  void onCreate() override;

  static const base::Life& life();  // the life of what outlives a screen, but not the game
  static bool isReady();            // the title screen is built

  static void initPlayer(const scenes::Profile& request);  // loads it, and leaves the title screen for the menu

 private:
  void ended() override;
  void load();
  void initView();
  void applyVolumes();
  void deactivate();
  void activate();

  bool ready_ = false;
};

}  // namespace shell
