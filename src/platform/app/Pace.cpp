#include "platform/app/Pace.h"

#include <algorithm>

namespace platform {

double nextFrameTime(const LastFrame& last, double screen, double wanted) {
  // Motion is only even if every frame is shown for the same number of screen refreshes. This takes the largest number
  // that leaves at least 5/6 of the wanted frame rate. If 60 is wanted, common screens show 50 to 90 frames per second.
  constexpr double kMinShare = 5. / 6;
  if (screen <= 0) return last.due + 1000 / wanted;
  const double refreshTime = 1000 / screen;
  const int refreshes = std::max(1, int(screen / (wanted * kMinShare)));
  const double frameTime = refreshes * refreshTime;
  // The next frame begins slightly early, and presenting it then waits for the screen. If a driver doesn't wait, this
  // interval still limits the frame rate.
  if (refreshes == 1) return last.due + frameTime * 0.98;
  // If presenting hasn't waited for the screen, the time of its refreshes is unknown.
  if (last.presentTime < refreshTime / 8) return last.due + frameTime;
  // Otherwise `shown` is the time of a refresh. The next frame begins one refresh before it is to be shown.
  return std::max(last.shown + frameTime - refreshTime, last.due + frameTime - refreshTime / 4);
}

}  // namespace platform
