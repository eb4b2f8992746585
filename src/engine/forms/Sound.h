#pragma once
#include "engine/media/SoundManager.h"

namespace forms {

// An effect by name, as "bgs_coin". False: it came too soon after the last one, unless it is `urgent`.
inline bool sound(const std::string& name, bool urgent = false) {
  return media::SoundManager::getInstance().playBGSCached(name, urgent);
}

}  // namespace forms
