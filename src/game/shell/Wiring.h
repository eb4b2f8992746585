#pragma once

namespace shell {

// Hands to lower floors what they need of higher ones. The one place where that happens.
void wire();
// Ends what outlives any one screen: questions, covers, timers, sounds, shared pictures, fonts.
void unwire();

}  // namespace shell
