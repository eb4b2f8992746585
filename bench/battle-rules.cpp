// Measures the processor time that three minutes of battle take without graphics, as an average of all levels, and the
// share of each part of the battle. Also checks that a second without fights and moves allocates no memory. Fails if a
// limit is exceeded.
#include <fmt/format.h>

#include <chrono>
#include <filesystem>

#include "Measure.h"
#include "engine/config/Config.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"
#include "sim/Campaign.h"
#include "sim/Player.h"

namespace {

using battle::Battle, battle::PauseReason, battle::Result;

constexpr double kLimitMs = 20;  // for three minutes of battle
constexpr int kStep = 16, kThreeMinutes = 180000, kMaxLengthMs = 20 * 60 * 1000, kSeeds = 4;

// Plays a battle, and calls `tick` for each step. Returns the length of the battle in ms.
template <class Tick>
int play(const Battle::Options& options, std::uint64_t seed, Tick tick) {
  Battle::Options own = options;
  own.seed = seed;
  auto battle = base::make<Battle>(std::move(own));
  sim::Player player(*battle, sim::Skill::average, seed + 1);
  battle->resume(PauseReason::Start);
  int time = 0;
  for (; time < kMaxLengthMs && battle->judge->result() == Result::None; time += kStep) {
    player.tick(kStep);
    tick(*battle);
  }
  return time;
}

struct Shares {
  double lane = 0, board = 0, rest = 0;
};

// Runs one tick separately for each part of the battle, with the other parts paused, and measures the times.
void tickByParts(Battle& battle, Shares& shares) {
  for (auto [part, share] :
       {std::pair{battle::Lane, &shares.lane}, {battle::Board, &shares.board}, {battle::Rest, &shares.rest}}) {
    auto start = std::chrono::steady_clock::now();
    battle.pause(PauseReason::Menu, battle::Whole & ~part);
    battle.tick(kStep);
    battle.resume(PauseReason::Menu);
    *share += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  }
}

// Counts the allocations of one second in which units walk and a wish is open, but nothing fights and no move is made.
long allocationsAtRest() {
  auto scene = base::make<tables::XmlLanxSceneData>();
  tables::HazardData wish;
  wish.ratio = 10000;
  wish.interval = wish.time = kMaxLengthMs;
  wish.rangeEnd = wish.rangeBegin = 99;
  scene->hazards["PrincessObj"] = wish;
  auto battle = base::make<Battle>(Battle::Options{{.scene = scene, .isShown = false}});
  battle->resume(PauseReason::Start);
  for (int i = 0; i < 20; ++i) {
    battle->lane->summonEnemySoldier(10001, {.column = i});
    battle->lane->summonSelfSoldier(1, {.column = 640 - i});
  }
  for (int i = 0; i < 10; ++i) battle->tick(kStep);
  long before = allocations;
  for (int i = 0; i < 60; ++i) battle->tick(kStep);
  return allocations - before;
}

}  // namespace

int main() {  // run it in the project's folder, which contains `package/`
  auto storage = std::filesystem::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  platform::Files::setFolders("package", storage);
  platform::Clock::stepByHand();
  config::Config::RES_ROOT = "./";
  profile::Player::open(profile::Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
  auto levels = sim::readCampaign("content/data/balance.md");
  std::filesystem::remove_all(storage);

  double cost = 0, length = 0;
  Shares shares;
  for (const sim::Level& level : levels)
    for (int seed = 1; seed <= kSeeds; ++seed) {
      double start = processorTime();
      length += play(level.options, std::uint64_t(seed), [](Battle& battle) { battle.tick(kStep); });
      cost += processorTime() - start;
      play(level.options, std::uint64_t(seed), [&](Battle& battle) { tickByParts(battle, shares); });
    }
  cost *= kThreeMinutes / length;
  double all = (shares.lane + shares.board + shares.rest) / 100;
  long atRest = allocationsAtRest();
  fmt::print(
      "three minutes of battle take {:.1f} ms (limit {}): lane {:.0f} %, board {:.0f} %, hazards and judge {:.0f} %; "
      "{} allocations in a quiet second\n",
      cost, kLimitMs, shares.lane / all, shares.board / all, shares.rest / all, atRest);
  std::fflush(stdout);
  _exit(cost <= kLimitMs && atRest == 0 ? 0 : 1);
}
