// Plays a late level with 48 units on the lane. Measures how long its assets take to load, how long our own code needs
// for a frame, how long SDL and its driver need for it, the number of draw calls, and the memory allocations in a
// second in which nothing happens. Fails if a limit is exceeded.
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>

#include "Measure.h"
#include "drive/Scene.h"
#include "game/common/AssetsManager.h"
#include "game/scenes/Scenes.h"
#include "platform/app/App.h"
#include "platform/display/Painter.h"
#include "platform/files/Files.h"
#include "platform/loop/Loop.h"
#include "platform/time/Clock.h"
#include "rules/battle/Battle.h"
#include "sim/Player.h"

namespace {

using namespace platform;

constexpr double kFrame = 1000 / 60., kMostFrame = 8, kMostLoad = 1000, kMostShare = 0.25;  // ms; part of SDL's time
constexpr int kMostDraws = 60, kSoldiers = 48;  // the units overlap, and come from three atlases

battle::Battle* running() { return static_cast<battle::Battle*>(arena::Arena::current()); }

DrawList list;

// Runs our own part of a frame, without drawing it, and returns the processor time.
double turn() {
  double start = processorTime();
  Loop::runOnce(kFrame);
  DisplayObject::sendFrames();
  list.reset();
  Painter(list, {}).paint(*Stage::current());
  return processorTime() - start;
}

void wholeTurn() {
  Clock::step(kFrame);
  App::runOnce();
}

void pass(double seconds) {
  for (int i = 0; i < seconds * 60; ++i) wholeTurn();
}

void untilFight(int level) {
  for (int i = 0; i < 3000 && (!running() || running()->options.level != level); ++i) wholeTurn();
}

// Loads the assets that all battles share, then the first battle. Returns the time in ms.
double load() {
  auto start = std::chrono::steady_clock::now();
  bool there = false;
  common::AssetsManager::preloadBattleAssets(base::Scope::program(), [&] { there = true; });
  while (!there) wholeTurn();
  untilFight(0);
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

long quietSecond() {
  pass(5.2);  // until after the curtain and the banner, but before the first germ
  for (int i = 0; i < 10; ++i) turn();
  long before = allocations;
  for (int i = 0; i < 60; ++i) turn();
  return allocations - before;
}

void crowd(battle::Battle& battle) {
  int count = 0;
  battle.lane->eachUnit([&](lane::ModelLanx& unit) { count += !unit.isBase(); });
  for (; count < kSoldiers; ++count)
    if (count % 2)
      battle.lane->summonSelfSoldier(1 + count % 10);
    else
      battle.lane->summonEnemySoldier(10001 + count % 13);
}

double percent(std::vector<double>& values, double share) {
  std::sort(values.begin(), values.end());
  return values[std::size_t(share * double(values.size() - 1))];
}

}  // namespace

int main() {  // run it in the project's folder, which contains `package/`
  auto home = std::filesystem::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  std::filesystem::remove_all(home);  // a killed run may have left it
  Files::setFolders("package", home.string());
  Clock::stepByHand(1767225600000);
  if (!App::open({.width = 960, .height = 640, .visible = false}) || !drive::show("battle")) return 1;
  double loading = load();
  if (!running()) return 1;
  pass(6);
  scenes::enterGemSceneAction({.stage = 2, .level = 13});
  untilFight(13);
  long quiet = quietSecond();

  std::vector<double> own, draws;
  double painted = 0, inLibrary = 0, start = processorTime(CLOCK_PROCESS_CPUTIME_ID), mine = processorTime();
  sim::Player player(*running(), sim::Skill::average, 1);
  for (int frame = 0; frame < 3600 && running()->judge->result() == battle::Result::None; ++frame) {
    player.tick(int(kFrame));
    crowd(*running());
    running()->refillBase();
    own.push_back(turn());
    draws.push_back(list.drawCalls());
    double before = processorTime();
    list.reset();
    Painter(list, {}).paint(*Stage::current());
    painted += processorTime() - before;
    before = processorTime();
    App::runOnce();  // the clock is stopped, so this draws the same frame again, with SDL
    inLibrary += processorTime() - before;
  }
  // SDL's driver also uses other threads, which work at the same time as this one.
  double others = processorTime(CLOCK_PROCESS_CPUTIME_ID) - start - (processorTime() - mine);
  double library = (others + inLibrary - painted) / double(own.size());
  double usual = percent(own, 0.5), worst = own.back(), share = usual / library, most = percent(draws, 0.99);
  fmt::print("loaded in {:.0f} ms (limit {}); {} frames with {} units\n", loading, kMostLoad, own.size(), kSoldiers);
  fmt::print(
      "our own code needs {:.2f} ms per frame, 99 % of frames less than {:.2f}, the worst {:.2f} (limit {})\n", usual,
      percent(own, 0.99), worst, kMostFrame);
  fmt::print("SDL and its driver need {:.2f} ms; our share of that is {:.2f} (limit {})\n", library, share, kMostShare);
  fmt::print(
      "{:.0f} draw calls, 99 % of frames up to {:.0f} (limit {}), the worst {:.0f}; {} allocations in a quiet second\n",
      percent(draws, 0.5), most, kMostDraws, draws.back(), quiet);
  bool good = loading <= kMostLoad && worst <= kMostFrame && share <= kMostShare && most <= kMostDraws && !quiet;
  std::fflush(stdout);
  std::filesystem::remove_all(home);
  std::_Exit(good ? 0 : 1);
}
