#pragma once
// A change from one scene to the next. `run` performs it in these steps:
// 1. It calls `callbacks.first`, and closes the curtain.
// 2. It removes the old scene, then calls `clear`, `callbacks.covered` and `callbacks.beforeLoading`.
// 3. It calls `load`, then `make`, and when the new scene is ready, `callbacks.built`.
// 4. It opens the curtain, and calls `callbacks.shown`.
// If another change is requested before step 4, it begins after step 3, behind the same curtain. If it is requested
// during step 4, it begins after that.
#include "game/scenes/Scenes.h"

namespace scenes {

struct Switch {
  enum Destination { ToTitle, ToMenu, ToBattle };
  Destination destination;
  SwitchCallbacks callbacks = {};

  int picture = 0;     // which of its two images the curtain shows: 0 or 1
  double delay = 100;  // ms from the closing of the curtain to the removal of the old scene
  Done clear = {};     // clears what must not outlive the old scene, such as the profile

  std::function<void(const base::Life& life, Done done)> load = {};
  std::function<base::Ref<Scene>(Done built)> make;

  double openDelay = 400;    // ms for which the curtain stays closed after the new scene is ready
  bool opensCurtain = true;  // whether the curtain opens by itself; otherwise `openCurtain` has to be called
};

Switch toTitle(SwitchCallbacks callbacks = {});  // returns the change to the title screen, for `run`
void run(Switch next);
void addScene(const base::Ref<Scene>& scene);  // puts the scene on the base layer
Switch::Destination destination();             // the scene that is shown once all requested changes are done
bool isSwitching();

}  // namespace scenes
