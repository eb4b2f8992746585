#include "platform/app/Pace.h"

#include <algorithm>

namespace platform {

double nextPicture(const LastPicture& last, double screen, double wanted) {
  // Motion is only even if every frame is shown for the same number of screen refreshes. This takes the largest number
  // that leaves at least 5/6 of the wanted frame rate: instead of 60, common screens show 50 to 90 frames per second.
  constexpr double kEnough = 5. / 6;
  if (screen <= 0) return last.due + 1000 / wanted;
  const double beat = 1000 / screen;
  const int beats = std::max(1, int(screen / (wanted * kEnough)));
  const double whole = beats * beat;
  // The next frame begins slightly early, and presenting it then waits for the screen. If a driver doesn't wait, this
  // interval still limits the frame rate.
  if (beats == 1) return last.due + whole * 0.98;
  // If presenting hasn't waited for the screen, the time of its refreshes is unknown.
  if (last.held < beat / 8) return last.due + whole;
  // Otherwise `shown` is the time of a refresh. The next frame begins one refresh before it is to be shown.
  return std::max(last.shown + whole - beat, last.due + whole - beat / 4);
}

}  // namespace platform
