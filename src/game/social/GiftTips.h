#pragma once
// Confirms to players that gifts from friends or for invitations are theirs now.
#include <string>
#include <vector>

namespace social {

// Shows a gift with the number `count`, which flies to its button in the menu, and the messages one by one, a second
// apart. More than three messages are replaced with a single one.
void showGifts(int count, const std::vector<std::string>& messages);

}  // namespace social
