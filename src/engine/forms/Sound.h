#pragma once
// Lets screens play a sound effect in one line.
#include "engine/media/SoundManager.h"

namespace forms {

// Plays a sound effect by its name, such as "bgs_coin". If it has just been played, it is skipped, and the function
// returns false. `urgent` effects are always played.
inline bool playSound(const std::string& name, bool urgent = false) {
  return media::SoundManager::getInstance().playBGSCached(name, urgent);
}

}  // namespace forms
