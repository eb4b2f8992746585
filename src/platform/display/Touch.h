#pragma once
// Describes to displayed objects what the fingers and the mouse are doing.
#include <cstdint>
#include <optional>
#include <vector>

#include "base/Geometry.h"
#include "base/Object.h"

namespace platform {

class DisplayObject;

enum class TouchPhase { Began, Moved, Ended, Stationary, Hover };

using FingerId = std::int64_t;  // 64 bits, since some systems use pointers as ids; 0 is the mouse
enum class Finger { Down, Move, Up };
constexpr double kTapDistance = 15;  // a finger that has moved farther, in stage units, doesn't tap

struct Touch {
  FingerId id = 0;
  TouchPhase phase = TouchPhase::Hover;
  base::Ref<DisplayObject> target;
  base::Point position, previous;  // stage units
  base::Point movement;            // since the previous event of this touch
  bool cancelled = false;          // it was interrupted, for example by turning input off, and isn't a tap
  bool isSecondTap = false;        // it began just after another touch, and in the place where that one had ended
  bool isForgotten = false;        // only for `Touches::forget`
};

// Sent when touches change. `touches` contains each current touch once, the oldest first, including those that have
// just ended.
struct TouchEvent {
  std::vector<Touch> touches;
  DisplayObject* currentTarget = nullptr;  // the object whose listener is called

  // The first touch on `object` or one of its descendants; optionally only in one phase.
  const Touch* touch(const DisplayObject* object, std::optional<TouchPhase> phase = std::nullopt) const;
  std::vector<const Touch*> all(const DisplayObject* object, std::optional<TouchPhase> phase = std::nullopt) const;
};

}  // namespace platform
