#pragma once
// Describes the effects of research by numbers that players can compare, such as the strength of a unit, the health of
// the player's base, or the damage of a magic.
#include <functional>
#include <string>

#include "base/Scope.h"

namespace research {

// Calls `callback` once, with the effect of a research line at this level and at the next one: "+50% → +100%". If
// `isTop` is set, there is no next level, and the text is just "+50%". It is empty if the line isn't loaded. `level`
// counts from 0; -1: not researched.
void describeGain(
    const base::Life& life, int tech, int level, bool isTop, const std::function<void(const std::string&)>& callback);

}  // namespace research
