#pragma once
// The lines of research that the player can buy: their prices, and the lessons on how to buy an upgrade. Prices are
// read from data that must be loaded already, as after a battle. `TechManager::load` loads it.
#include <vector>

namespace research {

enum class Kind { Soldiers, Magic };
const std::vector<int>& linesOf(Kind kind);  // in the order in which players see them
Kind kindOf(int line);

int priceOf(int line);       // the price of the line's next level, in gold; -1: there is none
bool canResearch(int line);  // whether the player can pay this price

// To be called after a win. The first win of some levels brings enough gold for an upgrade, so the research page gives
// a lesson on how to buy it. This function notes in the profile that the lesson is due. It isn't given to players who
// have already bought such research on their own.
void scheduleLesson(int stage, int level);
bool isLessonDue();
// The line with which a lesson would begin now. -1: none is due, or the player can't pay for any line.
int lineToTeach();
// To be called when the player taps the upgrade button for a line of this kind. Until then, the lesson stays due.
void endLesson(Kind kind);

}  // namespace research
