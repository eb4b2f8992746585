// Plays battles by the thousand with simulated players: sim 1-5 | 1 | all [--battles 400] [--seed 1] [--jobs 3]
// [--player weak|average|good] [--package package] [--trace]; or one player's whole campaign: sim journey
// A line for each level: how often it was won, how long a won battle took, its turns and stars, and what data.md says.
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <new>

#include "engine/config/Config.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"
#include "sim/Campaign.h"
#include "sim/Player.h"
#include "sim/Workers.h"

// What a battle has asked for and not given back when it is over, it has left behind.
namespace {
long alive = 0;
}
void* operator new(std::size_t size) {
  ++alive;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { alive -= memory != nullptr, std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { alive -= memory != nullptr, std::free(memory); }

namespace {

using battle::Battle, battle::Result;

struct Options {
  std::string levels = "all", package = "package";
  int battles = 400, jobs = 3;
  std::uint64_t seed = 1;
  const sim::Skill* skill = &sim::Skill::average;
  bool trace = false;
};

struct Played {
  Result result = Result::None;
  int milliseconds = 0, turns = 0, stars = 0;
  int ends = 0;
  long left = 0;  // pieces of memory
};

struct Career : battle::Career {
  int ends = 0;
  battle::Spoils won(int, int, int, int) override { return ++ends, battle::Spoils(); }
  void lost(int, int) override { ++ends; }
};

void trace(Battle& battle, int time) {
  using arena::Side;
  std::printf(
      "%3d s  turn %2d  gate %6.0f  flower %5.0f  germs %2zu  own %2zu  mana %3d\n", time / 1000,
      battle.board->totalTurnCount(), battle.lane->baseOf(Side::Left)->hp(), battle.lane->baseOf(Side::Right)->hp(),
      battle.lane->units(Side::Left).size() - 1, battle.lane->units(Side::Right).size() - 1, battle.lane->mana.mp());
}

Played fight(Battle::Options options, bool easy, std::uint64_t seed, const Options& how) {
  options.seed = seed;
  options.difficulty = arena::Difficulty::campaign(easy);
  auto career = base::make<Career>();
  options.career = career;
  auto battle = base::make<Battle>(std::move(options));
  std::function<void(int)> watch;
  if (how.trace) watch = [&](int time) { trace(*battle, time); };
  int time = sim::playOut(*battle, *how.skill, seed + 1, watch);
  Played played{
      battle->judge->result(), time, battle->board->totalTurnCount(), battle->stars->completeCount(), career->ends};
  battle->clear();
  return played;
}

Played play(const Battle::Options& options, bool easy, std::uint64_t seed, const Options& how) {
  long before = alive;
  Played played = fight(options, easy, seed, how);
  played.left = alive - before;
  return played;
}

struct Sum {
  int won = 0, stuck = 0, twice = 0, left = 0;
  double seconds = 0, turns = 0, stars = 0;
  void add(const Played& played) {
    stuck += played.result == Result::None, twice += played.ends > 1, left += played.left != 0;
    if (played.result != Result::Won) return;
    ++won, seconds += played.milliseconds / 1000., turns += played.turns, stars += played.stars;
  }
  double mean(double sum) const { return won ? sum / won : 0; }
};

bool isMeant(const sim::Level& level, const std::string& which) {
  return which == "all" || level.name == which || level.name.starts_with(which + "-");
}

void judge(const sim::Level& level, const Options& how) {
  auto all = sim::inProcesses<Played>(how.battles * 2, how.jobs, [&](int number) {
    return play(level.options, number % 2 == 0, how.seed + std::uint64_t(number) / 2 * 1000, how);
  });
  Sum sums[2];
  for (std::size_t number = 0; number < all.size(); ++number) sums[number % 2].add(all[number]);
  auto& [easy, normal] = sums;
  int length = int(normal.mean(normal.seconds));
  std::printf(
      "%-5s won %3.0f (%3d)  easy %3.0f (%3d)  length %d:%02d (%d:%02d)  turns %4.1f (%2d)  stars %.1f",
      level.name.c_str(), 100. * normal.won / how.battles, level.won[1], 100. * easy.won / how.battles, level.won[0],
      length / 60, length % 60, level.seconds / 60, level.seconds % 60, normal.mean(normal.turns), level.turns,
      normal.mean(normal.stars));
  auto complain = [](int battles, const char* of) {
    if (battles > 0) std::printf("  %d %s", battles, of);
  };
  complain(easy.stuck + normal.stuck, "STUCK");
  complain(easy.twice + normal.twice, "ENDED TWICE");
  complain(easy.left + normal.left, "LEFT SOMETHING BEHIND");
  std::puts("");
  std::fflush(stdout);
}

int travel(const Options& how) {
  auto journey = sim::playThrough(*how.skill, how.seed);
  for (const auto& step : journey.steps)
    std::printf("%-5s tries %2d  stars %d  gold left %d\n", step.level.c_str(), step.tries, step.stars, step.gold);
  std::printf(
      "%s after %d minutes of battle, and %d of waiting\n", journey.arrived ? "arrived" : "STUCK", journey.minutes,
      journey.waited);
  std::fflush(stdout);
  return !journey.arrived;
}

Options optionsOf(int count, char** arguments) {
  Options options;
  if (count > 1 && arguments[1][0] != '-') options.levels = arguments[1];
  for (int i = 1; i < count; ++i) {
    std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--trace") options.trace = true;
    if (name == "--battles") options.battles = std::max(1, std::atoi(value.c_str()));
    if (name == "--jobs") options.jobs = std::max(1, std::atoi(value.c_str()));
    if (name == "--seed") options.seed = std::strtoull(value.c_str(), nullptr, 10);
    if (name == "--package") options.package = value;
    for (auto* skill : {&sim::Skill::weak, &sim::Skill::average, &sim::Skill::good})
      if (name == "--player" && value == skill->name) options.skill = skill;
  }
  return options;
}

}  // namespace

int main(int count, char** arguments) {
  Options how = optionsOf(count, arguments);
  auto storage = std::filesystem::temp_directory_path() / ("velbrook-sim-" + std::to_string(getpid()));
  platform::Files::setFolders(how.package, storage);
  platform::Clock::stepByHand();
  config::Config::RES_ROOT = "./";
  profile::Player::getInstance(profile::Player::PLAYER_DIFFICULTY_MODE_BIG_MAN);
  if (how.levels == "journey") _exit(travel(how));
  auto levels = sim::readCampaign("content/data/data.md");
  std::filesystem::remove_all(storage);
  for (const sim::Level& level : levels) {
    if (!isMeant(level, how.levels)) continue;
    if (how.trace)
      play(level.options, false, how.seed, how);
    else
      judge(level, how);
  }
  std::fflush(stdout);
  _exit(0);  // nothing to tidy up
}
