#pragma once

namespace shell {

// Everything from the open window on: the game builds itself while the main loop runs.
void start();

}  // namespace shell
