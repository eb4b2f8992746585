#pragma once
// The root of everything shown: the five layers, the loads that the title screen waits for, and the switches between
// scenes.
#include <functional>

#include "engine/forms/View.h"

namespace shell {

class Game : public forms::View {
 public:
  void onCreate() override;

  static Game* instance();
  static const base::Life& life();  // of what outlives a screen, but not the game
  static bool isInited();           // the title screen is built

  inline static int CACHE_LOGIN_TYPE = 0;  // the save box's page to come back to
  void gotoFormLogin(bool showDirectly, std::function<void()> built, int page);

  // Loads the profile and leaves the title screen for a page of the menu; `covered` once the curtain has closed.
  void initPlayer(int difficultyMode, const std::string& accountName, int page, std::function<void()> covered);
  void exitGameView();  // back to the title screen

  // Scenes that exist hand themselves in. A switch to one that does not answers with a message, and nothing changes.
  struct Scenes {
    std::function<void(int page, std::function<void()> built)> menu;
  };
  static Scenes& scenes();

 private:
  void ended() override;
  void load();
  void initView();
  void gotoHudMenuMain(int page, std::function<void()> covered);
  void applyVolumes();
  void deactivate();
  void activate();

  bool inited_ = false;
};

}  // namespace shell
