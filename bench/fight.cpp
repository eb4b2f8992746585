// A late level as it is played, with 48 soldiers on the lane: how soon its art is there, what a frame costs before it
// is handed over, beside what the library and its driver need for it, how many draws it takes, and how much memory is
// asked for in a second in which nothing happens. Fails when a limit is broken.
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

constexpr double kFrame = 1000 / 60., kMostFrame = 8, kMostLoad = 1000, kMostShare = 0.25;  // ms; of the library's time
constexpr int kMostDraws = 60, kSoldiers = 48;  // who overlap, from three sheets

battle::Battle* running() { return static_cast<battle::Battle*>(arena::Arena::current()); }

DrawList list;

// All that is ours of one turn.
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

// What every battle uses, and the first one behind its curtain.
double load() {
  auto start = std::chrono::steady_clock::now();
  bool there = false;
  common::AssetsManager::preloadBattleAssets(base::Scope::program(), [&] { there = true; });
  while (!there) wholeTurn();
  untilFight(0);
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

long quietSecond() {
  pass(5.2);  // curtain and banner are gone, the first germ is still to come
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

int main() {  // from the repository's folder, where the packed content lies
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
    App::runOnce();  // no time passes: the same picture, by the library
    inLibrary += processorTime() - before;
  }
  // The library's driver works in threads of its own, also while this one goes on.
  double others = processorTime(CLOCK_PROCESS_CPUTIME_ID) - start - (processorTime() - mine);
  double library = (others + inLibrary - painted) / double(own.size());
  double usual = percent(own, 0.5), worst = own.back(), share = usual / library, most = percent(draws, 0.99);
  fmt::print(
      "loaded in {:.0f} ms (at most {}); {} frames with {} soldiers\n", loading, kMostLoad, own.size(), kSoldiers);
  fmt::print(
      "own time of a frame {:.2f} ms, 99 of 100 under {:.2f}, worst {:.2f} (at most {})\n", usual, percent(own, 0.99),
      worst, kMostFrame);
  fmt::print("the library and its driver need {:.2f} ms: a share of {:.2f} (at most {})\n", library, share, kMostShare);
  fmt::print(
      "draws {:.0f}, 99 of 100 pictures up to {:.0f} (at most {}), one {:.0f}; allocations in a quiet second {}\n",
      percent(draws, 0.5), most, kMostDraws, draws.back(), quiet);
  bool good = loading <= kMostLoad && worst <= kMostFrame && share <= kMostShare && most <= kMostDraws && !quiet;
  std::fflush(stdout);
  std::filesystem::remove_all(home);
  std::_Exit(good ? 0 : 1);
}
