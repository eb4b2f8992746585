#pragma once
#include <string>
#include <vector>

namespace social {

// Shows `count` gifts flying to the player, and the messages in `messages`, a second apart. More than three messages
// are replaced by a single one.
void showGifts(int count, const std::vector<std::string>& messages);

}  // namespace social
