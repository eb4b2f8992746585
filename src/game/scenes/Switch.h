#pragma once
// One change of scene, described. It always runs in this order, and one asked for during another is kept and done next,
// behind the same curtain where that is still closed.
#include "game/scenes/Scenes.h"

namespace scenes {

struct Switch {
  enum Place { ToTitle, ToMenu, ToBattle };
  Place place;
  Then then = {};

  int picture = 0;     // the picture on the curtain
  double delay = 100;  // the curtain has been closed for so many ms when the old scene goes
  Done clear = {};     // clears what belongs to the old scene

  std::function<void(const base::Life& life, Done done)> load = {};
  std::function<base::Ref<Scene>(Done built)> make;

  double stay = 400;  // ms between a scene's being built and being seen
  bool opens = true;  // the curtain opens by itself, otherwise when `uncover` is called
};

Switch toTitle(Then then = {});  // only describes the switch, so that the caller can add to it
void run(Switch next);
void place(const base::Ref<Scene>& scene);  // puts the scene on the base layer
Switch::Place heading();                    // where the player will be once all switches that were asked for are done
bool isSwitching();

}  // namespace scenes
