#pragma once
// A word of praise, or of warning, that pops up and disappears.
#include "game/effects/Effects.h"

namespace effects {

// Kinds 0 to 3 are words of praise, which grow and fade. The others are warnings, which shake and fade.
void showAmazingCombos(
    const base::Life& life, const base::Ref<platform::Container>& into, int kind, base::Point at, Done ended = {},
    double scale = 1);

}  // namespace effects
