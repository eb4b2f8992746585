#pragma once
// A word of praise, or of alarm, that pops up and goes.
#include "game/effects/Effects.h"

namespace effects {

// Kinds 0 to 3 pop and fade, the others shake, and fade.
void showAmazingCombos(
    const base::Life& life, const base::Ref<platform::Container>& into, int kind, base::Point at, Done ended = {},
    double scale = 1);

}  // namespace effects
