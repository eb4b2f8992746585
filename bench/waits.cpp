// Measures how much loading delays frames. A script plays the first steps of a new player five times. The longest frame
// of each phase counts, in processor time of the main thread. Fails if the median of a phase exceeds its limit. Frames
// behind a curtain may take longer than those that the player sees.
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <vector>

#include "drive/ScriptRunner.h"
#include "game/shell/Entry.h"
#include "platform/app/App.h"
#include "platform/display/Renderer.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "rules/online/Client.h"

extern "C" int malloc_trim(std::size_t) { return 0; }  // keeps freed memory in the process

namespace {

constexpr double kCurtainLimitMs = 16, kMenuLimitMs = 4, kBattleLimitMs = 2;

struct Phase {
  const char* name;
  double limitMs;
  const char* script;
};
constexpr Phase kPhases[] = {
    {"splash and title", kCurtainLimitMs, "until name:FormLogin 20000\nwait 3000"},
    {"language", kCurtainLimitMs,
     "tap name:language\nuntil name:FormSelectLanguage\nwait 800\ntap name:kr\ntap name:btnYes\nwait 2000\n"
     "until name:FormLogin 8000\nwait 3000"},
    {"credits", kCurtainLimitMs,
     "tap name:BtnSystem\nwait 800\ntap name:BtnStaff\nuntil name:FormCredits\nwait 1500\nkey BACK\nwait 500"},
    {"opening movie", kCurtainLimitMs,
     "tap name:newGame\nuntil name:FormChoiceDifficut\nwait 700\ntap name:btnConfirm\nuntil name:btnSkip 9000\nwait "
     "5000"},
    {"title to menu", kCurtainLimitMs, "tap name:btnSkip\nuntil name:stage-0 20000"},
    {"first seconds in menu", kMenuLimitMs, "wait 3000"},  // the assets of battles are still loading
    {"a level's window", kMenuLimitMs,
     "tap name:stage-0\nuntil name:level-0\nwait 1200\ntap name:level-0\nuntil name:formBattleInfo\nwait 700"},
    {"menu to battle", kCurtainLimitMs, "tap name:play\nuntil name:GemScene 20000\nwait 3000"},
    {"battle", kBattleLimitMs, "fight 60 won"},
    {"result", kMenuLimitMs, "until name:FormBattleResult 20000\nwait 2500"},
    {"result to research", kCurtainLimitMs, "tap name:upgrade\nuntil name:tech-0 20000\nwait 3000"},
};

// Plays all rows of `kPhases`, and prints the longest frame of each.
int playOnce() {
  std::free(std::memset(std::malloc(std::size_t(1) << 30), 1, std::size_t(1) << 30));
  auto home = std::filesystem::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  platform::Files::setFolders("package", home);
  platform::Clock::stepByHand(1767225600000);
  online::Client::gameTransport() = [](auto&, const auto&, const auto& answered) { answered({}); };  // offline
  if (!platform::App::open({.width = 960, .height = 640, .visible = false})) return 1;
  platform::Renderer::showFrames(false);
  shell::Entry::start();
  drive::ScriptRunner runner({});
  bool good = true;
  for (const Phase& phase : kPhases) {
    good = good && runner.run(phase.script);
    fmt::print("{}\n", runner.takeLongestFrame());
  }
  std::fflush(stdout);
  std::filesystem::remove_all(home);
  std::_Exit(good ? 0 : 1);
}

}  // namespace

int main(int count, char** arguments) {  // run it in the project's folder, which contains `package/`
  constexpr int kRuns = 5;
  if (count > 1) return playOnce();
  // These settings keep the heap from returning memory to the system. The first use of new memory is slow, which would
  // distort the times.
  setenv("MALLOC_MMAP_MAX_", "0", 1);
  setenv("MALLOC_TRIM_THRESHOLD_", "4000000000", 1);
  setenv("LP_NUM_THREADS", "1", 1);
  std::vector<std::vector<double>> times(std::size(kPhases));
  for (int run = 0; run < kRuns; ++run) {
    FILE* lines = popen(fmt::format("'{}' once 2>/dev/null", arguments[0]).c_str(), "r");
    for (auto& row : times)
      if (double time = 0; lines && std::fscanf(lines, "%lf", &time) == 1) row.push_back(time);
    if (!lines || pclose(lines) != 0) {
      fmt::print("the script has failed\n");
      return 1;
    }
  }
  bool good = true;
  for (std::size_t i = 0; i < times.size(); ++i) {
    std::ranges::sort(times[i]);
    double median = times[i][kRuns / 2];
    good &= median <= kPhases[i].limitMs;
    fmt::print("{:20} {:5.1f} ms (limit {})\n", kPhases[i].name, median, kPhases[i].limitMs);
  }
  return good ? 0 : 1;
}
