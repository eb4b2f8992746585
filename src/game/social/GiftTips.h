#pragma once
#include <string>
#include <vector>

namespace social {

// Gifts fly home; each is told of, a second apart, or all in one line when they are many.
void showGifts(int count, const std::vector<std::string>& words);

}  // namespace social
