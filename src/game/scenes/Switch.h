#pragma once
// One change of scene, described. It always runs in this order, and one asked for during another is kept and done next,
// behind the same curtain where that is still closed.
#include "game/scenes/Scenes.h"

namespace scenes {

struct Switch {
  enum Place { ToTitle, ToMenu, ToBattle };
  Place place;
  Then then = {};

  int picture = 0;     // of the curtain
  double delay = 100;  // ms that it is closed before the old scene goes
  Done clear = {};     // what goes with the old scene

  std::function<void(const base::Life& life, Done done)> load = {};
  std::function<base::Ref<Scene>(Done built)> make;

  double stay = 400;  // ms between a scene's being built and being seen
  bool opens = true;  // else on `uncover`
};

Switch toTitle(Then then = {});  // the description alone, for who adds to it
void run(Switch next);
void place(const base::Ref<Scene>& scene);  // on the base layer
Switch::Place heading();                    // where the player is, once all that was asked for has been done
bool isSwitching();

}  // namespace scenes
