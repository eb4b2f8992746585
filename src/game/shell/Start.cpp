/*
 * Forwards to `Entry::start`, so callers don't need the header of `Entry`.
 */
#include "game/shell/Start.h"

#include "game/shell/Entry.h"

namespace shell {

void start() { Entry::start(); }

}  // namespace shell
