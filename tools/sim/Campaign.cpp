/*
 * Builds battles for the simulated campaign and moves the player's profile along with them.
 * `readCampaign` and `readChallenge` don't play: they go through the table of levels, prepare each
 * one and credit its win through `Researcher`. `playThrough` does play, with `fight` for each try
 * and waiting and research in between. Both ways work on the same global profile, so the order of
 * calls decides which research a prepared battle has.
 */
#include "sim/Campaign.h"

#include <cstdio>
#include <fstream>
#include <stdexcept>

#include "base/Join.h"
#include "platform/files/Request.h"
#include "platform/loop/Loop.h"
#include "platform/time/Clock.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/research/Lines.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace sim {
namespace {

using profile::Progress;

// Turns loading by callback into a plain call. `done` is a reference because a callback sets it
// while this loop runs; if none does, the loop doesn't end.
void waitForFiles(const bool& done) {
  while (!done) {
    platform::Request::finishBackgroundWork();
    platform::Request::deliver();
  }
}

// Reads rows such as "| 1-5 | **crown**: heavy octopus | 66 / 94 | 1:45 | 20 | 35 | 60 | 12 |".
std::vector<Level> readRows(const std::string& page) {
  constexpr int kNumberCells = 6;
  std::vector<Level> levels;
  std::ifstream file(page);
  for (std::string line; std::getline(file, line);) {
    Level row{};
    int minutes, seconds;
    // Counts seven bars from the end of the line, so bars in the description do no harm. In the
    // example above, that leads to the bar before "66 / 94".
    std::size_t numbers = line.size();
    for (int cell = 0; cell <= kNumberCells && numbers != line.npos; ++cell) numbers = line.rfind('|', numbers - 1);
    if (std::sscanf(line.c_str(), "| %d-%d |", &row.stage, &row.level) != 2 || numbers == line.npos) continue;
    // The first percentage is for Mustache Mode, which is `won[1]`: "66 / 94" gives 66 there and
    // 94 in `won[0]`. Lines without all eight numbers, such as headings, are passed over.
    if (std::sscanf(
            line.c_str() + numbers, "| %d / %d | %d:%d | %d | %d | %d | %d", &row.won[1], &row.won[0], &minutes,
            &seconds, &row.turns, &row.tail, &row.flower, &row.afterStars) != 8)
      continue;
    // The name takes the numbers as written, and the decrements then make them count from 0: "1-5"
    // becomes stage 0, level 4.
    row.name = fmt::format("{}-{}", row.stage--, row.level--);
    row.seconds = minutes * 60 + seconds;
    levels.push_back(std::move(row));
  }
  return levels;
}

// Buys the next level of a line of research.
void buy(int line) { Progress::upgradeTech(line, research::priceOf(line)); }

// Buys the research that the game's hand points at after this victory, if any.
void followLesson(int levelsPlayed) {
  const int last = levelsPlayed - 1;
  const auto lesson = research::lessonAfter(last / Progress::kLevelsPerStage, last % Progress::kLevelsPerStage);
  if (!lesson) return;
  // Of the lines in the lesson only the first is considered, and nothing is bought if it can't be
  // researched now.
  if (const int line = research::linesOf(*lesson).front(); research::canResearch(line)) buy(line);
}

// Records the challenge runs that the stage requires, then unlocks it.
void unlockStage(int stage) {
  while (profile::Challenge::getVSChallengeCountTotal(0) < Progress::limitOf(stage).challenges)
    profile::Challenge::setVSChallengeResultInfos(0, 1);
  Progress::setStageOpenIndex(stage);
}

// Lets time pass until the player has a heart, and returns the minutes.
int waitForEnergy() {
  auto& energy = profile::EnergyManager::getInstance();
  int minutes = 0;
  // `init` runs again after each step of the clock, before the points are read. Time moves in
  // steps of ten minutes, so a heart that is due after 25 minutes counts as a wait of 30.
  for (energy.init(); energy.getEnergyPoints() == 0; energy.init()) {
    constexpr int kStepMinutes = 10;
    platform::Clock::step(kStepMinutes * 60000.);
    minutes += kStepMinutes;
  }
  return minutes;
}

}  // namespace

battle::Battle::Options prepare(int stage, int level, arena::Mode::Kind mode, const std::vector<int>& items) {
  battle::Battle::Options options;
  bool done = false;
  battle::readOptions(base::Scope::program(), stage, level, mode, items, [&](auto read) {
    options = std::move(read);
    done = true;
  });
  waitForFiles(done);
  options.isShown = false;
  return options;
}

void Researcher::win(int levelsPlayed, int award) {
  // After 1-9, players have gold from many sources. `sim economy` prints how much, compared with that from first wins.
  constexpr int kManySources = 9;
  constexpr double kAllGold = 1.6;
  fromWins_ += award;
  // The factor applies to the whole sum, not just to later wins. With 900 gold from eight wins and
  // an award of 100 for the ninth, the total becomes 1600, and 700 is added at once.
  int earned = levelsPlayed < kManySources ? fromWins_ : int(fromWins_ * kAllGold);
  profile::Player::addGold(earned - std::exchange(earned_, earned));
  if (research_ == Research::Lessons)
    followLesson(levelsPlayed);
  else
    buyResearch(levelsPlayed);
}

// Prepares each level, then lets the player win it, and calls `won`.
static std::vector<Level> prepareLevels(
    const std::string& page, Research research, const std::function<void(const Level& level)>& won) {
  auto levels = readRows(page);
  Researcher researcher(research);
  for (Level& level : levels) {
    // Must come before `win`: the battle gets the research from earlier victories only, and `win`
    // needs the research that this loads.
    level.options = prepare(level.stage, level.level);
    // Whoever plays these battles has no career to save to, unlike `fight`, which needs it.
    level.options.career = nullptr;
    int award = level.options.scene ? level.options.scene->awardCP : 0;
    researcher.win(level.stage * Progress::kLevelsPerStage + level.level + 1, award);
    won(level);
  }
  return levels;
}

std::vector<Level> readCampaign(const std::string& page, Research research) {
  return prepareLevels(page, research, [](const Level&) {});
}

std::vector<Level> readChallenge(const std::string& page, int challengeLevel, const std::vector<int>& items) {
  constexpr int kStage = 100;
  std::vector<Level> runs;
  // `await` returns only once the join is over, so the lines below can rely on the tables.
  await([](auto over) {
    base::Join join(base::Scope::program(), "tables", over);
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
  profile::Challenge::setVSChallengeLevel(challengeLevel);
  auto run = [&](const std::string& when) {
    runs.push_back({when, kStage, 0});
    runs.back().options = prepare(kStage, 0, arena::Mode::Challenge, items);
    runs.back().options.career = nullptr;
  };
  prepareLevels(page, Research::Usual, [&](const Level& level) {
    // Called after the win was credited, so the run includes the research bought with that level's
    // gold.
    if (level.name == "1-10" || level.name.ends_with("-15")) run("after " + level.name);
  });
  profile::Player::addGold(1'000'000);
  // Without an argument, all levels count as played, so magic is among the choices.
  buyResearch();
  run("months later");
  return runs;
}

void await(const std::function<void(std::function<void()> over)>& start) {
  constexpr int kFrameMs = 20, kMaxFrames = 10000;
  bool done = false;
  start([&] { done = true; });
  // Gives up after 10000 turns of the loop, at 20 ms each about 200 seconds.
  for (int turns = 0; turns < kMaxFrames; ++turns) {
    if (done) return;
    platform::Loop::runOnce(kFrameMs);
  }
  throw std::runtime_error("no answer");
}

// Buys the cheapest research first, but prefers that for the family and the base.
void buyResearch(int levelsPlayed) {
  constexpr int kMagicLevels = 4;  // after 1-4, the game leads players to magic and the base. Until then, few find them
  std::vector<int> lines = research::linesOf(research::Kind::Soldiers);
  const auto& magic = research::linesOf(research::Kind::Magic);
  if (levelsPlayed >= kMagicLevels) lines.insert(lines.end(), magic.begin(), magic.end());
  for (;;) {
    int best = -1;
    double bestWorth = 0;
    for (int line : lines) {
      const int price = research::priceOf(line);
      // A negative price marks a line with nothing to buy.
      if (price < 0) continue;
      // Worth falls with the price, and the two preferred lines may cost up to 2.6 times as much.
      // Against another line at 100, the family wins at 250 (0.0104 to 0.01) but loses at 300
      // (0.0087). The `max` keeps a price of 0 from dividing by zero.
      double worth = (line == kFamily || line == kBase ? 2.6 : 1) / std::max(1, price);
      if (worth <= bestWorth) continue;
      best = line;
      bestWorth = worth;
    }
    // Doesn't turn to a cheaper line when the best is out of reach, so the gold is saved for it.
    if (best < 0 || !research::canResearch(best)) return;
    buy(best);
  }
}

FightResult fight(int stage, int level, const Skill& skill, std::uint64_t seed) {
  auto options = prepare(stage, level);
  // Read now, because the options are moved into the battle below.
  int award = options.scene->awardCP;
  options.seed = seed;
  auto battle = base::make<battle::Battle>(std::move(options));
  int time = playOut(*battle, skill, seed);
  bool won = battle->judge->result() == battle::Result::Won;
  // Whatever isn't a victory costs a heart, a draw too.
  if (!won) profile::EnergyManager::getInstance().reduceEnergyPoints();
  battle->career->onBattleLeft(battle->statistics);
  return {won, time, award};
}

Journey playThrough(const Skill& skill, std::uint64_t seed) {
  constexpr int kLevels = Progress::kLevelsPerStage, kMaxTries = 100;
  Journey journey;
  for (int number = 0; number < Progress::kPlayableLevels; ++number) {
    int stage = number / kLevels, level = number % kLevels;
    // Added before the level is tried, so a journey that stops early ends with the level it
    // stopped at. The reference holds until the next step is added.
    auto& step = journey.steps.emplace_back(Journey::Step{fmt::format("{}-{}", stage + 1, level + 1)});
    if (!Progress::isStageLevelOpen(stage, level)) return journey;
    if (level == 0) unlockStage(stage);
    do {
      if (step.tries == kMaxTries) return journey;
      ++step.tries;
      journey.minutesWaited += waitForEnergy();
      // Rounds to the nearest minute: 89 seconds count as 1, 90 as 2. Each try has a new seed, or
      // a lost battle would be repeated just as it was.
      journey.minutes += (fight(stage, level, skill, ++seed).milliseconds + 30000) / 60000;
      buyResearch(number + 1);
    } while (Progress::getStageLevelInfo(stage, level)->second == 0);
    step.stars = Progress::getStageLevelInfo(stage, level)->first;
    step.gold = profile::Player::gold();
    step.family = Progress::getTechLevel(kFamily) + 1;
    step.base = Progress::getTechLevel(kBase) + 1;
  }
  journey.isWon = true;
  return journey;
}

}  // namespace sim
