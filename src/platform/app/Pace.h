#pragma once
// Decides when the next frame begins.

namespace platform {

struct LastPicture {
  double due, shown;  // time in ms at which the frame should have begun, and at which it was presented
  double held;        // how long presenting it took, in ms
};

// Returns the time in ms at which the next frame should begin. `screen`: refreshes of the screen per second, or 0
// without vertical synchronization. `wanted`: the frame rate that the game has set.
double nextPicture(const LastPicture& last, double screen, double wanted);

}  // namespace platform
