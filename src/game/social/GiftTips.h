#pragma once
// Confirms to players that gifts from friends or for invitations are theirs now.
#include <string>
#include <vector>

namespace social {

// Shows the messages a second apart, each with `count` gifts that fly to their place in the menu. Ends with the scene.
void showGifts(int count, const std::vector<std::string>& messages);

}  // namespace social
