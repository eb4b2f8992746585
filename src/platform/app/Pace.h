#pragma once
// Decides when the next frame begins.

namespace platform {

struct LastFrame {
  double due, shown;   // time in ms at which the frame should have begun, and at which it was presented
  double presentTime;  // how long presenting it took, in ms
};

// Returns the time in ms at which the next frame should begin. `screen`: refreshes of the screen per second, or 0
// without vertical synchronization. `wanted`: the frame rate that the game has set.
double nextFrameTime(const LastFrame& last, double screen, double wanted);

}  // namespace platform
