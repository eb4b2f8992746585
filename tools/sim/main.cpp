// Simulates thousands of battles, mainly to check that the levels are as hard as content/data/balance.md says.
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <new>

#include "engine/config/Config.h"
#include "engine/core/TimeUtil.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"
#include "rules/versus/PVPRobotAIManager.h"
#include "sim/Campaign.h"
#include "sim/Duel.h"
#include "sim/Economy.h"
#include "sim/Numbers.h"
#include "sim/Player.h"
#include "sim/Series.h"
#include "sim/Workers.h"

// Counts the allocated blocks of memory. If a battle doesn't free all of its blocks, it has a leak.
namespace {
// Signed, since only the difference between two readings matters: play() takes one before a battle
// and one after it, and a difference of 0 means that the battle freed as many blocks as it
// allocated.
long allocatedBlocks = 0;
}
// Replaces the global operator of the whole program. The standard new[] calls this one, so arrays
// are counted too. The memory comes from malloc, so both forms of delete below have to give it
// back with free.
void* operator new(std::size_t size) {
  ++allocatedBlocks;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
  // Deleting a null pointer is allowed and frees no block, so it must not lower the count.
  allocatedBlocks -= memory != nullptr;
  std::free(memory);
}
// The compiler may choose this form where it knows the size of the object. It has to count exactly
// like the other one, or balanced battles would seem to leak.
void operator delete(void* memory, std::size_t) noexcept {
  allocatedBlocks -= memory != nullptr;
  std::free(memory);
}

namespace {

using battle::Battle, battle::Result;

constexpr const char* kHelp = R"(sim [MODE] [OPTION…]

Simulates battles, and prints the results. Numbers in brackets are those that the pages in content/data/ expect.

  sim all          plays all levels of the campaign. "sim 1" plays only stage 1, and "sim 1-5" only this level. It
                   prints how often they are won, and about the battles won:
    length, turns, stars   on average
    all, none      how often all stars are won, and how often none
    late danger    how often a germ comes near the heart flower after the third star
    tail           how many seconds before the end the player can stop touching the screen, and still win
    flower         the lowest hit points of the heart flower, in percent
    after stars    seconds from the third star to the end
    calm           the longest time in seconds in which no germ got away from the portal
    untouched      the longest time in seconds without damage to the portal, from 25 s after the first soldier, when it
                   can be there; "easy" is the same in Baby Mode. Lost battles count, too. These five are medians
  sim journey      plays the whole campaign once
  sim economy      plays sixty evenings, and prints what they bring and cost
  sim robot        plays the first twenty versus matches of new players against the robot, whose level follows the
                   results. "close" are those in which the winner's flower sank below half. Then it prints what
                   players notice:
    sieges         the longest time that the battle was at one flower, in seconds: the robot's, and the player's
    middle         share of the time that it was at neither flower
    turns          how often it went from one half of the lane to the other. These three are averages
    defended       share of the time at the robot's flower in which the robot has a soldier on the lane
    fall           how many seconds of attack it took to bring the loser's flower from 90 % to 0; median
    sudden         how often the player's flower lost more than half within 15 s
  sim versus       plays versus matches between two players, whose connections stall and break
    --delay 150      delay of the connections, in ms each way
  sim challenge    plays challenge runs, and prints their median scores
    --level 5        challenge level of the player; default: 0
    --items          the player uses all items

  --battles 400      number of battles for each result
  --seed 1           another seed gives other battles
  --jobs 3           number of processes
  --player average   skill of the players: beginner, weak, average or good
  --pace 1           2: the players need twice as long for each move
  --lessons          the players only buy research where the game's hand points at it
  --package DIR      loads the packed content from this folder; default: package
  --trace            plays one battle per level, and prints its state every ten seconds
)";

struct Options {
  std::string levels = "all", package = "package";
  int battles = 400, jobs = 3;
  std::uint64_t seed = 1;
  sim::Skill skill = sim::Skill::average;
  sim::Research research = sim::Research::Usual;
  bool trace = false;
  int delay = 150;     // ms each way
  int level = 0;       // the player's challenge level
  bool items = false;  // true: the player packs all items of the challenge
};

// The values are also the indexes of Totals::lost, so a new reason needs a longer array there.
enum Reason { Flower, Time, Moves };  // why a battle was lost: the flower died, or time or moves ran out

// Finds the reason by elimination: first the time, then the moves, and what remains is the flower.
// A battle that ran out of both time and moves thus counts as Time. fight() calls this for won
// battles as well, but Totals::add only uses it for lost ones.
Reason reasonOf(const Battle& battle) {
  // The limit is in seconds and the battle's clock in milliseconds. A limit of 0 or less means
  // that the level has none.
  const int limit = battle.judge->levelTimeLimit() * 1000;
  if (limit > 0 && battle.judge->curTimeTotal() >= limit) return Time;
  return battle.board->steps.canMove() ? Flower : Moves;
}

// Whether a battle stays open to the end.
struct Suspense {
  int flower = 100;         // the lowest hit points of the heart flower, in percent
  int thirdStar = 0;        // when the player won the third star, in ms; 0: never
  bool lateDanger = false;  // a germ came near the heart flower after the third star
  int calm = 0;             // the longest time in ms in which no germ got away from the portal
  int untouched = 0;        // the longest time in ms without damage to the portal, once soldiers can be there
  // How long before the end the player can stop touching the screen, and still win, in ms; -1: not measured.
  int tail = -1;

  // Expects times that don't decrease, since calm and untouched are differences from an earlier
  // time.
  void watch(const Battle& battle, int time) {
    constexpr int kAway = 200, kNear = 500;  // px from the left end of the lane
    auto& base = *battle.lane->baseOf(arena::Side::Right);
    // The cast drops the fraction, so 49.9 % is stored as 49.
    flower = std::min(flower, int(100 * base.hp() / battle.playerBaseHp()));
    // Only the first time with three stars is kept. This stands before the loop, so a germ that is
    // already near the flower when the third star is won counts as late danger.
    if (thirdStar == 0 && battle.starsWon() == 3) thirdStar = time;
    for (const auto& germ : battle.lane->units(arena::Side::Left)) {
      // The lane lists the base of a side among its units. The portal doesn't walk, so it must not
      // count as a germ.
      if (germ->isBase()) continue;
      if (germ->x() > kAway) lastAway_ = time;
      if (germ->x() > kNear && thirdStar > 0) lateDanger = true;
    }
    // While a germ is beyond kAway the difference is 0; otherwise it grows with each call. If the
    // last germ beyond 200 px was seen at 12 s and the next one at 30 s, calm reaches nearly 18 s.
    // The time before the first such germ counts too, as lastAway_ starts at 0.
    calm = std::max(calm, time - lastAway_);
    watchPortal(battle, time);
  }

 private:
  // Measures the pauses between hits with lastHit_, which may lie in the future. Until a soldier
  // appears it is pushed to 25 s from now, so the difference is negative and untouched stays 0. If
  // the first soldier comes at 10 s, lastHit_ stays near 35 s; with no damage until 50 s,
  // untouched becomes about 15 s.
  void watchPortal(const Battle& battle, int time) {
    constexpr int kToPortalMs = 25000;
    const double hp = battle.lane->baseOf(arena::Side::Left)->hp();
    // More than one unit means more than the base itself. Once true it stays true, so the pause
    // goes on counting when all soldiers have died.
    hasSoldier_ = hasSoldier_ || battle.lane->units(arena::Side::Right).size() > 1;
    if (!hasSoldier_)
      lastHit_ = time + kToPortalMs;
    else if (hp < portal_)
      lastHit_ = std::max(lastHit_, time);
    // Stored on every call, so a hit is a drop since the previous call. The first call can't be
    // taken for a hit, since portal_ starts at 0.
    portal_ = hp;
    untouched = std::max(untouched, time - lastHit_);
  }

  int lastAway_ = 0, lastHit_ = 0;
  bool hasSoldier_ = false;
  double portal_ = 0;
};

// The result of one battle, as play() returns it. fight() fills the first four fields by position,
// so their order matters. All fields are plain values without memory of their own: play() counts
// blocks while a summary is alive, and a string or vector in it could look like a leak.
struct BattleSummary {
  Result result = Result::None;
  int milliseconds = 0, turns = 0, stars = 0;
  int ends = 0, score = 0;
  Reason reason = Flower;
  long leakedBlocks = 0;
  Suspense suspense = {};
};

// Takes the place of the player's career, and only notes what the battle reports at its end. Each
// of the three methods raises ends, so a battle that reports its end twice shows up as more than
// 1, whichever methods it called. Only saveRun() sets a score.
struct Career : battle::Career {
  int ends = 0, score = 0;
  battle::RunResult saveRun(int, int, int points, int) override {
    ++ends;
    score = points;
    return {.score = score};
  }
  battle::WinAward saveWin(int, int, int, int) override {
    ++ends;
    return battle::WinAward();
  }
  void logLoss(int, int) override { ++ends; }
};

void trace(Battle& battle, int time) {
  using arena::Side;
  constexpr int kInterval = 10000, kStep = 16;  // ms
  // True for one time in each interval if the time advances in steps of 16 ms. Longer steps could
  // skip a line, and shorter ones could print it more than once.
  if (time % kInterval >= kStep) return;
  std::printf(
      "%3d s  turn %2d  enemy base %6.0f  flower %5.0f  germs %2zu  soldiers %2zu  mana %3d\n", time / 1000,
      battle.board->totalTurnCount(), battle.lane->baseOf(Side::Left)->hp(), battle.lane->baseOf(Side::Right)->hp(),
      battle.lane->units(Side::Left).size() - 1, battle.lane->units(Side::Right).size() - 1, battle.lane->mana.mp());
}

constexpr int kNever = std::numeric_limits<int>::max();
constexpr int kTailShare = 8;  // the tail is measured in one of so many battles, since that takes several more

// Plays one battle to its end and gathers the summary. The options are taken by value, because the
// seed, the difficulty and the career are set anew for each battle. handsOff is the time in ms at
// which the player stops touching the screen; kNever lets them play to the end.
BattleSummary fight(
    Battle::Options options, bool babyMode, std::uint64_t seed, const Options& settings, int handsOff = kNever) {
  options.seed = seed;
  // A challenge run brings its own difficulty, which must not be replaced by that of the campaign.
  if (!options.run) options.difficulty = arena::Difficulty::campaign(babyMode);
  // Kept in a variable as well as in the options, since the options are moved into the battle and
  // the counts are read afterwards.
  auto career = base::make<Career>();
  options.career = career;
  auto battle = base::make<Battle>(std::move(options));
  Suspense suspense;
  auto watch = [&](int time) {
    suspense.watch(*battle, time);
    if (settings.trace) trace(*battle, time);
  };
  // The player gets a seed of their own, so that their choices don't repeat the random numbers of
  // the battle. Callers that play many battles leave 1000 between the seeds, so seed + 1 doesn't
  // meet that of another battle.
  int time = sim::playOut(*battle, settings.skill, seed + 1, watch, handsOff);
  BattleSummary summary{battle->judge->result(), time, battle->board->totalTurnCount(), battle->starsWon()};
  summary.ends = career->ends;
  summary.score = career->score;
  summary.reason = reasonOf(*battle);
  summary.suspense = suspense;
  return summary;
}

BattleSummary play(const Battle::Options& options, bool babyMode, std::uint64_t seed, const Options& settings) {
  // The count is read outside fight(), so that the battle, its career and the copy of the options
  // are gone before the second reading. Within fight() they would still be alive and count as
  // leaked. Whatever a battle allocates and keeps for later ones is counted too.
  long before = allocatedBlocks;
  BattleSummary summary = fight(options, babyMode, seed, settings);
  summary.leakedBlocks = allocatedBlocks - before;
  return summary;
}

// Plays a won battle again and again, with the same seed, to find its tail.
int findTail(const Battle::Options& options, std::uint64_t seed, const Options& settings, int milliseconds) {
  constexpr int kPrecision = 3000;
  // Neither end is played: that late wins is known from the caller's battle, which has the same
  // seed, and that early loses is assumed. If the player wins even without touching the screen,
  // late sinks below 3 s and the tail is almost the whole battle.
  int early = 0, late = milliseconds;  // the player loses after the first moment, and wins after the second
  while (late - early > kPrecision) {
    int middle = (early + late) / 2;
    (fight(options, false, seed, settings, middle).result == Result::Won ? late : early) = middle;
  }
  return milliseconds - late;
}

// Takes a copy, since nth_element reorders the values. For an even number of them it returns the
// upper of the two in the middle: 3, 5, 7 and 9 give 7. Without values it returns 0, so a printed
// 0 can also mean that nothing was measured.
int median(std::vector<int> values) {
  if (values.empty()) return 0;
  auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
  std::ranges::nth_element(values, middle);
  return *middle;
}

double percent(int part, int whole) { return whole ? 100. * part / whole : 0; }

struct Totals {
  // These count battles, not events: a battle that leaked fifty blocks adds 1 to leakedBlocks.
  int won = 0, stuck = 0, endedTwice = 0, leakedBlocks = 0;
  int lost[3] = {};  // by reason
  double seconds = 0, turns = 0, stars = 0;
  int allStars = 0, noStar = 0;                        // battles won with three stars, and without any
  int lateDanger = 0;                                  // a germ came near the heart flower after the third star
  std::vector<int> tails, flowers, afterStars, calms;  // of the battles won
  std::vector<int> untouched;                          // of all battles
  void add(const BattleSummary& summary) {
    stuck += summary.result == Result::None;
    endedTwice += summary.ends > 1;
    leakedBlocks += summary.leakedBlocks != 0;
    lost[summary.reason] += summary.result == Result::Lost;
    // Stands before the return below, so that lost and stuck battles count here as well.
    untouched.push_back(summary.suspense.untouched / 1000);
    if (summary.result != Result::Won) return;
    ++won;
    seconds += summary.milliseconds / 1000.;
    turns += summary.turns;
    stars += summary.stars;
    allStars += summary.stars == 3;
    noStar += summary.stars == 0;
    lateDanger += summary.suspense.lateDanger;
    const Suspense& suspense = summary.suspense;
    // 0 is a real result, a player who has to play to the very end, so only negative values are
    // left out.
    if (suspense.tail >= 0) tails.push_back(suspense.tail / 1000);
    if (suspense.thirdStar > 0) afterStars.push_back((summary.milliseconds - suspense.thirdStar) / 1000);
    flowers.push_back(suspense.flower);
    calms.push_back(suspense.calm / 1000);
  }
  // Divides by the battles won, so it only suits sums that add() builds after its return for the
  // others.
  double mean(double sum) const { return won ? sum / won : 0; }
};

// The hyphen keeps stages apart: "1" selects 1-1 and 1-5, but not 10-1.
bool isSelected(const sim::Level& level, const std::string& which) {
  return which == "all" || level.name == which || level.name.starts_with(which + "-");
}

// Also ends the line that the caller's printf left open, so it has to be called once per level
// even without errors. The flush shows the line at once, also when the output goes to a pipe or a
// file.
void printErrors(int stuck, int endedTwice, int leakedBlocks) {
  for (auto [battles, error] :
       {std::pair{stuck, "STUCK"}, {endedTwice, "ENDED TWICE"}, {leakedBlocks, "LEAKED MEMORY"}})
    if (battles > 0) std::printf("  %d %s", battles, error);
  std::puts("");
  std::fflush(stdout);
}

// Plays each seed twice, in Baby Mode and in the normal mode, so that both are compared on the
// same battles. Then it prints one line, with the expected values in brackets.
void simulateLevel(const sim::Level& level, const Options& settings) {
  auto all = sim::runInProcesses<BattleSummary>(settings.battles * 2, settings.jobs, [&](int number) {
    bool babyMode = number % 2 == 0;
    // Integer division comes first: numbers 6 and 7 both get the seed plus 3000.
    std::uint64_t seed = settings.seed + std::uint64_t(number) / 2 * 1000;
    BattleSummary summary = play(level.options, babyMode, seed, settings);
    // The remainder 1 picks odd numbers only, which are battles in the normal mode, as findTail()
    // plays no others. With 400 battles per mode, 100 of the 800 numbers qualify, and those that
    // are won get a tail.
    if (number % kTailShare == 1 && summary.result == Result::Won)
      summary.suspense.tail = findTail(level.options, seed, settings, summary.milliseconds);
    return summary;
  });
  Totals totals[2];
  for (std::size_t number = 0; number < all.size(); ++number) totals[number % 2].add(all[number]);
  // The order of the names follows number % 2 above: 0 is Baby Mode. level.won has the same order.
  auto& [babyMode, mustacheMode] = totals;
  int length = int(mustacheMode.mean(mustacheMode.seconds));
  std::printf(
      "%-5s won %3.0f (%3d)  easy %3.0f (%3d)  length %d:%02d (%d:%02d)  turns %4.1f (%2d)  tail %3d (%3d)  "
      "flower %3d (%3d)  after stars %3d (%3d)  calm %2d  untouched %3d, easy %3d  "
      "stars %.1f, all %.0f %%, none %.0f %%  late danger %.0f %%  lost by flower %d, time %d, moves %d",
      level.name.c_str(), 100. * mustacheMode.won / settings.battles, level.won[1],
      100. * babyMode.won / settings.battles, level.won[0], length / 60, length % 60, level.seconds / 60,
      level.seconds % 60, mustacheMode.mean(mustacheMode.turns), level.turns, median(mustacheMode.tails), level.tail,
      median(mustacheMode.flowers), level.flower, median(mustacheMode.afterStars), level.afterStars,
      median(mustacheMode.calms), median(mustacheMode.untouched), median(babyMode.untouched),
      mustacheMode.mean(mustacheMode.stars), percent(mustacheMode.allStars, mustacheMode.won),
      percent(mustacheMode.noStar, mustacheMode.won), percent(mustacheMode.lateDanger, mustacheMode.allStars),
      mustacheMode.lost[Flower], mustacheMode.lost[Time], mustacheMode.lost[Moves]);
  printErrors(
      babyMode.stuck + mustacheMode.stuck, babyMode.endedTwice + mustacheMode.endedTwice,
      babyMode.leakedBlocks + mustacheMode.leakedBlocks);
}

// Prints the spread of the scores rather than a share of wins. Scores and the longest time cover
// all runs, while the average turns and length come from Totals, which only sums up battles with
// the result Won.
void simulateRuns(const sim::Level& level, const Options& settings) {
  auto all = sim::runInProcesses<BattleSummary>(settings.battles, settings.jobs, [&](int number) {
    return play(level.options, false, settings.seed + std::uint64_t(number) * 1000, settings);
  });
  Totals sum;
  for (const BattleSummary& summary : all) sum.add(summary);
  std::ranges::sort(all, {}, &BattleSummary::score);
  // Reads the sorted list at a share of its length, rounding down: with 400 runs, .05 gives index
  // 19, .5 gives 199 and .95 gives 379. The list must not be empty, since size() - 1 would wrap
  // around.
  auto score = [&](double share) { return all[std::size_t(share * double(all.size() - 1))].score; };
  auto longest = std::ranges::max_element(all, {}, &BattleSummary::milliseconds)->milliseconds / 1000;
  std::printf(
      "%-11s median score %6d, nine in ten %d to %d  turns %4.1f  length %d s, at most %d s", level.name.c_str(),
      score(.5), score(.05), score(.95), sum.mean(sum.turns), int(sum.mean(sum.seconds)), longest);
  printErrors(sum.stuck, sum.endedTwice, sum.leakedBlocks);
}

int simulateJourney(const Options& settings) {
  auto journey = sim::playThrough(settings.skill, settings.seed);
  for (const auto& step : journey.steps)
    std::printf(
        "%-5s tries %2d  stars %d  gold left %4d  family %d  base %d\n", step.level.c_str(), step.tries, step.stars,
        step.gold, step.family, step.base);
  std::printf(
      "%s after %d minutes of battle, and %d minutes of waiting for hearts\n", journey.isWon ? "campaign won" : "STUCK",
      journey.minutes, journey.minutesWaited);
  std::fflush(stdout);
  // Becomes the exit code: 0 if the campaign was won, otherwise 1.
  return !journey.isWon;
}

// --- versus play ---

struct RobotTotals {
  int battles = 0, won = 0, drawn = 0, close = 0, sudden = 0, atRobotsFlower = 0, defended = 0;
  double seconds = 0, sieges[2] = {}, middle = 0, turns = 0;
  std::vector<int> falls;
  void add(const sim::RobotBattle& battle) {
    ++battles;
    won += battle.result == Result::Won;
    drawn += battle.result == Result::Drawn;
    close += battle.winnersFlower < 50;
    sudden += battle.sudden;
    seconds += battle.milliseconds / 1000.;
    for (int side : {0, 1}) sieges[side] += battle.sieges[side];
    middle += battle.middle;
    turns += battle.turns;
    atRobotsFlower += battle.atRobotsFlower;
    defended += battle.defended;
    // A drawn match has no loser whose flower fell, so it would distort the median.
    if (battle.result != Result::Drawn) falls.push_back(battle.fall);
  }
  void print(const std::string& name) const {
    // A robot's level that no player met has no battles, and the averages below would divide by
    // zero.
    if (battles == 0) return;
    std::printf(
        "%-16s won %3.0f %%  drawn %3.0f %%  close %3.0f %%  length %3.0f s  sieges %2.0f and %2.0f s  "
        "middle %2.0f %%  turns %.1f  defended %2.0f %%  fall %2d s  sudden %2.0f %%  of %d battles\n",
        name.c_str(), percent(won, battles), percent(drawn, battles), percent(close, battles), seconds / battles,
        sieges[0] / battles, sieges[1] / battles, middle / battles, turns / battles, percent(defended, atRobotsFlower),
        median(falls), percent(sudden, battles), battles);
  }
};

// Plays whole series, since the robot's level follows from the matches before. Each match is then
// counted twice: in its half of the series, and under the level the robot had in it.
int fightRobot(const Options& settings) {
  constexpr int kLevels = 11;
  auto options = sim::prepare(80, 0, arena::Mode::Robot);
  options.career = nullptr;
  // --battles counts single matches, so it is divided by the length of a series: 400 gives 20
  // series of twenty. Fewer battles than one series still play one.
  int series = std::max(settings.battles / int(std::size(sim::Series())), 1);
  auto all = sim::runInProcesses<sim::Series>(series, settings.jobs, [&](int number) {
    return sim::playSeries(options, settings.skill, settings.seed + std::uint64_t(number));
  });
  RobotTotals halves[2], levels[kLevels];
  for (const sim::Series& one : all)
    for (std::size_t number = 0; number < one.size(); ++number) {
      // In a series of twenty, numbers 0 to 9 give 0 and 10 to 19 give 1.
      halves[number * 2 / one.size()].add(one[number]);
      levels[one[number].level].add(one[number]);
    }
  halves[0].print("battles 1 to 10");
  halves[1].print("battles 11 to 20");
  for (int level = 0; level < kLevels; ++level) levels[level].print(fmt::format("robot's level {}", level));
  std::fflush(stdout);
  return 0;
}

// In one match out of ten, a player's connection breaks, unless the match ends before that.
int simulateMatches(const Options& settings) {
  auto options = sim::prepare(80, 0, arena::Mode::Online);
  options.career = nullptr;
  auto all = sim::runInProcesses<sim::DuelResult>(settings.battles, settings.jobs, [&](int number) {
    sim::NetworkConditions conditions{.delay = settings.delay, .stallsPerMinute = 1};
    if (number % 10 == 0) {
      // Takes turns: matches 0, 20 and 40 break the connection of player 0, and matches 10 and 30
      // that of player 1.
      conditions.brokenPlayer = number / 10 % 2;
      // Spreads the breaks over the first five minutes without random numbers, so a match can be
      // repeated: match 10 breaks at 79.19 s, and match 40 at 16.76 s. Match 0 breaks right at the
      // start.
      conditions.breakTimeMs = number * 7919 % 300000;
    }
    return sim::duel(options, settings.skill, settings.seed + std::uint64_t(number), conditions);
  });
  int ends[6] = {}, inconsistent = 0, diedTooEarly = 0, wrongBases = 0;
  double comparisons = 0, closeComparisons = 0, requests = 0, bytes = 0, seconds = 0;
  for (const sim::DuelResult& one : all) {
    // Counts the end as player 0, the host, saw it. Whether the guest saw the matching one is
    // checked by isConsistent().
    ++ends[one.ends[0]];
    inconsistent += !one.isConsistent();
    diedTooEarly += one.diedTooEarly;
    wrongBases += one.wrongBases;
    comparisons += one.comparisons;
    closeComparisons += one.closeComparisons;
    seconds += one.milliseconds / 1000.;
    // The load is the worst of all matches, not a sum or an average.
    requests = std::max(requests, one.requests);
    bytes = std::max(bytes, one.bytes);
  }
  std::printf(
      "host won %d, lost %d, drawn %d, guest disconnected %d, host disconnected %d; %d of %d without matching "
      "results\n",
      ends[1], ends[2], ends[3], ends[4], ends[5], inconsistent, settings.battles);
  std::printf(
      "%.1f %% of units within 20 px of each other; %d died too early, %d wrong bases; at most %.1f requests and %.1f "
      "kB per second; average length %.0f s\n",
      100 * closeComparisons / comparisons, diedTooEarly, wrongBases, requests, bytes / 1000,
      seconds / settings.battles);
  std::fflush(stdout);
  // A single match whose two players disagree about the result makes the exit code 1.
  return inconsistent > 0;
}

// --- gold, diamonds, gifts and items ---

int simulateEconomy(const Options& settings) {
  constexpr int kDays = 60;
  std::printf("%-12s %22s %16s %16s %16s\n", "60 days", "gold", "diamonds", "gifts", "items");
  bool good = true;
  sim::Evenings evenings = sim::simulateEvenings(kDays, settings.skill, settings.seed);
  for (const auto& [what, actual] : evenings.ledger) {
    // Nothing should change in the purse overnight. The row is left out while that holds;
    // otherwise it is printed, and the next line makes the exit code 1. Sums that differ from
    // their targets are only shown, and don't change the exit code.
    if (what == sim::kOvernight && actual == sim::Purse()) continue;
    good = good && what != sim::kOvernight;
    sim::Purse target = sim::expectedSums("content/data/economy.md", what);
    std::printf(
        "%-12s %12d (%7d) %8d (%5d) %8d (%5d) %8d (%5d)\n", what.c_str(), actual.gold, target.gold, actual.diamonds,
        target.diamonds, actual.gifts, target.gifts, actual.items, target.items);
  }
  std::puts(
      "\nGold spent on research before the first win of a level, compared with the gold from earlier first wins:");
  for (const auto& [level, research, firstWins] : evenings.levels)
    std::printf("%-5s %6d (%.1f times)\n", level.c_str(), research, firstWins ? double(research) / firstWins : 0);
  std::fflush(stdout);
  return !good;
}

const sim::Skill& skillNamed(const std::string& name) {
  for (auto* skill : {&sim::Skill::beginner, &sim::Skill::weak, &sim::Skill::average, &sim::Skill::good})
    if (name == skill->name) return *skill;
  throw std::invalid_argument("--player must be beginner, weak, average or good");
}

// Reads the arguments from left to right, so the last of several equal options wins. Throws
// std::invalid_argument on a missing value or an unknown option, which main() prints.
Options optionsOf(int count, char** arguments) {
  using sim::numberIn;
  Options options;
  double pace = 1;
  for (int i = 1; i < count; ++i) {
    const std::string name = arguments[i];
    // Moves i on to the value, so that the loop doesn't read it as an option of its own.
    auto next = [&] {
      if (i + 1 == count) throw std::invalid_argument(name + " needs a value");
      return std::string(arguments[++i]);
    };
    if (name == "--trace")
      options.trace = true;
    else if (name == "--lessons")
      options.research = sim::Research::Lessons;
    else if (name == "--items")
      options.items = true;
    else if (name == "--level")
      options.level = numberIn(next(), 0);
    else if (name == "--battles")
      options.battles = numberIn(next(), 1);
    else if (name == "--jobs")
      options.jobs = numberIn(next(), 1);
    else if (name == "--delay")
      options.delay = numberIn(next(), 0);
    else if (name == "--seed")
      options.seed = numberIn<std::uint64_t>(next());
    else if (name == "--package")
      options.package = next();
    else if (name == "--player")
      options.skill = skillNamed(next());
    else if (name == "--pace")
      pace = numberIn(next(), .1);
    else if (i == 1 && name[0] != '-')
      options.levels = name;
    else
      throw std::invalid_argument("unknown option " + name + "; --help lists them");
  }
  // Done after the loop, because --player replaces the whole skill and would undo a --pace given
  // before it. Only the copy in the options changes: with a pace of 1.5, a pause of 500 becomes
  // 750.
  for (int* pause : {&options.skill.quickest, &options.skill.slowest}) *pause = int(*pause * pace);
  return options;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count > 1 && !std::strcmp(arguments[1], "--help")) {
    std::fputs(kHelp, stdout);
    return 0;
  }
  Options settings = optionsOf(count, arguments);
  if (!std::filesystem::exists(settings.package + "/xml")) {
    std::fprintf(
        stderr, "There is no packed content in %s. Make it with: build/release/pack content package\n",
        settings.package.c_str());
    return 1;
  }
  // The number of the process gives each simulator a folder of its own, so that several can run at
  // the same time.
  auto storage = std::filesystem::temp_directory_path() / ("velbrook-sim-" + std::to_string(getpid()));
  // Never returns, so the calls below need no else. _exit doesn't write out buffered text, hence
  // the flush before it.
  auto end = [&](int code) {  // skips all destructors; only these files must be removed
    std::filesystem::remove_all(storage);
    std::fflush(stdout);
    _exit(code);
  };
  platform::Files::setFolders(settings.package, storage);
  // The clock starts at a fixed time and is moved by hand, so the results don't depend on the day
  // or hour of the run.
  platform::Clock::stepByHand(core::TimeUtil::fromLocal({2031, 3, 1, 19}));
  config::Config::RES_ROOT = "./";
  if (settings.levels == "economy") end(simulateEconomy(settings));
  profile::Player::open(profile::Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
  if (settings.levels == "journey") end(simulateJourney(settings));
  if (settings.levels == "robot") end(fightRobot(settings));
  if (settings.levels == "versus") end(simulateMatches(settings));
  constexpr const char* kPage = "content/data/balance.md";
  bool isChallenge = settings.levels == "challenge";
  std::vector<int> items;
  if (settings.items) items = {1000, 1001, 1002, 1003, 1004};
  auto levels =
      isChallenge ? sim::readChallenge(kPage, settings.level, items) : sim::readCampaign(kPage, settings.research);
  // A challenge has no stages to choose from: "challenge" is the mode and not the name of a level,
  // so this filter would remove its row.
  if (!isChallenge) std::erase_if(levels, [&](const sim::Level& level) { return !isSelected(level, settings.levels); });
  if (levels.empty()) std::printf("%s has no row in the table of levels in %s\n", settings.levels.c_str(), kPage);
  for (const sim::Level& level : levels) {
    if (settings.trace)
      play(level.options, false, settings.seed, settings);
    else if (isChallenge)
      simulateRuns(level, settings);
    else
      simulateLevel(level, settings);
  }
  // The exit code is 1 if no level was found, so that a mistyped level doesn't pass for a
  // successful run. Results that miss the expected values don't change it.
  end(levels.empty());
} catch (const std::invalid_argument& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
