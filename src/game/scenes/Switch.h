#pragma once
// A change from one scene to the next. `run` performs it in these steps:
// 1. It calls `then.first`, and closes the curtain.
// 2. It removes the old scene, then calls `clear`, `then.covered` and `then.behind`.
// 3. It calls `load`, then `make`, and when the new scene is ready, `then.built`.
// 4. It opens the curtain, and calls `then.shown`.
// A change that is requested meanwhile begins after step 3, behind the same curtain, or else after step 4.
#include "game/scenes/Scenes.h"

namespace scenes {

struct Switch {
  enum Place { ToTitle, ToMenu, ToBattle };
  Place place;
  Then then = {};

  int picture = 0;     // the picture on the curtain
  double delay = 100;  // ms from the closing of the curtain to the removal of the old scene
  Done clear = {};     // clears data that only the old scene needed

  std::function<void(const base::Life& life, Done done)> load = {};
  std::function<base::Ref<Scene>(Done built)> make;

  double stay = 400;  // ms for which the curtain stays closed after the new scene is ready
  bool opens = true;  // whether the curtain opens by itself; otherwise `uncover` has to be called
};

Switch toTitle(Then then = {});  // returns the change to the title screen, for `run`
void run(Switch next);
void place(const base::Ref<Scene>& scene);  // puts the scene on the base layer
Switch::Place heading();                    // the scene that is shown once all requested changes are done
bool isSwitching();

}  // namespace scenes
