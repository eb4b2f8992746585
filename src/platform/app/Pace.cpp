#include "platform/app/Pace.h"

#include <algorithm>

namespace platform {

double nextPicture(const LastPicture& last, double screen, double wanted) {
  // A picture stands for whole beats of the screen, so that all that moves does so evenly: as many as leave five sixths
  // of the pictures that are wanted. 60 become 50 to 90 a second on all usual screens.
  constexpr double kEnough = 5. / 6;
  if (screen <= 0) return last.due + 1000 / wanted;
  const double beat = 1000 / screen;
  const int beats = std::max(1, int(screen / (wanted * kEnough)));
  const double whole = beats * beat;
  // Asked a little too often, presenting waits for the screen, which so sets the pace. Where it never waits, this does.
  if (beats == 1) return last.due + whole * 0.98;
  // Presenting ends on a beat if it has waited for one. Others are let go by.
  if (last.held < beat / 8) return last.due + whole;
  return std::max(last.shown + whole - beat, last.due + whole - beat / 4);
}

}  // namespace platform
