#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "base/Geometry.h"
#include "base/Object.h"

namespace platform {

class DisplayObject;

enum class TouchPhase { Began, Moved, Ended, Stationary, Hover };

using FingerId = std::int64_t;  // some systems number fingers by addresses; 0 is the mouse
enum class Finger { Down, Move, Up };

struct Touch {
  FingerId id = 0;
  TouchPhase phase = TouchPhase::Hover;
  base::Ref<DisplayObject> target;
  base::Point position, previous;  // stage units
  base::Point movement;            // since its previous event
  bool cancelled = false;          // ended because input went off, not because a finger was lifted
};

// All changes of one turn. Holds every current touch once, oldest first.
struct TouchEvent {
  std::vector<Touch> touches;
  DisplayObject* currentTarget = nullptr;  // who is listening

  // The first touch whose target is `object` or lies inside it; optionally of one phase.
  const Touch* touch(const DisplayObject* object, std::optional<TouchPhase> phase = std::nullopt) const;
  std::vector<const Touch*> all(const DisplayObject* object, std::optional<TouchPhase> phase = std::nullopt) const;
};

}  // namespace platform
