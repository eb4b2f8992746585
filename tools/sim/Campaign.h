#pragma once
// The levels as somebody meets them who wins each once and spends the gold on research, with what the page on the
// numbers says of them.
#include <string>
#include <vector>

#include "rules/battle/Preparation.h"

namespace sim {

struct Level {
  std::string name;  // "1-5"
  int stage, level;
  int won[2];          // % by difficulty mode: easy, normal
  int seconds, turns;  // of a won battle
  battle::Battle::Options options;
};

// All that the battles need is read here, once.
std::vector<Level> readCampaign(const std::string& page);

}  // namespace sim
