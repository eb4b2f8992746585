#pragma once

namespace arena {

// Left stands the enemy's gate, right the player's flower; soldiers walk toward the other side's base.
enum class Side { Left, Right };

constexpr Side opposite(Side side) { return side == Side::Left ? Side::Right : Side::Left; }

}  // namespace arena
