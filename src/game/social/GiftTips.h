#pragma once
#include <string>
#include <vector>

namespace social {

// Shows `count` gifts that fly to the player, and the messages one by one, a second apart. More than three messages are
// replaced by a single one.
void showGifts(int count, const std::vector<std::string>& messages);

}  // namespace social
