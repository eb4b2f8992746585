#pragma once
// Connects the modules of the game with each other. This must happen before the first screen opens.

namespace shell {

// Lower modules can't include higher ones. Where they need one nevertheless, they call a function that is set here.
void wire();

}  // namespace shell
