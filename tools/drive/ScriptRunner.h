#pragma once
// Plays the game from a script with one command per line. `drive --help` lists the commands.
#include <istream>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/Geometry.h"
#include "base/Random.h"

namespace platform {
class DisplayObject;
}

namespace drive {

class FrameComparison;

class ScriptRunner {
 public:
  struct Options {
    bool stepsClock = true;  // true: the script advances the clock; false: real time
    std::string screenshotFolder = ".";
    FrameComparison* comparison = nullptr;  // compares the frames, unless it is null
  };
  explicit ScriptRunner(Options options) : options_(std::move(options)) {}

  // Stops at the first command that fails, logs the reason, and returns false.
  bool run(const std::string& script);
  // Runs each command as soon as it arrives, and logs "done" or "failed" once it has ended. Goes on after a failure,
  // and returns false at the end.
  bool runLive(std::istream& commands);
  void wait(double milliseconds);
  // Returns the processor time of the longest frame since the last call, in ms.
  double takeLongestFrame() { return std::exchange(longestFrame_, 0); }

 private:
  using Words = std::vector<std::string>;
  bool runLine(const std::string& line);
  bool runCommand(const Words& words);
  void simulateEvent(const Words& words);
  void pressKey(const std::string& name);
  void logStats();
  void waitUntilTappable(const std::string& name);
  bool until(Words words);
  bool expect(const Words& words);
  void drag(base::Point from, base::Point to, double milliseconds);
  void tap(base::Point at);
  void tapOn(const std::string& name);
  void monkey(std::uint64_t seed, double seconds);
  bool swap();
  bool fight(double seconds, bool won);
  void runFrame(double milliseconds = 1000. / 60);
  // Reads the position that begins at `words[first]`: two coordinates, or `name:x` for the center of the object x.
  base::Point position(const Words& words, std::size_t first) const;

  Options options_;
  std::map<int, base::Point> fingers_;  // last position of each finger, in the window
  double processorTime_ = 0;            // processor time in ms of all frames since the last `stats`
  double longestFrame_ = 0;             // the same for the longest frame since the last `takeLongestFrame`
};

// Returns the topmost visible object with this name, or null. Objects without a size don't count.
platform::DisplayObject* findShown(const std::string& name);
// Whether the object is visible and a tap can reach it.
bool canTap(const std::string& name);
// Returns "btnStart" for the condition "name:btnStart". Throws an exception if the condition doesn't begin with
// "name:".
std::string nameIn(const std::string& condition);

}  // namespace drive
