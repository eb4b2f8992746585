#pragma once
// How often a picture is shown.

namespace platform {

struct LastPicture {
  double due, shown;  // ms: when it was to begin, and when presenting it had ended
  double held;        // for how long presenting held the game up
};

// When the next one begins, in ms; never before the last one is shown. `screen` is how many pictures a second it shows,
// 0 while presenting doesn't wait for it; `wanted` is how many the game would like.
double nextPicture(const LastPicture& last, double screen, double wanted);

}  // namespace platform
