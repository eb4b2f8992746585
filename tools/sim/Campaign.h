#pragma once
// The campaign's levels, and somebody who makes his way through them.
#include <string>
#include <vector>

#include "rules/battle/Preparation.h"
#include "sim/Player.h"

namespace sim {

struct Level {
  std::string name;  // "1-5"
  int stage, level;
  int won[2];          // % by difficulty mode: easy, normal
  int seconds, turns;  // of a won battle
  battle::Battle::Options options;
};

// The levels as somebody meets them who wins each once and spends the gold on research, with what the page on the
// numbers says of them. All that the battles need is read here, once.
std::vector<Level> readCampaign(const std::string& page);

// Runs of the challenge by such a player: where it opens, and at the end of each stage. With these things packed.
std::vector<Level> readChallenge(const std::string& page, int challengeLevel, const std::vector<int>& items);

// What a battle needs, all read.
battle::Battle::Options prepare(
    int stage, int level, arena::Mode::Kind mode = arena::Mode::Campaign, const std::vector<int>& items = {});

// One battle of the player whose profile it is, with all that its result changes there.
struct Fought {
  bool won;
  int milliseconds, award;  // the level's own, before wins count
};
Fought fight(int stage, int level, const Skill& skill, std::uint64_t seed);
void buyResearch();  // for the player's gold
// Turns the loop until what `start` has begun is over.
void await(const std::function<void(std::function<void()> over)>& start);

// From an empty profile to the last crown by the rules alone: a win pays and opens the next level, gold goes into
// research, a defeat costs energy, and who has none left waits for some. A stage opens for challenges.
struct Journey {
  struct Step {
    std::string level;
    int tries = 0, stars = 0, gold = 0;  // what is left when it is won
    int family = 0, base = 0;            // levels of research
  };
  std::vector<Step> steps;  // ends with the level that could not be entered or won
  int minutes = 0, waited = 0;
  bool arrived = false;
};
Journey playThrough(const Skill& skill, std::uint64_t seed);

}  // namespace sim
