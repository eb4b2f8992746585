#pragma once
// The levels of the campaign, prepared for simulated battles, and a simulated player who plays through all of them.
#include <string>
#include <vector>

#include "rules/battle/Preparation.h"
#include "rules/profile/Progress.h"
#include "sim/Player.h"

namespace sim {

// A level or a challenge run. For levels, it has the values that content/data/balance.md expects.
struct Level {
  std::string name;  // "1-5"
  int stage, level;  // both count from 0
  int won[2];        // percentage of battles that are won in Baby Mode, and in Mustache Mode
  // The others are about battles that are won in Mustache Mode: their average length, and medians for what `sim` calls
  // tail, flower and after stars.
  int seconds, turns, tail, flower, afterStars;
  battle::Battle::Options options;
};

enum class Research {
  Usual,    // spends all gold on research, also the gold from tasks, gifts and other battles
  Lessons,  // only buys research where the game's hand points at it
};

// Gives gold to a player who wins one level after another, and spends it on research.
class Researcher {
 public:
  explicit Researcher(Research research = Research::Usual) : research_(research) {}
  // Call this after each first win. `levelsPlayed` includes this level, and `award` is its gold. `prepare` must have
  // loaded the research before.
  void win(int levelsPlayed, int award);

 private:
  const Research research_;
  int fromWins_ = 0, earned_ = 0;  // gold so far: from first wins, and in all
};

// Reads the table of levels in `page`, which is content/data/balance.md, and loads the levels. Each is prepared for a
// player who has just won all earlier levels.
std::vector<Level> readCampaign(const std::string& page, Research research = Research::Usual);

// Prepares challenge runs for the same player: when the challenge is unlocked, after each stage, and months later. The
// player uses these items.
std::vector<Level> readChallenge(const std::string& page, int challengeLevel, const std::vector<int>& items);

// Loads everything that a battle needs.
battle::Battle::Options prepare(
    int stage, int level, arena::Mode::Kind mode = arena::Mode::Campaign, const std::vector<int>& items = {});

// Plays one battle with the current profile, and saves the result there.
struct FightResult {
  bool won;
  int milliseconds, award;  // the award is the level's gold for a first win
};
FightResult fight(int stage, int level, const Skill& skill, std::uint64_t seed);
// Buys research until the best choice is too expensive. `prepare` must have loaded the research before.
void buyResearch(int levelsPlayed = profile::Progress::kPlayableLevels);
inline constexpr int kFamily = 0, kBase = 10000;  // "The Family" and "Adrenaline" in content/data/techs.tsv
// Calls `start`, and runs the main loop until it has called `over`.
void await(const std::function<void(std::function<void()> over)>& start);

// Plays the whole campaign by the game's own rules, starting with an empty profile. Gold is spent on research. A lost
// battle costs a heart, and a player without hearts waits for new ones. The challenge runs that unlock a stage are only
// counted, not played.
struct Journey {
  struct Step {
    std::string level;
    int tries = 0, stars = 0, gold = 0;  // the gold is what the player has left after winning the level
    int family = 0, base = 0;            // levels of the research "The Family" and "Adrenaline"
  };
  std::vector<Step> steps;  // one per level; the last one may not have been won
  int minutes = 0, minutesWaited = 0;
  bool isWon = false;
};
Journey playThrough(const Skill& skill, std::uint64_t seed);

}  // namespace sim
