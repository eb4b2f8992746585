#pragma once
// What research is worth, in figures that players can compare: a unit's strength, the flower's health, a magic's blow.
#include <functional>
#include <string>

#include "base/Scope.h"

namespace research {

// What a line gives at a level as it is stored (-1: none) and at the next one, "+50% > +100%"; at the top level only
// what it gives. Answers once, with "" for a line that can't be read.
void describeGain(
    const base::Life& life, int tech, int level, bool isTop, const std::function<void(const std::string&)>& callback);

}  // namespace research
