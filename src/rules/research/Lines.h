#pragma once
// The lines of research that the player can buy: their prices, and the lessons on how to buy an upgrade. Prices are
// read from data that must be loaded already, as after a battle. `TechManager::load` loads it.
#include <optional>
#include <vector>

#include "rules/profile/Session.h"

namespace research {

enum class Kind { Soldiers, Magic };
const std::vector<int>& linesOf(Kind kind);  // in the order in which players see them
Kind kindOf(int line);

int priceOf(int line);       // the price of the line's next level, in gold; -1: there is none
bool canResearch(int line);  // whether the player can pay this price

// The kind of research that the lesson after this victory is about, if there is one. The first win of some levels
// brings enough gold for an upgrade, so the player learns how to buy it.
std::optional<Kind> lessonAfter(int stage, int level);
inline profile::PerPlayer<std::optional<Kind>> nextLesson{{}};  // given by the research page when it opens next

}  // namespace research
