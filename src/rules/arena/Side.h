#pragma once
// Tells friend from enemy on the lane.

namespace arena {

// The enemy's base is on the left, the player's on the right. Units walk toward the other side's base.
enum class Side { Left, Right };

constexpr Side opposite(Side side) { return side == Side::Left ? Side::Right : Side::Left; }

}  // namespace arena
