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

  // Loads the profile and leaves the title screen for a page of the menu. `covered` is called once the curtain has
  // closed.
  static void initPlayer(int difficultyMode, const std::string& accountName, int page, scenes::Done covered);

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
