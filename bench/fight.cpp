// Measures how long the first battle takes to load. Then plays a late level with 48 units on the lane, and measures how
// long our own code needs for a frame, how long SDL and its driver need for it, the number of draw calls, and the
// memory allocations in a second in which nothing happens. Fails if a limit is exceeded.
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>

#include "Measure.h"
#include "drive/Setup.h"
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

constexpr double kFrameMs = 1000 / 60., kMaxFrameMs = 8, kMaxLoadMs = 1000, kMaxShareOfSdl = 0.25;
constexpr int kMaxDraws = 60, kUnits = 48;  // overlapping units from three atlases can need one draw call each

battle::Battle* currentBattle() { return static_cast<battle::Battle*>(arena::Arena::current()); }

DrawList list;

// Runs our own part of a frame, without drawing it, and returns the processor time.
double runOwnFrame() {
  double start = processorTime();
  Loop::runOnce(kFrameMs);
  DisplayObject::sendFrames();
  list.reset();
  Painter(list, {}).paint(*Stage::current());
  return processorTime() - start;
}

void runFrame() {
  Clock::step(kFrameMs);
  App::runOnce();
}

void passTime(double seconds) {
  for (int i = 0; i < seconds * 60; ++i) runFrame();
}

void waitForBattle(int level) {
  for (int i = 0; i < 3000 && (!currentBattle() || currentBattle()->options.level != level); ++i) runFrame();
}

// Loads the assets that all battles share, then the first battle. Returns the time in ms.
double load() {
  auto start = std::chrono::steady_clock::now();
  bool isLoaded = false;
  common::AssetsManager::preloadBattleAssets(base::Scope::program(), [&] { isLoaded = true; });
  while (!isLoaded) runFrame();
  waitForBattle(0);
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

long allocationsInQuietSecond() {
  passTime(5.2);  // until after the curtain and the banner, but before the first germ
  for (int i = 0; i < 10; ++i) runOwnFrame();
  long before = allocations;
  for (int i = 0; i < 60; ++i) runOwnFrame();
  return allocations - before;
}

void fillLane(battle::Battle& battle) {
  int count = 0;
  battle.lane->eachUnit([&](lane::ModelLanx& unit) { count += !unit.isBase(); });
  for (; count < kUnits; ++count)
    if (count % 2)
      battle.lane->summonSelfSoldier(1 + count % 10);
    else
      battle.lane->summonEnemySoldier(10001 + count % 13);
}

double percentile(std::vector<double>& values, double share) {
  std::sort(values.begin(), values.end());
  return values[std::size_t(share * double(values.size() - 1))];
}

}  // namespace

int main() {  // run it in the project's folder, which contains `package/`
  auto home = std::filesystem::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  std::filesystem::remove_all(home);  // a killed run may have left it
  Files::setFolders("package", home.string());
  Clock::stepByHand(1767225600000);
  if (!App::open({.width = 960, .height = 640, .visible = false}) || !drive::openSetup("battle")) return 1;
  double loading = load();
  if (!currentBattle()) return 1;
  passTime(6);
  scenes::enterGemSceneAction({.stage = 2, .level = 13});
  waitForBattle(13);
  long quiet = allocationsInQuietSecond();

  std::vector<double> ownTimes, draws;
  double paintingTime = 0, drawingTime = 0, start = processorTime(CLOCK_PROCESS_CPUTIME_ID), ownStart = processorTime();
  sim::Player player(*currentBattle(), sim::Skill::average, 1);
  for (int frame = 0; frame < 3600 && currentBattle()->judge->result() == battle::Result::None; ++frame) {
    player.tick(int(kFrameMs));
    fillLane(*currentBattle());
    currentBattle()->refillBase();
    ownTimes.push_back(runOwnFrame());
    draws.push_back(list.drawCalls());
    double before = processorTime();
    list.reset();
    Painter(list, {}).paint(*Stage::current());
    paintingTime += processorTime() - before;
    before = processorTime();
    App::runOnce();  // the clock is stopped, so this draws the same frame again, with SDL
    drawingTime += processorTime() - before;
  }
  // SDL's driver also uses other threads, which work at the same time as this one.
  double otherThreads = processorTime(CLOCK_PROCESS_CPUTIME_ID) - start - (processorTime() - ownStart);
  double sdlTime = (otherThreads + drawingTime - paintingTime) / double(ownTimes.size());
  double medianTime = percentile(ownTimes, 0.5), worst = ownTimes.back(), share = medianTime / sdlTime,
         drawsPercentile99 = percentile(draws, 0.99);
  fmt::print("loaded in {:.0f} ms (limit {}); {} frames with {} units\n", loading, kMaxLoadMs, ownTimes.size(), kUnits);
  fmt::print(
      "our own code needs {:.2f} ms per frame, 99 % of frames less than {:.2f}, the worst {:.2f} (limit {})\n",
      medianTime, percentile(ownTimes, 0.99), worst, kMaxFrameMs);
  fmt::print(
      "SDL and its driver need {:.2f} ms; our share of that is {:.2f} (limit {})\n", sdlTime, share, kMaxShareOfSdl);
  fmt::print(
      "{:.0f} draw calls, 99 % of frames up to {:.0f} (limit {}), the worst {:.0f}; {} allocations in a quiet second\n",
      percentile(draws, 0.5), drawsPercentile99, kMaxDraws, draws.back(), quiet);
  bool good = loading <= kMaxLoadMs && worst <= kMaxFrameMs && share <= kMaxShareOfSdl &&
              drawsPercentile99 <= kMaxDraws && !quiet;
  std::fflush(stdout);
  std::filesystem::remove_all(home);
  std::_Exit(good ? 0 : 1);
}
